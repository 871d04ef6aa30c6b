// Base of the knobs and sliders: a drawn control with a label, which its value takes the place of while the
// control is in use or under the mouse.
#pragma once

#include "Controller/GrabbedParamHandle.h"
#include "Kelvane/FlexView.h"
#include "Kelvane/Listeners.h"
#include "Kelvane/Primitive/EditText.h"
#include "Kelvane/Primitive/ValueControl.h"
#include "Kelvane/Property/ColorType.h"
#include "Kelvane/Property/FloatScaleType.h"
#include "Kelvane/Property/FontType.h"
#include "Kelvane/Property/NumberTypes.h"
#include "Kelvane/Property/PropertyMarkers.h"
#include "Kelvane/Property/TextTypes.h"
#include "Kelvane/UIControl.h"
#include "Kelvane/ValueReadout.h"

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <set>
#include <string>

namespace UI {
class SimpleTimer;
}

namespace Kelvane {

class ReadoutControl;

namespace ReadoutControlProperties {

// Between the drawn control and the text.
struct TextImageSpacing : PropertyDefinition<TextImageSpacing, FloatPropertyType, "Text Image Spacing"> {
    static Parsed<float> Default() { return {5, {}}; }

    static void Changed(ReadoutControl& control, float spacing);
};

struct Sensitivity : PropertyDefinition<Sensitivity, FloatPropertyType, "Sensitivity"> {
    static Parsed<float> Default() { return {0.4f, {}}; }

    static void Changed(ReadoutControl& control, float sensitivity);
};

struct LabelText : PropertyDefinition<LabelText, StringPropertyType, "Label Text"> {
    static void Changed(ReadoutControl& control, const std::string& text);
};

struct LabelTextColor : PropertyDefinition<LabelTextColor, ColorPropertyType, "Label Text Color"> {
    static Parsed<Color> Default() { return {Color::FromRGB(0xEBEBEB), {}}; }

    static void Changed(ReadoutControl& control);
};

struct LabelFont : PropertyDefinition<LabelFont, FontPropertyType, "Label Font"> {
    static void Changed(ReadoutControl& control);
};

// Shown at the next change of the readout: the markers and the missing hooks are meant.
struct ShowUnits : PropertyDefinition<ShowUnits, BoolPropertyType, "Show Units"> {
    static Parsed<bool> Default() { return {true, {}}; }
};

struct DisplayLeadingPlus : PropertyDefinition<DisplayLeadingPlus, BoolPropertyType, "Display Leading Plus">,
                            DisplayProperty {};

struct UpdatesReadout {
    static void Changed(ReadoutControl& control);
};

struct ReadoutPrecision
    : PropertyDefinition<ReadoutPrecision, OptionalProperty<IntPropertyType>, "Readout Precision">,
      UpdatesReadout {};

struct ReadoutDecimalPlaces
    : PropertyDefinition<ReadoutDecimalPlaces, IntPropertyType, "Readout Decimal Places">,
      UpdatesReadout {
    static Parsed<int> Default() { return {2, {}}; }
};

struct InlineEditDecimalPlaces
    : PropertyDefinition<InlineEditDecimalPlaces, IntPropertyType, "Inline Edit Decimal Places">,
      UpdatesReadout {
    static Parsed<int> Default() { return {2, {}}; }
};

struct Scale : PropertyDefinition<Scale, FloatScalePropertyType, "Scale">, UpdatesReadout {};

struct Controller : PropertyDefinition<Controller, EnumOrFloatControllerPropertyType, "Controller"> {
    // A parameter of the control's own.
    static Parsed<EnumOrFloatController> Default();
    static void Changed(ReadoutControl& control);
};

} // namespace ReadoutControlProperties

class ReadoutControl : public FlexItemView, public KeyboardListener, public MouseListener, public UIControl {
public:
    enum class DisplayState : std::uint32_t { Normal, Hover, Active };

    ~ReadoutControl() override;

    void Init() override;

    EnumOrFloatController GetController() const;

    // After a change that the control can't know of.
    void UpdateReadoutFormat();

    // These take the place of the usual texts; an empty one gives them back.
    void SetReadoutFormatter(ReadoutFormatter formatter);
    void SetEditTextFormatter(std::function<std::string(unsigned value)> formatter);
    void SetEditTextParser(std::function<std::optional<TypedValue>(const std::string& text)> parser);

    void MouseEntered(const Event& event) override;
    void MouseExited(const Event& event) override;
    bool KeyDown(const Event& event) override;
    bool KeyUp(const Event& event) override;

    bool IsFocusLeaf() const override { return true; }

    Platform::AccessibleControl Describe() override;

protected:
    friend struct ReadoutControlProperties::TextImageSpacing;
    friend struct ReadoutControlProperties::Sensitivity;
    friend struct ReadoutControlProperties::LabelText;
    friend struct ReadoutControlProperties::LabelTextColor;
    friend struct ReadoutControlProperties::LabelFont;
    friend struct ReadoutControlProperties::Controller;

    ReadoutControl(const Rect& viewFrame, std::shared_ptr<Primitive::ValueControl> drawnControl);

    virtual void ApplyTextColor();
    virtual void ApplyFonts();
    // Shows the label or the readout.
    virtual void ApplyDisplayState(DisplayState state) = 0;
    virtual bool GetShowUnits() const;

    virtual bool GetSpaceBeforeUnits() const { return true; }

    // After a drag or a reset, with the text of the value.
    virtual void OnInteractionFinished(const std::string& /*valueText*/) {}

    DisplayState GetDisplayState() const { return displayState; }

    void BindController();

    const std::shared_ptr<Primitive::ValueControl> drawn;
    const std::shared_ptr<Primitive::EditText> readout;
    const std::shared_ptr<Primitive::Label> label;
    std::chrono::milliseconds releaseDelay{1000}; // how long the readout stays after use

private:
    using Timer = std::unique_ptr<UI::SimpleTimer>;

    void BeginUse();
    void EndUse();
    void BeginDrag();
    void EndDrag();
    std::string BeginEdit();
    void CommitEdit(const std::string& text);

    // Replaces what the timer was about to do.
    void RunAfter(Timer& timer, std::chrono::milliseconds delay, std::function<void()> action);
    void UpdateDisplayState();

    DisplayState displayState = DisplayState::Normal;
    bool inUse = false;   // until some time after a drag or an edit
    bool hovered = false; // once the mouse has rested here
    ::Controller::GrabbedHandleVariant grab;
    Connection controllerConnection;
    std::set<std::uint32_t> handledKeys;
    ReadoutFormatter readoutFormatter;
    std::function<std::string(unsigned)> editTextFormatter;
    std::function<std::optional<TypedValue>(const std::string&)> editTextParser;
    std::string editOriginalText;
    Timer enterTimer, exitTimer, releaseTimer; // go first
};

} // namespace Kelvane
