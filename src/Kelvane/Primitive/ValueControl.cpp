/*
 * Turns presses, drags and the wheel into changes of a value, and reports them to the handlers.
 * MouseDown either resets the value or leaves the press to the subclass's BeginDrag; MouseUp calls
 * EndDrag and then reports the end. Changes go through ChangeValue, which stores the value itself
 * only if there is no onChanged. Afterwards the focus goes to a control further up.
 */
#include "Kelvane/Primitive/ValueControl.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"
#include "Kelvane/UIControl.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Kelvane::Primitive {

namespace {

// A copy runs, as the receiver may replace the handlers.
template <typename Function, typename... Args>
bool Call(Function handler, Args... args) {
    if (handler)
        handler(args...);
    // Tells the caller whether a handler was there, so that it can change the value itself if not.
    return static_cast<bool>(handler);
}

} // namespace

void GiveFocus(View& view) {
    auto& window = view.GetBackingWindow();
    if (auto* frame = window.GetFrame(); frame && window.IsVisible() && window.IsEnabled())
        frame->SetFocus(&window);
}

float GetWheelTravel(const Event& event, float sensitivity, float shiftFactor) {
    const auto* scroll = event.Get<ScrollEvent>();
    if (!scroll)
        return 0;
    const bool isShifted = HasModifier(event, Modifiers::Shift);
    float delta = scroll->deltaY;
    // Some platforms turn the wheel sideways while Shift is held, so the larger of the two
    // directions counts.
    if (isShifted && std::abs(scroll->deltaX) > std::abs(delta))
        delta = scroll->deltaX;
    if (std::abs(delta) > 60)
        delta /= 10;
    // With a sensitivity of 0.4, a delta of 120 becomes 12 above and 0.015 here; Shift with a
    // factor of 2 makes it 0.03.
    delta *= 0.0005f / sensitivity;
    if (isShifted)
        delta *= shiftFactor;
    if (HasModifier(event, Modifiers::CommandOrControl))
        delta *= 0.1f;
    return std::isfinite(delta) ? delta : 0; // not finite if the sensitivity is 0
}

ValueControl::ValueControl(const Rect& viewFrame) : View(viewFrame) {
    GetBackingWindow().wantsMouseMoves = true;
}

void ValueControl::SetValue(float newValue) {
    if (std::exchange(value, newValue) != newValue)
        SetNeedsDisplay();
}

void ValueControl::ChangeValue(float newValue) {
    // Has to come before the clamp, which would let NaN through.
    if (std::isnan(newValue))
        return;
    newValue = std::clamp(newValue, 0.f, 1.f);
    if (!Call(handlers.onChanged, newValue))
        SetValue(newValue);
}

void ValueControl::StartInteraction() { Call(handlers.onInteractionStarted); }

void ValueControl::MouseDown(const Event& event) {
    const auto* mouse = event.Get<MouseEvent>();
    if (HasModifier(event, Modifiers::Option) || (mouse && mouse->clickCount == 2)) {
        if (!Call(handlers.onSetToDefault))
            SetValue(0);
        return;
    }
    BeginDrag(event);
}

void ValueControl::MouseUp(const Event& event) {
    // Comes first, so that the handlers find the control no longer held. An event without mouse
    // data means that the press was lost: the interaction still ends, but nothing counts as
    // released and the focus stays.
    EndDrag();
    const bool isLostPress = !event.Get<MouseEvent>();
    Call(handlers.onInteractionEnded);
    if (isLostPress)
        return;
    Call(handlers.onReleased);
    HandFocusOn();
}

void ValueControl::ScrollWheel(const Event& event) {
    const float travel = GetWheelTravel(event, sensitivity, 2);
    // A travel of 0.015 with a smallest step of 0.1 moves by 0.1, in the direction of the travel.
    // Without the check for 0, an event that moves nothing would also take a whole step.
    if (travel != 0)
        ChangeValue(value + std::copysign(std::max(std::abs(travel), smallestStep), travel));
    HandFocusOn();
}

// Stops at the nearest parent that can take the focus; without one, nothing happens.
void ValueControl::HandFocusOn() const {
    for (View* above = GetParent(); above; above = above->GetParent())
        if (dynamic_cast<CanFocus*>(above))
            return GiveFocus(*above);
}

} // namespace Kelvane::Primitive
