/*
 * Builds tab-separated tables of profiler samples and puts them on the clipboard. Both copy
 * functions first copy the sections into Log objects, then check that there is something to
 * report, choose the columns, format the table and hand the text to Deliver. Columns only point to
 * logs, so the logs must stay in place until the table is finished. A group's CPU loads are based
 * on the parent's blocks if there is a parent, otherwise on each member's own.
 */
#include "Canvas/UI/Console/ProfilerReport.h"

#include "Canvas/UI/Native/MessageBox.h"
#include "VyxBase/Util/Clipboard.h"

#include <algorithm>
#include <string>

namespace ConsoleCommand {

namespace {

using UI::Native::MessageStyle;
using UI::Native::ShowMessageBox;
using Util::Profiler;
using Util::ProfilerSection;

// A copy of a section's results, since the section may be destroyed while a message is shown.
struct Log {
    explicit Log(const ProfilerSection& section)
        : name(section.GetName()), rate(section.GetSampleRate()), samples(section.GetSamples()) {}

    // A log that has reached the limit counts as overflowed, which makes Deliver warn.
    bool IsFull() const { return samples.size() >= ProfilerSection::MaxSamples; }

    String name;
    // In Hz. Without it no buffer time, and so no CPU load, can be calculated.
    std::optional<float> rate;
    std::vector<ProfilerSection::Sample> samples;
};

enum class Kind { Elapsed, Samples, BufferTime, CPU, Gap };

// Indexed by Kind, so the order must match the enumerators. A gap has an empty title.
constexpr const char* titles[] = {"Elapsed (ms)", "Samples", "Buffer Time (ms)", "% CPU", ""};

struct Column {
    Kind kind = Kind::Gap;
    // Not owned; null for the empty column between two logs.
    const Log* log = nullptr;
};

// Gives an empty cell if the log has no such row, if the sample's time is negative, or if a budget
// is needed but unknown. The budget is the playing time of the clock's block: 512 frames at 48000
// Hz last about 10.67 ms, so 2.5 ms of work are a load of 23.4 %.
String FormatCell(const Column& column, const Log* reference, std::size_t row) {
    if (!column.log || row >= column.log->samples.size())
        return {};
    const auto& sample = column.log->samples[row];
    const Log& clock = reference ? *reference : *column.log;
    // The reference may have fewer rows than this log. The rows beyond its end keep their elapsed
    // time but get no load.
    const bool hasBudget = clock.rate && row < clock.samples.size();
    if (!hasBudget && (column.kind == Kind::BufferTime || column.kind == Kind::CPU))
        return {};
    const float budget =
        hasBudget ? static_cast<float>(clock.samples[row].frames) * (1 / *clock.rate) * 1000 : 0;
    const float elapsed = sample.seconds * 1000;
    if (elapsed < 0)
        return {};
    switch (column.kind) {
    case Kind::Elapsed: return String::FromDouble(elapsed, 2);
    case Kind::Samples: return String::FromUnsigned(sample.frames);
    case Kind::BufferTime: return String::FromDouble(budget, 2);
    case Kind::CPU: return String::FromDouble(elapsed / budget * 100, 1);
    case Kind::Gap: break;
    }
    return {};
}

// An empty cell still gets its tab, which keeps the later cells of the row in their columns.
template <typename Format>
void AddRow(String& table, const std::vector<Column>& columns, Format format) {
    for (std::size_t i = 0; i < columns.size(); ++i) {
        if (i > 0)
            table += "\t";
        table += format(i);
    }
    table += "\n";
}

// With a reference, buffer times and CPU loads are calculated from its blocks.
String FormatTable(const std::vector<Column>& columns, bool withNames, const Log* reference) {
    String table = "";
    if (withNames)
        AddRow(table, columns, [&](std::size_t i) {
            // A log is named only above the first of its adjacent columns; its other columns and
            // the gaps stay empty.
            const Log* const log = columns[i].log;
            return log && (i == 0 || log != columns[i - 1].log) ? log->name : String();
        });
    AddRow(table, columns, [&](std::size_t i) { return String(titles[static_cast<int>(columns[i].kind)]); });
    // The longest log sets the height. FormatCell leaves the shorter ones blank below their end.
    std::size_t rows = 0;
    for (const auto& column : columns)
        rows = std::max(rows, column.log ? column.log->samples.size() : 0);
    for (std::size_t row = 0; row < rows; ++row)
        AddRow(table, columns, [&](std::size_t i) { return FormatCell(columns[i], reference, row); });
    return table;
}

String FormatRate(const Log& log) {
    return log.rate ? String("Sampling rate %2 Hz\n").Arg(String::FromDouble(*log.rate, 0)) : String();
}

// Adds the first cause that applies: logging is off, then paused, then no buffers so far.
void TellThatNothingWasMeasured(const String& subject) {
    const auto& profiler = Profiler::Instance();
    const char* reason = " Logging is enabled, so the DSP must not have processed any buffers yet.";
    if (!profiler.IsPerfLoggingEnabled())
        reason = " You must enable logging with 'perf log 1' and reinstantiate.";
    else if (profiler.IsPaused())
        reason = " Logging is enabled but paused. You must unpause logging with 'perf pause 0'.";
    ShowMessageBox(subject + reason, MessageStyle::Warning);
}

void Deliver(const String& report, bool isFull, const String& message) {
    // The warning doesn't stop the delivery; the report is copied all the same.
    if (isFull)
        ShowMessageBox(
            "Warning! Overflow has occurred, so these results are not the most recent. You can use "
            "perf clearlog to manually clear the log just before events of interest.",
            MessageStyle::Warning);
    Util::Clipboard::Set(report);
    ShowMessageBox(message, MessageStyle::Information);
}

// With a rate, a parent and two members give ten columns: four, a gap, two, a gap, two. Without a
// rate, buffer time and CPU load are left out, which makes six. The columns point into the
// members, so that vector mustn't grow or move afterwards.
std::vector<Column> MakeGroupColumns(const std::vector<Log>& members, const Log* parent) {
    std::vector<Column> columns;
    const auto add = [&columns](const Log& log, std::initializer_list<Kind> kinds) {
        for (const Kind kind : kinds)
            if (log.rate || (kind != Kind::BufferTime && kind != Kind::CPU))
                columns.push_back({kind, &log});
    };
    if (parent)
        add(*parent, {Kind::Samples, Kind::BufferTime, Kind::Elapsed, Kind::CPU});
    for (const Log& member : members) {
        if (!columns.empty())
            columns.emplace_back();
        add(member, {Kind::Elapsed, Kind::CPU});
    }
    return columns;
}

} // namespace

// Within a group the sections keep the order of GetSections, since a multimap inserts an equal key
// behind the others.
ProfilerGroups GetProfilerGroups() {
    ProfilerGroups groups;
    for (ProfilerSection* section : Profiler::Instance().GetSections())
        groups.emplace(section->GetGroup() ? *section->GetGroup() + 1 : 0, section);
    return groups;
}

void CopyProfilerLog(const ProfilerSection& section) {
    const Log log(section);
    if (log.samples.empty())
        return TellThatNothingWasMeasured(String("Profiler %1 has no results to report.").Arg(log.name));
    std::vector<Column> columns{{Kind::Samples, &log}, {Kind::Elapsed, &log}};
    // Without a rate, FormatCell would leave both columns blank in every row.
    if (log.rate)
        columns.insert(columns.end(), {{Kind::BufferTime, &log}, {Kind::CPU, &log}});
    Deliver(String("Profiler %1\n").Arg(log.name) + FormatRate(log) + "\n" +
                FormatTable(columns, false, nullptr),
            log.IsFull(), String("Profiler %1 results are on the clipboard.").Arg(log.name));
}

void CopyGroupLog(unsigned group) {
    const auto groups = GetProfilerGroups();
    const auto [first, last] = groups.equal_range(group + 1);
    std::vector<Log> members;
    std::vector<String> names;
    // The name is copied at once, since a later emplace_back may move the logs.
    for (auto member = first; member != last; ++member)
        names.push_back(members.emplace_back(*member->second).name);

    std::optional<Log> parent;
    // The first member speaks for the group; the parents of the others aren't compared here.
    // ShowList is what marks those that differ.
    if (const String parentName = first->second->GetParent(); !parentName.IsNull()) {
        const auto* found = Profiler::Instance().FindSection(parentName);
        if (!found) {
            const String message = "Profiler '%1' gave '%2' as a parent, but '%3' cannot be found.";
            ShowMessageBox(message.Arg(names[0]).Arg(parentName).Arg(parentName), MessageStyle::Error);
            return;
        }
        parent.emplace(*found);
    }
    // Pointers are taken only now that the members and the parent have their final places.
    std::vector<const Log*> all;
    for (const Log& member : members)
        all.push_back(&member);
    if (parent)
        all.push_back(&*parent);
    // The rates are compared as optionals, so a log without a rate doesn't match one that has it.
    // From here on, the first member's rate stands for all of them.
    if (std::ranges::any_of(all, [&](const Log* log) { return log->rate != members[0].rate; })) {
        ShowMessageBox("The profilers in the group (including the parent, if any) don't have a consistent "
                       "sampling rate. This is currently unsupported.",
                       MessageStyle::Error);
        return;
    }
    const String number = String::FromUnsigned(group);
    // One log with samples is enough for a report; the empty ones get blank cells.
    if (std::ranges::all_of(all, [](const Log* log) { return log->samples.empty(); })) {
        const String subject = "None of the profilers in group %1 (or its parent, if any) have results to "
                               "report.";
        return TellThatNothingWasMeasured(subject.Arg(number));
    }
    String report = String("Profiler group %1: ").Arg(number) + String::Join(", ", names) + "\n";
    if (parent)
        report += String("Parent profiler: %1\n").Arg(parent->name);
    const Log* const reference = parent ? &*parent : nullptr;
    report +=
        FormatRate(members[0]) + "\n" + FormatTable(MakeGroupColumns(members, reference), true, reference);
    // A single full log, even the parent's, is enough for the warning.
    Deliver(report, std::ranges::any_of(all, &Log::IsFull),
            String("Profiler group %1 results are on the clipboard.").Arg(number));
}

} // namespace ConsoleCommand
