// What the drawn knob and the drawn slider share: a value that drags and the wheel change.
#pragma once

#include "Kelvane/Listeners.h"
#include "Kelvane/View.h"

#include <functional>
#include <memory>

namespace Kelvane::Primitive {

// Does nothing if the view is hidden or disabled.
void GiveFocus(View& view);

// How far an event of the wheel moves a control, as a signed part of its travel; 0 for other events.
float GetWheelTravel(const Event& event, float sensitivity, float shiftFactor);

class ValueControl : public View, public MouseListener, public ScrollListener {
public:
    // All values are from 0 to 1. Without onChanged or onSetToDefault the control changes its own value;
    // otherwise it waits for SetValue. Wheel steps have neither start nor end.
    struct Handlers {
        std::function<void()> onInteractionStarted;
        std::function<void(float value)> onChanged;
        std::function<void()> onSetToDefault;
        std::function<void()> onInteractionEnded;
        std::function<void()> onReleased{}; // afterwards, unless the press was lost
    };

    explicit ValueControl(const Rect& viewFrame);

    float GetValue() const { return value; }

    void SetValue(float newValue);

    void SetHandlers(Handlers newHandlers) { handlers = std::move(newHandlers); }

    // Higher values make drags faster and the wheel slower. A slider's drags ignore it.
    void SetSensitivity(float newSensitivity) { sensitivity = newSensitivity; }

    float GetSensitivity() const { return sensitivity; }

    // The travel from one choice to the next, 0 for numbers. The wheel never moves by less.
    void SetSmallestStep(float step) { smallestStep = step; }

    void MouseDown(const Event& event) override;
    void MouseUp(const Event& event) override;
    void ScrollWheel(const Event& event) override;

protected:
    // Has to call StartInteraction before it changes the value.
    virtual void BeginDrag(const Event& event) = 0;
    virtual void EndDrag() = 0;

    void StartInteraction();

    // Limits the value to 0 to 1; NaN changes nothing.
    void ChangeValue(float newValue);

private:
    // Gives the focus to the control that this is the drawn half of.
    void HandFocusOn() const;

    float value = 0;
    float sensitivity = 0.4f;
    float smallestStep = 0;
    Handlers handlers;
};

} // namespace Kelvane::Primitive
