// A number that is dragged up and down, turned with the wheel or typed.
#pragma once

#include "Kelvane/FlexItemProperties.h"
#include "Kelvane/ParamControl.h"
#include "Kelvane/Primitive/EditText.h"
#include "Kelvane/Property/ColorType.h"
#include "Kelvane/Property/FontType.h"
#include "Kelvane/Property/PropertyMarkers.h"
#include "Kelvane/UIControlProperties.h"

#include <optional>

namespace Kelvane {

// Declares a text field that is at once a parameter control and its own readout. The properties
// come first and need only this forward declaration, since their Changed functions take the view
// by reference and are defined elsewhere. Properties with a marker base such as DisplayProperty
// have no Changed of their own here, while the others act on the view directly.
class ScrubText;

namespace ScrubTextProperties {

using ParamControlProperties::InlineEditDecimalPlaces;
using ParamControlProperties::ReadoutDecimalPlaces;
using ParamControlProperties::Scale;
using ParamControlProperties::Sensitivity;

// The colour is stored in the text field too, so a change has to be passed on; a redraw alone
// wouldn't show it.
struct TextColor : PropertyDefinition<TextColor, ColorPropertyType, "Label Text Color"> {
    static Parsed<Color> Default() { return {Color::FromRGB(0xEBEBEB), {}}; }

    static void Changed(ScrubText& view, const Color& color);
};

struct Font : PropertyDefinition<Font, FontPropertyType, "Label Font"> {
    static void Changed(ScrubText& view, const Typeface& font);
};

// Joins the shared property with the marker that refreshes the readout, because the shown text
// depends on it.
struct ShowUnits : ParamControlProperties::ShowUnits, ParamControlProperties::UpdatesReadout {};

struct Controller : PropertyDefinition<Controller, FloatControllerPropertyType, "Controller"> {
    // The default is a parameter of the view's own.
    static Parsed<::Controller::FloatParam*> Default();
    // Binds the view to the new parameter, which is why this struct is a friend of the view.
    static void Changed(ScrubText& view);
};

// Optional, so a view can go without a border; the background below works the same way.
struct BorderColor : PropertyDefinition<BorderColor, OptionalProperty<ColorPropertyType>, "Border Color">,
                     DisplayProperty {};

struct BackgroundColor
    : PropertyDefinition<BackgroundColor, OptionalProperty<ColorPropertyType>, "Background Color">,
      DisplayProperty {};

struct DisplayLeadingPlus : ParamControlProperties::DisplayLeadingPlus,
                            ParamControlProperties::UpdatesReadout {};

// If off, drags and the wheel go to the views behind.
struct EnableScrub : PropertyDefinition<EnableScrub, BoolPropertyType, "Enable Scrub"> {
    static Parsed<bool> Default() { return {true, {}}; }
};

using All =
    PropertyList<Sensitivity, TextColor, Font, ReadoutDecimalPlaces, ShowUnits, Controller, Scale,
                 BorderColor, BackgroundColor, DisplayLeadingPlus, EnableScrub, InlineEditDecimalPlaces>;

} // namespace ScrubTextProperties

class ScrubText : public Primitive::EditText,
                  public ParamControl,
                  public ScrollListener,
                  public HasPropertiesBase,
                  public HasProperties<ScrubText, ScrubTextProperties::All>,
                  public HasFlexItemProperties<ScrubText>,
                  public HasUIControlProperties<ScrubText> {
public:
    explicit ScrubText(const Rect& viewFrame = {});
    ~ScrubText() override;

    void Init() override;
    void Draw(DrawContext& context, const Rect& viewBounds) override;

    EnumOrFloatController GetController() const override;

    void MouseDown(const Event& event) override;
    void MouseMoved(const Event& event) override;
    void MouseUp(const Event& event) override;
    void ScrollWheel(const Event& event) override;

    Platform::AccessibleControl Describe() override;

private:
    friend struct ScrubTextProperties::Controller;

    // The view is its own readout, so text that ParamControl writes there appears in this very
    // field.
    Primitive::EditText& GetReadout() override { return *this; }

    // Takes over a position set from elsewhere, so the next drag or wheel step starts from the
    // current value and not from an old one.
    void ShowPosition(float newPosition) override { position = newPosition; }

    // Adds a share of the range to the position, limits it to 0 to 1 and sends it on. A sum that
    // isn't finite is dropped.
    void MoveBy(float distance);

    float position = 0; // of the value, from 0 to 1
    // The pointer's position at the last move, not at the press. Empty while no drag is under way.
    std::optional<Point> dragAnchor;
};

} // namespace Kelvane
