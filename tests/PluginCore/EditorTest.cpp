/*
 * Exercises the plug-in's editor from both sides: as the host, by opcodes sent through FakeHost,
 * and as the window, by callbacks and counters of the TestWindow behind it. Opcode 29 opens the
 * editor, closes it and asks about it. Idle work on another thread acts on many changes only
 * later, so the tests poll for the outcome with WaitFor, and take MainLock where that work must
 * stand still.
 */
#include "Analytics/AnalyticsManager.h"
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Command/CommandManager.h"
#include "Canvas/UI/Command/EnableAnalyticsCommand.h"
#include "Canvas/UI/Command/PostEventCommand.h"
#include "Canvas/UI/FakeWindowSystem.h"
#include "Controller/StringParamConfigFile.h"
#include "Platform/Base/MainLock.h"
#include "Platform/Base/RunLoop.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/FakeHost.h"
#include "PluginCore/TestProduct.h"
#include "VyxBase/Util/ConfigFile.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <sys/utsname.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <future>
#include <string>
#include <thread>

using testing::ElementsAre;
using TestSupport::FakeHost;
using TestSupport::TestWindow;

namespace {

// Each test gets a host of its own, whose instance has had opcode 5 but has no editor yet. A test
// may end with the editor open, since the host deletes the instance in any case.
class EditorTest : public testing::Test {
protected:
    EditorTest() { host.Call(5, FakeHost::ui); }

    // The request stays 0, which means open. The status is returned unchecked, because some tests
    // open an editor that is already open and expect a refusal.
    unsigned Open() {
        HostRecords::Editor request{};
        request.parentView = &parent;
        return host.Call(29, FakeHost::ui, &request);
    }

    // Returns the whole record, as the answer comes back in its fields. Unlike Open, it fails the
    // test when the status is not HostStatusOk.
    HostRecords::Editor Ask(std::uint32_t question) {
        HostRecords::Editor request{};
        request.request = question;
        EXPECT_EQ(host.Call(29, FakeHost::ui, &request), HostStatusOk);
        return request;
    }

    // Null while no editor is open, so tests also use it to see whether a close has happened.
    TestWindow* GetWindow() { return static_cast<TestWindow*>(host.GetPlugin().GetEditor().GetWindow()); }

