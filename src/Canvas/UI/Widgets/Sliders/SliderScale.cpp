/*
 * Converts slider positions to values and back for every scale type. Both public functions turn
 * their ranges into Spans, clamp the input and switch on the type. The linear, log and root scales
 * go through a fraction of the whole travel; the ratio and mirrored scales start from the position
 * itself, since a fixed point splits their travel into two sides. The formulas come in pairs that
 * undo each other, so a change to one needs its counterpart changed too, or a value would no
 * longer lead back to its position. No state is kept between calls.
 */
#include "Canvas/UI/Widgets/Sliders/SliderScale.h"

#include <algorithm>
#include <cmath>

namespace UI::SliderScale {

namespace {

// A span may run backwards: in {50, 0} the value 25 lies at 0.5. The sides below a fixed point use
// this to measure away from it.
struct Span {
    float from, to;

    // How far along the value lies, 0 for a span without length.
    float GetFraction(float value) const { return from == to ? 0 : (value - from) / (to - from); }

    float At(float fraction) const { return from + (to - from) * fraction; }
};

// Halves go away from zero: 2.5 becomes 3 and -2.5 becomes -3.
float Round(float value) { return std::trunc(value + (value >= 0 ? 0.5f : -0.5f)); }

// Converting a negative float to unsigned is undefined, so whatever is not above 0, NaN included,
// becomes 0.
unsigned ToPosition(float value) { return value > 0 ? static_cast<unsigned>(value) : 0; }

// The decimal logarithm, but finite for 0.
float FlooredLog(float value) { return std::abs(value) < 1e-36f ? -1e35f : std::log10(value); }

// ---- Logarithmic

// The numbers whose logarithms grow evenly along the way: a range that reaches zero is moved away from it.
Span GetLogEnds(Span values) {
    if (values.from > 0)
        return values;
    // The moved range starts at a tenth of its length: 0 to 100 becomes 10 to 110, and so does -50
    // to 50. Its length stays the same.
    const float offset = (values.to - values.from) / 10 - values.from;
    return {values.from + offset, values.to + offset};
}

float LogFractionToValue(Span values, float fraction) {
    const Span ends = GetLogEnds(values);
    const Span logs{FlooredLog(ends.from), FlooredLog(ends.to)};
    return values.At(ends.GetFraction(std::pow(10.f, logs.At(fraction))));
}

// Takes the steps of LogFractionToValue in reverse. The clamp requires that values.from is not
// above values.to.
float LogValueToFraction(Span values, float value) {
    const Span ends = GetLogEnds(values);
    const Span logs{FlooredLog(ends.from), FlooredLog(ends.to)};
    return logs.GetFraction(
        FlooredLog(ends.At(values.GetFraction(std::clamp(value, values.from, values.to)))));
}

// ---- Roots

int GetOrder(SliderScaleType type) {
    return type == SliderScaleType::SquareRoot ? 2 : type == SliderScaleType::CubeRoot ? 3 : 4;
}

float Root(float value, int order) {
    const float size = std::abs(value);
    const float root = order == 2   ? std::sqrt(size)
                       : order == 3 ? std::pow(size, 0.33333334f)
                                    : std::pow(size, 0.25f);
    return value >= 0 ? root : -root;
}

// Undoes Root. Squaring loses the sign, so it is put back at the end; a square root scale from
// -100 to 100 thus has roots from -10 to 10.
float Power(float value, int order) {
    const float square = value * value;
    const float power = order == 2 ? square : order == 3 ? square * std::abs(value) : square * square;
    return value >= 0 ? power : -power;
}

// ---- Scales with a fixed point on the way, 1 for ratios and 0 for the mirrored scale

float RatioToValue(SliderScaleType type, float position, Span positions, float centre, Span values) {
    // Past this check the clamped position differs from the centre, so the side it lies on has a
    // length.
    if (position == centre)
        return 1;
    const bool isAbove = position > centre;
    // Below 1 the same holds for the inverse.
    const float farthest = isAbove ? values.to : 1 / values.from;
    const Span side{centre, isAbove ? positions.to : positions.from};
    const float fraction = side.GetFraction(position);
    // With values 0.25 to 4 and the centre at 50 of 100, position 75 has fraction 0.5: the linear
    // scale gives 2.5, the logarithmic one 2. Position 25 gives their inverses, 0.4 and 0.5.
    const float ratio = type == SliderScaleType::RatioLinear ? Span{1, farthest}.At(fraction)
                        : farthest == 1 ? 1
                                        : std::pow(10.f, fraction * FlooredLog(farthest));
    return isAbove ? ratio : 1 / ratio;
}

float ValueToRatioPosition(SliderScaleType type, float value, Span positions, float centre, Span values) {
    // Zero and negative values have no usable inverse, so they go to the start.
    if (value <= 0)
        return positions.from;
    if (value == 1)
        return centre;
    const bool isAbove = value > 1;
    const Span ratios{1, isAbove ? values.to : 1 / values.from};
    // The inner maximum keeps the bounds in order when the range ends before it reaches 1, as
    // std::clamp demands.
    const float ratio = std::clamp(isAbove ? value : 1 / value, 1.f, std::max(1.f, ratios.to));
    const float fraction =
        type == SliderScaleType::RatioLinear ? ratios.GetFraction(ratio) : LogValueToFraction(ratios, ratio);
    if (isAbove)
        return Round(Span{centre, positions.to}.At(fraction));
    // Rounds as on the upper side and mirrors the result, so equal ratios lie equally far from the
    // centre. With the centre at 50 of 100, fraction 0.25 gives 63 above and 50 - 13 = 37 below;
    // rounding 37.5 directly would give 38.
    return centre + positions.from - Round(Span{positions.from, centre}.At(fraction));
}

bool ContainsZero(Span values) { return values.from <= 0 && values.to >= 0; }

// Each side gets room in proportion to its decades, but zero stays between the ends.
float GetZeroPosition(Span positions, Span values) {
    if (values.to == 0)
        return positions.to;
    if (values.from == 0)
        return positions.from;
    // For -10 to 1000 the decades are 1 and 3, which puts zero at a quarter of the way.
    const float above = FlooredLog(values.to), below = FlooredLog(-values.from);
    const float zero = Round(positions.At(below / (above + below)));
    // Limits of size 1 or less have logarithms that are zero or negative, so the quotient can fall
    // on an end, outside or be NaN, as for -1 to 1. The comparison fails for all of these and zero
    // goes to the middle.
    if (zero > positions.from && zero < positions.to)
        return zero;
    return Round(positions.from + (positions.to - positions.from) / 2);
}

float MirroredToValue(float position, Span positions, Span values) {
    if (!ContainsZero(values))
        return 0;
    const float zero = GetZeroPosition(positions, values);
    if (position == positions.from)
        return values.from;
    if (position == positions.to)
        return values.to;
    if (position == zero)
        return 0;
    // Each side is a log scale of its own that starts at 0. With -100 to 100 on positions 0 to
    // 100, zero is at 50, position 75 gives about 23.2 and position 25 the same below zero.
    if (position > zero)
        return LogFractionToValue({0, values.to}, Span{zero, positions.to}.GetFraction(position));
    return -LogFractionToValue({0, -values.from}, Span{zero, positions.from}.GetFraction(position));
}

float ValueToMirroredPosition(float value, Span positions, Span values) {
    if (!ContainsZero(values))
        return 0;
    const float zero = GetZeroPosition(positions, values);
    if (value > 0)
        return Round(Span{zero, positions.to}.At(LogValueToFraction({0, values.to}, value)));
    // Mirrors the rounded position as the ratio scales do, to keep both sides symmetrical.
    if (value < 0)
        return zero + positions.from -
               Round(Span{positions.from, zero}.At(LogValueToFraction({0, -values.from}, -value)));
    return zero;
}

Span ToSpan(value_range<unsigned> positions) {
    return {static_cast<float>(positions.minimum), static_cast<float>(positions.maximum)};
}

float GetCentre(Span positions, float ratioPercent) { return Round(positions.At(ratioPercent / 100)); }

} // namespace

float PositionToValue(SliderScaleType type, unsigned position, value_range<unsigned> positionRange,
                      value_range<float> valueRange, float ratioPercent) {
    const Span positions = ToSpan(positionRange), values{valueRange.minimum, valueRange.maximum};
    const auto place = static_cast<float>(positionRange.Clamp(position));
    const float fraction = positions.GetFraction(place);
    switch (type) {
    case SliderScaleType::Linear: return values.At(fraction);
    case SliderScaleType::Log: return LogFractionToValue(values, fraction);
    case SliderScaleType::RatioLinear:
    case SliderScaleType::RatioLog:
        return RatioToValue(type, place, positions, GetCentre(positions, ratioPercent), values);
    case SliderScaleType::SquareRoot:
    case SliderScaleType::CubeRoot:
    case SliderScaleType::QuarticRoot: {
        const int order = GetOrder(type);
        // Even steps between the roots: for 0 to 100 with square roots, the middle is root 5 and
        // thus value 25.
        return Power(Span{Root(values.from, order), Root(values.to, order)}.At(fraction), order);
    }
    // Goes on to the return after the switch, which also serves a number that is no enumerator.
    case SliderScaleType::MirroredLog: break;
    }
    return MirroredToValue(place, positions, values);
}

unsigned ValueToPosition(SliderScaleType type, value_range<unsigned> positionRange,
                         value_range<float> valueRange, float value, float ratioPercent) {
    const Span positions = ToSpan(positionRange), values{valueRange.minimum, valueRange.maximum};
    const float clamped = valueRange.Clamp(value);
    switch (type) {
    case SliderScaleType::Linear: return ToPosition(Round(positions.At(values.GetFraction(clamped))));
    case SliderScaleType::Log: return ToPosition(Round(positions.At(LogValueToFraction(values, clamped))));
    case SliderScaleType::RatioLinear:
    case SliderScaleType::RatioLog:
        return ToPosition(
            ValueToRatioPosition(type, clamped, positions, GetCentre(positions, ratioPercent), values));
    case SliderScaleType::SquareRoot:
    case SliderScaleType::CubeRoot:
    case SliderScaleType::QuarticRoot: {
        const int order = GetOrder(type);
        const Span roots{Root(values.from, order), Root(values.to, order)};
        return ToPosition(Round(positions.At(roots.GetFraction(Root(clamped, order)))));
    }
    case SliderScaleType::MirroredLog: break;
    }
    return ToPosition(ValueToMirroredPosition(clamped, positions, values));
}

} // namespace UI::SliderScale
