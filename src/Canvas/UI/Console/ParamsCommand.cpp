// Scrambles, resets or compares all parameters at once and puts a table of them on the clipboard.
#include "Canvas/UI/Console/Commands.h"
#include "Canvas/UI/Console/Delegate.h"
#include "Canvas/UI/Console/Manager.h"
#include "Canvas/UI/Console/ParseCommandParamArgsError.h"
#include "Canvas/UI/Native/MessageBox.h"
#include "DSP/Set/DSPSetBase.h"
#include "DSP/Set/Random/ParamRandomizationVisitor.h"
#include "VyxBase/Util/Clipboard.h"

#include <ctime>
#include <variant>

namespace ConsoleCommand {

namespace {

enum class Mode { Scramble, Default, CompToDefault, CompToSeed, Snapshot };
enum class ParamSet { Session, Config, All };

constexpr const char* paramSetNames[] = {"session", "config", "all"};

struct Options {
    Mode mode = Mode::Snapshot;
    ParamSet set = ParamSet::Session;
    bool nonDefault = false;
    unsigned repetitions = 1;
    std::optional<unsigned> seed;

    bool WritesValues() const { return mode == Mode::Scramble || mode == Mode::Default; }
};

Mode GetMode(const String& line) {
    constexpr const char* words[] = {"scramble", "default", "comptodefault", "comptoseed"};
    for (std::size_t i = 0; i < std::size(words); ++i)
        if (line.StartsWith(words[i], false))
            return static_cast<Mode>(i);
    return Mode::Snapshot;
}

bool ReadParamSet(const String& word, ParamSet& set) {
    for (std::size_t i = 0; i < std::size(paramSetNames); ++i) {
        if (word != paramSetNames[i])
            continue;
        set = static_cast<ParamSet>(i);
        return true;
    }
    return false;
}

// What is no argument is passed over.
void ReadArgument(const String& word, Options& options) {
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
    options.mode = GetMode(line);
    const auto words = String::Split(' ', line.Simplified());
    for (std::size_t i = 1; i < words.size(); ++i)
        ReadArgument(words[i].ToLower(), options);
    if (options.mode == Mode::CompToSeed && !options.seed)
        return ParseCommandParamArgsError::MissingSeed();
    if (options.repetitions > 1 && options.seed)
        return ParseCommandParamArgsError::SeedForRepetitions();
    return options;
}

String Fill(String text, std::initializer_list<String> arguments) {
    for (const auto& argument : arguments)
        text = text.Arg(argument);
    return text;
}

String Number(unsigned value) { return String::FromUnsigned(value); }

ParamRandomizationVisitor::Results VisitAll(DSP::DSPSetBase& elements, const Options& options,
                                            std::uint32_t seed) {
    ParamRandomizationVisitor::Results results;
    results.report = Fill("Param snapshot\tFilter = %1\tRandom seed = %2\n",
                          {paramSetNames[static_cast<int>(options.set)], Number(seed)});
    results.report += "Element Name\tParam Type\tParam Name\tSerialization Type\tMin Value\tMax Value\t"
                      "Default Value\tOriginal Value\tNew Value\tChange?\tEqual Default?\tSeed Value\t"
                      "Match Seed?\n";
    RandGeneratorDelegate random(seed);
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

String DescribeMismatch(const String& mismatch) {
    return mismatch.IsEmpty() ? String() : String("First mismatch: %1.  ").Arg(mismatch);
}

String DescribeResults(const Options& options, const ParamRandomizationVisitor::Results& results) {
    const auto& counters = results.counters;
    switch (options.mode) {
    case Mode::Scramble:
        return Fill("Scrambled params %1%2successfully. Paste into Excel for details.",
                    {options.nonDefault ? "to non-default values " : "",
                     options.repetitions == 1 ? "" : String("%1 times ").Arg(Number(options.repetitions))});
    case Mode::Default: return "Set params to default values successfully. Paste into Excel for details.";
    case Mode::CompToDefault:
        return Fill("%1 of %2 params match their default values (%3 have a range that only allow the default "
                    "value). %4Paste into Excel for details.",
                    {Number(counters.atDefault), Number(counters.visited), Number(counters.fixedRange),
                     DescribeMismatch(results.firstDefaultMismatch)});
    case Mode::CompToSeed:
        return Fill("%1 of %2 params match random values for the given seed (%3 have a range that only "
                    "allows a single value, so they'll always match). %4Paste into Excel for details.",
                    {Number(counters.atSeed), Number(counters.visited), Number(counters.fixedRange),
                     DescribeMismatch(results.firstSeedMismatch)});
    case Mode::Snapshot: break;
    }
    return "Paste into Excel to see a snapshot of params.";
}

// For whoever wants to know what ended the process.
void AnnounceRepetition(const Options& options, unsigned repetition, std::uint32_t seed) {
    Util::Clipboard::Set(Fill("Running repetition %1 of %2 with random seed %3 (mode = %4, set = %5, set "
                              "non-default = %6, filter = %7)",
                              {Number(repetition), Number(options.repetitions), Number(seed),
                               Number(static_cast<unsigned>(options.mode)), Number(options.WritesValues()),
                               Number(options.nonDefault), Number(static_cast<unsigned>(options.set))}));
}

} // namespace

void RunParams(Manager& console, const String& line) {
    const auto read = ReadOptions(line);
    if (const auto* error = std::get_if<ParseCommandParamArgsError>(&read)) {
        UI::Native::ShowMessageBox(error->GetDescription(), UI::Native::MessageStyle::Plain);
        return;
    }
    const auto& options = std::get<Options>(read);
    auto& delegate = console.GetDelegate();
    for (unsigned repetition = 0; repetition < options.repetitions; ++repetition) {
        const auto seed = options.seed.value_or(static_cast<std::uint32_t>(std::time(nullptr)));
        AnnounceRepetition(options, repetition + 1, seed);
        const auto results = VisitAll(delegate.GetConsoleElements(), options, seed);
        if (options.WritesValues())
            delegate.ParametersChanged();
        Util::Clipboard::Set(results.report);
        if (repetition + 1 == options.repetitions)
            console.ShowMessageLater(DescribeResults(options, results));
    }
}

} // namespace ConsoleCommand
