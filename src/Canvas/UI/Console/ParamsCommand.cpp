// Scrambles, resets or compares all parameters at once and puts a table of them on the clipboard.
#include "Canvas/UI/Console/Commands.h"
#include "Canvas/UI/Console/Delegate.h"
#include "Canvas/UI/Console/Manager.h"
#include "Canvas/UI/Console/ParseCommandParamArgsError.h"
#include "Canvas/UI/Native/MessageBox.h"
#include "DSP/Set/DSPSetBase.h"
#include "DSP/Set/Random/ParamRandomizationVisitor.h"
#include "VyxBase/Util/Clipboard.h"

#include <fmt/format.h>

#include <ctime>
#include <utility>
#include <variant>

namespace ConsoleCommand {

namespace {

// The first four stand in the order of the words in GetMode, which casts an index to this type.
// Snapshot is what remains when no word fits.
enum class Mode { Scramble, Default, CompToDefault, CompToSeed, Snapshot };
// The values are indices into paramSetNames, and ReadParamSet casts back from them, so both must
// keep the same order.
enum class ParamSet { Session, Config, All };

constexpr const char* paramSetNames[] = {"session", "config", "all"};

struct Options {
    Mode mode = Mode::Snapshot;
    ParamSet set = ParamSet::Session;
    bool nonDefault = false;
    unsigned repetitions = 1;
    // When empty, RunParams takes one from the clock for each repetition.
    std::optional<unsigned> seed;

