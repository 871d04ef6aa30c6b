// Uses the mouse, the keyboard and the host's menus at random, to find what nobody thought of.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/Desktop/FrameView.h"
#include "Canvas/UI/Native/Desktop/HostWindowNative.h"
#include "Canvas/UI/Native/Desktop/PlatformSupportNative.h"
#include "Canvas/UI/Window.h"
#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Platform/Base/Clock.h"
#include "Platform/Base/MainLock.h"
#include "Platform/Base/RunLoop.h"
#include "Platform/Window/MemoryDesktop.h"
#include "Platform/Window/MemoryView.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/FakeHost.h"
#include "Product/Context/OrvelReverbContext.h"
#include "Product/Context/ReverbAssistant.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/PictureFile.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iostream>
#include <mutex>
#include <random>

namespace OrvelReverb {
namespace {

namespace Flags = Platform::InputFlags;
namespace KeyCharacters = Platform::KeyCharacters;
using Platform::Input;
using Platform::MemoryView;
using TestSupport::FakeHost;

// Drives a plug-in instance with random user and host actions, then checks that its editor still
// answers and its picture holds no leftovers. The Monkey owns a manual clock, a manual run loop,
// an in-memory desktop and a fake host, and draws its choices from one seeded generator. Play
// alternates one weighted habit with one frame of 33 ms, in which the loop runs, the canvas ticks
// and the visible views paint. A question raised by a habit may run further habits before it is
// answered, so views can vanish in the middle of an action and stored pointers are checked with
// IsAlive before use.
constexpr std::int64_t frameTime = 33;

// What instances find when they are made.
struct Surroundings {
    Surroundings() {
        // Help and links must not open a browser.
        setenv("PATH", folder.GetPath().c_str(), 1);
        // The factory and the archive are set here because the Monkey declares its surroundings
        // before its host, so both are in place when the instance is made.
        UI::Native::SetPlatformSupportFactory(std::make_unique<UI::Native::PlatformSupportFactoryNative>());
        Util::ResourceRegistry::Instance().LocateResourceArchive(FilePath::AsFolderPath(REVERB_BUNDLE));
    }

    // Runs after the host is destroyed, since members go in reverse order of declaration. The
    // desktop must outlast the instance, whose windows may still use it.
    ~Surroundings() {
        Platform::Desktop::Replace(nullptr);
        setenv("PATH", path.c_str(), 1);
    }

    // Initialized before the constructor's body replaces PATH, so it holds the value that the
    // destructor puts back.
    const std::string path = std::getenv("PATH");
    // Serves as PATH and also as the folder from which the file panel's answers come.
    const TemporaryFolder folder;
};

// The same seed does the same again, except for timers that run in real time.
class Monkey {
public:
    // The order matters: the scale is set before the editor opens, the answers are ready before
    // the host's first call, and the parameter count is known before SetParameter picks from it.
    // The default list names scale 1 twice, which gives it two chances in six. The list must not
    // be empty.
    explicit Monkey(unsigned seed, std::vector<float> screenScales = {1, 1, 1.25f, 1.5f, 1.75f, 2})
        : random(seed), scales(std::move(screenScales)) {
        desktop.SetScale(scales.front());
        AnswerQuestions();
        // When the plug-in asks for another size, this host agrees: it changes the view and then
        // reports the new size back.
        host.resizeEditor = [this](HostRecords::EditorSize size) { Resize({size.width, size.height}); };
        host.Call(5, FakeHost::ui);
        // Otherwise the question for usage data would cover everything else.
        host.GetPlugin().GetProductSettings().SetBool("AnalyticsDecisionMade", true);
        host.Call(8, FakeHost::ui, &parameterCount);
        OpenOrClose();
    }

    // Closes the editor while the host, the loop and the desktop still exist. The request is sent
    // even if the editor is closed already.
    ~Monkey() { Ask(HostRecords::Editor::Close); }

    Monkey(const Monkey&) = delete;
    Monkey& operator=(const Monkey&) = delete;

    void Play(int steps) {
        while (steps-- > 0) {
            DoSomething();
            Wait(frameTime);
        }
    }

