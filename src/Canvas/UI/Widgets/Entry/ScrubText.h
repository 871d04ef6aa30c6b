// A number that the user changes by dragging it, turning the wheel, with keys or by typing.
#pragma once

#include "Canvas/UI/ParamView.h"
#include "Canvas/UI/Widgets/Common/Justification.h"
#include "Canvas/UI/Window.h"

#include <optional>

namespace UI {

class Font;

// Any slot may delete it. [main thread]
class ScrubText : public Window, public ParamView<float> {
public:
    ScrubText(Frame* windowFrame, Window* windowParent, String windowName,
              Controller::FloatParam* parameter = nullptr);

    // Derived from the range unless it is set.
    int GetDecimalPrecision() const;
    void SetDecimalPrecision(int precision);

    const String& GetDisplayText() const { return displayText; }

    virtual void UpdateText();
    // Returns when the user is done typing.
    virtual void BeginTextEntry();
    // Understands "Hz" and "k"; text that isn't a number changes nothing.
    virtual void ApplyTypedText(const String& typed);
    virtual void ResetToDefault();
    // Returns whether the value has changed. It stays in its range.
    virtual bool AdjustValue(float delta);

    void Draw(DrawContext& context) override;
    Rect GetFocusRect() const override;

    String GetBoundParameterName() const override { return GetName(); }

    void OnEnableChanged() override { Invalidate(); }

    void OnSetFocus() override { FocusGained.Emit(); }

    void OnKillFocus() override { EndKeyAdjustment(); }

    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnMouseUp(Point point, unsigned flags) override;
    bool OnDoubleClick(Point point, unsigned flags) override;
    bool OnRightMouseDown(Point point, unsigned flags) override;
    bool OnMouseMove(Point point, unsigned flags) override;
    bool OnScrollSteps(Point point, int steps, unsigned flags) override;
    bool OnKeyDown(unsigned keyCode, unsigned flags, bool repeat) override;
    bool OnKeyUp(unsigned keyCode, unsigned flags) override;

    void OnControllerChanged() override;

    void OnValueChanged(float) override { UpdateText(); }

    Signal<> ValueChangedByUser; // after each value that the user sets
    Signal<> InteractionStarted; // with each press and turn of the wheel
    Signal<> ScrubEnded, ScrubStarted;
    Signal<> WheelAdjusted, KeyAdjustEnded, FocusGained;

    bool showDottedUnderline = false;

protected:
    // deltaX is the mouse's travel to the right, deltaY upwards, both times the sensitivity.
    virtual float CombineDragDelta(float deltaX, float deltaY) const { return deltaX + deltaY; }

private:
    void AddReadoutProperties();
    void SetValueFromUser(float value);
    void ToggleStoredValue(bool tellsOfIt);
    void SendUndo();
    void EndKeyAdjustment();

    float GetSpan() const;
    String FormatValue(float value) const;
    String WithoutLeadingZero(const String& number) const;
    const Font* GetTextFont() const;
    int GetTextWidth(float scale) const;
    int GetTextLeft(int textWidth) const;

    String displayText;
    Justification justification = Justification::Left;
    bool ratioControl = false;
    unsigned inlineEditPrecision = 0;
    float dragSensitivity = 0.1f;       // per point of the mouse's travel
    std::optional<Point> lastDragPoint; // while the number is dragged
    std::optional<float> storedValue;   // before the last press or typed number, for a Shift-click
    bool keyAdjustInProgress = false;
};

} // namespace UI
