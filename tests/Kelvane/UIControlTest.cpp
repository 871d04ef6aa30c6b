/*
 * Checks what a UIControl adds to a view: enabling, focus order and tool tip. Control is a minimal
 * view with these abilities, and the fixture puts three of them side by side in a window on the
 * test desktop. Focus and HasFocus go through the backing windows, since the editor's frame keeps
 * the focus there.
 */
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"
#include "Kelvane/FlexView.h"
#include "Kelvane/ShownWindow.h"
#include "Kelvane/UIControlProperties.h"

namespace Kelvane {

namespace {

class Control : public FlexItemView, public UIControl, public HasUIControlProperties<Control> {
public:
    explicit Control(const Rect& viewFrame)
        : FlexItemView(viewFrame), HasUIControlProperties<Control>(*this) {}

    // Null leaves the tab key to the normal order, from first to second; a set pointer overrides
    // it.
    CanFocus* GetNextFocusView() override { return next; }

    CanFocus* next = nullptr;
};

class UIControlTest : public ShownWindow {
protected:
    UIControlTest() {
        // Flex layout could move the controls away from the frames they were made with.
        window->GetContentView()->SetFlexEnabled(false);
        for (const auto& control : {first, second, third})
            window->GetContentView()->AddChild(control);
        editor.GetPicture();
        // The point lies outside all three controls, so none of them is clicked.
        editor.GetView().Click({200, 200}); // so that the keys come here
    }

    void Focus(const std::shared_ptr<Control>& control) {
        editor.GetFrame().SetFocus(&control->GetBackingWindow());
    }

    bool HasFocus(const std::shared_ptr<Control>& control) {
        return editor.GetFrame().GetFocusWindow() == &control->GetBackingWindow();
    }

    const std::shared_ptr<Control> first = MakeView<Control>(Rect{0, 0, 50, 20});
    const std::shared_ptr<Control> second = MakeView<Control>(Rect{50, 0, 50, 20});
    const std::shared_ptr<Control> third = MakeView<Control>(Rect{100, 0, 50, 20});
};

TEST_F(UIControlTest, DisabledItIsDimmedWithoutFocus) {
    Focus(first);
    EXPECT_TRUE(HasFocus(first));
    first->SetEnabled(false);
    EXPECT_FALSE(HasFocus(first));
    EXPECT_EQ(first->GetBackingWindow().GetEffectiveAlpha(), 135);
    first->SetEnabled(true);
    // The focus lost by disabling doesn't come back by itself.
    EXPECT_FALSE(HasFocus(first));
    EXPECT_EQ(first->GetBackingWindow().GetEffectiveAlpha(), 255);
}

TEST_F(UIControlTest, MaySendTheTabKeyElsewhere) {
    constexpr char16_t tab = 9;
    Focus(first);
    editor.GetView().Press(tab);
    EXPECT_TRUE(HasFocus(second));
    second->next = first.get();
    editor.GetView().Press(tab);
    EXPECT_TRUE(HasFocus(first));
}

TEST_F(UIControlTest, HasOneToolTip) {
    first->SetToolTip("Size");
    EXPECT_EQ(GetProperty<UIControlProperties::ToolTip>(*first), "Size");
    SetProperty<UIControlProperties::ToolTip>(*first, "Length");
    EXPECT_EQ(first->GetBackingWindow().GetToolTip(), "Length");
    // No other name is set here, so the tool tip serves as the name of the parameter.
    EXPECT_EQ(first->GetBoundParameterName(), "Length");
}

} // namespace

} // namespace Kelvane
