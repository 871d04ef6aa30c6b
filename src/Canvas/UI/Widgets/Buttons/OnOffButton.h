// A button with pictures that shows and sets a switch.
#pragma once

#include "Canvas/UI/ParamView.h"
#include "Canvas/UI/Widgets/Buttons/PixmapButton.h"
#include "Canvas/UI/Widgets/Buttons/PulseOverlayTimerClient.h"

namespace UI {

// The parameter alone holds the state: SetOn writes it, IsShownOn reads it, and changes from
// elsewhere only need a repaint.
class OnOffButton : public PixmapButton, public ParamView<bool>, public PulseOverlayTimerClient {
public:
    OnOffButton(Frame* windowFrame, Window* windowParent, String windowName,
                Controller::BoolParam* parameter = nullptr);

    void SetOn(bool on) override;

    // Emitted after SetOn has changed the value, not when the parameter changes by other means.
    Signal<>& GetChangedSignal() { return changed; }

    bool IsShownOn() const override { return GetController()->GetValue(); }

    void OnValueChanged(bool) override { Invalidate(); }

    void OnPulse(PulseState, std::uint8_t) override { Invalidate(); }

private:
    Signal<> changed;
};

} // namespace UI
