/*
 * Shows a parameter's value as text and turns drags, wheel steps, keys and typed text into new
 * values. Drags, the wheel and step keys produce a delta that AdjustValue clamps; it, typing,
 * resetting and toggling all write through SetValueFromUser. UpdateText rebuilds the text whenever
 * the value, the controller or a formatting property changes. Drags and key presses are gestures,
 * each opened by GrabParam and closed by ReleaseParam. Because a slot may delete the widget,
 * methods take a token before they call out and check it before they touch a member again.
 */
#include "Canvas/UI/Widgets/Entry/ScrubText.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/CursorShape.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Widgets/Common/InlineEdit.h"
#include "Canvas/UI/Widgets/Common/UndoDescription.h"
#include "VyxBase/Property/PropertySerializer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace UI {

namespace {

// End and Home are large deltas, not positions: in a range of 0 to 500, End takes 20 to 100020 and
// AdjustValue clamps that to 500. Modifiers and "Keyboard delta" scale these steps too, so a limit
// is reached only if the scaled step covers the distance.
constexpr std::pair<unsigned, float> keySteps[] = {
    {KeyCode::PageUp, 10.f}, {KeyCode::PageDown, -10.f}, {KeyCode::End, 100000.f}, {KeyCode::Home, -100000.f},
    {KeyCode::Left, -1.f},   {KeyCode::Up, 1.f},         {KeyCode::Right, 1.f},    {KeyCode::Down, -1.f},
};

// Shift and Command together cancel out, as 10 * 0.1 is 1. Drags, the wheel and keys share this
// factor.
float GetStepFactor(unsigned flags) {
    return (flags & InputFlag::Shift ? 10.f : 1.f) * (flags & InputFlag::Command ? 0.1f : 1.f);
}

} // namespace

ScrubText::ScrubText(Frame* windowFrame, Window* windowParent, String windowName,
                     Controller::FloatParam* parameter)
    : Window(windowFrame, windowParent, std::move(windowName)), ParamView(*this, parameter) {
    // The properties must exist before OnControllerChanged runs, since its UpdateText reads
    // "Decimal Precision" and "Show Leading Zeros".
    AddReadoutProperties();
    OnControllerChanged();
    SetWindowRect(GetRect().left, GetRect().top, 30, 14);
    SetProperty<CursorShape>("Cursor", CursorShape::Hand);
    ApplyAppearance();
}

void ScrubText::AddReadoutProperties() {
    // Reactions are connected after their property is added, so they don't see its initial value.
    // Members that cache a property must therefore start out equal to that initial value, as
    // inlineEditPrecision, ratioControl and justification do.
    const auto follow = [this](const char* propertyName, auto reaction) {
        GetPropertyChangedSignal(propertyName).Connect(*this, reaction);
    };
    AddProperty<float>("Wheel Delta Multiplier", "Float", 1);
    AddProperty<unsigned>("Inline Edit Decimal Precision", "UInt", 0);
    follow("Inline Edit Decimal Precision",
           [this] { inlineEditPrecision = GetProperty<unsigned>("Inline Edit Decimal Precision"); });
    AddProperty<checked_value<int>>("Decimal Precision", "Checked Int", {});
    follow("Decimal Precision", [this] { UpdateText(); });
    AddProperty<bool>("Ratio Control", "Bool", false);
    follow("Ratio Control", [this] { ratioControl = GetProperty<bool>("Ratio Control"); });
    AddProperty<String>("Ratio Suffix", "String", "");
    AddProperty<unsigned>("Readout Y Offset", "UInt", 0);
    // The property added next refers to this type by its name, so the registration comes first.
    if (GetFrame() && GetFrame()->GetCanvas())
        GetFrame()->GetCanvas()->GetPropertySerializer().RegisterNamedEnumType<Justification>(
            "Text Justification", JustificationNames);
    AddProperty<Justification>("Text Justification", "Text Justification", Justification::Left);
    follow("Text Justification",
           [this] { justification = GetProperty<Justification>("Text Justification"); });
    AddProperty<checked_value<float>>("Keyboard delta", "Checked Float", {});
    AddProperty<bool>("Show Leading Zeros", "Bool", true);
    follow("Show Leading Zeros", [this] { UpdateText(); });
}

// ---- Readout

float ScrubText::GetSpan() const {
    // The added 1 gives every range in the right order a span of at least 1: 0 to 1 yields 2, 0 to
    // 100 yields 101. A minimum above the maximum yields 0.
    const auto range = GetController()->GetRange();
    return range.minimum <= range.maximum ? range.maximum - range.minimum + 1 : 0;
}

