// A number that is dragged up and down, turned with the wheel or typed.
#pragma once

#include "Controller/GrabbedParamHandle.h"
#include "Kelvane/FlexItemProperties.h"
#include "Kelvane/Primitive/EditText.h"
#include "Kelvane/Property/ColorType.h"
#include "Kelvane/Property/FloatScaleType.h"
#include "Kelvane/Property/FontType.h"
#include "Kelvane/Property/PropertyMarkers.h"
#include "Kelvane/UIControlProperties.h"
#include "Kelvane/ValueReadout.h"

#include <functional>
#include <optional>
#include <set>
#include <string>

namespace Kelvane {

class ScrubText;

namespace ScrubTextProperties {

struct UpdatesReadout {
    static void Changed(ScrubText& view);
};

struct Sensitivity : PropertyDefinition<Sensitivity, FloatPropertyType, "Sensitivity"> {
    static Parsed<float> Default() { return {0.4f, {}}; }
};

struct TextColor : PropertyDefinition<TextColor, ColorPropertyType, "Label Text Color"> {
    static Parsed<Color> Default() { return {Color::FromRGB(0xEBEBEB), {}}; }

    static void Changed(ScrubText& view, const Color& color);
};

struct Font : PropertyDefinition<Font, FontPropertyType, "Label Font"> {
    static void Changed(ScrubText& view, const Typeface& font);
};

struct ReadoutDecimalPlaces
    : PropertyDefinition<ReadoutDecimalPlaces, IntPropertyType, "Readout Decimal Places">,
      UpdatesReadout {
    static Parsed<int> Default() { return {2, {}}; }
};

struct ShowUnits : PropertyDefinition<ShowUnits, BoolPropertyType, "Show Units">, UpdatesReadout {
    static Parsed<bool> Default() { return {true, {}}; }
};

struct Controller : PropertyDefinition<Controller, FloatControllerPropertyType, "Controller"> {
    // A parameter of the view's own.
    static Parsed<::Controller::FloatParam*> Default();
    static void Changed(ScrubText& view);
};

struct Scale : PropertyDefinition<Scale, FloatScalePropertyType, "Scale">, UpdatesReadout {};

struct BorderColor : PropertyDefinition<BorderColor, OptionalProperty<ColorPropertyType>, "Border Color">,
                     DisplayProperty {};

struct BackgroundColor
    : PropertyDefinition<BackgroundColor, OptionalProperty<ColorPropertyType>, "Background Color">,
      DisplayProperty {};

struct DisplayLeadingPlus : PropertyDefinition<DisplayLeadingPlus, BoolPropertyType, "Display Leading Plus">,
                            UpdatesReadout {};

// Without it drags and the wheel go to what lies behind.
struct EnableScrub : PropertyDefinition<EnableScrub, BoolPropertyType, "Enable Scrub"> {
    static Parsed<bool> Default() { return {true, {}}; }
};

struct InlineEditDecimalPlaces
    : PropertyDefinition<InlineEditDecimalPlaces, IntPropertyType, "Inline Edit Decimal Places">,
      UpdatesReadout {
    static Parsed<int> Default() { return {2, {}}; }
};

using All =
    PropertyList<Sensitivity, TextColor, Font, ReadoutDecimalPlaces, ShowUnits, Controller, Scale,
                 BorderColor, BackgroundColor, DisplayLeadingPlus, EnableScrub, InlineEditDecimalPlaces>;

} // namespace ScrubTextProperties

class ScrubText : public Primitive::EditText,
                  public KeyboardListener,
                  public ScrollListener,
                  public HasPropertiesBase,
                  public HasProperties<ScrubText, ScrubTextProperties::All>,
                  public HasFlexItemProperties<ScrubText>,
                  public HasUIControlProperties<ScrubText> {
public:
    using Interpreter = std::function<std::optional<float>(const std::string& text)>;

    explicit ScrubText(const Rect& viewFrame = {});
    ~ScrubText() override;

    void Init() override;
    void Draw(DrawContext& context, const Rect& viewBounds) override;

    // After a change that the view can't know of.
    void UpdateReadoutFormat();

    // These take the place of the usual texts; an empty one gives them back.
    void SetReadoutFormatter(ReadoutFormatter formatter);
    void SetInlineEditTextProvider(std::function<std::string(int value)> provider);
    void SetInlineEditInterpreter(Interpreter newInterpreter);

    void MouseDown(const Event& event) override;
    void MouseMoved(const Event& event) override;
    void MouseUp(const Event& event) override;
    void ScrollWheel(const Event& event) override;
    bool KeyDown(const Event& event) override;
    bool KeyUp(const Event& event) override;

    Platform::AccessibleControl Describe() override;

private:
    friend struct ScrubTextProperties::Controller;

    ::Controller::FloatParam* GetParam() const;
    void BindController();
    void MoveTo(float newPosition);
    std::string BeginEdit();
    void CommitEdit(const std::string& newText);

    float position = 0; // of the value, from 0 to 1
    std::optional<Point> dragAnchor;
    ::Controller::SharedGrabbedParamHandle<float> grab;
    Connection controllerConnection;
    ReadoutFormatter readoutFormatter;
    std::function<std::string(int)> editTextProvider;
    Interpreter interpreter;
    std::string editOriginalText;
    std::set<std::uint32_t> handledKeys;
};

} // namespace Kelvane