    // Whether painting only parts of the picture, again and again, has left nothing behind.
    bool LooksAsPaintedAnew() {
        // Compares the picture that grew from partial painting with one painted in full. All views
        // are gone through even after a difference, so they all start the next step freshly
        // painted.
        bool isSame = true;
        // Iterates over a copy, since painting may add or remove views.
        for (auto* const view : std::vector(desktop.GetViews())) {
            const auto owner = UI::Native::FrameView::FindOwner(view);
            if (!IsAlive(view) || !view->IsVisible() || !owner || !owner->GetHostWindow())
                continue;
            // Must be a copy: Settle returns a reference to the view's own picture, which the
            // second Settle paints over.
            const auto before = Settle(*view);
            for (UI::Window* const window : owner->GetHostWindow()->GetFrame()->GetTopLevelWindows())
                Invalidate(*window);
            const auto& after = Settle(*view);
            isSame &= std::ranges::equal(before.pixels, after.pixels, AreAlike);
        }
        return isSame;
    }

    // The monkey may have left the editor in any state.
    void CheckThatTheEditorAnswers() {
        // The steps build on each other: the held button is released, the gestures get time to
        // end, and only then are they counted. Escape then clears what is still open, so that the
        // clicks below meet the plain editor.
        if (!IsOpen())
            OpenOrClose();
        while (host.GetPlugin().GetEditor().IsRebuildPending()) // which runs in real time
            Wait(frameTime);
        Release();
        Wait(3000); // the wheel's gesture ends after a while
        CheckGestures();
        GetHostView()->TakeKeys();
        // Repeated, because one Escape may close just one of several things left open.
        for (int i = 0; i < 4; ++i)
            Press(KeyCharacters::Escape);

        auto& values = static_cast<OrvelReverbContext&>(host.GetPlugin().GetContext()).GetValues();
        auto* const advanced = values.GetBoolParam("Global UI.Advanced Panel Visible");
        // A copy again, as the picture changes while the parameter's new value is shown.
        const auto before = GetHostView()->GetPicture().pixels;
        // Toggling the panel has to change the picture, which shows that a parameter still reaches
        // the painted editor.
        advanced->Set(!advanced->GetValue());
        Wait(200);
        EXPECT_NE(before, GetHostView()->GetPicture().pixels);

        const auto& picture = GetHostView()->GetPicture();
        TestSupport::WritePicture("monkey",
                                  {picture.pixels.data(), picture.width, picture.height, picture.width});
        auto* const assistant = values.GetEnumParam("assistant.state");
        EXPECT_EQ(assistant->GetValue(), unsigned(AssistantState::Closed));
        constexpr int assistantRight = 400, headerY = 25;
        // The position counts from the right edge: in a view 1200 wide the click lands at x = 800,
        // y = 25.
        GetHostView()->Click({GetHostView()->GetRectOnScreen().width - assistantRight, headerY});
        Wait(200);
        EXPECT_NE(assistant->GetValue(), unsigned(AssistantState::Closed));
    }

private:
    // The first pass lays out, which makes work for the next.
    static const MemoryView::Picture& Settle(MemoryView& view) {
        // Up to four passes in the loop and one at the return. The limit keeps a view that
        // invalidates itself with each painting from looping forever.
        constexpr int mostPasses = 5;
        for (int pass = 1; pass < mostPasses && view.IsInvalid(); ++pass)
            view.GetPicture();
        return view.GetPicture();
    }

    // Cairo measures smooth edges exactly or at 15 heights of a pixel, depending on the part that it paints.
    static bool AreAlike(std::uint32_t one, std::uint32_t other) {
        // One of 15 heights is worth 255 / 15 = 17 in a channel. So 0x80 and 0x91 count as alike,
        // 0x80 and 0x92 don't. The loop compares the three lower bytes and ignores the highest.
        constexpr int most = 255 / 15;
        for (int shift = 0; shift < 24; shift += 8)
            if (std::abs(int(one >> shift & 0xFF) - int(other >> shift & 0xFF)) > most)
                return false;
        return true;
    }

    // Marks the whole tree below the window, so that no child keeps its old pixels.
    static void Invalidate(UI::Window& window) {
        window.Invalidate();
        for (UI::Window* const child : window.GetChildren())
            Invalidate(*child);
    }

