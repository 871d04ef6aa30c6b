// A box that shows and sets a switch, with its label to the right.
#pragma once

#include "Canvas/UI/ParamView.h"
#include "Canvas/UI/Widgets/Buttons/Button.h"
#include "Canvas/UI/Widgets/Buttons/PulseOverlayTimerClient.h"

#include <memory>
#include <optional>

namespace UI {

class MultiText;

// Whether the box is checked is stored only in the parameter.
class CheckBox : public Button, public ParamView<bool>, public PulseOverlayTimerClient {
public:
    CheckBox(Frame* windowFrame, Window* windowParent, String windowName, const String& labelText,
             Controller::BoolParam* parameter = nullptr, std::optional<unsigned> boxColor = {});
    ~CheckBox() override;

    bool IsChecked() const { return GetController()->GetValue(); }

    // Sends no undo description.
    void SetChecked(bool checked);

    // The text beside the box.
    MultiText& GetLabel() const { return *label; }

    // After the user has changed the value.
    Signal<>& GetUserToggledSignal() { return userToggled; }

    // After any change through this box.
    Signal<>& GetCheckedChangedSignal() { return checkedChanged; }

    void Draw(DrawContext& context) override;
    Rect GetFocusRect() const override;

    String GetTypeName() const override { return "CheckBox"; }

    void OnShow() override;
    void OnHide() override;
    void OnEnableChanged() override;
    void OnRectChanged() override;

    void OnColorChanged() override { Recolor(); }

    void OnAlphaChanged() override;

    void OnScaleFactorChanged() override { FitToLabel(); }

    void OnValueChanged(bool) override { Recolor(); }

    void OnPulse(PulseState state, std::uint8_t level) override;

private:
    void Toggle();
    void Reset();
    void OnLabelClicked();
    void OnUserToggled();
    void OnLabelTextChanged();
    void FitToLabel();
    void Recolor();

    Signal<> userToggled, checkedChanged;
    std::unique_ptr<MultiText> label;
    std::optional<bool> pulseOn;
};

} // namespace UI
