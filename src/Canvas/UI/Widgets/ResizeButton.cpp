/*
 * Shows one of two pictures and reports drags, but never moves itself: that is up to the listeners
 * of the drag signal. A press stores the grabbed spot and sets the parameter, moves emit the
 * distance from that spot, and the release clears both. Button handles each of these events first,
 * and as this may destroy the object, a token is checked before members are used.
 */
#include "Canvas/UI/Widgets/ResizeButton.h"

#include "Canvas/UI/FocusNavigation.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Image.h"
#include "Canvas/UI/LayoutSaveMode.h"

#include <algorithm>

namespace UI {

ResizeButton::ResizeButton(Frame* windowFrame, Window* windowParent, String windowName,
                           const String& normalImageName, const String& hoverImageName)
    : Button(windowFrame, windowParent, std::move(windowName)),
      pressedParam(false),
      normalImage(Image::Create(normalImageName)),
      hoverImage(Image::Create(hoverImageName)) {
    layoutSaveMode = LayoutSaveMode::NoSave;
    wantsMouseMoves = true;
    focusOnClick = false;
    // The mouse leaves it where the window can't follow.
    SetProperty<bool>("Unpress automatically when mouse moves off button", false);
    const Size size = normalImage->GetSize();
    SetWindowRect(GetRect().left, GetRect().top, std::max(size.m_xWidth, 0), std::max(size.m_yHeight, 0));
}

void ResizeButton::Draw(DrawContext& context) {
    if (normalImage->GetSize().IsEmpty() || hoverImage->GetSize().IsEmpty())
        return;
    // The hover picture also stays while the button is held, even if the pointer has left it.
    context.DrawImage(hovered || IsPressed() ? *hoverImage : *normalImage, {0, 0}, GetEffectiveAlpha());
}

bool ResizeButton::OnMouseDown(Point point, unsigned flags) {
    const auto lifetime = GetToken();
    // With Option held, Button takes the press but not the mouse: no release follows.
    if (!Button::OnMouseDown(point, flags))
        return false;
    if (!lifetime.expired() && HoldsMouse()) {
        pressPoint = point;
        pressedParam.Set(true);
    }
    return true;
}

bool ResizeButton::OnMouseMove(Point point, unsigned flags) {
    const auto lifetime = GetToken();
    if (!Button::OnMouseMove(point, flags))
        return false;
    // The point is relative to the button. Grabbed at (5, 5) with the mouse now at (12, 8), it
    // emits (7, 3); once the button has moved by that much, the same mouse position gives (0, 0).
    // A listener therefore adds each distance to the present size.
    if (!lifetime.expired())
        dragged.Emit(point - pressPoint);
    return true;
}

bool ResizeButton::OnMouseUp(Point point, unsigned flags) {
    const auto lifetime = GetToken();
    if (!Button::OnMouseUp(point, flags))
        return false;
    if (!lifetime.expired()) {
        pressPoint = {};
        pressedParam.Set(false);
    }
    return true;
}

void ResizeButton::OnMouseEnter(Point, unsigned) {
    hovered = true;
    Invalidate();
}

void ResizeButton::OnMouseLeave(Point, unsigned) {
    hovered = false;
    Invalidate();
}

Fennick::CanFocus* ResizeButton::GetFocusEntry(FocusDirection direction) {
    // Asks the next window in that direction for its entry and falls back to the window itself.
    // The result is null if there is no next window.
    auto* const next = FindNextFocusWindow(direction, this);
    auto* const entry = next ? next->GetFocusEntry(direction) : nullptr;
    return entry ? entry : next;
}

} // namespace UI