    // Gives 0 to count - 1. The count must be above 0, since the remainder of a division by 0 is
    // undefined.
    int Pick(int count) { return int(random() % unsigned(count)); }

    // Returns a reference into the list, which must not be empty and must outlive the result. An
    // entry listed twice is picked twice as often.
    template <typename List>
    const auto& PickFrom(const List& list) {
        return list[std::size_t(Pick(int(std::size(list))))];
    }

    bool IsOpen() { return host.GetPlugin().GetEditor().IsOpen(); }

    // Rounds up to whole frames: Wait(200) takes 7 steps and moves the clock by 231 ms. The clock
    // goes first, so that the loop, the canvas and the painting see the new time.
    void Wait(std::int64_t milliseconds) {
        for (; milliseconds > 0; milliseconds -= frameTime) {
            clock.Advance(frameTime);
            loop.Step();
            // There may be no canvas while the editor is closed.
            if (const auto& canvas = host.GetPlugin().GetEditor().GetCanvas())
                canvas->Tick();
            // A copy, as painting may change the list. IsAlive comes first because a view from the
            // copy may be gone by its turn.
            for (auto* const view : std::vector(desktop.GetViews()))
                if (IsAlive(view) && view->IsVisible())
                    view->GetPicture();
        }
    }

    void DoSomething() {
        struct Habit {
            const char* name;
            int weight;
            bool isUser;
            void (Monkey::*act)();
        };

        // Static, because the posted lambda below keeps a pointer into this table.
        static constexpr Habit habits[] = {
            {"mouse", 60, true, &Monkey::UseMouse},
            {"key", 8, true, &Monkey::UseKey},
            {"text", 2, true, &Monkey::Type},
            {"parameter", 8, false, &Monkey::SetParameter},
            {"block", 20, false, &Monkey::Process},
            {"size", 2, false, &Monkey::ResizeAnyhow},
            {"save", 2, false, &Monkey::Save},
            {"restore", 2, false, &Monkey::Restore},
            {"rate", 1, false, &Monkey::SetRate},
            {"activity", 1, false, &Monkey::SwitchProcessing},
            {"screen", 1, false, &Monkey::ChangeScreen},
            {"open or close", 2, false, &Monkey::OpenOrClose},
        };

        // Summed from the table, here 109, so a new habit needs no other change.
        constexpr int sum = [] {
            int weights = 0;
            for (const Habit& habit : habits)
                weights += habit.weight;
            return weights;
        }();
        int choice = Pick(sum);
        const Habit* habit = habits;
        // Walks along the weights: a choice of 75 loses 60 for the mouse, 8 for the key and 2 for
        // the text, and the 5 left falls within the parameter's 8.
        for (; choice >= habit->weight; ++habit)
            choice -= habit->weight;
        if (isTraced)
            std::cerr << host.notifications.size() << " " << habit->name << std::endl;
        // The desktop's events come from the run loop, the host's calls from outside.
        if (habit->isUser && !Platform::RunLoop::IsRunningItem()) {
            Platform::RunLoop::Get().Post([this, habit] { (this->*habit->act)(); });
            loop.Step();
        } else {
            (this->*habit->act)();
        }
    }

    // ---- The user

    bool IsAlive(const MemoryView* view) const {
        // Compares addresses without touching the view, so a pointer to a destroyed one may be
        // passed.
        return std::ranges::find(desktop.GetViews(), view) != desktop.GetViews().end();
    }

    // Null while the editor has no view in the host, so callers that may run then must check.
    MemoryView* GetHostView() const {
        const auto& views = desktop.GetViews();
        const auto found = std::ranges::find_if(views, &MemoryView::IsInHost);
        return found == views.end() ? nullptr : *found;
    }

    MemoryView* PickView() {
        std::vector<MemoryView*> visible;
        std::ranges::copy_if(desktop.GetViews(), std::back_inserter(visible), &MemoryView::IsVisible);
        if (visible.empty())
            return nullptr;
        // Half the picks take the last visible view and the rest any of them. With three views the
        // last one gets 1/2 + 1/6, or two picks in three.
        return Pick(2) ? visible.back() : PickFrom(visible);
    }

