/*
 * Writes a new state to the parameter, then emits the signal if the button still exists; setting
 * the state already shown does nothing.
 */
#include "Canvas/UI/Widgets/Buttons/OnOffButton.h"

#include <utility>

namespace UI {

OnOffButton::OnOffButton(Frame* windowFrame, Window* windowParent, String windowName,
                         Controller::BoolParam* parameter)
    : PixmapButton(windowFrame, windowParent, std::move(windowName)), ParamView(*this, parameter) {}

void OnOffButton::SetOn(bool on) {
    if (on == IsShownOn())
        return;
    const auto alive = GetToken();
    GetController()->Set(on);
    if (!alive.expired())
        changed.Emit();
}

} // namespace UI
