/*
 * Gives a tool its host window, and supplies helpers that build and place simple controls. The
 * constructor prepares the frame, but the native part is made by the first ShowTool, which then
 * sets isOpened. HideTool and IsToolShown test that flag, so they may be called before the tool
 * was ever shown. A close request from the user turns into HideTool followed by closedByUser, and
 * a later ShowTool brings the same host back.
 */
#include "Canvas/UI/Design/ToolWindow.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/FocusIndicatorBase.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/Widgets/Buttons/CheckBox.h"
#include "Canvas/UI/Widgets/Buttons/SimplePushButton.h"
#include "Canvas/UI/Widgets/Entry/SimpleEdit.h"
#include "Canvas/UI/Widgets/Sliders/SimpleSliderGroup.h"
#include "Canvas/UI/Widgets/Texts/Text.h"

namespace UI {

namespace {

constexpr unsigned black = 0xFF000000, lightGrey = 0xFFBBBBBB;

} // namespace

ToolWindow::ToolWindow(Frame& toolFrame, String windowName)
    : Window(&toolFrame, nullptr, std::move(windowName)) {
    toolFrame.SetDesignSuppressed(true);
    toolFrame.backgroundColor = lightGrey;
    toolFrame.contentReady = true;
    if (!toolFrame.GetRootWindow())
        toolFrame.SetRootWindow(this);
    // The flag describes the host of the current frame. After a change of frame, the next ShowTool
    // has to create and connect the host again.
    GetFrameChangedSignal().Connect(*this, [this] { isOpened = false; });
}

Native::HostWindow& ToolWindow::GetHost() const { return *GetFrame()->hostWindow; }

void ToolWindow::ShowTool(const Place& place, bool activate) {
    auto& host = GetHost();
    // Setup that a host needs once. Connecting CloseRequested on each show would stack up
    // handlers, and one close would emit closedByUser several times.
    if (!isOpened) {
        host.CreateRestoringGeometry(nullptr, place.title, place.first, false, false, {.utility = true},
                                     false, true);
        host.SetMinimumWidth(place.minimum.m_xWidth);
        host.SetMinimumHeight(place.minimum.m_yHeight);
        // Cancelling the close keeps the native window for the next show. The signal comes last,
        // so that its listeners already find the tool hidden.
        host.CloseRequested.Connect(*this, [this] {
            GetHost().CancelClose();
            HideTool();
            closedByUser.Emit();
        });
        if (auto* const indicator = GetFrame()->GetFocusIndicator())
            indicator->GetWindow().SetColor(black);
        isOpened = true;
    }
    // Looked up on each show, so a main frame that appears after the first one still becomes the
    // owner.
    if (const Frame* main = GetFrame()->GetCanvas()->GetMainFrame())
        host.SetOwnerView(main->GetNativeView());
    // The size is read from the frame because the restored geometry may differ from place.first.
    const Size size = GetFrame()->GetSize();
    SetWindowRect(0, 0, size.m_xWidth, size.m_yHeight);
    host.BringToFront(true, activate);
    host.Show(activate);
}

void ToolWindow::HideTool() {
    if (isOpened)
        GetHost().Hide();
}

bool ToolWindow::IsToolShown() const { return isOpened && GetHost().IsVisible(); }

void ToolWindow::SetTabOrder(const std::vector<Window*>& windows) {
    auto& order = GetFrame()->tabOrder;
    order.clear();
    // A control that passes its focus on to another window is represented in the order by that
    // window.
    for (Window* window : windows)
        if (window)
            order.push_back(window->GetFocusTarget() ? window->GetFocusTarget() : window);
    if (const Window* focus = GetFrame()->GetFocusWindow(); focus && !focus->IsEffectivelyVisible())
        GetFrame()->SetFocus(nullptr);
}

namespace ToolControls {

Text* MakeLabel(Window& parent, const char* name, const String& text) {
    return new Text(parent.GetFrame(), &parent, name, text,
                    {.color = black, .autoSize = true, .layoutSaveMode = LayoutSaveMode::NoSave});
}

SimpleEdit* MakeEdit(Window& parent, const char* name) {
    return new SimpleEdit(parent.GetFrame(), &parent, name, "");
}

CheckBox* MakeCheckBox(Window& parent, const char* name, const char* label, Controller::BoolParam* param) {
    return new CheckBox(parent.GetFrame(), &parent, name, label, param, black);
}

SimplePushButton* MakeButton(Window& parent, const char* name, const char* caption) {
    return new SimplePushButton(parent.GetFrame(), &parent, name, caption);
}

SimpleSliderGroup* MakeSliderGroup(Window& parent, const char* name, const char* label,
                                   Orientation orientation, Controller::FloatParam* param) {
    return new SimpleSliderGroup(parent.GetFrame(), &parent, name, label, orientation, param);
}

void SetWidth(Window& window, int width) {
    const Rect rect = window.GetRect();
    window.SetWindowRect(rect.left, rect.top, width, rect.GetHeight());
}

void FixWidth(Window& window, int width) {
    // The flag is lifted for the resize, so that a second call with another width still takes
    // effect.
    window.fixedWidth = false;
    SetWidth(window, width);
    window.fixedWidth = true;
}

void FixSize(Window& window, Size size) {
    window.fixedWidth = window.fixedHeight = false;
    window.SetWindowRect(window.GetRect().left, window.GetRect().top, size.m_xWidth, size.m_yHeight);
    window.fixedWidth = window.fixedHeight = true;
}

void PlaceAt(Window& window, Point place) {
    window.SetWindowRect(place.m_x, place.m_y, window.GetWidth(), window.GetHeight());
}

// The reference's coordinates are used unconverted, so both windows need the same parent. A
// reference whose bottom is at 40 and a gap of 5 put the window's top at 45. Place the reference
// first: later moves of it are not followed.
void PlaceBelow(Window& window, const Window& reference, int gap) {
    PlaceAt(window, {reference.GetRect().left, reference.GetRect().bottom + gap});
}

void PlaceRightOf(Window& window, const Window& reference, int gap) {
    PlaceAt(window, {reference.GetRect().right + gap, reference.GetRect().top});
}

// Half the difference in height is taken off the reference's top. A window 14 high beside a
// reference at 50 that is 20 high gets 50 - (14 - 20) / 2 = 53, so both have their middle at 60. A
// taller window starts above the reference.
void CentreVertically(Window& window, const Window& reference) {
    PlaceAt(window, {window.GetRect().left,
                     reference.GetRect().top - (window.GetHeight() - reference.GetHeight()) / 2});
}

} // namespace ToolControls

} // namespace UI