    std::uint32_t PickModifiers() {
        constexpr std::uint32_t choices[] = {Flags::Shift,
                                             Flags::Command,
                                             Flags::Option,
                                             Flags::Control,
                                             Flags::Shift | Flags::Command,
                                             Flags::Command | Flags::Option};
        // Four times in five no modifier is held.
        return Pick(5) ? 0 : PickFrom(choices);
    }

    // Often close to the last point, since one control takes more than one click.
    Platform::Point PickPoint(const MemoryView& view) {
        const auto size = view.GetRectOnScreen();
        constexpr int step = 12;
        // A near point lies up to 12 away in each direction and isn't kept within the view. A
        // fresh one runs from -5 to 4 past the size, so the edges and the area just outside are
        // hit too. The point is stored for the next pick and for Release.
        if (Pick(2))
            point = {point.x + Pick(2 * step + 1) - step, point.y + Pick(2 * step + 1) - step};
        else
            point = {Pick(size.width + 10) - 5, Pick(size.height + 10) - 5};
        return point;
    }

    void UseMouse() {
        // While a button is down, the mouse either drags, with positions taken from the held view,
        // or lets go one time in five. A view destroyed since the press falls through to a new
        // pick.
        if (held && IsAlive(held)) {
            if (Pick(5) == 0)
                return Release();
            const auto at = PickPoint(*held);
            const auto origin = held->GetRectOnScreen();
            // The desktop expects screen coordinates, while the point is relative to the view.
            return desktop.MoveMouse({origin.x + at.x, origin.y + at.y}, heldFlags | PickModifiers());
        }
        held = nullptr;
        MemoryView* const view = PickView();
        if (!view)
            return;
        const auto at = PickPoint(*view);
        const auto origin = view->GetRectOnScreen();
        if (isTraced)
            std::cerr << "  at " << at.x << ", " << at.y << " of " << origin.width << " x " << origin.height
                      << std::endl;
        desktop.MoveMouse({origin.x + at.x, origin.y + at.y});
        // The move alone may have closed the view.
        if (!IsAlive(view))
            return;
        const auto flags = PickModifiers() | (Pick(6) ? 0u : std::uint32_t(Flags::RightButton));
        // Cases 4 and 5 both click, so a plain click is twice as likely as each other action.
        switch (Pick(6)) {
        case 0: view->DoubleClick(at, flags); break;
        // Scrolls by -240 to 240 in steps of 60, with 0 among them.
        case 1: view->Scroll(at, float(Pick(9) - 4) * 60, PickModifiers()); break;
        case 2: break; // only looks
        case 3:
            // Set before the press is sent, since the press may raise a question during which
            // other habits already meet a held button.
            held = view;
            // Later moves carry the button that is down: the right one if it was picked, otherwise
            // the left.
            heldFlags = flags & Flags::RightButton ? flags : flags | Flags::LeftButton;
            view->Send({.kind = Input::Kind::Down, .at = at, .flags = flags, .clicks = 1});
            break;
        default: view->Click(at, flags);
        }
    }

    // Does nothing unless a living view is held. The pointer is cleared before the event goes out,
    // so habits that run in between can't release a second time.
    void Release() {
        if (MemoryView* const view = std::exchange(held, nullptr); view && IsAlive(view))
            view->Send({.kind = Input::Kind::Up,
                        .at = point,
                        .flags = heldFlags & ~std::uint32_t(Flags::LeftButton)});
    }

    // Keys go to the view with the keyboard, or else to the host's view. With neither, the key is
    // dropped.
    void Press(char16_t character, std::uint32_t modifiers = 0) {
        auto* const view = static_cast<MemoryView*>(desktop.GetKeyView());
        if (MemoryView* const target = view ? view : GetHostView())
            target->Press(character, modifiers);
    }