    // Waits until the idle work has made the condition true.
    static void WaitFor(const std::function<bool()>& condition) {
        // Looks up to 1000 times, 10 ms apart, so it gives up after some ten seconds. The lock is
        // let go before each sleep, or the idle work could not get on.
        for (int i = 0; i < 1000; ++i) {
            {
                const std::lock_guard lock(Platform::MainLock::Get());
                if (condition())
                    return;
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        // This marks the test as failed but doesn't stop it, so the caller goes on with the
        // condition still unmet.
        ADD_FAILURE() << "Nothing has happened";
    }

    // Only the address is used, to be compared with the view that the editor reports. Declared
    // before host, it outlives the instance that was given the pointer.
    int parent = 0;
    FakeHost host;
};

TEST_F(EditorTest, OpensOnceAtATime) {
    constexpr std::uint32_t close = 1, getView = 6;
    EXPECT_EQ(Ask(getView).nativeView, nullptr);
    // The second pass shows that a closed editor can be opened again and refuses a second opening
    // as before.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(Open(), HostStatusOk);
        EXPECT_EQ(Open(), HostStatusNoEditor);
        EXPECT_EQ(Ask(getView).nativeView, &parent);
        Ask(close);
        EXPECT_EQ(GetWindow(), nullptr);
    }
    // With the lock held no idle work is halfway through, so the two counts can't differ by a
    // stretch that has begun but not ended.
    const std::lock_guard noneRuns(Platform::MainLock::Get());
    EXPECT_EQ(host.calls[5], host.calls[4]); // each stretch of UI code has an end
}

// A question still finds its editor when it returns.
TEST_F(EditorTest, EndsItsQuestionsBeforeItCloses) {
    constexpr std::uint32_t close = 1;
    auto& loop = Platform::RunLoop::Get();
    // Returns once a question is open. The condition of the Wait is never true, so only closing
    // the editor can end it, with false. The posted function runs inside that Wait and fulfils the
    // promise, which proves that the question has started.
    const auto ask = [&] {
        std::promise<void> asking;
        Open();
        {
            const std::lock_guard lock(Platform::MainLock::Get());
            // The window is captured as it is now, to show after the Wait that the editor has not
            // yet let go of it.
            GetWindow()->onRefresh = [&, window = GetWindow()] {
                loop.Post([&] { asking.set_value(); });
                EXPECT_FALSE(loop.Wait([] { return false; }));
                EXPECT_EQ(GetWindow(), window);
            };
            host.GetPlugin().RefreshEditor();
        }
        asking.get_future().wait();
    };
    ask();
    // Comes from this thread while the question waits on another, so it can let the question
    // finish first and the window is gone when it returns.
    Ask(close);
    EXPECT_EQ(GetWindow(), nullptr);
    ask(); // and once more for the fixture, which deletes the instance
}

// Users may close a host's window that the question doesn't block.
TEST_F(EditorTest, ClosesLaterFromInsideItsQuestion) {
    constexpr std::uint32_t close = 1;
    Open();
    // Starts as true, so the check at the end fails unless the Wait has really come back with
    // false.
    bool answered = true;
    {
        const std::lock_guard lock(Platform::MainLock::Get());
        GetWindow()->onRefresh = [&] {
            auto& loop = Platform::RunLoop::Get();
            // Posted to the loop, the close runs inside the Wait that it has to end. It can't wait
            // for the question here without blocking itself, so the window goes only after the
            // question has returned, and the test polls for that.
            loop.Post([&] { Ask(close); });
            answered = loop.Wait([] { return false; });
        };
        host.GetPlugin().RefreshEditor();
    }
    WaitFor([this] { return !GetWindow(); });
    EXPECT_FALSE(answered);
}

TEST_F(EditorTest, StaysWhileTheAudioSideSpeaksToIt) {
    Open();
    std::promise<void> speaking;
    std::atomic<bool> isClosed = false;
    // Holds the audio call inside the window for 50 ms while the other thread closes the editor.
    // The close must not return before this callback does, so isClosed, set right after it, has to
    // be false still when the sleep ends.
    GetWindow()->onProcessingChange = [&] {
        speaking.set_value();
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        EXPECT_FALSE(isClosed);
    };
    std::thread audio([this] {
        HostRecords::ProcessingActive active{1, 1};
        host.Call(21, FakeHost::audio, &active);
    });
    // Closing starts only when the audio thread is known to be inside the callback; otherwise the
    // close could win and test nothing.
    speaking.get_future().wait();
    Ask(HostRecords::Editor::Close);
    isClosed = true;
    audio.join();
}

TEST_F(EditorTest, TellsTheHostWhatThereIsToSave) {
    host.Call(5, FakeHost::ui);
    Open();
    auto& context = static_cast<TestSupport::TestContext&>(host.GetPlugin().GetContext());
    const auto element = host.GetPlugin().GetTransform().GetDSPSet().GetElement("Second");
    // Waits for the next look at the context.
    const auto countCallsAfter = [&](const std::function<void()>& change) {
        // The change and the reading of looks share one lock, so the next look is sure to come
        // after the change. It is released before WaitFor so that the idle work can take that
        // look.
        std::unique_lock lock(Platform::MainLock::Get());
        change();
        const int looks = context.looks;
        lock.unlock();
        WaitFor([&] { return context.looks > looks; });
        return host.GetCalls(static_cast<unsigned>(HostCall::StateChanged));
    };
    const auto nothing = [] {};
    // Both changes are made before the save, so the saved state holds them and the host needs no
    // further notice.
    const auto save = [&] {
        context.text = "saved";
        element->SetParamByName(Plugin::Side::UI, "Level", 0.25f);
        EXPECT_FALSE(host.Save().empty());
    };
    // A value that is no parameter counts, even if the look at the context just after it finds nothing new.
    const auto changeAndClose = [&] {
        element->SetParamByName(Plugin::Side::UI, "Level", 0.5f);
        Ask(HostRecords::Editor::Close);
    };
    // The counts add up over the test: 0 at first, 1 for the new text, still 1 after an idle look
    // and after a save, and 2 for the level changed just before the close.
    EXPECT_EQ(countCallsAfter(nothing), 0);
    EXPECT_EQ(countCallsAfter([&] { context.text = "new"; }), 1);
    EXPECT_EQ(countCallsAfter(nothing), 1);
    EXPECT_EQ(countCallsAfter(save), 1);
    EXPECT_EQ(countCallsAfter(changeAndClose), 2);
}

// Two threads ask whatever hosts ask, while the idle work runs on a third.
TEST_F(EditorTest, SurvivesTwoThreadsAndItsOwnIdleWork) {
    const auto ask = [this](unsigned side, int round) {
        // The value runs through 0, 0.5 and 1 from round to round.
        host.SetValue(side, 0, static_cast<float>(round % 3) / 2);
        HostRecords::Value meter{static_cast<std::uint32_t>(round % 6), 0.5f};
        host.Call(15, side, &meter);
        HostRecords::ProcessingActive active{round % 2 == 0, round % 5 == 0};
        host.Call(21, side, &active);
        // One zeroed record of 512 bytes serves all these opcodes in turn, so a later one may find
        // what an earlier one has written.
        std::uint32_t record[128] = {};
        for (const unsigned opcode : {2, 3, 8, 10, 12, 14, 16, 18, 19, 20, 25, 34, 38, 39, 40, 42})
            host.Call(opcode, side, record);
        // Rounds 0, 20, 40 and so on ask for 96000 Hz and the others for 48000, so the rate really
        // changes now and then.
        HostRecords::AudioConfiguration configuration{round % 20 ? 48000.0f : 96000.0f, 1};
        host.Call(17, side, &configuration);
    };
    std::atomic<bool> stop = false;
    std::thread audio([&] {
        for (int i = 0; !stop; ++i) {
            ask(FakeHost::audio, i);
            host.Process(64);
        }
    });
    // Only each third round closes the editor, so Open is often refused and its status is left
    // unchecked.
    for (int i = 0; i < 200; ++i) {
        Open();
        ask(FakeHost::ui, i);
        host.GetPlugin().SetHostValueCallback([i](Plugin::Side, std::uint32_t) { return i % 2; });
        EXPECT_TRUE(host.Restore(host.Save()));
        if (i % 3 == 0)
            Ask(HostRecords::Editor::Close);
    }
    // The audio thread loops until it sees this, so it must come before the join.
    stop = true;
    audio.join();
}

TEST_F(EditorTest, KeepsItsCanvas) {
    auto& plugin = host.GetPlugin();
    // Opens and closes twice, to show that the second opening takes up the canvas of the first:
    // the context lists a single one, and the closed editor still holds it.
    for (int i = 0; i < 2; ++i) {
        Open();
        Ask(HostRecords::Editor::Close);
    }
    const std::lock_guard lock(Platform::MainLock::Get());
    auto& canvas = *plugin.GetEditor().GetCanvas();
    EXPECT_THAT(static_cast<TestSupport::TestContext&>(plugin.GetContext()).canvases, ElementsAre(&canvas));
    EXPECT_TRUE(canvas.HasMasterUpdateTimer());

    auto& commands = canvas.GetCommandManager();
    // Ends with false, so analytics is off again for the rest of the test.
    for (const bool enabled : {true, false}) {
        EXPECT_TRUE(commands.Invoke(Command::EnableAnalyticsCommand(enabled)));
        EXPECT_EQ(plugin.GetAnalyticsManager().IsEnabled(), enabled);
    }
    EXPECT_TRUE(commands.Invoke(Command::PostEventCommand()));
    // An invocation made from the name alone is refused, while the command's own class builds one
    // that works.
    EXPECT_FALSE(commands.Invoke(Command::CommandInvocation(Command::PostEventCommand::Name)));
}

TEST_F(EditorTest, AsksToBeMadeAnewWhenItsFilesChange) {
    const TemporaryFolder folder;
    // The line ends are mixed: \r\n after the first name and a lone \r before the second. Both
    // names must still be found without them.
    std::ofstream(folder / "reinstantiate.txt") << "first\r\n\rsecond\n";
    const std::string files[] = {folder / "first", folder / "second"};
    for (const auto& file : files)
        std::ofstream(file) << "old";
    Open();
    auto& setting = host.GetPlugin().GetEditor().GetCanvas()->GetResourceOverridePath();
    // Swaps the path under the lock and keeps the old value, which the end of the test puts back.
    const auto former = [&] {
        const std::lock_guard lock(Platform::MainLock::Get());
        const String value = setting.GetValue();
        setting.Set(String(folder.GetPath()));
        return value;
    }();
    for (const auto& file : files) {
        // Counted before the file is touched, and compared exactly, as one change should lead to
        // one call. The second file has its turn only after the first has been reported.
        const auto before = host.GetCalls(21);
        std::filesystem::last_write_time(file, std::filesystem::last_write_time(file) +
                                                   std::chrono::milliseconds(1)); // also within a second
        WaitFor([&] { return host.GetCalls(21) == before + 1; });
    }
    const std::lock_guard lock(Platform::MainLock::Get());
    setting.Set(former);
}

TEST_F(EditorTest, HandsOnWhatTheHostHasForIt) {
    HostRecords::KeyEvent key{'a', 0, 0, 0, 0, 7};
    char text[] = "Drums";
    // The text goes by its length and not by its terminator: 3 of Drums gives Dru.
    HostRecords::Selector selector{0x800523BC, 3, text};
    // Without an editor a key is accepted but left unhandled, whereas a selector is refused.
    EXPECT_EQ(host.Call(30, FakeHost::ui, &key), HostStatusOk);
    EXPECT_EQ(key.handled, 0u);
    EXPECT_EQ(host.Call(42, FakeHost::ui, &selector), HostStatusNoEditor);
    Open();
    host.Call(30, FakeHost::ui, &key);
    EXPECT_EQ(key.handled, 1u);
    EXPECT_EQ(host.Call(42, FakeHost::ui, &selector), HostStatusOk);
    EXPECT_EQ(GetWindow()->text, "Dru");
    selector.selector = 0x8070A002;
    EXPECT_EQ(host.Call(42, FakeHost::ui, &selector), HostStatusOk);
    // With an editor open, a selector that isn't served gets a status of its own, distinct from
    // that of a missing editor.
    selector.selector = 1;
    EXPECT_EQ(host.Call(42, FakeHost::ui, &selector), HostStatusNotServed);
}

// The editor reopens at once on the host's own thread, else with the next idle work.
TEST_F(EditorTest, OpensAgainAfterANewAudioConfiguration) {
    Open();
    // Marks this window. A new one starts with an empty text, so an empty text below proves that
    // the window was replaced.
    GetWindow()->text = "first";
    HostRecords::AudioConfiguration configuration{96000, 1};
    host.Call(17, FakeHost::ui, &configuration);
    ASSERT_NE(GetWindow(), nullptr);
    EXPECT_EQ(GetWindow()->text, "");
    EXPECT_EQ(GetWindow()->GetPlacement().parentView, &parent);

    GetWindow()->text = "former";
    configuration.sampleRate = 48000;
    // Set just before the change, to show that parameter values survive a new configuration.
    host.SetValue(FakeHost::ui, 0, 0.75f);
    // The join ends the host's call before the checks, but from a foreign thread the window is
    // replaced only later. It may be null in between, hence the test for null in the condition.
    std::thread([&] { host.Call(17, FakeHost::ui, &configuration); }).join();
    EXPECT_EQ(host.GetValue(FakeHost::ui, 0), 0.75f);
    WaitFor([this] { return GetWindow() && GetWindow()->text.IsEmpty(); });
    EXPECT_EQ(GetWindow()->GetPlacement().parentView, &parent);
}

TEST_F(EditorTest, ShowsWhatTheHostHasChanged) {
    Open();
    for (const auto side : {FakeHost::ui, FakeHost::audio}) {
        GetWindow()->refreshes = 0;
        // The sides are 1 for ui and 0 for audio, so the values are 0.25 and then 0.5, and the
        // second call is a real change too.
        host.SetValue(side, 0, 0.5f - 0.25f * float(side));
        WaitFor([this] { return GetWindow()->refreshes > 0; });
    }
}

TEST_F(EditorTest, ReportsGesturesWhileItIsOpen) {
    const auto element = host.GetPlugin().GetTransform().GetDSPSet().GetElement("First");
    const auto grab = [&] {
        host.GetPlugin().NotifyParamGestureBegin(element.get(), "Mode");
        host.GetPlugin().NotifyParamGestureEnd(element.get(), "Mode");
    };
    // Without an editor, gestures are not passed on to the host.
    grab();
    EXPECT_TRUE(host.notifications.empty());
    Open();
    grab();
    ASSERT_EQ(host.notifications.size(), 2u);
    // Kind 0 is the begin and kind 2 the end; Mode of First is parameter 2.
    EXPECT_EQ(host.notifications[0].kind, 0u);
    EXPECT_EQ(host.notifications[1].kind, 2u);
    EXPECT_EQ(host.notifications[1].index, 2u);

    // A gesture that goes on while the editor closes still ends.
    host.GetPlugin().NotifyParamGestureBegin(element.get(), "Mode");
    Ask(HostRecords::Editor::Close);
    host.GetPlugin().NotifyParamGestureEnd(element.get(), "Mode");
    ASSERT_EQ(host.notifications.size(), 4u);
    EXPECT_EQ(host.notifications[3].kind, 2u);
}

TEST_F(EditorTest, TellsTheHostWhichParameterIsUnderTheMouse) {
    Open();
    // The x coordinate sets how many controls the test window reports there. Only a single control
    // gives an answer; for none or two, found becomes 0 and index keeps its 99.
    for (const std::int32_t controls : {0, 1, 2}) {
        HostRecords::ParameterAtPoint point{controls, 0, 99, 99};
        EXPECT_EQ(host.Call(16, FakeHost::ui, &point), HostStatusOk);
        EXPECT_EQ(point.found, controls == 1 ? 1u : 0u);
        EXPECT_EQ(point.index, controls == 1 ? 2u : 99u);
    }

    // A kind of mouse event with its buttons, and what the host should receive: nothing, or an
    // event number with a flag.
    struct Case {
        std::uint32_t kind, buttons;
        bool isSent;
        std::uint32_t event, flag;
    };

    // Kinds 3 to 5 repeat 0 to 2 with the flag set. Kind 6 depends on the buttons: none sends
    // nothing, 1 sends flag 0 and 4 sends flag 1.
    const Case cases[] = {{0, 0, true, 0, 0}, {1, 0, true, 2, 0},  {2, 0, false, 0, 0}, {3, 0, true, 0, 1},
                          {4, 0, true, 2, 1}, {5, 0, false, 0, 0}, {6, 0, false, 0, 0}, {6, 1, true, 1, 0},
                          {6, 4, true, 1, 1}, {7, 0, false, 0, 0}};
    const auto controls = GetWindow()->GetControlsAt(2, 0);
    for (const auto& each : cases) {
        host.mouseEvents.clear();
        // The bits 0x18 are modifiers beside the buttons. The host gets them apart, as 0x10 and
        // 0x08, and without the button bits.
        EXPECT_EQ(host.GetPlugin().GetEditor().SendParameterMouseEventToHost(each.kind, each.buttons | 0x18,
                                                                             controls),
                  each.isSent)
            << each.kind;
        ASSERT_EQ(host.mouseEvents.size(), each.isSent ? 1u : 0u);
        if (!each.isSent)
            continue;
        const auto& event = host.mouseEvents[0];
        EXPECT_EQ(event.event, each.event) << each.kind;
        EXPECT_EQ(event.flag, each.flag) << each.kind;
        EXPECT_THAT(event.modifiers, ElementsAre(0x10, 0x08, 0, 0));
        EXPECT_EQ(event.count, 2u);
        EXPECT_EQ(event.indices[0], 2u);
        EXPECT_EQ(event.indices[1], 0u);
    }
    // With no controls there is no parameter to name, so nothing is sent.
    EXPECT_FALSE(host.GetPlugin().GetEditor().SendParameterMouseEventToHost(0, 0, {}));
}

TEST_F(EditorTest, ShowsVersionAndLanguage) {
    auto& plugin = host.GetPlugin();
    auto& editor = plugin.GetEditor();
    utsname machine{};
    uname(&machine);
    // The expected text depends on the machine that runs the test; whatever isn't aarch64 counts
    // as Intel.
    const String platform = machine.machine == std::string("aarch64") ? "Linux64.ARM.SA" : "Linux64.Intel.SA";
    EXPECT_EQ(editor.GetVersionText(false), String("v1.2.3.4.%1").Arg(platform));
    EXPECT_EQ(editor.GetVersionText(true), String("v1.2.3.4\n%1").Arg(platform));

    // A list such as de:en gives its first entry. The form de_DE.UTF-8 is not cut down to de but
    // falls back to en, as ko does.
    for (const auto& [system, code] : {std::pair("de:en", "de"), {"de_DE.UTF-8", "en"}, {"ko", "en"}}) {
        setenv("LANGUAGE", system, 1);
        EXPECT_EQ(editor.GetLanguageCode(), code);
    }
    // The setting goes before the environment: JA is taken although LANGUAGE still says ko, and pt
    // falls back to en.
    for (const auto& [setting, code] : {std::pair("JA", "JA"), {"pt", "en"}}) {
        plugin.GetProductSettings().SetString("Lang", setting);
        EXPECT_EQ(editor.GetLanguageCode(), code);
    }
    plugin.GetProductSettings().Remove("Lang");
    EXPECT_FALSE(editor.OpenHelpFile());

    // The host's wish: the first entry counts.
    const std::pair<const char*, std::optional<Language::LanguageIndex>> wishes[] = {
        {"X:1|lang:JA|Lang:de", Language::LanguageIndex::Japanese},
        {"Lang:|Lang:de", std::nullopt},
        {"Lang:pt", std::nullopt},
        {"", std::nullopt}};
    // Makes a new host for each row. Other keys are passed over and the key's case doesn't matter,
    // but an empty or unknown first language gives none, even if a known one follows.
    for (const auto& [options, language] : wishes)
        EXPECT_EQ(FakeHost(48000, 1, options).GetPlugin().GetUILanguage(), language) << options;
}

TEST_F(EditorTest, SaysThatTheHelpFileIsMissing) {
    FakeWindowSystem windows;
    std::string message;
    // Keeps the text of the message and answers with button 0, so nothing waits for a user.
    windows.pressButton = [&message](const String& text, const auto&) {
        message = text.GetBytes();
        return 0u;
    };
    Open();
    {
        const std::lock_guard lock(Platform::MainLock::Get());
        EXPECT_FALSE(host.GetPlugin().GetEditor().OpenHelpFile());
        EXPECT_EQ(message, ""); // not while the caller waits
    }
    WaitFor([&message] { return !message.empty(); });
    EXPECT_EQ(message,
              "The help file (/nowhere/help.pdf) was not found. Please reinstall Test in order to access "
              "its help file.");
}

TEST_F(EditorTest, AsksForSizesWithinItsLimits) {
    host.GetPlugin().RequestEditorResize({1200, 400});
    // A size outside the limits is adjusted, not refused: 1200 by 400 becomes 1000 by 561.
    ASSERT_EQ(host.editorSizes.size(), 1u);
    EXPECT_EQ(host.editorSizes[0].width, 1000);
    EXPECT_EQ(host.editorSizes[0].height, 561);
}

} // namespace