    // Decides both whether the visitor writes and whether the delegate is told of changes.
    bool WritesValues() const { return mode == Mode::Scramble || mode == Mode::Default; }
};

Mode GetMode(const String& line) {
    constexpr const char* words[] = {"scramble", "default", "comptodefault", "comptoseed"};
    // Only the start of the line counts, so "comptodefault" isn't mistaken for "default": it
    // matches at index 2, which is CompToDefault.
    for (std::size_t i = 0; i < std::size(words); ++i)
        if (line.StartsWith(words[i], false))
            return static_cast<Mode>(i);
    return Mode::Snapshot;
}

// Compares exactly, so the word must already be in lower case. Leaves the set untouched if it is
// none of the names.
bool ReadParamSet(const String& word, ParamSet& set) {
    for (std::size_t i = 0; i < std::size(paramSetNames); ++i) {
        if (word != paramSetNames[i])
            continue;
        set = static_cast<ParamSet>(i);
        return true;
    }
    return false;
}

// Ignores unknown words.
void ReadArgument(const String& word, Options& options) {
    // The order of the checks matters: in scramble mode `5x` means 5 repetitions and is never
    // tried as a seed, while `5` is the seed 5. If no number stands before the x, the count stays
    // as it was. `nondefault` has no effect outside scramble and comptoseed.
    if (ReadParamSet(word, options.set))
        return;
    if (word == "nondefault")
        options.nonDefault |= options.mode == Mode::Scramble || options.mode == Mode::CompToSeed;
    else if (options.mode == Mode::Scramble && word.EndsWith("x"))
        options.repetitions = word.Left(word.GetLength() - 1).ToUnsigned().value_or(options.repetitions);
    else if (const auto number = word.ToUnsigned())
        options.seed = number;
}

std::variant<Options, ParseCommandParamArgsError> ReadOptions(const String& line) {
    Options options;
    // Must come before the arguments, since ReadArgument reads them according to the mode.
    options.mode = GetMode(line);
    const auto words = String::Split(' ', line.Simplified());
    // Skips word 0, the command itself. `scramble nondefault 3x` gives Scramble, nonDefault and 3
    // repetitions, with no seed.
    for (std::size_t i = 1; i < words.size(); ++i)
        ReadArgument(words[i].ToLower(), options);
    if (options.mode == Mode::CompToSeed && !options.seed)
        return ParseCommandParamArgsError::MissingSeed();
    // The repetitions would all start from the same seed. `1x` with a seed passes, as it asks for
    // a single run.
    if (options.repetitions > 1 && options.seed)
        return ParseCommandParamArgsError::SeedForRepetitions();
    return options;
}

// Makes one pass over the elements, with one generator for all of them. To compare with an earlier
// scramble, give the same seed, filter and `nondefault`, since the visitor depends on all three.
ParamRandomizationVisitor::Results VisitAll(DSP::DSPSetBase& elements, const Options& options,
                                            std::uint32_t seed) {
    ParamRandomizationVisitor::Results results;
    results.report = String(fmt::format("Param snapshot\tFilter = {}\tRandom seed = {}\n",
                                        paramSetNames[static_cast<int>(options.set)], seed));
    // Tabs separate the headings, so that a spreadsheet puts them into columns. Rows in the report
    // must keep this order.
    results.report += "Element Name\tParam Type\tParam Name\tSerialization Type\tMin Value\tMax Value\t"
                      "Default Value\tOriginal Value\tNew Value\tChange?\tEqual Default?\tSeed Value\t"
                      "Match Seed?\n";
    RandGeneratorDelegate random(seed);
    // Each filter but All leaves out the other kind: Config skips the params, Session the configs,
    // and All sets neither flag.
    ParamRandomizationVisitor visitor(random,
                                      {.avoidDefault = options.nonDefault,
                                       .writeValues = options.WritesValues(),
                                       .skipParam = options.set == ParamSet::Config,
                                       .skipConfig = options.set == ParamSet::Session,
                                       .writeRandom = options.mode == Mode::Scramble},
                                      results);
    elements.SyncParamsFromDSP(); // a write that equals an old copy would be dropped
    for (const auto& [name, element] : elements.GetElements()) {
        visitor.SetElementName(name);
        element->BeginParamChanges();
        element->VisitParams(visitor);
        element->EndParamChanges();
    }
    return results;
}

// Gives an empty string when there is no mismatch, so that the sentence drops out of the message.
std::string DescribeMismatch(const String& mismatch) {
    return mismatch.IsEmpty() ? "" : fmt::format("First mismatch: {}.  ", mismatch.GetView());
}

// Only the comparing modes use the results; the other messages depend on the options alone.
std::string DescribeResults(const Options& options, const ParamRandomizationVisitor::Results& results) {
    const auto& counters = results.counters;
    switch (options.mode) {
    case Mode::Scramble:
        // Both inserted parts bring their own trailing space: with nonDefault and 3 repetitions it
        // reads "Scrambled params to non-default values 3 times successfully."
        return fmt::format("Scrambled params {}{}successfully. Paste into Excel for details.",
                           options.nonDefault ? "to non-default values " : "",
                           options.repetitions == 1 ? "" : fmt::format("{} times ", options.repetitions));
    case Mode::Default: return "Set params to default values successfully. Paste into Excel for details.";
    case Mode::CompToDefault:
        return fmt::format(
            "{} of {} params match their default values ({} have a range that only allow the default "
            "value). {}Paste into Excel for details.",
            counters.atDefault, counters.visited, counters.fixedRange,
            DescribeMismatch(results.firstDefaultMismatch));
    case Mode::CompToSeed:
        return fmt::format(
            "{} of {} params match random values for the given seed ({} have a range that only "
            "allows a single value, so they'll always match). {}Paste into Excel for details.",
            counters.atSeed, counters.visited, counters.fixedRange,
            DescribeMismatch(results.firstSeedMismatch));
    case Mode::Snapshot: break;
    }
    return "Paste into Excel to see a snapshot of params.";
}

// To find out what caused a crash.
void AnnounceRepetition(const Options& options, unsigned repetition, std::uint32_t seed) {
    // Must be set before the pass, so that the clipboard still holds the seed if the pass doesn't
    // end. Mode and filter appear as the numbers of their enums, so 0 stands for scramble and for
    // session.
    Util::Clipboard::Set(
        String(fmt::format("Running repetition {} of {} with random seed {} (mode = {}, set = {:d}, set "
                           "non-default = {:d}, filter = {})",
                           repetition, options.repetitions, seed, static_cast<int>(options.mode),
                           options.WritesValues(), options.nonDefault, static_cast<int>(options.set))));
}

} // namespace

void RunParams(Manager& console, const String& line) {
    const auto read = ReadOptions(line);
    // Bad arguments end the command before any parameter is visited.
    if (const auto* error = std::get_if<ParseCommandParamArgsError>(&read)) {
        UI::Native::ShowMessageBox(error->GetDescription(), UI::Native::MessageStyle::Plain);
        return;
    }
    // Refers into the variant, which must live as long as the loop.
    const auto& options = std::get<Options>(read);
    auto& delegate = console.GetDelegate();
    for (unsigned repetition = 0; repetition < options.repetitions; ++repetition) {
        // A seed from the clock is named in the announcement and in the report, so that the run
        // can be repeated with it.
        const auto seed = options.seed.value_or(static_cast<std::uint32_t>(std::time(nullptr)));
        AnnounceRepetition(options, repetition + 1, seed);
        const auto results = VisitAll(delegate.GetConsoleElements(), options, seed);
        // Comes after the whole pass, so the delegate is called once per repetition and not for
        // each parameter.
        if (options.WritesValues())
            delegate.ParametersChanged();
        // Replaces the announcement. After several repetitions only the last report is left.
        Util::Clipboard::Set(results.report);
        // Only the last repetition leaves a message, since a second one would be dropped while the
        // first is waiting.
        if (repetition + 1 == options.repetitions)
            console.ShowMessageLater(String(DescribeResults(options, results)));
    }
}

} // namespace ConsoleCommand
