/*
 * Feeds whole command lines to the console's Manager and checks what it shows, copies, changes or
 * passes on. The fixture is also the Delegate that the Manager is given: its callbacks are written
 * to events, while the text of dialogs from the fake window system goes to messages. Run executes
 * one line, steps the run loop by hand and returns the messages of that line alone, whereas events
 * pile up until a test takes them. The clipboard, profiler, resource registry and redraw
 * diagnostics are reached through static functions, not through the fixture, so several tests put
 * back what they changed there.
 */
#include "Canvas/UI/Console/Manager.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Console/Commands.h"
#include "Canvas/UI/Console/Delegate.h"
#include "Canvas/UI/FakeWindowSystem.h"
#include "Canvas/UI/Graphics/HotDraw.h"
#include "Canvas/UI/RedrawDiagnostics.h"
#include "Controller/BoolParamMemory.h"
#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"
#include "DSP/Set/DSPSetBase.h"
#include "Platform/Base/RunLoop.h"
#include "VyxBase/Util/Clipboard.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/Profiler.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/GainElement.h"
#include "support/RecordingElementHost.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <span>

namespace ConsoleCommand {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::MatchesRegex;
using testing::StartsWith;

// Holds a single element, Gain. Its three parameters are what the sweeping commands work on, hence
// the "3 of 3" in their messages.
class Elements final : public DSP::DSPSetBase {
public:
    void Initialize(float, DSP::ChannelConfig) override {}

    void OnIdle() override {}

    // Counted so that a test can tell one sync per command from one per parameter.
    void SyncParamsFromDSP() override { ++syncs; }

    std::shared_ptr<DSP::Element> GetElement(const String& name) const override { return elements.at(name); }

    const DSP::ElementMap& GetElements() const override { return elements; }

    DSP::Element* GetDSPElement(const String&) const override { return nullptr; }

    const DSP::ElementMap& GetDSPElements() const override { return elements; }

    Controller::KVCAny ValueForKey(std::string_view) override { return {}; }

    std::set<String> GetKeys() const override { return {}; }

    int syncs = 0;

private:
    // Declared before the map because the element is built with its address. Members are destroyed
    // in reverse order, so the host is still there when the map lets go of the element.
    TestSupport::RecordingElementHost host;
    const DSP::ElementMap elements{{"Gain", std::make_shared<TestSupport::GainElement>(&host)}};
};

class ConsoleTest : public testing::Test, public Delegate {
protected:
    ConsoleTest() {
        // Stands in for the user at a dialog. The lambda reads answer at the time of the call, so
        // a test can change the button between two lines.
        system.pressButton = [this](const String& text, const std::vector<String>&) {
            messages.push_back(text.GetBytes());
            return answer;
        };
        host.Create(nullptr, "", UI::Rect::At(0, 0, 300, 200), false, true, {}, false);
    }

    UI::Frame& GetConsoleFrame() const override { return *host.GetFrame(); }

    DSP::DSPSetBase& GetConsoleElements() const override { return elements; }

    String GetVersionText() const override { return "1.0\n"; }

    std::map<String, String> GetBugReportFields() const override { return {}; }

    // The line is recorded whole behind the prefix, so a test also notices if quotes or spaces
    // were altered on the way.
    void HandleUnknownCommand(const String& line) override { events.push_back("unknown " + line.GetBytes()); }

    void ParametersChanged() override { events.push_back("changed"); }

    // Records the numeric value of the message, so "preset 2 off" means the enumerator with value
    // 2 and enabled being false.
    void SendPresetMessage(PresetMessage message, bool enabled) override {
        events.push_back("preset " + std::to_string(static_cast<int>(message)) + (enabled ? " on" : " off"));
    }

    // Returns the messages that were shown.
    std::vector<std::string> Run(const char* line) {
        console.ExecuteCommandLine(line);
        // Lets work that a command left on the run loop happen before the messages are collected.
        loop.Step();
        // Empties messages as it returns them, so each call reports only its own line.
        return std::exchange(messages, {});
    }