    void UseKey() {
        constexpr char16_t keys[] = {KeyCharacters::Tab,
                                     KeyCharacters::Tab,
                                     KeyCharacters::BackTab,
                                     KeyCharacters::Return,
                                     KeyCharacters::Enter,
                                     KeyCharacters::Escape,
                                     KeyCharacters::Backspace,
                                     KeyCharacters::Delete,
                                     KeyCharacters::Up,
                                     KeyCharacters::Down,
                                     KeyCharacters::Left,
                                     KeyCharacters::Right,
                                     KeyCharacters::Home,
                                     KeyCharacters::End,
                                     KeyCharacters::PageUp,
                                     KeyCharacters::PageDown,
                                     KeyCharacters::F1 + 1,
                                     ' ',
                                     'a',
                                     'c',
                                     'v',
                                     'x',
                                     'z',
                                     '-',
                                     '7'};
        // One to three keys. Press looks for the target each time, since a key may move the focus
        // or close a view.
        for (int times = 1 + Pick(3); times > 0; --times)
            Press(PickFrom(keys), PickModifiers());
    }

    const std::string& PickText() {
        // Static, so that the returned reference stays valid. The texts include an empty one,
        // numbers too large for a float, a decimal comma, format signs, path parts, bytes beyond
        // ASCII and a text of 400 characters.
        static const std::string texts[] = {"",
                                            "0",
                                            "-12.5 dB",
                                            "1e99",
                                            "nan",
                                            "1.5 kHz",
                                            "C#4",
                                            "50 %",
                                            "Hall",
                                            "%1%s",
                                            "a/b",
                                            "..",
                                            "-",
                                            "1,5",
                                            "\xC3\xA4\xE2\x82\xAC\xF0\x9F\x98\x80",
                                            std::string(400, 'x')};
        return PickFrom(texts);
    }

    void Type() {
        auto* const view = static_cast<MemoryView*>(desktop.GetKeyView());
        // Unlike Press, this has no fallback: without a key view nothing is typed.
        if (view)
            view->Type(PickText());
    }

    // ---- Questions, during which the world goes on

    template <typename Result>
    std::optional<Result> Answer(Result result) {
        if (isTraced)
            std::cerr << "  question" << std::endl;
        // An empty result means that the user cancelled. Overall a quarter of the questions are
        // cancelled here, half are answered at once, and a quarter wait for other habits first.
        if (Pick(4) == 0)
            return {};
        bool done = Pick(3) != 0;
        if (!done) {
            Platform::RunLoop::Get().Post([&] {
                // Runs one to four habits. They run inside an item of the loop, so DoSomething
                // calls them directly.
                for (int i = Pick(4); i >= 0; --i)
                    DoSomething();
                done = true;
            });
            // Runs the loop from within the question until the habits are done. If the wait ends
            // without that, the question counts as cancelled.
            if (!Platform::RunLoop::Get().Wait([&] { return done; }))
                return {};
        }
        return result;
    }

    void AnswerQuestions() {
        using Desktop = Platform::MemoryDesktop;
        desktop.AlwaysAnswer(Desktop::MenuAnswer([this](const Platform::Menu& menu) {
            std::vector<unsigned> ids;
            // Takes itself as a parameter, because a lambda can't name itself. Entries with a
            // submenu are entered but not chosen, and disabled entries and separators are left
            // out.
            const auto collect = [&ids](const Platform::Menu& items, const auto& itself) -> void {
                for (const auto& item : items) {
                    if (!item.submenu.empty())
                        itself(item.submenu, itself);
                    else if (item.enabled && !item.separator)
                        ids.push_back(item.id);
                }
            };
            collect(menu, collect);
            // PickFrom needs at least one entry, so a menu without a usable one is dismissed.
            return ids.empty() ? std::nullopt : Answer(PickFrom(ids));
        }));
        desktop.AlwaysAnswer(
            Desktop::TextAnswer([this](const Platform::TextFieldSpec&) { return Answer(PickText()); }));
        desktop.AlwaysAnswer(Desktop::AlertAnswer([this](const Platform::AlertSpec& alert) {
            // At least 1, since Pick(0) would divide by zero when an alert lists no buttons.
            return Answer(unsigned(Pick(std::max(1, int(alert.buttons.size())))));
        }));
        // Just three names, a to c, so that a later panel often gets a path that an earlier one
        // was given.
        desktop.AlwaysAnswer(Desktop::FilesAnswer([this](const Platform::FilePanelSpec&) {
            return Answer(
                std::vector<std::string>{surroundings.folder / std::string(1, char('a' + Pick(3)))});
        }));
        desktop.AlwaysAnswer(
            Desktop::DragAnswer([](const Platform::DragSpec&) { return Platform::DragResult{}; }));
    }