int ScrubText::GetDecimalPrecision() const {
    if (const auto precision = GetProperty<checked_value<int>>("Decimal Precision"))
        return *precision;
    // A range of 0 to 1000 has a span of 1001 and gets no decimals, 0 to 100 gets one, 0 to 1 gets
    // two.
    const float span = GetSpan();
    return span >= 1000 ? 0 : span <= 20 ? 2 : 1;
}

void ScrubText::SetDecimalPrecision(int precision) {
    if (auto* property = GetProperties().find("Decimal Precision"))
        property->SetValue<checked_value<int>>(precision);
}

void ScrubText::OnControllerChanged() {
    // Ordered from the widest span down, because the first match wins. A range of 0 to 100 has a
    // span of 101, passes the 1000 entry and takes 1 per point at the 50 entry.
    constexpr std::pair<float, float> sensitivities[] = {
        {1000.f, 10.f}, {50.f, 1.f}, {5.f, 0.1f}, {0.5f, 0.01f}};
    // Stays in force only when no entry matches, that is for a span of 0.
    dragSensitivity = 0.001f;
    for (const auto& [leastSpan, sensitivity] : sensitivities)
        if (GetSpan() >= leastSpan) {
            dragSensitivity = sensitivity;
            break;
        }
    UpdateText();
}

String ScrubText::FormatValue(float value) const {
    // A negative precision counts as 0; cast to unsigned as it is, it would become a huge number
    // of digits.
    return String::FromDouble(value, static_cast<unsigned>(std::max(0, GetDecimalPrecision())));
}

String ScrubText::WithoutLeadingZero(const String& number) const {
    if (GetProperty<bool>("Show Leading Zeros"))
        return number;
    // "0.5" becomes ".5" and "-0.5" becomes "-.5". A lone "0" leaves an empty text, for which Draw
    // draws no string.
    if (number.StartsWith("0"))
        return number.GetLength() == 1 ? String() : number.Mid(1);
    return number.StartsWith("-0") ? "-" + number.Mid(2) : number;
}

void ScrubText::UpdateText() {
    const float value = GetController()->GetValue();
    // A ratio below 1 is shown as its inverse in parentheses: 0.25 without decimals reads "(4)",
    // followed by the suffix.
    const bool isInverse = ratioControl && value < 1;
    displayText = WithoutLeadingZero(FormatValue(isInverse ? 1 / value : value));
    if (isInverse)
        displayText = "(" + displayText + ")";
    if (ratioControl)
        displayText += GetProperty<String>("Ratio Suffix");
    const auto alive = GetToken();
    // The focus indicator is as wide as the text.
    if (GetFrame() && GetFrame()->GetFocusWindow() == this)
        GetFrame()->UpdateFocusIndicator(true);
    if (!alive.expired())
        Invalidate();
}

const Font* ScrubText::GetTextFont() const {
    return GetFrame() && GetFrame()->GetCanvas() ? GetFrame()->GetCanvas()->GetFont(0u) : nullptr;
}

int ScrubText::GetTextWidth(float scale) const {
    const Font* font = GetTextFont();
    return font ? font->GetStringWidth(displayText, scale) : 0;
}

// A text of 20 in a window of 30 starts at 5 when centred and at 10 when set right. A text wider
// than the window gets a negative start there, so it runs over the left edge.
int ScrubText::GetTextLeft(int textWidth) const {
    switch (justification) {
    case Justification::Left: return 0;
    case Justification::Center: return (GetWidth() - textWidth) / 2;
    case Justification::Right: return GetWidth() - textWidth;
    }
    // Reached only if justification holds none of the three enumerators.
    return 0;
}

Rect ScrubText::GetFocusRect() const {
    const int width = GetTextWidth(GetFrame() ? GetFrame()->GetScaleFactor() : 1);
    return Rect::At(GetPosition() + Point{GetTextLeft(width), 2}, {width, GetHeight() - 4});
}

void ScrubText::Draw(DrawContext& context) {
    constexpr int disabledOpacity = 136;
    const Font* font = GetTextFont();
    if (!font)
        return;
    const int width = GetTextWidth(context.GetScaleFactor()), left = GetTextLeft(width);
    // Adding 127 rounds the division to the nearest step: an alpha of 200 on a disabled control
    // gives 27200 / 255, which becomes 107 rather than 106.
    const auto opacity =
        static_cast<std::uint8_t>((GetEffectiveAlpha() * (IsEnabled() ? 255 : disabledOpacity) + 127) / 255);
    if (!displayText.IsEmpty())
        context.DrawString(*font, {left, static_cast<int>(GetProperty<unsigned>("Readout Y Offset"))},
                           displayText, GetColor(), opacity);
    if (showDottedUnderline)
        for (int x = left; x < left + width; x += 2)
            context.SetPixel({x, font->GetAscent() + 1}, GetColor(), opacity);
}

