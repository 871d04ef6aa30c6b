// The slider group as it looks by default, with a label above the slider, or across the upper end of a
// vertical one, and a unit after or below it.
#pragma once

#include "Canvas/UI/Widgets/Sliders/SliderGroup.h"

namespace UI {

class SimpleSliderGroup : public SliderGroup {
public:
    // A line feed in the label begins a second line.
    SimpleSliderGroup(Frame* windowFrame, Window* windowParent, String windowName, const String& labelText,
                      Orientation orientation, Controller::FloatParam* parameter = nullptr);

    String GetLabelText() const override { return GetProperty<String>("Label"); }

    String GetBoundParameterName() const override { return GetLabelText(); }

    // Sets the value as if it were typed.
    void SetParamValue(float value) override;

    void OnRectChanged() override;
    void OnColorChanged() override;
    void ApplyAppearance() override;

    void OnControllerChanged() override { UpdateMinimumEnd(); }

protected:
    // Shows "-Inf" at the minimum, if that is what the parameter's minimum stands for.
    virtual void UpdateMinimumEnd();

private:
    std::unique_ptr<Text> MakeLabel(const char* suffix, const String& text);
    void ApplyLabelText();
    void LayoutVertical();
    void LayoutHorizontal();
};

} // namespace UI
