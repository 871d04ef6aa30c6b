/*
 * Tests the complete plug-in window on a desktop held in memory, with a fake host around it. The
 * fixture starts with an open editor; a test that needs another starting point closes it, prepares
 * parameters, settings, monitors or the host, and opens it again. Input goes in through the view
 * or the desktop, a wait lets the editor react, and the outcome is read from parameters, pixels,
 * window rectangles or the host's notifications. Several tests depend on host.resizeEditor, which
 * decides whether the host can follow a request for another size.
 */
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Meters/SmoothMultiSpectrumUI.h"
#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "Controller/StringParam.h"
#include "PluginCore/Window/MainPluginWindow.h"
#include "Product/Context/MaskingSource.h"
#include "Product/Context/ReverbAssistant.h"
#include "Product/Views/OpenEditor.h"
#include "support/PictureFile.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <utility>

namespace OrvelReverb {
namespace {

constexpr char16_t escape = 27;

class MainWindowTest : public testing::Test, protected OpenEditor {
protected:
    // Resizes the window and tells the editor, as a host does.
    void Resize(int width, int height) {
        GetView().ChangeRect({0, 0, width, height});
        GetEditor().GetWindow()->SetSize(width, height);
    }

    // Reads the size kept in the parameters. It can differ from the shown one, for instance while
    // a small monitor limits the window.
    Platform::Size GetStoredSize() {
        return {static_cast<int>(GetValues().GetFloatParam("Global UI.PluginWidth")->GetValue()),
                static_cast<int>(GetValues().GetFloatParam("Global UI.PluginHeight")->GetValue())};
    }

    Platform::Size GetShownSize() {
        const auto& picture = GetView().GetPicture();
        return {picture.width, picture.height};
    }

    // Waits after the click so that its effects have happened when the caller looks at values or
    // pixels.
    void Click(int x, int y) {
        GetView().GetPicture(); // places everything
        GetView().Click({x, y});
        Wait(100);
    }

    void Write(const std::string& name) {
        const auto& picture = GetView().GetPicture();
        // The last argument is the length of a row, which equals the width because the rows have
        // no padding.
        TestSupport::WritePicture(name,
                                  {picture.pixels.data(), picture.width, picture.height, picture.width});
    }

    // A list or tool tip.
    Platform::MemoryView* FindOpenWindow() {
        // The editor itself is skipped as long as it lies in a host's window. In a window of its
        // own it would be found here as well.
        const auto found = std::ranges::find_if(desktop.GetViews(), [](const Platform::MemoryView* view) {
            return !view->IsInHost() && view->IsVisible();
        });
        return found == desktop.GetViews().end() ? nullptr : *found;
    }

    // A block of noise.
    void Play(std::uint32_t frames) {
        std::vector<float> left(frames);
        for (float& sample : left)
            sample = float(random()) / float(std::minstd_rand::max()) - 0.5f;
        auto right = left;
        float* channels[] = {left.data(), right.data()};
        HostRecords::Process block{};
        block.frames = frames;
        block.channels = channels;
        EXPECT_EQ(host.Call(23, TestSupport::FakeHost::audio, &block), HostStatusOk);
    }

    unsigned GetAssistantState() { return GetValues().GetEnumParam("assistant.state")->GetValue(); }

