/*
 * Runs a window inside a simulated editor and checks it from outside, by pixels, clicks and keys.
 * The fixture supplies the editor and the window. A test sets the content or presents modal views,
 * sends input through the editor's view and then looks at the picture, the root window or the
 * dismissal signals. Taking a picture also carries out pending layout, so several tests do it
 * before they click or read a frame.
 */
#include "Kelvane/Window.h"

#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Window.h"
#include "Kelvane/Listeners.h"
#include "Kelvane/ModalOverlay.h"
#include "Kelvane/PopupModalMixin.h"
#include "Kelvane/Primitive/Button.h"
#include "Kelvane/Primitive/EditText.h"
#include "Kelvane/ShownWindow.h"

namespace Kelvane {

namespace {

constexpr char16_t escape = 27;

class WindowTest : public ShownWindow {
protected:
    // The colour is given without alpha, while pixels are read back with it: 0x2060A0 appears as
    // 0xFF2060A0.
    static std::shared_ptr<Pane> MakePane(const Rect& frame, unsigned rgb) {
        auto pane = MakeView<Pane>(frame);
        SetProperty<PaneProperties::BackgroundColor>(*pane, Color::FromRGB(rgb));
        return pane;
    }

    // Without a text, the field is cancelled.
    void WillAnswer(const std::optional<std::string>& text) {
        // The answer has to be set before the click that opens the field. The lambda holds its own
        // copy of the text, as it runs after this call has returned.
        editor.GetDesktop().WillAnswer(
            Platform::MemoryDesktop::TextAnswer([text](const Platform::TextFieldSpec&) { return text; }));
    }

    // The content's backing window as long as no modal view is shown, something else while one is,
    // and null once the window has gone.
    UI::Window* GetRoot() { return editor.GetFrame().GetRootWindow(); }
};

TEST_F(WindowTest, FillsItsFrameWithTheContent) {
    EXPECT_EQ(window->GetContentView()->GetFrame(), (Rect{0, 0, 400, 300}));
    const auto content = MakePane({}, 0x2060A0);
    window->SetContentView(content);
    EXPECT_EQ(GetRoot(), &content->GetBackingWindow());
    EXPECT_EQ(editor.GetPicture().GetPixel(200, 150), 0xFF2060A0);
    editor.GetView().ChangeRect({0, 0, 500, 350});
    EXPECT_EQ(content->GetFrame(), (Rect{0, 0, 500, 350}));
    // This point lies outside the former 400 by 300, so it has the colour only if the content has
    // grown.
    EXPECT_EQ(editor.GetPicture().GetPixel(490, 340), 0xFF2060A0);
}

// The host window has no native part, as if the system had refused it.
TEST_F(WindowTest, OpensNoOtherWindowThanTheGivenOne) {
    const std::shared_ptr<UI::Native::HostWindow> refused =
        UI::Native::GetPlatformSupportFactory().CreateHostWindow(&editor.GetCanvas(), "Refused");
    const Window over(window->GetCanvas(), refused);
    EXPECT_EQ(refused->GetNativeView(), nullptr);
}

TEST_F(WindowTest, NewContentMayHoldTheOldOne) {
    const auto inner = MakePane({}, 0x2060A0), outer = MakePane({}, 0x101010);
    window->SetContentView(inner);
    inner->GetFlex().SetWidth(100);
    // The view is still the window's content while it gets a new parent, and the window has to
    // cope with that when the outer view replaces it.
    outer->AddChild(inner);
    window->SetContentView(outer);
    // The old content is 100 wide, so 50 lies on it and 150 on the outer view beside it.
    EXPECT_EQ(editor.GetPicture().GetPixel(50, 150), 0xFF2060A0);
    EXPECT_EQ(editor.GetPicture().GetPixel(150, 150), 0xFF101010);
    window->SetContentView(inner);
    EXPECT_EQ(inner->GetParent(), nullptr);
    // As content, the view fills the window again in spite of its flex width of 100.
    EXPECT_EQ(editor.GetPicture().GetPixel(150, 150), 0xFF2060A0);
}

TEST_F(WindowTest, StacksModalViews) {
    const auto content = MakePane({}, 0x101010), lower = MakePane({}, 0x00A000),
               upper = MakePane({}, 0xA00000);
    // The lower view spans 20 to 120 and the upper one 60 to 160. So x = 30 shows the lower one
    // alone, while 70 and 110 lie on both and show whichever is on top.
    for (const auto& [view, left] : {std::pair(lower, 20.f), {upper, 60.f}}) {
        view->GetFlex().SetFlexPosition(FlexPosition::Absolute);
        view->GetFlex().SetPosition(FlexEdge::Left, left);
        view->GetFlex().SetWidth(100);
        view->GetFlex().SetHeight(100);
    }
    window->SetContentView(content);
    std::vector<std::string> dismissed;
    window->PresentModal(lower).Connect(*window->GetHostWindow(), [&] { dismissed.push_back("lower"); });
    window->PresentEscapableModal(upper).Connect(*window->GetHostWindow(),
                                                 [&] { dismissed.push_back("upper"); });
    EXPECT_EQ(editor.GetPicture("modals").GetPixel(30, 50), 0xFF00A000);
    EXPECT_EQ(editor.GetPicture().GetPixel(70, 50), 0xFFA00000);
    // With modal views the frame gets another root; the content's window returns to that place
    // after the last one is dismissed.
    EXPECT_NE(GetRoot(), &content->GetBackingWindow());

    editor.GetView().Click({70, 50}); // inside the upper one
    EXPECT_TRUE(dismissed.empty());
    editor.GetView().Press(escape);
    EXPECT_EQ(dismissed, (std::vector<std::string>{"upper"}));
    EXPECT_EQ(editor.GetPicture().GetPixel(110, 50), 0xFF00A000);
    editor.GetView().Press(escape); // this overlay ignores Escape
    EXPECT_EQ(dismissed.size(), 1u);
    window->DismissTopModal();
    // No modal view is left by now. The call must do nothing, and neither signal may fire a second
    // time.
    window->DismissTopModal();
    EXPECT_EQ(dismissed, (std::vector<std::string>{"upper", "lower"}));
    EXPECT_EQ(GetRoot(), &content->GetBackingWindow());
    EXPECT_EQ(editor.GetPicture().GetPixel(70, 50), 0xFF101010);
}

// Presents a second modal view from within the call that presents this one, before the first
// PresentModal has returned.
class Asker : public Pane, public ViewHierarchyListener {
public:
    using Pane::Pane;

