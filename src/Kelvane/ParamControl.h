// What the controls of a parameter share, however they are drawn: its value as a text that can be typed over,
// and the gestures and keys that change it.
#pragma once

#include "Controller/GrabbedParamHandle.h"
#include "Kelvane/Listeners.h"
#include "Kelvane/Property/FloatScaleType.h"
#include "Kelvane/Property/HasProperties.h"
#include "Kelvane/Property/NumberTypes.h"
#include "Kelvane/Property/TextTypes.h"
#include "Kelvane/ValueReadout.h"
#include "VyxBase/Util/Signal.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>

namespace Kelvane {

class ParamControl;

namespace ParamControlProperties {

struct UpdatesReadout {
    static void Changed(ParamControl& control);
};

// Higher values make drags faster and the wheel slower. A slider's drags ignore it.
struct Sensitivity : PropertyDefinition<Sensitivity, FloatPropertyType, "Sensitivity"> {
    static Parsed<float> Default() { return {0.4f, {}}; }
};

struct ShowUnits : PropertyDefinition<ShowUnits, BoolPropertyType, "Show Units"> {
    static Parsed<bool> Default() { return {true, {}}; }
};

struct DisplayLeadingPlus : PropertyDefinition<DisplayLeadingPlus, BoolPropertyType, "Display Leading Plus"> {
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

} // namespace ParamControlProperties

// A base of views that have the properties above. Each change of the parameter may take the view out of its
// window, or end the editor.
class ParamControl : public KeyboardListener {
public:
    using EditTextProvider = std::function<std::string(int value)>;
    using EditInterpreter = std::function<std::optional<TypedValue>(const std::string& text)>;

    virtual EnumOrFloatController GetController() const = 0;

    // Call it after a change that the control can't know of.
    void UpdateReadoutFormat();

    // These replace the usual texts, the first two only those of numbers; an empty function restores them.
    void SetReadoutFormatter(ReadoutFormatter formatter);
    void SetInlineEditTextProvider(EditTextProvider provider);
    void SetInlineEditInterpreter(EditInterpreter interpreter);

    bool KeyDown(const Event& event) override;
    bool KeyUp(const Event& event) override;

protected:
    virtual Primitive::EditText& GetReadout() = 0;
    // From 0 to 1.
    virtual void ShowPosition(float position) = 0;

    virtual bool GetShowUnits() const;

    virtual bool GetSpaceBeforeUnits() const { return true; }

    virtual void OnEditBegan() {}

    virtual void OnEditEnded() {}

    void ConnectReadout();
    void BindController();

    // Call it before the view's own parts are destroyed.
    void UnbindController() { controllerConnection.Disconnect(); }

    // The host sees one gesture until EndGesture.
    void BeginGesture();

    void EndGesture() { grab = {}; }

    void MoveTo(float position);

private:
    View& GetView();
    const HasPropertiesBase& GetProperties() const;
    std::string BeginEdit();
    void CommitEdit(const std::string& text);
    // The widest text that the text field may have to show.
    float MeasureWidestText();

    ::Controller::GrabbedHandleVariant grab;
    Connection controllerConnection;
    ReadoutFormatter readoutFormatter;
    EditTextProvider editTextProvider;
    EditInterpreter editInterpreter;
    std::string editOriginalText;
    std::set<std::uint32_t> handledKeys;
};

} // namespace Kelvane