    // ---- The host

    unsigned Ask(HostRecords::Editor::Request what, Platform::Size size = {}) {
        HostRecords::Editor request{};
        request.request = what;
        // There is no real window, so the monkey's own address serves as the parent.
        request.parentView = this;
        request.width = size.width;
        request.height = size.height;
        return host.Call(29, FakeHost::ui, &request);
    }

    void OpenOrClose() {
        if (!IsOpen()) {
            EXPECT_EQ(Ask(HostRecords::Editor::Open), HostStatusOk);
            return;
        }
        // One closing in three destroys the view before the editor is told to close, as if the
        // host had torn down its window first.
        if (Pick(3) == 0)
            GetHostView()->Destroy();
        Ask(HostRecords::Editor::Close);
    }

    // Serves both the plug-in's own wish and ResizeAnyhow. The view changes before the editor
    // hears of the size, and its position stays.
    void Resize(Platform::Size size) {
        MemoryView* const view = GetHostView();
        if (!view)
            return;
        const auto rect = view->GetSpec().rect;
        view->ChangeRect({rect.x, rect.y, size.width, size.height});
        Ask(HostRecords::Editor::SetSize, size);
    }

    void ResizeAnyhow() {
        HostRecords::Editor request{};
        request.request = HostRecords::Editor::ConstrainSize;
        request.width = Pick(3000);
        request.height = Pick(2000);
        // Two times in three the plug-in may first correct the size in the request; otherwise the
        // raw size is used, which can be far too small or large.
        if (Pick(3))
            host.Call(29, FakeHost::ui, &request);
        // The extra 1 moves the size off the one just agreed on and keeps it above 0.
        Resize({request.width + 1, request.height + 1});
    }

    void SetParameter() {
        const auto index = std::uint32_t(Pick(int(parameterCount)));
        const float near = host.GetValue(FakeHost::ui, index);
        // Both ends of 0 to 1, values far outside, and steps around the present value. If that is
        // 0, the factor 1.1 leaves it unchanged.
        const float values[] = {0, 1, -1e9f, 1e9f, near * 1.1f, near + 1, near - 1};
        host.SetValue(unsigned(Pick(2)), index, PickFrom(values));
    }

    void Process() {
        // Includes an empty block and 333, which is no power of two.
        constexpr std::uint32_t sizes[] = {0, 1, 64, 333, 1024};
        std::vector<float> left(PickFrom(sizes)), right(left.size());
        // Noise from -1 to 1 in steps of 0.001, the same in both channels.
        for (std::size_t i = 0; i < left.size(); ++i)
            left[i] = right[i] = float(Pick(2001) - 1000) / 1000;
        float* channels[] = {left.data(), right.data()};
        HostRecords::Process block{};
        block.frames = std::uint32_t(left.size());
        block.channels = channels;
        EXPECT_EQ(host.Call(23, FakeHost::audio, &block), HostStatusOk);
        // The block is processed in place, so the left buffer now holds the output. A NaN or an
        // infinity there fails the test; an empty block passes.
        EXPECT_TRUE(std::ranges::all_of(left, [](float sample) { return std::isfinite(sample); }));
    }

    void Save() {
        state = host.Save();
        EXPECT_FALSE(state.empty());
    }

    // Restores the latest saved state over whatever has happened since. Before the first Save
    // there is nothing to restore, which counts as success.
    void Restore() { EXPECT_TRUE(state.empty() || host.Restore(state)); }

    void SetRate() {
        constexpr float rates[] = {44100, 48000, 96000, 192000};
        HostRecords::AudioConfiguration configuration{PickFrom(rates), Pick(4) ? 1u : 0u};
        EXPECT_EQ(host.Call(17, FakeHost::ui, &configuration), HostStatusOk);
    }

    void SwitchProcessing() {
        // Picked without regard to the present state, so the same one may be sent twice in a row.
        HostRecords::ProcessingActive activity{std::uint32_t(Pick(2)), 0};
        host.Call(21, unsigned(Pick(2)), &activity);
    }

