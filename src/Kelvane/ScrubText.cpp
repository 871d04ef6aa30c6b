/*
 * Turns drags and wheel steps into changes of a parameter, and shows the value as text that a
 * double click opens for typing. Both inputs go through MoveBy, which keeps a position from 0 to 1
 * and hands it to MoveTo. A drag runs from MouseDown, which sets the anchor and begins a gesture,
 * through MouseMoved to MouseUp, which clears the anchor and ends the gesture.
 */
#include "Kelvane/ScrubText.h"

#include "Canvas/UI/Window.h"
#include "Kelvane/Primitive/ValueControl.h"

#include <algorithm>
#include <cmath>

namespace Kelvane {

using namespace ScrubTextProperties;

void TextColor::Changed(ScrubText& view, const Color& color) { view.SetTextColor(color); }

void ScrubTextProperties::Font::Changed(ScrubText& view, const Typeface& font) { view.SetFont(font); }

Parsed<::Controller::FloatParam*> ScrubTextProperties::Controller::Default() {
    // If the text can't be read as a controller, the result holds a null pointer, which MouseDown
    // checks for.
    return FloatControllerPropertyType::Read("range(0,100)", nullptr)
        .value_or(Parsed<::Controller::FloatParam*>());
}

void ScrubTextProperties::Controller::Changed(ScrubText& view) { view.BindController(); }

ScrubText::ScrubText(const Rect& viewFrame)
    : Primitive::EditText(viewFrame),
      HasProperties<ScrubText, ScrubTextProperties::All>(*this),
      HasFlexItemProperties<ScrubText>(*this),
      HasUIControlProperties<ScrubText>(*this) {
    SetEditTrigger(EditTrigger::DoubleClick);
    // Gives the text field the property's initial colour; TextColor::Changed passes on later ones.
    SetTextColor(GetProperty<TextColor>(*this));
}

ScrubText::~ScrubText() { UnbindController(); }

void ScrubText::Init() {
    ConnectReadout();
    BindController();
    GetBackingWindow().wantsMouseMoves = true;
}

EnumOrFloatController ScrubText::GetController() const {
    return GetProperty<ScrubTextProperties::Controller>(*this);
}

void ScrubText::Draw(DrawContext& context, const Rect& viewBounds) {
    DrawBackground(context, GetProperty<BackgroundColor>(*this), GetProperty<BorderColor>(*this));
    Primitive::EditText::Draw(context, viewBounds);
}

void ScrubText::MouseDown(const Event& event) {
    const auto* mouse = event.Get<MouseEvent>();
    // The double click is tested first, so it reaches the editor even if scrubbing is off or there
    // is no controller, and its second press doesn't begin a drag.
    if (mouse && mouse->clickCount == 2) {
        Primitive::EditText::MouseDown(event);
    } else if (!GetProperty<EnableScrub>(*this) || !GetProperty<ScrubTextProperties::Controller>(*this)) {
        event.ignored = true;
    } else if (HasModifier(event, Modifiers::Option)) {
        ResetToDefault(GetController());
    } else {
        dragAnchor = mouse ? std::optional(mouse->position) : std::nullopt;
        BeginGesture();
    }
}

void ScrubText::MoveBy(float distance) {
    const float wanted = position + distance;
    // Clamping doesn't remove NaN, which would then stay in the position and spoil each later
    // move.
    if (!std::isfinite(wanted))
        return;
    // The distance is a share of the whole range: 0.95 moved by 0.1 stops at 1.
    position = std::clamp(wanted, 0.f, 1.f);
    MoveTo(position);
}

void ScrubText::MouseMoved(const Event& event) {
    const auto* mouse = event.Get<MouseEvent>();
    if (!dragAnchor || !mouse || mouse->button != 0)
        return;
    // Measured from the last move, so that a value at its limit turns back at once.
    const float way = std::exchange(*dragAnchor, mouse->position).y - mouse->position.y;
    // Moving up counts as positive. From y 50 to 40 the way is 10, which at a sensitivity of 1
    // raises the position by 0.1.
    MoveBy(0.01f * GetProperty<Sensitivity>(*this) * way);
}

void ScrubText::MouseUp(const Event& event) {
    // The calls below can run code that lets go of this view, so a reference is held until the
    // method returns.
    const auto keepAlive = shared_from_this();
    // The anchor is cleared before anything is reported, so a move that arrives during those calls
    // no longer drags.
    const bool wasDragged = std::exchange(dragAnchor, std::nullopt).has_value();
    EndGesture();
    if (wasDragged)
        ReportInteractionFinished(GetText());
    Primitive::EditText::MouseUp(event); // may open the text field
}

void ScrubText::ScrollWheel(const Event& event) {
    if (GetProperty<EnableScrub>(*this))
        MoveBy(Primitive::GetWheelTravel(event, GetProperty<Sensitivity>(*this), 10));
    else
        event.ignored = true;
}

Platform::AccessibleControl ScrubText::Describe() {
    auto control = EditText::Describe();
    control.role = Platform::AccessibleRole::Slider;
    control.range = DescribeRange(GetController());
    return control;
}

} // namespace Kelvane