    // Has the default seed, so the noise is the same in every run.
    std::minstd_rand random;
};

TEST_F(MainWindowTest, ShowsThePanelThatTheUserWants) {
    auto* const isAdvanced = GetValues().GetBoolParam("Global UI.Advanced Panel Visible");
    // The first picture of either panel, with the plain one at index 0 and the advanced one at
    // index 1.
    std::vector<std::uint32_t> first[2];
    const auto check = [&](bool advanced) {
        // The blend pad's node in the middle of the editor is the one bright spot there.
        const auto& picture = GetView().GetPicture();
        const auto middle = picture.GetPixel(picture.width / 2, 256);
        EXPECT_EQ((middle >> 16 & 0xFF) > 0x80, !advanced) << std::hex << middle;
        // The first visit stores the picture, and later ones must match it pixel by pixel. This is
        // why the loop below shows either panel twice.
        if (first[advanced].empty())
            first[advanced] = picture.pixels;
        EXPECT_TRUE(picture.pixels == first[advanced]) << "looks different now";
    };
    for (const bool advanced : {false, true, false, true}) {
        isAdvanced->Set(advanced);
        Wait(100);
        Write(advanced ? "main-advanced" : "main");
        check(advanced);
    }
    Close();
    Open();
    Write("main-reopened");
    // The advanced panel was chosen last, so it must return with the new window and look as it did
    // at first.
    check(true);
}

TEST_F(MainWindowTest, AsksOnceForUsageData) {
    // The question is decided on when the editor opens, so the settings have to be in place before
    // that.
    Close();
    auto* const shares = GetValues().GetBoolParam("options.analyticsEnabled");
    shares->Set(false);
    auto& settings = host.GetPlugin().GetProductSettings();
    Util::ConfigFile shared("com.quellmark");
    settings.SetBool("AnalyticsDecisionMade", false);
    shared.SetInt("LastChangedOptInDaysSinceEpoch", 0);
    // A pixel of the header, which is darker or otherwise changed while the question covers the
    // editor. Comparing it shows whether the question is there without knowing the colours.
    const auto getHeader = [this] { return GetView().GetPicture().GetPixel(300, 5); };
    Open();
    Write("consent");
    const auto dimmed = getHeader();
    const auto [width, height] = GetShownSize();
    Click(width / 2 - 100, height / 2 + 155); // "Don't Share"
    EXPECT_NE(getHeader(), dimmed);
    EXPECT_FALSE(shares->GetValue());
    EXPECT_TRUE(settings.GetBool("AnalyticsDecisionMade", false));
    EXPECT_FALSE(shared.GetBool("EnableAnalytics", false));
    Close();
    Open();
    // The decision is stored by now, so the second opening must not dim the header again.
    EXPECT_NE(getHeader(), dimmed);
}

TEST_F(MainWindowTest, BringsTheFormerSoundBackWhenTheAssistantIsDiscarded) {
    constexpr int assistantX = 360, closeX = 720, headerY = 25, closeY = 62;
    auto* const preDelay = GetValues().GetFloatParam("dsp.Reverb.PreDelay");
    // A value that the assistant is expected to replace. If it came to 77 by itself, the
    // comparisons below would prove nothing, hence the check after the click.
    preDelay->Set(77);
    Click(assistantX, headerY);
    EXPECT_EQ(GetAssistantState(), unsigned(AssistantState::Params));
    EXPECT_NE(preDelay->GetValue(), 77);
    Write("assistant");
    Click(closeX, closeY);
    EXPECT_EQ(GetAssistantState(), unsigned(AssistantState::Closed));
    EXPECT_EQ(preDelay->GetValue(), 77);

    // Escape keeps what the assistant has made so far.
    Click(assistantX, headerY);
    GetView().Press(escape);
    Wait(100);
    EXPECT_EQ(GetAssistantState(), unsigned(AssistantState::Closed));
    EXPECT_NE(preDelay->GetValue(), 77);
}

// Note and size get one gesture each, and no other note comes on the way.
TEST_F(MainWindowTest, ATypedNoteChangesNoteAndSizeOnce) {
    constexpr std::uint32_t noteIndex = 21, sizeIndex = 22; // as hosts know them
    constexpr unsigned eighth = 10, quarter = 13;
    auto* const note = GetValues().GetEnumParam("dsp.Reverb.ReverbTailOneHostSyncReverbTime");
    auto* const size = GetValues().GetFloatParam("dsp.Reverb.ReverbTailOneReverbSize");
    // The gauge takes a note such as "1/8" when the reverb time follows the host's tempo.
    GetValues().GetBoolParam("dsp.Reverb.ReverbTailOneHostSyncReverbTimeEnabled")->Set(true);
    // The second entry is what the host should hear about the size: "(" for the start of a
    // gesture, "=" for a change and ")" for its end. At the minimum the size can't shrink, so its
    // gesture holds no change.
    const std::pair<float, const char*> sizes[] = {{size->GetRange().minimum, "()"},
                                                   {size->GetRange().maximum / 2, "(=)"}};
    for (const auto& [start, heardOfSize] : sizes) {
        note->Set(quarter);
        size->Set(start);
        // The answer is queued before the double click, which opens the text field.
        desktop.WillAnswer(Platform::MemoryDesktop::TextAnswer([this](const Platform::TextFieldSpec&) {
            host.notifications.clear(); // the press on the gauge is a gesture, too
            return "1/8";
        }));
        GetView().DoubleClick({107, 223});
        Wait(100);
        EXPECT_EQ(note->GetValue(), eighth);
        // An eighth is half as long as a quarter, so the size is halved too. Half of the maximum
        // becomes a quarter of it, while the minimum stays where it is.
        EXPECT_FLOAT_EQ(size->GetValue(), std::max(start / 2, size->GetRange().minimum));
        std::string heard[2];
        for (const auto& event : host.notifications) {
            // Ends the test on a foreign index, which would otherwise reach outside the array of
            // two below.
            ASSERT_TRUE(event.index == noteIndex || event.index == sizeIndex) << event.index;
            // Sorts the events by parameter, so index 21 goes to heard[0] and 22 to heard[1], and
            // turns the kinds 0, 1 and 2 into the three characters.
            heard[event.index - noteIndex] += "(=)"[event.kind];
        }
        EXPECT_EQ(heard[0], "(=)") << start;
        EXPECT_EQ(heard[1], heardOfSize) << start;
    }
}

TEST_F(MainWindowTest, OpensTheConsoleInItsCorner) {
    constexpr std::uint32_t keys =
        Platform::InputFlags::Command | Platform::InputFlags::Shift | Platform::InputFlags::Option;
    // The keys are set on the desktop as well as passed with the click, so both ways of asking for
    // them agree.
    desktop.SetModifiers(keys);
    desktop.WillEnterText("set dsp.Reverb.PreDelay 77");
    GetView().DoubleClick({5, 5}, keys);
    Wait(100);
    // Shows that the console did ask for text, rather than the value having changed in another
    // way.
    EXPECT_FALSE(desktop.HasAnswersLeft());
    EXPECT_EQ(GetValues().GetFloatParam("dsp.Reverb.PreDelay")->GetValue(), 77);
}

TEST_F(MainWindowTest, OpensTheBrowserOfValuesOverItself) {
    // The value holds a pointer to a function object. The cast needs exactly this type, const
    // included, and throws otherwise.
    const auto open = GetValues().ValueForKey("kvctool");
    (*std::any_cast<const std::function<void()>*>(open))();
    // The browser was opened last, so it is expected at the end of the desktop's views.
    const auto editor = GetView().GetRectOnScreen(), browser = desktop.GetViews().back()->GetRectOnScreen();
    EXPECT_GT(browser.y, editor.y + 20); // its title bar is above
    EXPECT_TRUE(editor.Contains({browser.x, browser.y}));
}

TEST_F(MainWindowTest, OpensWithTheAssistantThatWasOpen) {
    GetValues().GetEnumParam("assistant.state")->Set(unsigned(AssistantState::Params));
    Wait(100);
    // A copy, so that it outlasts the closing of the editor.
    const auto shown = GetView().GetPicture().pixels;
    Close();
    EXPECT_EQ(GetAssistantState(), unsigned(AssistantState::Params));
    Open();
    const auto& again = GetView().GetPicture();
    // The header would show here.
    EXPECT_EQ(again.GetPixel(20, 5), shown.at(5 * again.width + 20));
    // The assistant covers the header with one even colour, so two distant pixels are equal.
    EXPECT_EQ(again.GetPixel(300, 5), again.GetPixel(20, 5));

    // A project is restored that was saved without the assistant.
    GetValues().GetEnumParam("assistant.state")->Set(unsigned(AssistantState::Closed));
    Wait(100);
    EXPECT_NE(GetView().GetPicture().GetPixel(300, 5), shown.at(20));
}

TEST_F(MainWindowTest, HasTheSizeAtWhichItWasLeft) {
    Close();
    host.resizeEditor = [this](HostRecords::EditorSize size) { Resize(size.width, size.height); };
    GetValues().GetFloatParam("Global UI.PluginWidth")->Set(900);
    GetValues().GetFloatParam("Global UI.PluginHeight")->Set(700);
    // A busy host puts the request for 900 by 700 off. What it does with the size in the meantime
    // must not replace the stored one.
    host.isBusy = true;
    GetEditor().Open({.parentView = this});
    Wait(100);
    Resize(1000, 650); // the host's own idea
    Wait(100);
    EXPECT_EQ(GetStoredSize(), (Platform::Size{900, 700}));
    // Now the request gets through, and the editor has the size that was stored before it opened.
    host.isBusy = false;
    Wait(100);
    EXPECT_EQ(GetShownSize(), (Platform::Size{900, 700}));
    EXPECT_EQ(GetStoredSize(), (Platform::Size{900, 700}));

    // The user drags the corner, and the host confirms.
    GetView().Drag({895, 695}, {925, 715});
    Wait(100);
    const Platform::Size dragged = GetShownSize();
    EXPECT_EQ(dragged, (Platform::Size{930, 720}));
    GetView().ChangeRect({0, 0, 940, 720}); // only for a moment: the host would report a lasting size
    Wait(100);
    EXPECT_EQ(GetStoredSize(), dragged);
    // Dragging the corner must not leave the keyboard focus on it.
    EXPECT_EQ(GetEditor().GetCanvas()->GetMainFrame()->GetFocusWindow(), nullptr);
    Close();
    Open();
    EXPECT_EQ(GetShownSize(), dragged);
}

TEST_F(MainWindowTest, OpensNoLargerThanTheMonitor) {
    Close();
    host.resizeEditor = [this](HostRecords::EditorSize size) { Resize(size.width, size.height); };
    const auto setMonitor = [this](int width, int height) {
        // A second monitor to the right of the first, yet listed before it. Its width of 720 is
        // less than the editor's 1000, so fitting to the wrong monitor would show in the width.
        const Platform::Rect upright{width, 0, 720, 1280};
        desktop.SetMonitors({{upright, upright}, {{0, 0, width, height}, {0, 0, width, height}}});
    };
    // On the monitor of 1280 by 720 the height is cut from 738 to 640, 80 less than the monitor
    // has. The width fits and stays.
    constexpr Platform::Size left{1000, 738}, fitted{1000, 640};
    GetValues().GetFloatParam("Global UI.PluginWidth")->Set(left.width);
    GetValues().GetFloatParam("Global UI.PluginHeight")->Set(left.height);
    setMonitor(1280, 720);
    Open();
    EXPECT_EQ(GetShownSize(), fitted);
    Resize(fitted.width, fitted.height); // the host confirms
    Wait(100);
    // The cut is temporary and isn't stored, even after the host has confirmed it. This lets the
    // larger monitor below bring the full height back.
    EXPECT_EQ(GetStoredSize(), left);
    Close();
    EXPECT_EQ(GetStoredSize(), left);
    setMonitor(1920, 1080);
    Open();
    EXPECT_EQ(GetShownSize(), left);
    Close();

    // The user drags the corner, there and back.
    setMonitor(1280, 720);
    Open();
    // Moves by -20 and -10, from 1000 by 640 to 980 by 630.
    GetView().Drag({995, 635}, {975, 625});
    Wait(100);
    EXPECT_EQ(GetStoredSize(), (Platform::Size{980, 630}));
    GetView().Drag({975, 625}, {995, 635});
    Wait(100);
    // The same size as the fitted one, but this time the user has chosen it, so it replaces the
    // stored height of 738.
    EXPECT_EQ(GetStoredSize(), fitted);
    Close();

    // Only the user can make the editor smaller than it first opens.
    GetValues().GetFloatParam("Global UI.PluginHeight")->Set(left.height);
    desktop.SetMonitors({{{0, 0, 700, 500}, {0, 0, 700, 500}}});
    Open();
    // The monitor of 700 by 500 is smaller than this in both directions, and still the editor
    // doesn't go below it.
    EXPECT_EQ(GetShownSize(), (Platform::Size{788, 606}));
}

// A host that can't resize on request may pass through several sizes, and none could be asked for again.
TEST_F(MainWindowTest, StoresNoSizeOfAHostThatCannotResize) {
    const auto stored = GetStoredSize();
    // The host has no resizeEditor here. The editor follows both sizes on the screen while the
    // stored one stays.
    for (const int width : {1000, 820}) {
        Resize(width, 650);
        Wait(100);
        EXPECT_EQ(GetShownSize(), (Platform::Size{width, 650}));
        EXPECT_EQ(GetStoredSize(), stored);
    }
    Close();
    EXPECT_EQ(GetStoredSize(), stored);
}

TEST_F(MainWindowTest, OpensAnOrdinaryWindowWithoutAHosts) {
    Close();
    // There is no host's view to change, so just the editor's own window gets the size.
    host.resizeEditor = [this](HostRecords::EditorSize size) {
        GetEditor().GetWindow()->SetSize(size.width, size.height);
    };
    GetEditor().Open({});
    // Kept in a variable because found is an iterator into it.
    const auto views = desktop.GetViews();
    const auto found =
        std::ranges::find(views, "Halvern", [](const auto* view) { return view->GetSpec().title; });
    ASSERT_NE(found, views.end());
    Platform::MemoryView& window = **found;
    EXPECT_TRUE(window.IsVisible());
    EXPECT_FALSE(window.GetSpec().borderless);
    // The centre of a 1920 by 1080 screen, with the top left corner at 566, 237.
    const Platform::Rect middle{(1920 - 788) / 2, (1080 - 606) / 2, 788, 606};
    EXPECT_EQ(window.GetRect(), middle);
    Wait(100);
    // Draws first, so that the corner is in its place when the drag begins.
    window.GetPicture();
    window.Drag({783, 601}, {823, 621}); // its corner
    Wait(100);
    // The pointer moves by 40 and 20, so 788 by 606 grows to 828 by 626 while the top left corner
    // stays.
    EXPECT_EQ(window.GetRect(), (Platform::Rect{middle.x, middle.y, 828, 626}));
    // Here the system's frame changes the size and the editor has to notice by itself. The new
    // width must be stored all the same.
    window.ChangeRect({middle.x, middle.y, 829, 626}); // its edge
    Wait(100);
    EXPECT_EQ(GetStoredSize(), (Platform::Size{829, 626}));
    EXPECT_TRUE(window.Close());
    Wait(100);
    EXPECT_EQ(GetEditor().GetWindow()->GetNativeView(), nullptr);
}

TEST_F(MainWindowTest, FadesNoOtherInstance) {
    Close();
    TestSupport::FakeHost other;
    other.Call(5, TestSupport::FakeHost::ui);
    auto& otherEditor = other.GetPlugin().GetEditor();
    GetEditor().Open({});
    // The window opened last has the keys, so either view must be fetched right after its own
    // editor opens.
    auto* const own = desktop.GetKeyView();
    otherEditor.Open({});
    auto* const others = desktop.GetKeyView();
    // The opacity is given in percent, and 60 becomes 0.6 at the view.
    dynamic_cast<UI::MainPluginWindow&>(*GetEditor().GetWindow()).SetOpacity(60);
    EXPECT_FLOAT_EQ(static_cast<Platform::MemoryView*>(own)->GetOpacity(), 0.6f);
    EXPECT_EQ(static_cast<Platform::MemoryView*>(others)->GetOpacity(), 1);
    // The other host is local to this test, so its editor is closed before the host goes.
    otherEditor.Close(false);
}

TEST_F(MainWindowTest, MayEndWhenItAsksForItsSize) {
    Close();
    // Closes the editor from within its own request for a size. Opening must get through this
    // without using what has just been closed.
    host.resizeEditor = [this](HostRecords::EditorSize) { Close(); };
    GetEditor().Open({.parentView = this});
    Wait(100);
    EXPECT_FALSE(GetEditor().IsOpen());
}

TEST_F(MainWindowTest, NamesTheInstance) {
    constexpr Platform::Point name{200, 25}, pencil{268, 25};
    auto& instance = *GetValues().GetStringParam("Global UI.PluginName");
    Platform::TextFieldSpec field;
    desktop.WillAnswer(Platform::MemoryDesktop::TextAnswer([&field](const Platform::TextFieldSpec& asked) {
        // Keeps a copy of the request, so its position and width can be checked after the click.
        field = asked;
        return "Vocals";
    }));
    Click(pencil.x, pencil.y);
    // The field covers the dark box.
    EXPECT_EQ(field.width, 130);
    EXPECT_EQ(field.centre.x, 219);
    EXPECT_EQ(instance.GetValue(), "Vocals");
    // Takes the pointer off the name, since hovering could change the picture that is compared
    // later.
    desktop.MoveMouse({});
    const auto shown = GetView().GetPicture().pixels;
    desktop.WillEnterText("");
    GetView().DoubleClick(name);
    Wait(100);
    // The field was opened and took its answer, yet neither the name nor the picture may change.
    EXPECT_FALSE(desktop.HasAnswersLeft());
    EXPECT_EQ(instance.GetValue(), "Vocals");
    desktop.MoveMouse({});
    EXPECT_TRUE(GetView().GetPicture().pixels == shown);
}

TEST_F(MainWindowTest, OpensListsOnTheScreenAndForgetsWhatTheyHover) {
    const auto& selection = GetContext().GetMaskingSource().GetSelection();
    // Puts the editor so near the right and lower edges that a list at its usual place would leave
    // the screen.
    desktop.MoveHost({1920 - 200, 1080 - 450});
    Click(460, 431); // the reverb's equaliser
    Click(150, 431); // the masking source
    const auto* const list = FindOpenWindow();
    ASSERT_TRUE(list);
    const auto place = list->GetRectOnScreen();
    // The list is pushed back just far enough to touch the right edge.
    EXPECT_EQ(place.x + place.width, 1920);
    EXPECT_LE(place.y + place.height, 1080);
    // Ten pixels above the lower end is the last row. Hovering is enough to try it out, without a
    // click.
    desktop.MoveMouse({place.x + 20, place.y + place.height - 10});
    EXPECT_EQ(selection.GetValue(), MaskingSource::dryVsWet);
    Close();
    // Nothing was chosen, so closing the editor must take the tried selection back.
    EXPECT_EQ(selection.GetValue(), "");
}

TEST_F(MainWindowTest, ShowsToolTipsUnlessTheUserDislikesThem) {
    desktop.MoveHost({1920 - 788, 1080 - 50}); // the gear near the screen's corner
    const auto isTipShown = [&] {
        // Moves the pointer away and waits, so that a tip from the previous round is gone before
        // the next one is looked for.
        desktop.MoveMouse({});
        Wait(1000);
        GetView().GetPicture(); // places everything
        const auto [x, y, width, height] = GetView().GetRectOnScreen();
        desktop.MoveMouse({x + width - 100, y + 25});
        Wait(3000);
        const auto* const tip = FindOpenWindow();
        if (!tip)
            return false;
        const auto place = tip->GetRectOnScreen();
        EXPECT_LE(place.x + place.width, 1920);
        // Just the top 50 pixels of the editor are on the screen, so there is no room below the
        // gear and the tip must end above the pointer.
        EXPECT_LT(place.y + place.height, y + 25);
        return true;
    };
    auto* const enabled = GetValues().GetBoolParam("options.tooltipsEnabled");
    EXPECT_EQ(isTipShown(), enabled->GetValue());
    // Switches the option while the editor is open, since it has to work without reopening.
    for (const bool shows : {false, true}) {
        enabled->Set(shows);
        EXPECT_EQ(isTipShown(), shows);
    }
}

// A learner that finishes meanwhile must not write over the sound that comes back.
TEST_F(MainWindowTest, DiscardsWhatIsBeingLearned) {
    constexpr int assistantX = 360, closeX = 720, headerY = 25, closeY = 62;
    auto* const learner = GetValues().GetEnumParam("dsp.PreEqualizer.LearnState");
    auto* const hasLearned = GetValues().GetBoolParam("dsp.PreEqualizer.LearnedBandsEnabled");
    const bool before = hasLearned->GetValue();
    Click(assistantX, headerY);
    // Set by hand in place of a click. The check below shows that this starts the equaliser's
    // learner.
    GetValues().GetEnumParam("assistant.state")->Set(unsigned(AssistantState::Learning));
    EXPECT_NE(learner->GetValue(), 0u);
    // Imitates a learner that has already changed the bands when the user discards the assistant.
    hasLearned->Set(!before);
    Click(closeX, closeY);
    EXPECT_EQ(GetAssistantState(), unsigned(AssistantState::Closed));
    // The learner must be stopped as well as the bands restored, or it could still finish and
    // change them again.
    EXPECT_EQ(learner->GetValue(), 0u);
    EXPECT_EQ(hasLearned->GetValue(), before);
}

// Values are compared rather than pictures, of which a busy computer draws fewer.
TEST_F(MainWindowTest, MovesTheSpectrumWithEachTick) {
    constexpr int count = 100;
    // There are 48 samples in a millisecond, so one block lasts as long as one tick; 20 ms would
    // be 960 samples.
    constexpr std::uint32_t frames = 48 * tickInterval; // at 48 kHz
    const auto isSpectrum = [](const UI::Window& window) {
        return dynamic_cast<const UI::SmoothMultiSpectrumUI*>(&window) != nullptr;
    };
    // Looks for the spectrum at a point inside it, going by the visible part of the windows and
    // skipping those of other types.
    auto* const spectrum = dynamic_cast<UI::SmoothMultiSpectrumUI*>(UI::Canvas::FindWindow(
        *GetEditor().GetCanvas()->GetMainFrame(), {400, 516},
        [](const UI::Window& window) { return window.GetClippedFrameRect(); }, isSpectrum));
    ASSERT_TRUE(spectrum);
    std::vector<float> last;
    int changes = 0;
    for (int i = 0; i < count; ++i) {
        Play(frames);
        Tick();
        const auto& values = spectrum->GetCalculator(0).GetValues();
        // The exchange stores the new values and returns the former ones, so the comparison adds 1
        // when a tick has changed something.
        changes += std::exchange(last, values) != values;
    }
    // At least 90 of the 100 ticks must bring new values, which leaves room for a few without a
    // change.
    EXPECT_GE(changes, count * 9 / 10);
}

} // namespace
} // namespace OrvelReverb