    void ViewDidMoveToWindow() override {
        // There is no window any more when the view is taken out, so nothing is presented then.
        if (const auto shown = GetWindow().lock())
            shown->PresentModal(question);
    }

    const std::shared_ptr<View> question = MakeView<View>();
};

TEST_F(WindowTest, AModalViewMayPresentAnotherAtOnce) {
    const auto asker = MakeView<Asker>();
    window->PresentModal(asker);
    EXPECT_TRUE(asker->question->GetWindow().lock());
    // The question lies on top although its presentation began later and ended first, so it goes
    // before the asker.
    window->DismissTopModal();
    EXPECT_FALSE(asker->question->GetWindow().lock());
    EXPECT_TRUE(asker->GetWindow().lock());
    window->DismissTopModal();
    EXPECT_FALSE(asker->GetWindow().lock());
    EXPECT_EQ(GetRoot(), &window->GetContentView()->GetBackingWindow());
}

class Opener : public Pane {
public:
    using Pane::Pane;

    void MouseUp(const Event&) override {
        ++clicks;
        // The signal belongs to the modal view just presented; the test connects to it while that
        // view is still shown.
        dismissed = &GetWindow().lock()->PresentEscapableModal(MakeView<View>());
    }

    int clicks = 0;
    Connectable<>* dismissed = nullptr;
};

TEST_F(WindowTest, ADoubleClickOpensAModalViewOnce) {
    const auto opener = MakeView<Opener>();
    window->SetContentView(opener);
    editor.GetPicture();
    // The first release opens the modal view. The rest of the double click must neither reach the
    // opener again nor dismiss what has just been opened.
    editor.GetView().DoubleClick({70, 50});
    EXPECT_EQ(opener->clicks, 1);
    bool isDismissed = false;
    opener->dismissed->Connect(*window->GetHostWindow(), [&] { isDismissed = true; });
    // The modal view is empty and has no size, so this click falls outside it and dismisses it.
    editor.GetView().Click({70, 50});
    EXPECT_TRUE(isDismissed);
    EXPECT_EQ(opener->clicks, 1);
}

// As happens in a list that is refilled after a click.
TEST_F(WindowTest, HearsEscapeAfterTheFocusedControlHasGone) {
    const auto modal = MakePane({}, 0xA00000), control = MakePane({0, 0, 10, 10}, 0xFFFFFF);
    modal->AddChild(control);
    bool isDismissed = false;
    window->PresentEscapableModal(modal).Connect(*window->GetHostWindow(), [&] { isDismissed = true; });
    editor.GetFrame().SetFocus(&control->GetBackingWindow());
    // The focused window leaves the frame, so Escape has to find the modal view without help from
    // the focus.
    control->RemoveFromParent();
    editor.GetView().Press(escape);
    EXPECT_TRUE(isDismissed);
}

TEST_F(WindowTest, TabStaysInTheNewestModalView) {
    std::shared_ptr<View> controls[4];
    for (auto& control : controls)
        control = MakeView<Primitive::Button>(Rect{0, 0, 10, 10});
    const auto lower = MakePane({}, 0x101010), upper = MakePane({}, 0x202020);
    lower->AddChild(controls[0]);
    lower->AddChild(controls[1]);
    upper->AddChild(controls[2]);
    upper->AddChild(controls[3]);
    editor.GetView().TakeKeys();
    window->PresentModal(lower);
    window->PresentModal(upper);
    // Returns the index of the control that has the focus after the key, or 4 if none of them has
    // it.
    const auto press = [&](char16_t key) {
        editor.GetView().Press(key);
        const auto* const found = std::ranges::find_if(
            controls, [](const auto& control) { return control->GetBackingWindow().HasFocus(); });
        return found - controls;
    };
    using Platform::KeyCharacters::BackTab, Platform::KeyCharacters::Tab;
    const char16_t keys[] = {Tab, Tab, Tab, BackTab, BackTab};
    std::vector<std::ptrdiff_t> places;
    std::ranges::transform(keys, std::back_inserter(places), press);
    // Controls 2 and 3 are those of the upper view. Tab goes from 3 round to 2 and BackTab from 2
    // round to 3, never down to the lower view.
    EXPECT_EQ(places, (std::vector<std::ptrdiff_t>{2, 3, 2, 3, 2}));
    editor.GetFrame().SetFocus(nullptr);
    // Without any focus, Tab still starts in the newest modal view, and after its dismissal in the
    // one below.
    EXPECT_EQ(press(Tab), 2);
    window->DismissTopModal();
    EXPECT_EQ(press(Tab), 0);
}

TEST_F(WindowTest, EndsWhileModalViewsAreShown) {
    bool isDismissed = false;
    window->SetContentView(MakePane({}, 0x101010));
    window->PresentEscapableModal(MakePane({}, 0xFFFFFF)).Connect(*window->GetHostWindow(), [&] {
        isDismissed = true;
    });
    // Ending the window counts as a dismissal, so those who wait for the signal still hear it.
    window.reset();
    EXPECT_TRUE(isDismissed);
    EXPECT_EQ(GetRoot(), nullptr);
    // The editor's view outlives the window, and input that arrives now must not reach the views
    // that were shown.
    editor.GetView().Click({70, 50});
    editor.GetView().Press(escape);
}

// Only the change of the layout asks for a painting.
TEST_F(WindowTest, LaysOutWhatChanges) {
    const auto content = MakePane({}, 0x101010), column = MakePane({}, 0x00A000);
    const auto label = MakeView<Primitive::Label>();
    window->SetContentView(content);
    // The column would otherwise be stretched to the full height instead of taking the size of its
    // label.
    SetProperty<FlexContainerProperties::AlignItems>(*content, FlexAlignment::FlexStart);
    content->AddChild(column);
    column->AddChild(label);
    editor.GetPicture();
    EXPECT_EQ(column->GetFrame().width, 0);
    // The change starts at the label, but the column above it must be measured again as well.
    label->SetText("Room");
    editor.GetPicture();
    EXPECT_EQ(column->GetFrame().GetSize(), label->MeasureContent());
    SetProperty<FlexItemProperties::Width>(*column, FlexFloat::Points(150));
    EXPECT_EQ(editor.GetPicture().GetPixel(140, 5), 0xFF00A000);
}

class Anchor : public FlexItemView, public PopupModalMixin<Anchor> {
public:
    // FlexItemView is the first base and so is complete when the mixin receives a reference to
    // this object.
    explicit Anchor(const Rect& viewFrame) : FlexItemView(viewFrame), PopupModalMixin<Anchor>(*this) {}
};

TEST_F(WindowTest, PlacesAPopUpBesideItsAnchor) {
    const auto content = MakePane({}, 0x101010);
    // Without flex layout, the anchor stays at the frame it is given.
    content->SetFlexEnabled(false);
    window->SetContentView(content);
    const auto anchor = MakeView<Anchor>(Rect{100, 100, 40, 20});
    content->AddChild(anchor);
    anchor->SetModalContent(MakeView<View>());
    using Width = PopupModalProperties::PopupPaneProperty<FlexItemProperties::Width>;
    using Height = PopupModalProperties::PopupPaneProperty<FlexItemProperties::Height>;
    SetProperty<Width>(*anchor, FlexFloat::Points(100));
    SetProperty<Height>(*anchor, FlexFloat::Points(50));
    // The pop-up is shown before the loop, so each case has to move one that is already open.
    anchor->GetModalIsActive().Set(true);

    struct Case {
        ModalViewAlignedEdge edge;
        ModalViewAlignment alignment;
        Point origin;
    };

    using enum ModalViewAlignedEdge;
    using enum ModalViewAlignment;
    // The anchor covers 100 to 140 by 100 to 120, the pop-up is 100 by 50 and the gap is 8. Below,
    // y is 120 + 8 = 128; centred, x is 120 - 50 = 70. On top, y is 100 - 8 - 50 = 42, and Reverse
    // lines up the right edges at 140 - 100 = 40. On the left, x would be -8 and is moved to 0 to
    // stay in the window. On the right, x is 148 and y is 110 - 25 = 85.
    for (const auto& [edge, alignment, origin] :
         {Case{Bottom, Forwards, {100, 128}}, Case{Bottom, Center, {70, 128}}, Case{Top, Reverse, {40, 42}},
          Case{Left, Forwards, {0, 100}}, Case{Right, Center, {148, 85}}}) {
        SetProperty<PopupModalAlignmentProperties::ModalViewAlignedEdgeOffset>(*anchor, 8);
        SetProperty<PopupModalAlignmentProperties::ModalViewAlignedEdge>(*anchor, edge);
        SetProperty<PopupModalAlignmentProperties::ModalViewAlignment>(*anchor, alignment);
        editor.GetPicture();
        EXPECT_EQ(anchor->GetModalPane().GetOriginInWindow(), origin) << int(edge) << " " << int(alignment);
    }

    // A click far from the pop-up closes it and resets the property, and so does taking its
    // content away.
    editor.GetView().Click({390, 290});
    EXPECT_FALSE(anchor->GetModalIsActive().GetValue());
    anchor->GetModalIsActive().Set(true);
    anchor->SetModalContent(nullptr);
    EXPECT_FALSE(anchor->GetModalIsActive().GetValue());
}

TEST_F(WindowTest, EditsTextInPlace) {
    const auto content = MakePane({}, 0x101010);
    content->SetFlexEnabled(false);
    window->SetContentView(content);
    const auto text = MakeView<Primitive::EditText>(Rect{100, 100, 60, 20});
    text->SetText("1.0");
    content->AddChild(text);
    editor.GetPicture();
    WillAnswer("2.5");
    editor.GetView().Click({110, 110});
    EXPECT_EQ(text->GetText(), "2.5");

    std::vector<std::string> heard;
    // Once handlers are set, the answer goes to them and the view keeps its text, which is why it
    // still reads 2.5 below.
    text->SetHandlers(Primitive::EditText::Handlers{[] { return "2.50"; },
                                                    [&](const std::string& value) { heard.push_back(value); },
                                                    [&] { heard.push_back("cancelled"); }});
    WillAnswer("7");
    editor.GetView().Click({110, 110});
    WillAnswer({});
    editor.GetView().Click({110, 110});
    EXPECT_EQ(heard, (std::vector<std::string>{"7", "cancelled"}));
    EXPECT_EQ(text->GetText(), "2.5");

    heard.clear();
    // The view leaves the window while its field is still open. The answer that follows is
    // dropped, and the handlers hear of a cancelled edit once.
    editor.GetDesktop().WillAnswer(Platform::MemoryDesktop::TextAnswer([&](const Platform::TextFieldSpec&) {
        text->RemoveFromParent();
        return "7";
    }));
    editor.GetView().Click({110, 110});
    EXPECT_EQ(heard, (std::vector<std::string>{"cancelled"}));
}

} // namespace

} // namespace Kelvane