    FakeWindowSystem system;
    // The profiler reads this setting only once, when it is created.
    const bool loggingEnabled = [] {
        // Written before this function asks for the profiler. The result is kept because an
        // instance made earlier in the same process would not have seen the setting, and a test
        // that needs measurements has to know.
        Util::ConfigFile("com.quellmark").SetBool("EnablePerfLogging", true);
        return Util::Profiler::Instance().IsPerfLoggingEnabled();
    }();
    Platform::RunLoop::Manual loop;
    const std::shared_ptr<UI::Canvas> canvas =
        std::make_shared<UI::Canvas>("Test", 0, 0, String(), "UI/Layout", false, UI::FontCacheOptions{});
    // Takes a plain pointer to the canvas, so the canvas must be declared first, which also makes
    // it outlive the host.
    FakeHostWindow host{canvas.get(), "Host", nullptr, nullptr};
    // Mutable because GetConsoleElements is const but hands out a reference through which commands
    // change parameters.
    mutable Elements elements;
    Manager console{*this};
    std::vector<std::string> messages;
    std::vector<std::string> events;
    unsigned answer = 0; // the button that is pressed
};

TEST_F(ConsoleTest, HelpsAndHandsOnWhatItDoesNotKnow) {
    EXPECT_THAT(Run("help"),
                ElementsAre("Type \"help <command>\" for more information on a command:\nbug\ncomptodefault\n"
                            "comptoseed\ncrash2001\ncrash2002\ncv\ndefault\ndesignaid\ndisabledesign\n"
                            "editpalette\nenabledesign\nget\nhelp\nhotdraw\nperf\npreset\npreventdesign\n"
                            "preventdesignoff\nresourcedir\nsavelayout\nscramble\nscriptconsole\nset\n"
                            "snapshot\n"));
    EXPECT_THAT(Run("help bug"), ElementsAre("Opens Jira Create Bug Page"));
    // The space after help yields one empty argument, which is looked up as a command name. Only
    // help with no argument prints the list.
    EXPECT_THAT(Run("help "), ElementsAre("\"\" is not a console command."));
    // Names are compared with regard to case here, although the list contains perf.
    EXPECT_THAT(Run("help Perf"), ElementsAre("\"Perf\" is not a console command."));
    // An empty line, a leading space, another case, an unclosed quote and a longer word that
    // starts with cv all fail to name a command. They reach the delegate unchanged and show no
    // message.
    for (const char* line : {"", " help", "HELP", "\"open", "cvx"}) {
        EXPECT_THAT(Run(line), ElementsAre());
        EXPECT_THAT(std::exchange(events, {}), ElementsAre(std::string("unknown ") + line));
    }
    // Words after cv are ignored, and the clipboard gets the delegate's version text as it is,
    // with its line break.
    Run("cv and more");
    EXPECT_EQ(Util::Clipboard::GetString(), "1.0\n");
}

TEST_F(ConsoleTest, RunsPublishedActions) {
    std::string called;
    // The action empties the very function object that was published, and only then writes to
    // called. It relies on the caller running a copy, since otherwise the closure would be
    // destroyed while it is still executing.
    std::function<void()> withdrawn = [&] { withdrawn = {}, called = "plain"; };
    const std::function<void(std::span<const std::string>)> withArguments = [&](auto arguments) {
        // Writes the number of arguments and then each one behind a comma, so a wrong split shows
        // up as well as a wrong count.
        called = std::to_string(arguments.size());
        for (const auto& argument : arguments)
            called += "," + argument;
    };
    canvas->AddKVCObject("tool", &withdrawn);
    canvas->AddKVCObject("words", &withArguments);
    // An action without parameters does not run when words follow its name. The line counts as
    // unknown, and the action stays published for the next line.
    Run("tool x");
    EXPECT_THAT(std::exchange(events, {}), ElementsAre("unknown tool x"));
    // Quotes are taken off before the name is looked up.
    Run("\"tool\"");
    EXPECT_EQ(called, "plain");
    Run("words");
    EXPECT_EQ(called, "0");
    // The name itself is not passed on, and the quoted words stay together: two arguments, a and b
    // c.
    Run("words a 'b c'");
    EXPECT_EQ(called, "2,a,b c");
    // Lines that ran an action are not reported to the delegate as well.
    EXPECT_THAT(events, ElementsAre());
}

TEST_F(ConsoleTest, SetsAndGetsValuesByPath) {
    Controller::BoolParamMemory flag(false);
    Controller::FloatParamMemory size("m", 1, {0, 10});
    canvas->AddKVCObject("flag", Controller::MakeKVCAny(&flag));
    canvas->AddKVCObject("size", Controller::MakeKVCAny(&size));
    Run("set flag Yes");
    EXPECT_THAT(Run("get flag"), ElementsAre("`flag` is `true`"));
    // A number other than a truth value is refused for a bool parameter, and the message names the
    // path.
    EXPECT_THAT(Run("set flag 2"), ElementsAre(StartsWith("flag requires a true or false value")));
    // A comma serves as the decimal point, so 1,5 is stored as 1.5 and read back with six
    // decimals.
    Run("set size 1,5");
    EXPECT_THAT(Run("get size"), ElementsAre("`size` is `1.500000`"));
    EXPECT_THAT(Run("set size nan"), ElementsAre(StartsWith("size requires a numeric value")));
    // Infinity passes as a number and ends up at 10, the top of the range given above, while nan
    // is refused.
    Run("set size inf");
    EXPECT_EQ(size.GetValue(), 10);
    Controller::EnumParamMemory room(0, {"Hall", "Plate"});
    canvas->AddKVCObject("room", Controller::MakeKVCAny(&room));
    // Choices are matched without regard to case and stored as an index, here 1. Reading the value
    // back gives the spelling from the list.
    EXPECT_THAT(Run("set room PLATE"), ElementsAre());
    EXPECT_EQ(room.GetValue(), 1u);
    EXPECT_THAT(Run("get room"), ElementsAre("`room` is `Plate`"));
    EXPECT_THAT(Run("set room box"),
                ElementsAre("`box` isn't an allowed value for `room`. Possible values are `Hall`, `Plate`"));
    EXPECT_THAT(Run("get nothing"), ElementsAre("I couldn't find a value to get at path `nothing`"));
    EXPECT_THAT(Run("set nothing 1"), ElementsAre("I couldn't find a value to set at path `nothing`"));
    // Too few words and too many both lead to the usage text, which repeats the line as typed.
    EXPECT_THAT(Run("set"), ElementsAre("Expected something like `set dsp.processor.param 3`, got `set`"));
    EXPECT_THAT(Run("get a b"),
                ElementsAre("Expected something like `get dsp.processor.param`, got `get a b`"));
}

TEST_F(ConsoleTest, SweepsAllParameters) {
    // The seed makes the run repeatable, and nondefault keeps every value away from its default,
    // which the comparisons below depend on.
    EXPECT_THAT(Run("scramble 42 nondefault"),
                ElementsAre("Scrambled params to non-default values successfully. Paste into Excel for "
                            "details."));
    EXPECT_THAT(Util::Clipboard::GetString().GetBytes(),
                StartsWith("Param snapshot\tFilter = session\tRandom seed = 42\nElement Name\t"));
    // One sync for the whole sweep, not one for each parameter.
    EXPECT_EQ(elements.syncs, 1);
    // The words may come in another order and another case than in the scramble line. The same
    // seed and filter lead to the same values, so all three match.
    EXPECT_THAT(Run("comptoseed NonDefault 42"), ElementsAre(StartsWith("3 of 3 params match random")));
    // Active defaults to 1, and a bool that must differ from its default can only be 0, so this
    // mismatch is certain for any seed.
    EXPECT_THAT(Run("comptodefault"), ElementsAre(HasSubstr("First mismatch: Element Gain bool param Active "
                                                            "value 0 default 1.  Paste")));
    Run("default");
    EXPECT_THAT(Run("comptodefault"), ElementsAre(StartsWith("3 of 3 params match their default values (")));
    // Five lines have run, and two reported a change, as scramble and default do. Comparing alters
    // nothing and reports nothing.
    EXPECT_THAT(events, ElementsAre("changed", "changed"));
    // Zero rounds do nothing and show no message.
    EXPECT_THAT(Run("scramble 0x"), ElementsAre());
    // Of two repeat counts the later one applies, so this is five rounds.
    EXPECT_THAT(Run("scramble 2x 5x"), ElementsAre(StartsWith("Scrambled params 5 times successfully")));
    // A seed is refused together with more than one round.
    EXPECT_THAT(Run("scramble 3x 42"), ElementsAre(StartsWith("When scrambling params with more than one")));
    EXPECT_THAT(Run("comptoseed"), ElementsAre(StartsWith("When comparing to a seed, a random seed must")));
}

TEST_F(ConsoleTest, SwitchesDevelopersAids) {
    auto& diagnostics = UI::RedrawDiagnostics::Get();
    Run("hotdraw Caps");
    EXPECT_EQ(diagnostics.mode, 1u);
    Run("hotdraw on now");
    Run("hotdraw blue");
    // Sets the flag alone, in capitals too. The mode is still 1 after this line and the two before
    // it.
    Run("hotdraw TEXTONLY 1");
    EXPECT_EQ(diagnostics.mode, 1u);
    EXPECT_TRUE(diagnostics.flag);
    // The diagnostics object is shared, so mode and flag are also put back for whatever runs next.
    Run("hotdraw off");
    Run("hotdraw textonly 0");
    EXPECT_EQ(diagnostics.mode, 0u);

    // Only the last two lines send a message. A preset word without on or off counts as on, while
    // a missing word or an unreadable state sends nothing.
    for (const char* line : {"preset", "preset verbose maybe", "preset STATUS", "preset verbose off"})
        Run(line);
    EXPECT_THAT(events, ElementsAre("preset 0 on", "preset 2 off"));

    Run("enabledesign");
    Run("preventdesign");
    // Each fallback value is the opposite of what is expected, so a setting that was never written
    // would fail the check.
    EXPECT_TRUE(canvas->GetSettings()->GetBool("RuntimeDesignEnable", false));
    EXPECT_TRUE(canvas->GetSettings()->GetBool("PreventRuntimeDesign", false));
    Run("disabledesign");
    Run("preventdesignoff");
    EXPECT_FALSE(canvas->GetSettings()->GetBool("RuntimeDesignEnable", true));
    EXPECT_FALSE(canvas->GetSettings()->GetBool("PreventRuntimeDesign", true));
    Run("designaid");
    EXPECT_TRUE(canvas->liveDesignRequested);
    Run("bug Crash when & is typed"); // does nothing without an address for reports
}

TEST_F(ConsoleTest, PutsAFolderInFrontOfTheResources) {
    const TemporaryFolder folder;
    auto& registry = Util::ResourceRegistry::Instance();
    std::filesystem::create_directories(folder / "packed/UI");
    const auto getFolder = [&registry] { return registry.GetOverrideFolder().ToPortable().GetBytes(); };
    const std::string existing = "resourcedir " + folder.GetPath();
    EXPECT_THAT(Run(existing.c_str()), ElementsAre());
    EXPECT_EQ(getFolder(), folder.GetPath());
    // Blanks after the name are not the same as no argument: the folder stays as it was.
    EXPECT_THAT(Run("resourcedir  "), ElementsAre());
    EXPECT_EQ(getFolder(), folder.GetPath());

    const std::string missing = "resourcedir " + (folder / "new/one");
    // Button 1 declines the offer. A second message says that nothing was created, and not even
    // the parent folder new appears.
    answer = 1;
    EXPECT_THAT(Run(missing.c_str()),
                ElementsAre(HasSubstr("does not exist. Create it"), HasSubstr("was not created")));
    EXPECT_FALSE(std::filesystem::exists(folder / "new"));
    // Button 0 accepts, so the question is the only message and the new folder takes over, with a
    // closing slash.
    answer = 0;
    EXPECT_THAT(Run(missing.c_str()), ElementsAre(HasSubstr("does not exist. Create it")));
    EXPECT_EQ(getFolder(), folder / "new/one/");
    // Without an argument the override is removed. This also keeps the shared registry from
    // pointing at a temporary folder that is about to go.
    Run("resourcedir");
    EXPECT_TRUE(registry.GetOverrideFolder().IsNull());
}

TEST_F(ConsoleTest, PutsTablesOfMeasurementsOnTheClipboard) {
    ASSERT_TRUE(loggingEnabled);
    // An empty group makes All a global section, and the other two join group 0. They name their
    // parent as all, which finds All in spite of the case.
    Util::ProfilerSection all("All", {}, 44100), first("One", 0, 44100, "all"),
        second("Two", 0, 44100, "all");
    // All runs twice, One once and Two three times. The uneven counts force gaps into the table of
    // the group.
    for (auto* section : {&all, &all, &first, &second, &second, &second}) {
        // 441 samples at 44100 Hz last 10 ms, the buffer time expected in the tables below.
        // Elapsed time and load vary from run to run, so only their format is checked.
        section->Start(441);
        section->Stop();
    }
    EXPECT_THAT(Run("perf copylog all"), ElementsAre("Profiler All results are on the clipboard."));
    EXPECT_THAT(Util::Clipboard::GetString().GetBytes(),
                MatchesRegex("Profiler All\nSampling rate 44100 Hz\n\n"
                             "Samples\tElapsed \\(ms\\)\tBuffer Time \\(ms\\)\t% CPU\n"
                             "(441\t[0-9]+.[0-9][0-9]\t10.00\t[0-9]+.[0-9]\n)+"));
    EXPECT_THAT(Run("perf copylog 0"), ElementsAre("Profiler group 0 results are on the clipboard."));
    // Row n holds the nth run of each section. One is blank from the second row on, and the third
    // has only Two's elapsed time: with no run of the parent there are no samples or buffer time,
    // and so no percentage.
    EXPECT_THAT(Util::Clipboard::GetString().GetBytes(),
                MatchesRegex("Profiler group 0: One, Two\nParent profiler: All\nSampling rate 44100 Hz\n\n"
                             "All\t\t\t\t\tOne\t\t\tTwo\t\n"
                             "Samples\tBuffer Time \\(ms\\)\tElapsed \\(ms\\)\t% CPU\t\t"
                             "Elapsed \\(ms\\)\t% CPU\t\tElapsed \\(ms\\)\t% CPU\n"
                             "441\t10.00\t[0-9.]+\t[0-9.]+\t\t[0-9.]+\t[0-9.]+\t\t[0-9.]+\t[0-9.]+\n"
                             "441\t10.00\t[0-9.]+\t[0-9.]+\t\t\t\t\t[0-9.]+\t[0-9.]+\n"
                             "\t\t\t\t\t\t\t\t[0-9.]+\t\n"));
    // Constructing a section registers it. At 48000 Hz it no longer fits group 0, and the group is
    // refused as a whole.
    Util::ProfilerSection other("Other", 0, 48000);
    EXPECT_THAT(Run("perf copylog 0"), ElementsAre(HasSubstr("don't have a consistent sampling rate")));
}

TEST_F(ConsoleTest, ShowsProfilersAndTheirSettings) {
    // Holds only while no section is registered, so those of earlier tests must have withdrawn
    // when they were destroyed.
    EXPECT_THAT(Run("perf status"), ElementsAre(StartsWith("There are no profilers registered")));
    auto& profiler = Util::Profiler::Instance();
    const Util::ProfilerSection global("All", {}, 48000);
    // Only One names a parent, which is what sets off the warning about the group.
    const Util::ProfilerSection first("One", 0, 48000, "all"), second("Two", 0, 48000);
    EXPECT_THAT(
        Run("perf list"),
        ElementsAre("These are all of the registered profilers.\n\nGlobal: All\nGroup 0 (parent all): "
                    "One, Two warning! inconsistent parent within group!"));
    // Kept and restored below because the profiler is a shared instance.
    const float threshold = profiler.GetDropoutThreshold();
    EXPECT_THAT(Run("perf threshold nan"), ElementsAre(HasSubstr("Dropout threshold: 85%")));
    // Two spaces and a capital letter are tolerated, and 87.5 is shown rounded as 88%.
    EXPECT_THAT(Run("perf  Threshold 87.5"), ElementsAre(HasSubstr("Dropout threshold: 88%")));
    profiler.SetDropoutThreshold(threshold);
    EXPECT_THAT(Run("perf showalerts 1"), ElementsAre(HasSubstr("Dropout alerts: on")));
    profiler.SetDropoutAlertsEnabled(false);
    EXPECT_THAT(Run("perf copylog"), ElementsAre("You must give a profiler name or index to copy results"));
    // Only group 0 exists, and no section is called 1.
    EXPECT_THAT(Run("perf copylog 1"), ElementsAre("'1' is not a valid profiler name or group index."));
    // The name is found in any case, but the section was never started, so there is nothing to
    // copy.
    EXPECT_THAT(Run("perf copylog ALL"), ElementsAre(StartsWith("Profiler All has no results to report. ")));
    EXPECT_THAT(Run("perf copylog 0"), ElementsAre(StartsWith("None of the profilers in group 0 (or its")));
    EXPECT_THAT(Run("perf enablelogging"), ElementsAre(StartsWith("Quellmark inline profiler supported")));
}

} // namespace

} // namespace ConsoleCommand
