// A button with pictures for a switch, which can show the opposite of its parameter.
#pragma once

#include "Canvas/UI/ParamView.h"
#include "Canvas/UI/Widgets/Buttons/PixmapButton.h"

namespace UI {

class MouseOverPixmapButton : public PixmapButton, public ParamView<bool> {
public:
    MouseOverPixmapButton(Frame* windowFrame, Window* windowParent, String windowName,
                          Controller::BoolParam* parameter = nullptr);

    void SetOn(bool on) override;

    // Converts the parameter's value to what is shown, or back.
    bool ApplyInvert(bool value) const;

    // Emits a byte each, from the lowest on: enabled, pressed, under the mouse, shown as on.
    Signal<std::uint32_t>& GetUIStateSignal() { return stateChanged; }

    bool IsShownOn() const override { return ApplyInvert(GetController()->GetValue()); }

    void OnMouseEnter(Point, unsigned) override { SetHovered(true); }

    void OnMouseLeave(Point, unsigned) override { SetHovered(false); }

    void OnValueChanged(bool) override { Invalidate(); }

private:
    void SetHovered(bool hover);
    void SendState();

    Signal<std::uint32_t> stateChanged;
    bool hovered = false;
};

} // namespace UI
