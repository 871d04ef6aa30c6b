// How a slider group turns the parameter's value into a thumb and a text, and what the user does into
// values.
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Widgets/Sliders/Slider.h"
#include "Canvas/UI/Widgets/Sliders/SliderGroup.h"
#include "Canvas/UI/Widgets/Sliders/SliderScale.h"
#include "Canvas/UI/Widgets/Texts/Text.h"

#include <algorithm>
#include <cmath>

namespace UI {

namespace {

float PowerOfTen(float exponent) { return std::pow(10.f, exponent); }

// A negative count is raised to 0 first; cast directly to unsigned it would turn into a huge
// number of decimals.
unsigned ToDecimals(int decimals) { return static_cast<unsigned>(std::max(0, decimals)); }

// Names and end texts go through this as well as the typed text, so case and outer blanks don't
// matter in a comparison.
String Normalize(const String& text) { return text.Trimmed().ToLower(); }

} // namespace

// ---- Positions

unsigned SliderGroup::GetLastPosition() const { return slider ? slider->GetRange() : 0; }

// An end that isn't set is an empty optional, which equals no float, so no separate check is
// needed.
bool SliderGroup::IsEndValue(float value) const { return value == minEndValue || value == maxEndValue; }

float SliderGroup::ClampToRange(float value) const { return GetRange().Clamp(value); }

// Steps are counted from zero, not from the range's minimum. With a valueStep of 0.5, 2.3 gives
// 4.6 steps, rounded to 5, so 2.5. If snapToInteger is set too, 2.3 first becomes 2 and then stays
// 2.
float SliderGroup::SnapValue(float value) const {
    if (snapToInteger)
        value = static_cast<float>(RoundToInt(value));
    if (valueStep && *valueStep != 0)
        value = static_cast<float>(std::round(value / *valueStep) * *valueStep);
    return value;
}

float SliderGroup::PositionToValue(unsigned thumb) const {
    const auto range = GetRange();
    if (!slider)
        return range.minimum;
    const unsigned last = GetLastPosition();
    // Counts from the minimum's end of the track, whichever side that is. The min() keeps the
    // unsigned subtraction from wrapping for a thumb past the end.
    const unsigned along = inverted ? last - std::min(thumb, last) : thumb;
    // The end values come before anything that looks at the range, and are returned neither
    // clamped nor snapped, so they may lie outside it. ValueToPosition tests for them first too,
    // so that both directions agree.
    if (along == 0 && minEndValue)
        return *minEndValue;
    if (along >= last && maxEndValue)
        return *maxEndValue;
    if (range.maximum < range.minimum)
        return range.minimum;
    float value = 0;
    if (positionToValueCurve) {
        // The curve gets the thumb as it is, not the mirrored count. ValueToPosition leaves
        // inverted out of its curve branch as well, so a pair of curves carries its own direction.
        const float fraction = last == 0 ? 0 : static_cast<float>(thumb) / static_cast<float>(last);
        value = range.minimum + (range.maximum - range.minimum) * positionToValueCurve(fraction);
    } else {
        value =
            SliderScale::PositionToValue(GetScaleType(), along, {0, last}, range, GetInverseRatioPercent());
    }
    return SnapValue(range.Clamp(value));
}

unsigned SliderGroup::ValueToPosition(float value) const {
    const auto range = GetRange();
    // Without a slider there is no track to map onto; the range's minimum, cut to a whole number
    // and not below 0, stands in.
    if (!slider)
        return static_cast<unsigned>(std::max(0, RoundToInt(std::trunc(range.minimum))));
    const unsigned last = GetLastPosition();
    if (value == minEndValue)
        return inverted ? last : 0;
    if (value == maxEndValue)
        return inverted ? 0 : last;
    if (valueToPositionCurve) {
        const float fraction =
            range.maximum == range.minimum ? 0 : (value - range.minimum) / (range.maximum - range.minimum);
        // Raised to 0 before the cast, as a curve may return a negative fraction.
        return static_cast<unsigned>(
            std::max(0, RoundToInt(static_cast<float>(last) * valueToPositionCurve(fraction))));
    }
    // Limited to last because the mirrored result below would wrap if the scale returned more.
    const unsigned thumb = std::min(last, SliderScale::ValueToPosition(GetScaleType(), {0, last}, range,
                                                                       value, GetInverseRatioPercent()));
    return inverted ? last - thumb : thumb;
}

void SliderGroup::UpdateAll() {
    if (!slider)
        return;
    // Moving the thumb can run slots, and any of them may delete the group; the token tells
    // whether the members may still be used.
    const auto alive = GetToken();
    UpdateSliderPosition();
    if (alive.expired())
        return;
    UpdateDefaultPosition();
    UpdateReadout();
}

void SliderGroup::UpdateSliderPosition() {
    if (!slider)
        return;
    // Several positions can share one value. With snapToInteger and a linear scale of 0 to 10 on
    // positions 0 to 100, thumb 42 means 4, whose own position is 40. The thumb stays at 42 if
    // snapTypedValues is set and moves to 40 otherwise.
    const unsigned target = ValueToPosition(GetController()->GetValue()),
                   current = slider->GetThumbPosition();
    // The user may have left the thumb at another position of the same value.
    if (PositionToValue(current) == PositionToValue(target) && (snapTypedValues || current == target))
        return;
    // Here the thumb follows the parameter. The block lasts until the function returns, so the
    // move isn't reported through this connection as a change of position.
    const ScopedConnectionBlock block(positionConnection);
    slider->SetPosition(target);
}

void SliderGroup::UpdateDefaultPosition() {
    if (slider)
        slider->defaultPosition = defaultValue ? std::optional(ValueToPosition(*defaultValue)) : std::nullopt;
}

// The value set may be a snapped one, which belongs to another position than the thumb's. The
// second step then brings the thumb to the value.
void SliderGroup::OnSliderPositionChanged(unsigned thumb) {
    const auto alive = GetToken();
    SetValueFromUser(PositionToValue(thumb));
    if (!alive.expired() && (snapToInteger || (valueStep && *valueStep != 0)))
        UpdateSliderPosition();
}

// A step is a tenth of what one position is worth in the middle of the track, rounded down to a power of ten.
void SliderGroup::OnSliderFineStep(unsigned startPosition, int delta) {
    const unsigned middle = GetLastPosition() / 2;
    // Negative on an inverted slider; copysign below hands the sign on, so a delta keeps moving
    // the value the way the thumb would.
    const float change = PositionToValue(middle + 1) - PositionToValue(middle);
    float step = 0;
    // If one position is worth 0.25, log10 gives about -0.6, floor -1, less one -2: a step of
    // 0.01. Tiny differences keep step 0, since the logarithm of zero is minus infinity.
    if (std::abs(change) >= 1e-36f)
        step = std::copysign(PowerOfTen(std::floor(std::log10(std::abs(change))) - 1), change);
    // Always counted from the start position with the whole delta, so calls during a drag don't
    // add up rounding errors.
    SetValueFromUser(ClampToRange(PositionToValue(startPosition) + static_cast<float>(delta) * step));
}

// ---- Readout

void SliderGroup::ShowReadout(const String& text) {
    slider->GetReadout().SetTextProperty(text);
    slider->LayoutReadout();
}

void SliderGroup::UpdateReadout() {
    if (!slider)
        return;
    const float value = GetController()->GetValue();
    // Names, end texts and the parentheses of ratios need characters that the slider's editor
    // otherwise refuses; see Slider::GetReadoutEditRejectedCharacters.
    slider->acceptsAnyText =
        readoutEnumController || !minEndText.IsEmpty() || !maxEndText.IsEmpty() || IsRatio(GetScaleType());
    // The editor then opens with this text in place of the readout's. A precision of ~0u stands
    // for no fixed number of decimals.
    if (inlineEditPrecision)
        slider->editTextOverride =
            String::FromDouble(value, *inlineEditPrecision == ~0u ? std::nullopt : inlineEditPrecision);
    // The order decides what is shown: a name from the enum wins over an end text, and that over
    // the formatted number. The name also replaces an editor text set just above.
    if (readoutEnumController) {
        const String valueName =
            readoutEnumController->GetValueName(static_cast<unsigned>(std::max(0, RoundToInt(value))));
        slider->editTextOverride = valueName;
        ShowReadout(valueName);
    } else if (value == minEndValue && !minEndText.IsEmpty()) {
        ShowReadout(minEndText);
    } else if (value == maxEndValue && !maxEndText.IsEmpty()) {
        ShowReadout(maxEndText);
    } else if (const auto text = FormatReadout(value)) {
        ShowReadout(*text);
    }
}

// More decimals for small values of a wide range.
int SliderGroup::GetAutoDecimals(float value) const {
    constexpr float nothing = 1e-5f;
    const auto range = GetRange();
    const float largest = std::max(std::abs(range.minimum), std::abs(range.maximum));
    // For a range of 0 to 500 this climbs to about 1000 and is then cut to 100, the largest power
    // of ten below the range's limit.
    float unit = nothing;
    while (unit < largest)
        unit *= 10.f;
    unit *= 0.1f;
    // Slightly enlarged, so that a value a rounding error below a power of ten counts as having
    // reached it.
    const float size = std::abs(value) * 1.00001f;
    int decimals = readoutDecimals;
    // Adds a decimal for each threshold the value is below. With a unit of 100 and readoutDecimals
    // 1, 200 keeps 1 decimal, 50 gets 2, and 5 would get 3 but is held to maxAutoDecimals.
    for (const float part : {1.f, 0.1f, 0.01f, 0.001f})
        decimals += size < unit * part;
    return std::abs(value) < nothing ? 0 : std::min(decimals, maxAutoDecimals);
}

int SliderGroup::GetReadoutDigits(float value) const {
    int decimals = autoAdjustDecimals ? GetAutoDecimals(value) : readoutDecimals;
    // The length includes a minus sign: -12.34 counts as 3, so a maxTotalDigits of 4 leaves one
    // decimal. The difference may go below 0, which ToDecimals catches.
    const int integerDigits = static_cast<int>(String::FromInt(RoundToInt(value)).GetLength());
    if (maxTotalDigits)
        decimals = std::min(decimals, *maxTotalDigits - integerDigits);
    if (maxIntegerDigitsForDecimals && integerDigits > *maxIntegerDigitsForDecimals)
        decimals = 0;
    return decimals;
}

// Returns nothing for too many decimals: the readout stays as it is.
std::optional<String> SliderGroup::FormatReadout(float value) const {
    constexpr int mostDecimals = 25;
    if (readoutDecimals > mostDecimals)
        return {};
    String text;
    float shown = value;
    if (IsRatio(GetScaleType())) {
        // Below 1 the reciprocal is shown in parentheses: 0.25 becomes "(4.0)" with one decimal.
        // OnReadoutTextEntered reads this form back.
        text = String::FromDouble(value < 1 ? 1 / value : value, ToDecimals(readoutDecimals));
        if (value < 1)
            text = "(" + text + ")";
    } else {
        shown = value * readoutScale;
        text = String::FromDouble(shown, ToDecimals(GetReadoutDigits(value)));
    }
    // A small negative number such as -0.04 rounds to this text with one decimal.
    if (text == "-0.0")
        text = "0.0";
    return leadingPlus && shown > 0 ? "+" + text : text;
}

// ---- Typing

bool SliderGroup::EnterEnumName(const String& typed) {
    // Expects typed to be normalized already, as OnReadoutTextEntered does.
    const auto range = readoutEnumController->GetRange();
    for (unsigned value = range.minimum; value <= range.maximum; ++value) {
        if (Normalize(readoutEnumController->GetValueName(value)) == typed) {
            EnterValue(static_cast<float>(value));
            return true;
        }
        // If the maximum is the largest unsigned, the increment would wrap to 0 and the loop would
        // never end.
        if (value == range.maximum)
            break;
    }
    return false;
}

bool SliderGroup::EnterEndText(const String& typed) {
    // The minimum's end is tried first and wins if both texts are the same. A text without an end
    // value is passed over.
    for (const auto& [value, text] : {std::pair(minEndValue, minEndText), {maxEndValue, maxEndText}})
        if (value && !text.IsEmpty() && Normalize(text) == typed) {
            // Has to be read before EnterValue replaces it.
            valueBeforeGesture = GetController()->GetValue();
            EnterValue(*value);
            return true;
        }
    return false;
}

void SliderGroup::EnterValue(float value) {
    const auto alive = GetToken();
    SetValueFromUser(value);
    if (!alive.expired())
        SendUndoDescription();
}

void SliderGroup::OnReadoutTextEntered(const String& typed) {
    String text = Normalize(typed);
    if (readoutEnumController) {
        EnterEnumName(text);
        return;
    }
    // End texts are tried before the number, so one that looks like a number still selects its
    // end.
    if (EnterEndText(text))
        return;
    const bool isRatio = IsRatio(GetScaleType());
    bool isReciprocal = isRatio && text.GetLength() >= 3 && text.StartsWith("(") && text.EndsWith(")");
    if (isReciprocal)
        text = text.Mid(1, text.GetLength() - 2);
    // Text that isn't a number leaves the parameter untouched, without signal or undo description.
    const double number = text.ToDouble().value_or(NAN);
    if (std::isnan(number))
        return;
    auto value = static_cast<float>(number);
    // Undoes the factor applied in FormatReadout: with a readoutScale of 100, a typed 50 means
    // 0.5.
    if (readoutScale != 1)
        value /= readoutScale;
    // A minus is another way to type a reciprocal: both "-4" and "(4)" give 0.25.
    if (isRatio && value < 0) {
        value = -value;
        isReciprocal = true;
    }
    const auto range = GetRange();
    if (isReciprocal)
        value = value == 0 ? 0 : 1 / value;
    else if (value > 0 && range.maximum == 0 && range.minimum < 0)
        value = -value; // nobody types the minus of a range without positive numbers
    valueBeforeGesture = GetController()->GetValue();
    // Snapping comes before clamping, as the nearest step may lie outside the range.
    EnterValue(ClampToRange(snapTypedValues ? SnapValue(value) : value));
}

// ---- Wheel

bool SliderGroup::OnScrollSteps(Point, int steps, unsigned flags) {
    constexpr float notch = 120;
    // A finer wheel may send parts of a notch: 60 steps give half a change.
    float change = static_cast<float>(steps) / notch;
    if (flags & InputFlag::Command)
        change /= 10;
    if (flags & InputFlag::Shift)
        change *= 10;
    // Without a wheelStep a notch is worth 1 with one readout decimal and 0.1 with two. Command
    // and Shift together cancel out.
    change *= wheelStep.value_or(PowerOfTen(static_cast<float>(1 - std::max(readoutDecimals, 0))));
    if (inverted)
        change = -change;

    const float former = GetController()->GetValue();
    const unsigned thumb = ValueToPosition(former), last = GetLastPosition();
    const bool stepsPositions = wheelMovesPositions && !(flags & InputFlag::Command);
    const float start = stepsPositions ? static_cast<float>(thumb) : former;
    // With Command the wheel moves within positions: the change becomes a fraction of what the
    // neighbouring position is worth. At the last position there is no next one, so the distance
    // to the previous one is used.
    if (wheelMovesPositions && !stepsPositions)
        change *= thumb + 1 > last ? former - PositionToValue(thumb == 0 ? 0 : thumb - 1)
                                   : PositionToValue(thumb + 1) - former;
    float value = start + change;
    // Below 1 the change applies to the reciprocal that the readout shows: from 0.5, shown as 2, a
    // change of 0.5 leads to 1 / 1.5, shown as 1.5.
    if (IsRatio(GetScaleType()) && value <= 1)
        value = 1 / (1 / start - change);
    // Bounded on both sides, because casting a float that unsigned can't hold is undefined.
    if (stepsPositions)
        value = PositionToValue(value > 0 ? static_cast<unsigned>(std::min(value, 1e9f)) : 0);
    if (minEndValue && ValueToPosition(value) == 0)
        value = *minEndValue;
    if (maxEndValue && ValueToPosition(value) >= last)
        value = *maxEndValue;
    // End values may lie outside the range, and clamping would lose them.
    if (!IsEndValue(value))
        value = ClampToRange(value);

    const auto alive = GetToken();
    interacted.Emit();
    if (!alive.expired())
        SetValueFromUser(value);
    // At the end of the range the value stays the same, and no undo description is sent.
    if (!alive.expired() && GetController()->GetValue() != former)
        SendUndoDescription();
    return true;
}

// ---- Keys

// From an end that stands for a value of its own, one step leads to the next position.
bool SliderGroup::LeaveEnd(bool up, bool toTheEnd) {
    const unsigned thumb = slider->GetThumbPosition(), last = GetLastPosition();
    std::optional<float> value;
    if (minEndValue && thumb == 0) {
        if (up)
            value = toTheEnd ? GetRange().maximum : PositionToValue(1);
    } else if (maxEndValue && thumb == last) {
        if (!up)
            value = toTheEnd ? GetRange().minimum : PositionToValue(last - 1);
    } else {
        return false;
    }
    // On a track with only positions 0 and 1 the next position is the other end, whose value must
    // not be clamped.
    if (value)
        SetValueFromUser(IsEndValue(*value) ? *value : ClampToRange(*value));
    // Also true when the key points beyond the end: the step is used up without a change.
    return true;
}

float SliderGroup::StepWithKey(float value, bool up, unsigned size) const {
    const float direction = up != inverted ? 1.f : -1.f;
    // Size 1 is worth one wheelStep, or by default the same as a notch of the wheel; each further
    // size is ten times as much. With one decimal, sizes 0, 1 and 2 give 0.1, 1 and 10.
    const auto getStep = [this](float exponent) {
        return wheelStep ? PowerOfTen(exponent - 1) * *wheelStep
                         : PowerOfTen(exponent - static_cast<float>(std::max(readoutDecimals, 0)));
    };
    const auto exponent = static_cast<float>(size);
    if (IsRatio(GetScaleType())) {
        // Below 1 the inverse moves evenly.
        const float even = (value < 1 ? 2 - 1 / value : value) + direction * getStep(exponent);
        return even < 1 ? 1 / (2 - even) : even;
    }
    // If set, this amount holds for every size, and the power offset is ignored.
    const auto fixedDelta = GetProperty<checked_value<float>>("Fixed Key Adjust Delta");
    return value +
           direction * (fixedDelta ? *fixedDelta : getStep(exponent + keyStepPowerOffset.value_or(0)));
}

void SliderGroup::OnSliderKeyStep(bool up, const std::optional<unsigned>& size) {
    if (!slider || LeaveEnd(up, !size))
        return;
    float value = 0;
    if (!slider->snapPositions.empty()) {
        // Sorted in a copy, since the order of the slider's own list decides ties in Slider::Snap.
        // With 0, 50 and 100, a step up from 50 leads to 100 and another stays there.
        auto positions = slider->snapPositions;
        std::ranges::sort(positions);
        const auto found = std::ranges::find(positions, slider->GetThumbPosition());
        const std::ptrdiff_t current = found == positions.end() ? 0 : found - positions.begin();
        const auto last = static_cast<std::ptrdiff_t>(positions.size()) - 1;
        value = PositionToValue(positions[static_cast<std::size_t>(
            std::clamp<std::ptrdiff_t>(current + (up ? 1 : -1), 0, last))]);
    } else if (!size) {
        value = up ? GetRange().maximum : GetRange().minimum;
    } else {
        value = StepWithKey(GetController()->GetValue(), up, *size);
    }
    const auto alive = GetToken();
    SetValueFromUser(ClampToRange(value));
    // Further changes until the key is released are one gesture.
    if (!alive.expired() && !std::exchange(keyAdjusting, true))
        BeginGesture();
}

void SliderGroup::OnSliderKeyUp() {
    // The slider reports the release of any key, so only one that follows a step goes on. Clearing
    // the flag first keeps a slot that comes back here from ending the gesture twice.
    if (!std::exchange(keyAdjusting, false))
        return;
    const auto alive = GetToken();
    // The undo description is sent while the gesture is still open.
    SendUndoDescription();
    if (!alive.expired())
        EndGesture();
}

} // namespace UI
