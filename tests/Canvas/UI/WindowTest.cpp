/*
 * Covers what a window does beyond drawing: geometry, parents, focus, ownership, opacity,
 * properties and signals. Make creates a window and then places it relative to its parent. The
 * tests change one window and look at the effects on its relatives and its frame, often counting
 * signals to prove that a refused or irrelevant change stays silent. WindowReference tells whether
 * a window still exists, since it yields null once the window is deleted. The last test combines
 * signals with deletions to check that a window may vanish in the middle of its own notification.
 */
#include "Canvas/UI/Window.h"

#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/CursorShape.h"
#include "Canvas/UI/FrameFixture.h"
#include "Canvas/UI/WindowReference.h"
#include "Controller/BoolParamMemory.h"
#include "VyxBase/Property/PropertySerializer.h"

namespace UI {
namespace {

class WindowTest : public FrameFixture {
protected:
    // The caller gets a plain pointer but needn't delete it as long as the window stays owned by
    // its parent or frame.
    Window* Make(Window* parent, const char* name, const Rect& place) const {
        auto* window = new Window(frame.get(), parent, name);
        window->SetWindowRect(place.left, place.top, place.GetWidth(), place.GetHeight());
        return window;
    }
};

TEST_F(WindowTest, PositionsFollowTheAncestors) {
    Window* parent = Make(nullptr, "parent", Rect::At(10, 20, 100, 50));
    Window* child = Make(parent, "child", Rect::At(5, 5, 200, 10));
    EXPECT_EQ(child->GetPosition(), (Point{15, 25}));
    // The child would reach column 214, but the parent ends at 109, which leaves 95 of its 200
    // columns from 15 on.
    EXPECT_EQ(child->GetClippedFrameRect(), Rect::At(15, 25, 95, 10));

    std::vector<Point> heard;
    child->GetPositionChangedSignal().Connect(*canvas, [&] { heard.push_back(child->GetPosition()); });
    parent->SetWindowRect(30, 20, 100, 50);
    parent->SetWindowRect(30, 20, 90, 50); // resized only
    // One entry for two calls: the move by 20 shifts the child from 15 to 35, while the resize
    // leaves its position alone.
    EXPECT_EQ(heard, (std::vector<Point>{Point{35, 25}}));

    parent->fixedWidth = true;
    parent->SetWindowRect(30, 20, 500, 60);
    // The requested width of 500 is ignored and 90 stays, yet the new height is taken.
    EXPECT_EQ(parent->GetRect(), Rect::At(30, 20, 90, 60));
}

TEST_F(WindowTest, RefusesParentsThatAreNone) {
    Window* top = Make(nullptr, "top", Rect::At(0, 0, 100, 100));
    Window* middle = Make(top, "middle", Rect::At(0, 0, 100, 100));
    Window* bottom = Make(middle, "bottom", Rect::At(0, 0, 100, 100));
    const auto other = MakeFrame();
    Window* stranger = new Window(other.get(), nullptr, "stranger");
    int changes = 0;
    top->GetParentChangedSignal().Connect(*canvas, [&] { ++changes; });
    // The window itself, its child and its grandchild would each close a cycle, so all three are
    // refused.
    for (Window* parent : {top, middle, bottom})
        top->SetParent(parent);
    // Refused as well, because the parent belongs to another frame than the one named.
    top->SetParent(stranger, frame.get());
    EXPECT_EQ(top->GetParent(), nullptr);
    EXPECT_EQ(changes, 0);

    // Without a frame argument the window follows its new parent into the other frame and takes
    // its descendants along.
    top->SetParent(stranger);
    EXPECT_EQ(bottom->GetFrame(), other.get());
    EXPECT_EQ(frame->FindTopLevelWindowByName("top"), nullptr);
    EXPECT_EQ(changes, 1);
}

TEST_F(WindowTest, TakesFocusAndTabPlaceAlongWithinItsFrame) {
    Window* former = Make(nullptr, "former", Rect::At(0, 0, 50, 50));
    Window* next = Make(nullptr, "next", Rect::At(50, 0, 50, 50));
    Window* edit = Make(former, "edit", Rect::At(0, 0, 20, 10));
    frame->tabOrder = {edit};
    frame->SetFocus(edit);
    edit->SetParent(next);
    // Moving within one frame keeps the focus, and both parents must agree on who contains it now.
    EXPECT_TRUE(edit->HasFocus() && next->ContainsFocus());
    EXPECT_EQ(frame->tabOrder, (Windows{edit}));
    former->Hide(); // has nothing to do with the focus any more
    EXPECT_EQ(frame->GetFocusWindow(), edit);

    const auto other = MakeFrame();
    // Focus and tab order belong to a frame, so leaving it gives up both.
    edit->SetParent(nullptr, other.get());
    EXPECT_FALSE(edit->HasFocus() || next->ContainsFocus() || frame->GetFocusWindow());
    EXPECT_EQ(frame->tabOrder, Windows());
}

TEST_F(WindowTest, LeavesWhatItDoesNotOwn) {
    Window* parent = Make(nullptr, "parent", Rect::At(0, 0, 100, 100));
    const WindowReference owned(Make(parent, "owned", Rect::At(0, 0, 10, 10)));
    Window* unowned = Make(parent, "unowned", Rect::At(0, 0, 10, 10));
    unowned->ownedByParent = false;
    delete parent;
    EXPECT_EQ(owned.Get(), nullptr);
    // Instead of dying with its parent, the unowned window moves up to the top level of the frame.
    EXPECT_EQ(frame->FindTopLevelWindowByName("unowned"), unowned);
    frame.reset();
    // It survives the frame too, but must not keep a pointer to it; from here on the test has to
    // delete it.
    EXPECT_EQ(unowned->GetFrame(), nullptr);
    delete unowned;
}

TEST_F(WindowTest, CombinesOpacities) {
    Window* parent = Make(nullptr, "parent", Rect::At(0, 0, 100, 100));
    Window* child = Make(parent, "child", Rect::At(0, 0, 100, 100));
    child->SetAlpha(200);
    parent->SetGroupAlpha(120);
    EXPECT_EQ(child->GetInheritedAlpha(), 120);
    // Opacities are combined by adding what each one takes away, not by multiplying: 255 - 55 -
    // 135 = 65.
    EXPECT_EQ(child->GetEffectiveAlpha(), 65);
    // A window's own alpha doesn't count for its children's effective alpha, only its group alpha
    // does.
    parent->SetAlpha(0);
    EXPECT_EQ(child->GetEffectiveAlpha(), 65);

    // A control that was dimmed in a dimmed parent comes back as bright as the parent lets it.
    child->SetAlpha(255);
    child->SetGroupAlpha(100);
    // 155 and 135 taken from 255 would give -35, which stops at 0. The next step gets back to 120,
    // so the shortfall must not be carried along.
    EXPECT_EQ(child->GetEffectiveAlpha(), 0);
    child->SetGroupAlpha(255);
    EXPECT_EQ(child->GetEffectiveAlpha(), 120);
    child->SetAlpha(300);
    // Alpha keeps just the low eight bits: 300 - 256 = 44.
    EXPECT_EQ(child->GetAlpha(), 44);
}

TEST_F(WindowTest, FollowsOneParameterAtATime) {
    Controller::BoolParamMemory first(true), second(true);
    canvas->AddKVCObject("first", Controller::MakeKVCAny(&first));
    canvas->AddKVCObject("second", Controller::MakeKVCAny(&second));
    Window* window = Make(nullptr, "window", Rect::At(0, 0, 10, 10));
    frame->SetFocus(window);
    const auto follow = [window](const char* path) {
        window->SetProperty<String>("Enable/Disable Controller", path);
    };
    follow("first");
    window->SetProperty<bool>("Invert Enable/Disable Controller", true);
    // The parameter is true and inverted, so the window is disabled at once and loses the focus.
    EXPECT_FALSE(window->IsEnabled());
    EXPECT_EQ(frame->GetFocusWindow(), nullptr);
    first.Set(false);
    EXPECT_TRUE(window->IsEnabled());

    follow("second");
    EXPECT_FALSE(window->IsEnabled());
    second.Set(false);
    // Had the first parameter stayed connected, true would disable the window again through the
    // inversion.
    first.Set(true);
    EXPECT_TRUE(window->IsEnabled());
    // A path that leads to no parameter leaves the window enabled.
    follow("nothing there");
    EXPECT_TRUE(window->IsEnabled());
}

TEST_F(WindowTest, KeepsWhatTheProgramSetsAgainstTheStyle) {
    Window* window = Make(nullptr, "window", Rect::At(0, 0, 10, 10));
    // SetBoolProperty returns whether it took effect. It gives way once SetProperty has set the
    // same property, and it also refuses properties that aren't boolean or don't exist.
    EXPECT_TRUE(window->SetBoolProperty("SaveWidth", false));
    window->SetProperty<bool>("SaveWidth", true);
    EXPECT_FALSE(window->SetBoolProperty("SaveWidth", false));
    EXPECT_TRUE(window->GetProperty<bool>("SaveWidth"));
    EXPECT_FALSE(window->SetBoolProperty("Color", false));
    EXPECT_FALSE(window->SetBoolProperty("Nothing", false));

    EXPECT_EQ(window->GetHelpLayoutKey(), std::nullopt);
    window->SetProperty<String>("HelpLayoutKey", "Help");
    EXPECT_EQ(window->GetHelpLayoutKey(), String("Help"));
    window->SetProperty<checked_value<Rect>>("Focus Rect Override", Rect{-2, 101, -2, 21});
    window->SetWindowRect(10, 20, 10, 10);
    // The override is relative to the window's corner and independent of its size: -2 and 101 move
    // by 10, -2 and 21 by 20.
    EXPECT_EQ(window->GetFocusRect(), (Rect{8, 111, 18, 41}));
}

TEST_F(WindowTest, NamesCursorShapes) {
    Window* window = Make(nullptr, "window", Rect::At(0, 0, 10, 10));
    const auto& serializer = canvas->GetPropertySerializer();
    // Names are read without regard to case but written in one fixed spelling.
    for (const char* text : {"hand grab open", "HAND GRAB OPEN"})
        EXPECT_TRUE(serializer.DeserializeProperty(*window, "Cursor", "Cursor", text)) << text;
    EXPECT_FALSE(serializer.DeserializeProperty(*window, "Cursor", "Cursor", "Paw"));
    EXPECT_EQ(serializer.SerializeValue("Cursor", CursorShape::HandGrabOpen, {}), String("Hand Grab Open"));

    window->SetProperty<CursorShape>("Cursor", CursorShape::Hand);
    ASSERT_NE(window->GetCursor(), nullptr);
    EXPECT_EQ(window->GetCursor()->GetShape(), CursorShape::Hand);
    window->SetProperty<CursorShape>("Cursor", CursorShape::Arrow);
    // The arrow yields no cursor object, so OwnsCursor is what tells a chosen arrow from no choice
    // at all.
    EXPECT_EQ(window->GetCursor(), nullptr);
    EXPECT_TRUE(window->OwnsCursor());
    window->ResetCursor();
    EXPECT_FALSE(window->OwnsCursor());
}

// Whoever hears of a change may delete the window, its parent or the frame.
TEST_F(WindowTest, MayBeDeletedByItsObservers) {
    // One way to provoke a signal: connect attaches the action to it, trigger makes the window
    // emit it.
    struct Case {
        const char* name;
        std::function<void(Window&, const std::function<void()>&)> connect;
        std::function<void(Window&)> trigger;
    };

    const auto on = [this](auto& signal, const std::function<void()>& action) {
        // Takes any arguments, since the signals differ in what they pass, and holds its own copy
        // of the action.
        signal.Connect(*canvas, [action](auto&&...) { action(); });
    };
    // Changes both place and size, so it serves the rect and the position signal alike.
    const auto move = [](Window& window) { window.SetWindowRect(3, 3, 7, 7); };
    const Case cases[] = {
        {"rect", [&](Window& w, const auto& act) { on(w.GetRectChangedSignal(), act); }, move},
        {"position", [&](Window& w, const auto& act) { on(w.GetPositionChangedSignal(), act); }, move},
        {"hidden", [&](Window& w, const auto& act) { on(w.GetVisibilitySignal(), act); },
         [](Window& w) { w.Hide(); }},
        {"parent", [&](Window& w, const auto& act) { on(w.GetParentChangedSignal(), act); },
         [](Window& w) { w.SetParent(nullptr); }},
        {"frame", [&](Window& w, const auto& act) { on(w.GetFrameChangedSignal(), act); },
         [](Window& w) { w.SetParent(nullptr, nullptr); }},
        {"focus", [&](Window& w, const auto& act) { on(w.GetFocusSignal(), act); },
         [](Window& w) { w.GetFrame()->SetFocus(&w); }},
        {"frame's focus", [&](Window& w, const auto& act) { on(w.GetFrame()->GetFocusChangedSignal(), act); },
         [](Window& w) { w.GetFrame()->SetFocus(&w); }},
        {"color", [&](Window& w, const auto& act) { on(w.GetPropertyChangedSignal("Color"), act); },
         [](Window& w) { w.SetColor(1); }},
        {"destroying", [&](Window& w, const auto& act) { on(w.GetDestroyingSignal(), act); },
         [](Window& w) { delete &w; }},
    };
    for (const auto& [name, connect, trigger] : cases)
        for (const char* victim : {"window", "parent", "frame"}) {
            SCOPED_TRACE(std::string(name) + " deletes " + victim);
            // Each round starts afresh, because the one before may have deleted the frame or left
            // windows behind.
            frame = MakeFrame();
            Window* parent = Make(nullptr, "parent", Rect::At(0, 0, 90, 90));
            const WindowReference window(Make(parent, "window", Rect::At(0, 0, 10, 10)));
            Make(window.Get(), "child", Rect::At(0, 0, 10, 10));
            // In this case the window is already being deleted when the signal comes, so the
            // handler must not delete it a second time.
            const bool ends = name == std::string("destroying");
            bool heard = false;
            connect(*window.Get(), [&, what = std::string(victim)] {
                heard = true;
                if (what == "frame")
                    frame.reset();
                else if (what == "parent")
                    delete std::exchange(parent, nullptr);
                else if (!ends)
                    delete window.Get();
            });
            trigger(*window.Get());
            EXPECT_TRUE(heard);
            // A window that has left parent and frame outlives them.
            if (window.Get()) {
                EXPECT_FALSE(ends);
                delete window.Get();
            }
        }
}

} // namespace
} // namespace UI
