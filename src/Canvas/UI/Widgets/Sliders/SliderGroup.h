// A slider with label and readout that sets a numeric parameter. Its skins make and place the parts.
#pragma once

#include "Canvas/UI/Orientation.h"
#include "Canvas/UI/Widgets/Sliders/SliderGroupBase.h"
#include "Canvas/UI/Widgets/Sliders/SliderScaleType.h"

#include <functional>
#include <memory>
#include <optional>

namespace UI {

class Text;

// Any slot may delete the group. [main thread]
class SliderGroup : public SliderGroupBase {
public:
    SliderGroup(Frame* windowFrame, Window* windowParent, String windowName, Orientation orientation,
                Controller::FloatParam* parameter);
    ~SliderGroup() override;

    Slider* GetSlider() const override { return slider; }

    virtual Text* GetLabel() const { return label.get(); }

    // The value and what shows it.
    virtual float PositionToValue(unsigned position) const;
    virtual unsigned ValueToPosition(float value) const;

    virtual value_range<float> GetRange() const { return GetController()->GetRange(); }

    virtual void UpdateSliderPosition();
    virtual void UpdateDefaultPosition();
    virtual void UpdateReadout();
    virtual void UpdateAll();

    // What the user does, with signals and an undo description.
    virtual void ResetToDefault();
    virtual void OnReadoutTextEntered(const String& typed);
    virtual void SendUndoDescription();
    virtual void FocusSlider();

    virtual void SetReadoutVisible(bool visible);
    void SetUnitLabelText(const String& text);
    void SetLabelOffset(Point offset);
    void SetUnitLabelOffset(Point offset);

    SliderScaleType GetScaleType() const { return GetProperty<SliderScaleType>("Scale Type"); }

    float GetInverseRatioPercent() const { return GetProperty<float>("Inverse Ratio Percent"); }

    Window* GetFocusTarget() override;

    String GetTypeName() const override { return "SliderGroup"; }

    void OnShow() override;
    void OnHide() override;
    void OnEnableChanged() override;
    void OnRectChanged() override;
    void OnColorChanged() override;
    void OnAlphaChanged() override;
    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnRightMouseDown(Point point, unsigned flags) override;
    bool OnScrollSteps(Point point, int steps, unsigned flags) override;

    void OnValueChanged(float) override { UpdateAll(); }

    Signal<> userChangedValue;
    Signal<> gotFocus, lostFocus;
    Signal<> editRequested; // from the menu
    Signal<> interacted;    // with presses, drags and the wheel
    Signal<SliderGroup*> resetToDefault;

    // Set by the owner. Fields that have a property of the same kind follow that.
    bool inverted = false;
    std::optional<float> minEndValue, maxEndValue; // that the first and the last position stand for
    String minEndText, maxEndText;                 // shown for them
    bool autoAdjustDecimals = false;               // more of them for small numbers
    int readoutDecimals = 1;
    int maxAutoDecimals = 2;
    std::optional<int> maxTotalDigits, maxIntegerDigitsForDecimals;
    bool leadingPlus = false;
    bool copyPasteInMenu = true, editInMenu = true;
    std::optional<float> defaultValue;
    std::optional<float> wheelStep;          // for a notch of the wheel and a key
    std::optional<float> keyStepPowerOffset; // in decades
    bool wheelMovesPositions = false;
    bool snapToInteger = false;
    bool snapTypedValues = false;
    std::optional<double> valueStep;
    std::function<float(float)> positionToValueCurve,
        valueToPositionCurve; // from 0 to 1, in place of the scale
    float readoutScale = 1;

protected:
    // For skins to call once they have made the slider.
    virtual void ConnectSlider(Slider* newSlider);
    void SetValueFromUser(float value);
    // The same with an undo description.
    void EnterValue(float value);
    float ClampToRange(float value) const;
    virtual void ApplyLabelColor();
    virtual void UpdateLabelVisibility();

    virtual void OnSliderPressed();
    virtual void OnSliderPositionChanged(unsigned position);
    virtual void OnSliderFineStep(unsigned startPosition, int delta);

    virtual void OnSliderMovedByUser() {}

    virtual void OnSliderReleased();
    virtual void OnSliderKeyStep(bool up, const std::optional<unsigned>& size);
    virtual void OnSliderKeyUp();

    virtual void OnScaleTypeChanged() {}

    virtual void BeginGesture() { GrabParam(); }

    virtual void EndGesture() { ReleaseParam(); }

    enum class MenuItem { Copy, Paste, Edit };
    virtual void OnContextMenuItem(MenuItem item);

    // Beside the group, under its parent.
    std::unique_ptr<Text> label, secondaryLabel, unitLabel;
    Slider* slider = nullptr; // a child
    unsigned labelColor = 0xFFFFFFFF;
    Point labelOffset, unitLabelOffset;
    Controller::EnumParam* readoutEnumController = nullptr; // whose names stand for the numbers

private:
    void RegisterTypes();
    void AddGroupProperties(Orientation orientation);
    void AddLabelProperties();
    void AddValueProperties();
    template <typename Reaction>
    void Follow(const char* propertyName, Reaction reaction);
    void FollowOrientation();
    void FollowReadoutEnum();
    void TakeFixedSizeFromSlider();
    void SetOffset(const char* property, int value);

    float SnapValue(float value) const;
    bool IsEndValue(float value) const;
    unsigned GetLastPosition() const;
    int GetReadoutDigits(float value) const;
    int GetAutoDecimals(float value) const;
    std::optional<String> FormatReadout(float value) const;
    void ShowReadout(const String& text);
    bool EnterEnumName(const String& typed);
    bool EnterEndText(const String& typed);
    std::optional<float> GetPastedValue() const;
    float StepWithKey(float value, bool up, unsigned size) const;
    bool LeaveEnd(bool up, bool toTheEnd);

    Connection positionConnection;
    float valueBeforeGesture = 0;
    bool keyAdjusting = false;
    std::optional<unsigned> inlineEditPrecision;
};

} // namespace UI