    void ChangeScreen() {
        // With a single scale in the list, as in the second test, the scale stays the same and
        // just the move has an effect. Positions can be negative.
        if (Pick(2))
            desktop.SetScale(PickFrom(scales));
        else
            desktop.MoveHost({Pick(2000) - 500, Pick(1000) - 200});
    }

    // Each gesture begins once and ends once, or automation would stay with the mouse.
    void CheckGestures() {
        // Counts open gestures per parameter over the whole run. A second begin gives 2, an end
        // without a begin gives -1, and a gesture that never ends leaves 1 for the last loop.
        std::map<std::uint32_t, int> open;
        for (const auto& event : host.notifications) {
            if (event.kind == HostRecords::ParameterNotification::GestureBegins) {
                EXPECT_EQ(++open[event.index], 1) << event.index;
            }
            if (event.kind == HostRecords::ParameterNotification::GestureEnds) {
                EXPECT_EQ(--open[event.index], 0) << event.index;
            }
        }
        for (const auto& [index, count] : open)
            EXPECT_EQ(count, 0) << index;
    }

    const bool isTraced = std::getenv("MONKEY_TRACE") != nullptr;
    // The order of the members from here on matters. The surroundings come first and the host
    // comes after the lock, the loop, the desktop and the clock, so it is made last of these and
    // destroyed before them.
    const Surroundings surroundings;
    std::mt19937 random;
    const std::vector<float> scales; // of its screens
    // Held for the monkey's whole life, including the making and destruction of the host.
    const std::unique_lock<Platform::MainLock> main{Platform::MainLock::Get()};
    Platform::RunLoop::Manual loop;
    Platform::MemoryDesktop& desktop = Platform::MemoryDesktop::Install();
    Platform::Clock::Manual clock;
    FakeHost host;
    std::uint32_t parameterCount = 0;
    std::vector<std::uint8_t> state;
    // Relative to the view it was last picked for, not to the screen.
    Platform::Point point;
    MemoryView* held = nullptr; // by a mouse button; perhaps destroyed
    std::uint32_t heldFlags = 0;
};

// An unset variable gives the default, but a text that isn't a number gives 0: MONKEY_RUNS=x runs
// nothing.
int GetNumber(const char* variable, int otherwise) {
    const char* const text = std::getenv(variable);
    return text ? std::atoi(text) : otherwise;
}

// MONKEY_SEED, MONKEY_RUNS and MONKEY_STEPS make it longer, MONKEY_TRACE prints what it does.
TEST(MonkeyTest, BreaksNothing) {
    const int first = GetNumber("MONKEY_SEED", 1), runs = GetNumber("MONKEY_RUNS", 3);
    // Stops after the first seed that fails, so the last seed printed is the one to repeat, for
    // example with MONKEY_SEED=7 and MONKEY_RUNS=1.
    for (int seed = first; seed < first + runs && !testing::Test::HasFailure(); ++seed) {
        std::cout << "seed " << seed << std::endl;
        SCOPED_TRACE("seed " + std::to_string(seed));
        Monkey monkey{unsigned(seed)};
        monkey.Play(GetNumber("MONKEY_STEPS", 150));
        monkey.CheckThatTheEditorAnswers();
    }
}

TEST(MonkeyTest, LeavesNothingBehindOnAnyScreen) {
    const int first = GetNumber("MONKEY_SEED", 1), runs = GetNumber("MONKEY_RUNS", 1);
    for (int seed = first; seed < first + runs; ++seed)
        for (const float scale : {1.25f, 1.5f, 1.75f}) {
            // One scale for the whole run, so a difference can be tied to it.
            Monkey monkey{unsigned(seed), {scale}};
            int different = 0;
            const int steps = GetNumber("MONKEY_STEPS", 30);
            for (int step = 0; step < steps; ++step) {
                monkey.Play(1);
                // The check itself repaints everything, so a leftover counts for the step that
                // caused it and isn't carried into the next.
                if (!monkey.LooksAsPaintedAnew())
                    ++different;
            }
            EXPECT_EQ(different, 0) << "of " << steps << " steps at " << scale << ", seed " << seed;
        }
}

} // namespace
} // namespace OrvelReverb