// ---- Value

void ScrubText::SetValueFromUser(float value) {
    const auto alive = GetToken();
    GetController()->Set(value);
    // Setting the value may already have run a slot that deleted the widget, and the signal is a
    // member of it.
    if (!alive.expired())
        ValueChangedByUser.Emit();
}

bool ScrubText::AdjustValue(float delta) {
    const float value = GetController()->GetValue();
    const float adjusted = GetController()->GetRange().Clamp(value + delta);
    // At a limit nothing is written or emitted: in a range of 0 to 100, adding 10 to 95 sets 100
    // and returns true, and adding 10 again returns false. A true result doesn't mean that the
    // widget still exists, so callers check their own token.
    if (adjusted == value)
        return false;
    SetValueFromUser(adjusted);
    return true;
}

void ScrubText::ResetToDefault() {
    // Kept before the default replaces it, so that a Shift-click brings the former value back.
    storedValue = GetController()->GetValue();
    SetValueFromUser(GetController()->GetDefault());
}

// Describes the plain formatted value, not displayText, so parentheses, suffix and a dropped zero
// don't get into the undo text.
void ScrubText::SendUndo() { SendUndoDescription(*this, FormatValue(GetController()->GetValue()), true); }

void ScrubText::ToggleStoredValue(bool tellsOfIt) {
    const auto alive = GetToken();
    const float value = GetController()->GetValue();
    // Needs a storedValue, which both callers check. The two values trade places before the call:
    // with 3 stored and 8 current, the value becomes 3 and 8 is stored, so the next toggle goes
    // back.
    SetValueFromUser(std::exchange(*storedValue, value));
    if (!alive.expired() && tellsOfIt && GetController()->GetValue() != value)
        SendUndo();
}

// ---- Mouse

bool ScrubText::OnMouseDown(Point point, unsigned flags) {
    const auto alive = GetToken();
    const auto& platform = Native::GetPlatformSupportFactory();
    // Option alone resets. With Shift added it does so only if Control is down as well.
    const bool resets =
        platform.IsOptionKeyDown() && (!platform.IsShiftKeyDown() || platform.IsControlKeyDown());
    InteractionStarted.Emit();
    if (alive.expired())
        return true;
    if (resets) {
        ResetToDefault();
        if (!alive.expired())
            SendUndo();
        return true;
    }
    if ((flags & InputFlag::Shift) && storedValue) {
        ToggleStoredValue(true);
        return true;
    }
    if (GetFrame())
        GetFrame()->SetFocus(this);
    if (!alive.expired())
        ScrubStarted.Emit();
    if (!alive.expired() && GetFrame())
        GetFrame()->SetCapture(this);
    if (alive.expired())
        return true;
    // Marks the drag as running; until then OnMouseMove and OnMouseUp return false. It is set
    // after focus and capture, whose calls may delete the widget.
    lastDragPoint = point;
    // Serves a later Shift-click, and OnMouseUp compares with it to see whether the drag needs an
    // undo description.
    storedValue = GetController()->GetValue();
    GrabParam();
    return true;
}

bool ScrubText::OnMouseMove(Point point, unsigned flags) {
    if (!lastDragPoint)
        return false;
    // Travel counts from the last move, not from the press. Once a limit has stopped the value,
    // turning back changes it at once, without first retracing the excess travel.
    const Point way = point - std::exchange(*lastDragPoint, point);
    // Vertical travel is negated so that upwards raises the value: at a sensitivity of 1, a move
    // of (3, -2) adds 5, or 50 with Shift.
    if (way != Point())
        AdjustValue(CombineDragDelta(static_cast<float>(way.m_x) * dragSensitivity,
                                     static_cast<float>(-way.m_y) * dragSensitivity) *
                    GetStepFactor(flags));
    return true;
}

// Also called when another window has taken the mouse.
bool ScrubText::OnMouseUp(Point, unsigned) {
    // Cleared before anything is called, so a further call during or after the release returns
    // here and the gesture ends just once.
    if (!std::exchange(lastDragPoint, std::nullopt))
        return false;
    const auto alive = GetToken();
    if (GetFrame() && GetFrame()->GetCaptureWindow() == this)
        GetFrame()->ReleaseCapture();
    ReleaseParam();
    if (!alive.expired())
        ScrubEnded.Emit();
    if (!alive.expired() && storedValue != GetController()->GetValue())
        SendUndo();
    return true;
}

