/*
 * Combines a drawn knob with a label and a readout that take turns as its child. The sprite sheet
 * goes to the drawn knob in Init and again whenever the property changes.
 */
#include "Kelvane/Knob.h"

namespace Kelvane {

void KnobProperties::SpriteSheet::Changed(Knob& knob, const std::optional<Kelvane::SpriteSheet>& sheet) {
    knob.GetDrawnKnob().SetSpriteSheet(sheet);
}

Knob::Knob(const Rect& viewFrame)
    : ReadoutControl(viewFrame, MakeView<Primitive::Knob>(DefaultFrame)),
      HasProperties<Knob, KnobProperties::All>(*this),
      HasUIControlProperties<Knob>(*this) {}

void Knob::Init() {
    GetDrawnKnob().SetSpriteSheet(GetProperty<KnobProperties::SpriteSheet>(*this));
    GetFlex().SetWidth(70);
    ReadoutControl::Init();
    ApplyDisplayState(GetDisplayState());
}

std::optional<std::string> Knob::GetUnits() const {
    const auto controller = GetController();
    // The pointer is null when the controller holds another kind of parameter, and the parameter
    // itself may be null; neither has units.
    auto* const* param = std::get_if<::Controller::FloatParam*>(&controller);
    const String units = param && *param ? (*param)->GetLabel() : String();
    return units.IsEmpty() ? std::nullopt : std::optional(units.GetBytes());
}

void Knob::ApplyDisplayState(DisplayState state) {
    std::shared_ptr<View> shown = label, hidden = readout;
    // Normal shows the label, any other state the readout. The hidden one is removed first, so the
    // two don't share the space.
    if (state != DisplayState::Normal)
        std::swap(shown, hidden);
    hidden->RemoveFromParent();
    AddChild(shown);
}

void Knob::OnInteractionFinished(const std::string& valueText) { ReportInteractionFinished(valueText); }

} // namespace Kelvane
