// Settings and results of the profilers.
#include "Canvas/UI/Console/Commands.h"
#include "Canvas/UI/Console/ProfilerReport.h"
#include "Canvas/UI/Console/Tokenize.h"
#include "Canvas/UI/Native/MessageBox.h"

namespace ConsoleCommand {

namespace {

using UI::Native::MessageStyle;
using UI::Native::ShowMessageBox;
using Util::Profiler;
using Util::ProfilerSection;

// Reads the profiler afresh, so after a setting command it shows what the profiler now holds, even
// if the argument wasn't a number and nothing changed. The pause is only looked at while logging
// is enabled; with logging off, the line says "off" whether or not it is paused.
void ShowStatus() {
    const auto& profiler = Profiler::Instance();
    const char* logging = !profiler.IsPerfLoggingEnabled() ? "off" : profiler.IsPaused() ? "paused" : "on";
    const String status = "Performance logging: %1\nDropout threshold: %2%\nDropout alerts: %3";
    ShowMessageBox(status.Arg(logging)
                       .Arg(String::FromDouble(profiler.GetDropoutThreshold(), 0))
                       .Arg(profiler.AreDropoutAlertsEnabled() ? "on" : "off"),
                   MessageStyle::Information);
}

void ShowOptions() {
    ShowMessageBox("Quellmark inline profiler supported commands\n\n"
                   "perf status | Shows inline profiler status\n"
                   "perf log <0 or 1>| Enables or disables full data dumps to the clipboard (requires "
                   "reinstantiation)\n"
                   "perf pause <0 or 1>| Pauses or unpauses profiler logging\n"
                   "perf clearlog | Clears logged data from memory\n"
                   "perf threshold <new threshold percent> | Sets dropout threshold\n"
                   "perf showalerts <0 or 1>| Enables or disables dropout alerts\n"
                   "perf list | Shows a list of all registered profilers\n"
                   "perf copylog <profiler name or group index>| Copies the full data log for a profiler or "
                   "profiler group to the clipboard",
                   MessageStyle::Information);
}

// Goes through the sections in key order, so the members of a group stand together. A section of
// group 3 has key 4 and is listed under "Group 3"; sections without a group have key 0 and come
// first, as "Global".
void ShowList() {
    String list = "These are all of the registered profilers.\n";
    // Empty until the first section has been seen, so that even key 0 differs from it and starts a
    // heading.
    std::optional<unsigned> current;
    String parent;
    for (const auto& [key, section] : GetProfilerGroups()) {
        if (key == current) {
            // Each further member is compared with the first one of its group, whose parent was
            // kept. Nullness is compared as well as the text, so a missing parent doesn't pass for
            // an empty name.
            const bool fits =
                section->GetParent() == parent && section->GetParent().IsNull() == parent.IsNull();
            list += ", " + section->GetName() + (fits ? "" : " warning! inconsistent parent within group!");
            continue;
        }
        current = key;
        parent = section->GetParent();
        const String enclosing = parent.IsNull() ? String() : String(" (parent %1)").Arg(parent);
        list += key == 0 ? String("\nGlobal: ")
                         : String("\nGroup ") + String::FromUnsigned(key - 1) + enclosing + ": ";
        list += section->GetName();
    }
    ShowMessageBox(list, MessageStyle::Information);
}

// A number is tried as a group index first, but only counts if that group has members, which
// CopyGroupLog needs. Anything else, even a number without such a group, is looked up as a
// profiler's name.
void CopyLog(const String& wanted) {
    if (wanted.IsEmpty()) {
        ShowMessageBox("You must give a profiler name or index to copy results", MessageStyle::Error);
        return;
    }
    if (const auto group = wanted.ToUnsigned(); group && GetProfilerGroups().contains(*group + 1))
        CopyGroupLog(*group);
    else if (const ProfilerSection* section = Profiler::Instance().FindSection(wanted))
        CopyProfilerLog(*section);
    else
        ShowMessageBox(String("'%1' is not a valid profiler name or group index.").Arg(wanted),
                       MessageStyle::Error);
}

} // namespace

void RunPerf(Manager&, const String& line) {
    auto& profiler = Profiler::Instance();
    // Comes before the keywords are read, so without sections even a plain "perf" gives this error
    // instead of the list of commands.
    if (profiler.GetSections().empty()) {
        ShowMessageBox("There are no profilers registered at this time. You must instrument at least one "
                       "function with a BufferProfiler in order to use the inline profiling tools.",
                       MessageStyle::Error);
        return;
    }
    constexpr unsigned argumentStart = 4; // after "perf"
    const String arguments = line.ToLower().Mid(argumentStart).Trimmed();
    // What follows a keyword, when the line has that one.
    const auto find = [&arguments](const String& keyword) -> std::optional<String> {
        // Only the start has to match. "threshold 80" gives "80", while "threshold" alone gives an
        // empty string and not nullopt, so its branch still runs and shows the status.
        return arguments.StartsWith(keyword) ? std::optional(arguments.Mid(keyword.GetLength()).Trimmed())
                                             : std::nullopt;
    };
    if (arguments == "status") {
        ShowStatus();
    } else if (const auto logging = find("log")) {
        // Zero turns logging off and other numbers turn it on. Text that isn't a number changes
        // nothing, though the message is shown all the same.
        if (const auto value = logging->ToUnsigned())
            profiler.SetPerfLoggingEnabled(*value != 0);
        ShowMessageBox("You must reinstantiate for logging enable/disable to take effect.",
                       MessageStyle::Information);
    } else if (const auto pausing = find("pause")) {
        if (const auto value = pausing->ToUnsigned())
            profiler.SetPaused(*value != 0);
        ShowStatus();
    } else if (arguments == "clearlog") {
        // Drops the samples only; the sections stay registered and the settings stay as they are.
        for (ProfilerSection* section : profiler.GetSections())
            section->ClearSamples();
        ShowMessageBox("Logged data has been cleared.", MessageStyle::Information);
    } else if (const auto threshold = find("threshold")) {
        // ReadNumber leaves out NaN, which no load would compare as above or below.
        if (const auto value = ReadNumber(*threshold))
            profiler.SetDropoutThreshold(static_cast<float>(*value));
        ShowStatus();
    } else if (const auto alerts = find("showalerts")) {
        if (const auto value = alerts->ToUnsigned())
            profiler.SetDropoutAlertsEnabled(*value != 0);
        ShowStatus();
    } else if (arguments == "list") {
        ShowList();
    } else if (const auto wanted = find("copylog")) {
        CopyLog(*wanted);
    } else {
        // A bare "perf" and unknown keywords end here.
        ShowOptions();
    }
}

} // namespace ConsoleCommand