bool ScrubText::OnDoubleClick(Point, unsigned flags) {
    if ((flags & InputFlag::Shift) && storedValue)
        ToggleStoredValue(false);
    else
        BeginTextEntry();
    return true;
}

// While any window holds the capture, a right press counts as handled and so can't interrupt a
// drag.
bool ScrubText::OnRightMouseDown(Point, unsigned) { return GetFrame() && GetFrame()->GetCaptureWindow(); }

bool ScrubText::OnScrollSteps(Point, int steps, unsigned flags) {
    constexpr float notch = 120;
    const auto alive = GetToken();
    InteractionStarted.Emit();
    if (alive.expired())
        return true;
    // With a sensitivity and multiplier of 1, 240 steps are two notches and add 2, or 20 with
    // Shift.
    const float step = GetProperty<float>("Wheel Delta Multiplier", 1) * static_cast<float>(steps) / notch *
                       dragSensitivity * GetStepFactor(flags);
    if (AdjustValue(step) && !alive.expired()) {
        WheelAdjusted.Emit();
        if (!alive.expired())
            SendUndo();
    }
    return true;
}

// ---- Keys

bool ScrubText::OnKeyDown(unsigned keyCode, unsigned flags, bool) {
    if (Native::GetPlatformSupportFactory().IsOptionKeyDown())
        return false;
    if (keyCode == KeyCode::F2 || keyCode == KeyCode::Enter) {
        BeginTextEntry();
        return true;
    }
    const auto* step = std::ranges::find(keySteps, keyCode, &std::pair<unsigned, float>::first);
    if (step == std::end(keySteps))
        return false;
    const auto keyboardDelta = GetProperty<checked_value<float>>("Keyboard delta");
    const auto alive = GetToken();
    // PageUp with Shift and a "Keyboard delta" of 0.5 adds 10 * 10 * 0.5 = 50.
    AdjustValue(step->second * GetStepFactor(flags) * (keyboardDelta ? *keyboardDelta : 1));
    // Further changes until the key is released are one gesture.
    if (!alive.expired() && !std::exchange(keyAdjustInProgress, true))
        GrabParam();
    return true;
}

bool ScrubText::OnKeyUp(unsigned, unsigned) {
    EndKeyAdjustment();
    return true;
}

void ScrubText::EndKeyAdjustment() {
    // Both a key's release and the loss of focus come here, so a gesture also ends if the focus
    // goes while the key is down. The exchange lets only the first of them through.
    if (!std::exchange(keyAdjustInProgress, false))
        return;
    const auto alive = GetToken();
    SendUndo();
    if (!alive.expired())
        ReleaseParam();
    if (!alive.expired())
        KeyAdjustEnded.Emit();
}

// ---- Typing

void ScrubText::BeginTextEntry() {
    constexpr int extraWidth = 15;
    // The largest unsigned value stands for no fixed precision.
    const auto precision = inlineEditPrecision == ~0u ? std::nullopt : std::optional(inlineEditPrecision);
    // The field gets the value itself, even in ratio control: what reads "(4)" is edited as 0.25.
    const String initial = WithoutLeadingZero(String::FromDouble(GetController()->GetValue(), precision));
    String typed = initial;
    const Point centre{GetTextWidth(GetFrame() ? GetFrame()->GetScaleFactor() : 1) / 2, GetHeight() / 2 - 1};
    const auto result = EditInline(*this, typed, {.centre = centre, .width = GetWidth() + extraWidth});
    // The field may have shown the value rounded.
    if (result == InlineEditResult::Accepted && typed != initial)
        ApplyTypedText(typed);
}

void ScrubText::ApplyTypedText(const String& typed) {
    String text = typed.Simplified();
    // "Hz" goes before "k" so that "2.5kHz" loses both and yields 2500.
    if (text.EndsWith("hz", false))
        text = text.Left(text.GetLength() - 2);
    const bool isThousands = text.EndsWith("k", false);
    if (isThousands)
        text = text.Left(text.GetLength() - 1);
    // A space left before a removed unit makes the text no number, so "2.5 k" changes nothing, not
    // even storedValue.
    const double number = text.EndsWith(" ") ? NAN : text.ToDouble().value_or(NAN);
    if (std::isnan(number))
        return;
    const float value = GetController()->GetValue();
    // The factor is applied before the clamp: "5k" in a range of 0 to 2000 sets 2000.
    const float wanted =
        GetController()->GetRange().Clamp(static_cast<float>(number) * (isThousands ? 1000.f : 1.f));
    storedValue = value;
    if (wanted == value)
        return;
    const auto alive = GetToken();
    SetValueFromUser(wanted);
    if (!alive.expired())
        SendUndo();
}

} // namespace UI
