// Base of the knobs and sliders: a drawn control with a label, which is replaced by the value while the
// control is in use or under the mouse.
#pragma once

#include "Kelvane/FlexView.h"
#include "Kelvane/ParamControl.h"
#include "Kelvane/Primitive/EditText.h"
#include "Kelvane/Primitive/ValueControl.h"
#include "Kelvane/Property/ColorType.h"
#include "Kelvane/Property/FontType.h"
#include "Kelvane/Property/PropertyMarkers.h"
#include "Kelvane/Property/TextTypes.h"
#include "Kelvane/UIControl.h"

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace UI {
class SimpleTimer;
}

namespace Kelvane {

class ReadoutControl;

namespace ReadoutControlProperties {

using ParamControlProperties::InlineEditDecimalPlaces;
using ParamControlProperties::ReadoutDecimalPlaces;
using ParamControlProperties::ReadoutPrecision;
using ParamControlProperties::Scale;
using ParamControlProperties::UpdatesReadout;

// Between the drawn control and the text.
struct TextImageSpacing : PropertyDefinition<TextImageSpacing, FloatPropertyType, "Text Image Spacing"> {
    static Parsed<float> Default() { return {5, {}}; }

    static void Changed(ReadoutControl& control, float spacing);
};

struct Sensitivity : ParamControlProperties::Sensitivity {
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

// These two show with the next change of the value.
using ParamControlProperties::ShowUnits;

struct DisplayLeadingPlus : ParamControlProperties::DisplayLeadingPlus, DisplayProperty {};

struct Controller : PropertyDefinition<Controller, EnumOrFloatControllerPropertyType, "Controller"> {
    // The default is a parameter of the control's own.
    static Parsed<EnumOrFloatController> Default();
    static void Changed(ReadoutControl& control);
};

} // namespace ReadoutControlProperties

class ReadoutControl : public FlexItemView,
                       public ParamControl,
                       public MouseListener,
                       public ViewHierarchyListener,
                       public UIControl {
public:
    enum class DisplayState : std::uint32_t { Normal, Hover, Active };

    ~ReadoutControl() override;

    void Init() override;

    EnumOrFloatController GetController() const override;

    void MouseEntered(const Event& event) override;
    void MouseExited(const Event& event) override;
    void ViewWillMoveToWindow(const std::shared_ptr<Window>& newWindow) override;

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

    // Called when a press ends and after a reset, with the text of the value.
    virtual void OnInteractionFinished(const std::string& /*valueText*/) {}

    DisplayState GetDisplayState() const { return displayState; }

    const std::shared_ptr<Primitive::ValueControl> drawn;
    const std::shared_ptr<Primitive::EditText> readout;
    const std::shared_ptr<Primitive::Label> label;
    std::chrono::milliseconds releaseDelay{1000}; // how long the readout stays after use

private:
    using Timer = std::unique_ptr<UI::SimpleTimer>;

    Primitive::EditText& GetReadout() override { return *readout; }

    void ShowPosition(float position) override;

    void OnEditBegan() override { BeginUse(); }

    void OnEditEnded() override { EndUse(); }

    void BeginUse();
    void EndUse();
    void BeginDrag();
    void EndDrag();
    void ResetValue();

    // Replaces what the timer was about to do.
    void RunAfter(Timer& timer, std::chrono::milliseconds delay, std::function<void()> action);
    void UpdateDisplayState();

    DisplayState displayState = DisplayState::Normal;
    bool inUse = false;                        // until some time after a drag or an edit
    bool hovered = false;                      // once the mouse has been here for a moment
    Timer enterTimer, exitTimer, releaseTimer; // destroyed first
};

} // namespace Kelvane
