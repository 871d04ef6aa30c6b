/*
 * Converts between the position of a control, 0 to 1, and a value in a range, and turns the chosen
 * curve into text and back. Each factory pairs a function from value to position with its inverse
 * and with the text that names both, so a change to one of the three needs the others changed too.
 * The range comes with each call and isn't stored. A piecewise scale finds the piece that holds
 * its input and hands the work to that piece's own scale. MakeFromString parses the text and calls
 * the same factories.
 */
#include "Kelvane/FloatScale.h"

#include "Kelvane/Property/NumberTypes.h"
#include "Platform/Base/Text.h"

#include <fmt/format.h>

#include <cmath>
#include <memory>

namespace Kelvane {

using Platform::Take;

namespace {

using Range = value_range<float>;

// A reversed range counts as empty, so FromPart gives its minimum for any finite part.
float GetSpan(Range range) { return range.minimum <= range.maximum ? range.maximum - range.minimum : 0; }

// An empty range divides by 0, which gives an infinity or NaN.
float GetPart(float value, Range range) { return (value - range.minimum) / GetSpan(range); }

float FromPart(float part, Range range) { return GetSpan(range) * part + range.minimum; }

// Keeps the logarithms finite.
constexpr float smallest = 1e-6f;

// Also true for 0 and negative minimums, which have no finite logarithm.
bool NeedsShift(Range range) { return range.minimum < smallest; }

// The range as the logarithms see it. One that needs a shift is moved to start at 1e-6 with its
// span kept: -1 to 1 becomes 0.000001 to 2.000001.
struct Octaves {
    explicit Octaves(Range range)
        : minimum(NeedsShift(range) ? smallest : range.minimum),
          maximum(!NeedsShift(range)               ? range.maximum
                  : range.maximum >= range.minimum ? (range.maximum - range.minimum) + smallest
                                                   : smallest) {}

    float GetCount() const { return std::log2(maximum) - std::log2(minimum); }

    float minimum;
    float maximum;
};

float OctavesToLogical(float value, Range range) {
    const Octaves octaves(range);
    // In this order, as the small number would vanish beside a large minimum.
    const float shifted = NeedsShift(range) ? (value - range.minimum) + smallest : value;
    // From 20 to 20480 there are 10 octaves; 640 lies 5 above the minimum, so its position is 0.5.
    return (std::log2(shifted) - std::log2(octaves.minimum)) / octaves.GetCount();
}

float OctavesToNominal(float position, Range range) {
    const Octaves octaves(range);
    const float value = std::exp2(octaves.GetCount() * position) * octaves.minimum;
    // Undoes the shift, so that position 0 gives the minimum again.
    return NeedsShift(range) ? value - (smallest - range.minimum) : value;
}

// The curve that rises quickly at first, from 0 to 1, and its mirror image.
struct Curve {
    // Rise and Fall undo each other: with parameter 2 the height is about 6.39, Rise(0.5) is about
    // 0.717, and Fall(0.717) is 0.5 again. A parameter of 0 or less leaves both fields 0, and both
    // functions then give NaN.
    explicit Curve(float parameter)
        : curvature(parameter >= 0 ? parameter : 0),
          height(std::exp(parameter) >= 1 ? std::exp(parameter) - 1 : 0) {}

    float Rise(float x) const { return std::log(height * x + 1) / curvature; }

    float Fall(float x) const { return (std::exp(curvature * x) - 1) / height; }

    float curvature;
    float height;
};

// The scale of each piece sees only the values between its own two points.
struct Pieces {
    // Refers to a scale owned by Pieces, so it mustn't outlive that object.
    struct Piece {
        Range logical;
        Range nominal;
        const FloatScale& scale;
    };

    // The first piece that the function accepts.
    template <typename Function>
    std::optional<Piece> Find(Range range, Function isWanted) const {
        const FloatScale* scale = &base;
        Range logical{0, 0}, nominal{range.minimum, range.minimum};
        // Each point ends one piece and starts the next, so the points must come in ascending
        // order. Nothing here sorts them.
        for (const auto& [point, next] : breakPoints) {
            logical.maximum = point.logical;
            nominal.maximum = FromPart(point.nominal, range);
            // Neighbours share their border, and the earlier piece is asked first.
            if (const Piece piece{logical, nominal, *scale}; isWanted(piece))
                return piece;
            logical.minimum = logical.maximum;
            nominal.minimum = nominal.maximum;
            // The scale stored with a point applies after it, so it is taken up only once the
            // piece before has been tested.
            scale = &next;
        }
        const Piece last{{logical.minimum, 1}, {nominal.minimum, range.maximum}, *scale};
        return isWanted(last) ? std::optional<Piece>(last) : std::nullopt;
    }

    // With linear pieces and a point at (0.25, 0.5), the range 0 to 100 splits at 50. The value 75
    // is halfway through the second piece, so its position is 0.75 * 0.5 + 0.25 = 0.625.
    float ToLogical(float value, Range range) const {
        const auto piece = Find(range, [value](const Piece& each) { return each.nominal.Contains(value); });
        return piece ? FromPart(piece->scale.ToLogical(value, piece->nominal), piece->logical) : 0;
    }

    float ToNominal(float position, Range range) const {
        const auto piece =
            Find(range, [position](const Piece& each) { return each.logical.Contains(position); });
        return piece ? piece->scale.ToNominal(GetPart(position, piece->logical), piece->nominal)
                     : range.minimum;
    }

    FloatScale base;
    std::vector<std::pair<FloatScale::PiecewiseBreakPoint, FloatScale>> breakPoints;
};

// On failure the text may already have lost a prefix, so a caller that wants to try something else
// must pass a copy.
std::optional<FloatScale> TakeSingleScale(std::string_view& text) {
    if (Take(text, "linear"))
        return FloatScale::LinearScale();
    if (Take(text, "equal_octave"))
        return FloatScale::EqualOctaveScale();
    constexpr std::pair<std::string_view, FloatScale (*)(float)> kinds[] = {
        {"power_", FloatScale::PowerScale}, {"exp_", FloatScale::ExpScale}, {"log_", FloatScale::LogScale}};
    for (const auto& [name, make] : kinds)
        if (Take(text, name)) {
            const auto parameter = TextForms::TakeFloat(text);
            return parameter ? std::optional(make(*parameter)) : std::nullopt;
        }
    return std::nullopt;
}

// Reads "(logical,nominal,scale)". Only a single scale is accepted inside, which rules out
// nesting.
std::optional<std::pair<FloatScale::PiecewiseBreakPoint, FloatScale>> TakeBreakPoint(std::string_view& text) {
    if (!Take(text, "("))
        return std::nullopt;
    const auto logical = TextForms::TakeFloat(text);
    if (!logical || !Take(text, ","))
        return std::nullopt;
    const auto nominal = TextForms::TakeFloat(text);
    if (!nominal || !Take(text, ","))
        return std::nullopt;
    auto scale = TakeSingleScale(text);
    if (!scale || !Take(text, ")"))
        return std::nullopt;
    return std::pair(FloatScale::PiecewiseBreakPoint{*logical, *nominal}, std::move(*scale));
}

} // namespace

FloatScale::FloatScale() : FloatScale(GetPart, FromPart, "linear") {}

FloatScale::FloatScale(Conversion valueToPosition, Conversion positionToValue, std::string scaleText)
    : toLogical(std::move(valueToPosition)),
      toNominal(std::move(positionToValue)),
      text(std::move(scaleText)) {}

FloatScale FloatScale::LinearScale() { return {}; }

FloatScale FloatScale::EqualOctaveScale() { return {OctavesToLogical, OctavesToNominal, "equal_octave"}; }

// With power 2 and the range 0 to 100, position 0.5 gives 25. The text keeps six decimals, so a
// power read back from it can differ slightly.
FloatScale FloatScale::PowerScale(float power) {
    return {[power](float value, Range range) { return std::pow(GetPart(value, range), 1 / power); },
            [power](float position, Range range) { return FromPart(std::pow(position, power), range); },
            fmt::format("power_{:f}", power)};
}

FloatScale FloatScale::LogScale(float curvature) {
    return {
        [curvature](float value, Range range) { return Curve(curvature).Fall(GetPart(value, range)); },
        [curvature](float position, Range range) { return FromPart(Curve(curvature).Rise(position), range); },
        fmt::format("log_{:f}", curvature)};
}

// The same curve as LogScale with Rise and Fall exchanged: for curvature 2, position 0.5 gives
// about 27% of the range here and about 72% there.
FloatScale FloatScale::ExpScale(float curvature) {
    return {
        [curvature](float value, Range range) { return Curve(curvature).Rise(GetPart(value, range)); },
        [curvature](float position, Range range) { return FromPart(Curve(curvature).Fall(position), range); },
        fmt::format("exp_{:f}", curvature)};
}

FloatScale FloatScale::PiecewiseScale(FloatScale base,
                                      std::vector<std::pair<PiecewiseBreakPoint, FloatScale>> breakPoints) {
    // Without points the base is the whole scale, and its own text is kept, as MakeFromString
    // rejects a piecewise text without points.
    if (breakPoints.empty())
        return base;
    std::string text = "piecewise[" + base.text;
    for (const auto& [point, scale] : breakPoints)
        text += fmt::format(",({},{},{})", point.logical, point.nominal, scale.text);
    // The text must be complete before this line moves the scales away. Both conversions, and
    // copies of them, share one constant object, which lives as long as any of them.
    const auto pieces = std::make_shared<const Pieces>(Pieces{std::move(base), std::move(breakPoints)});
    return {[pieces](float value, Range range) { return pieces->ToLogical(value, range); },
            [pieces](float position, Range range) { return pieces->ToNominal(position, range); }, text + "]"};
}

std::optional<FloatScale> FloatScale::MakeFromString(std::string_view text) {
    // Works on a copy, so the piecewise attempt below starts from the untouched text.
    if (auto rest = text; auto single = TakeSingleScale(rest))
        return single;
    if (!Take(text, "piecewise["))
        return std::nullopt;
    auto base = TakeSingleScale(text);
    std::vector<std::pair<PiecewiseBreakPoint, FloatScale>> breakPoints;
    while (base && Take(text, ",")) {
        auto point = TakeBreakPoint(text);
        if (!point)
            return std::nullopt;
        breakPoints.push_back(std::move(*point));
    }
    // Points are read only if there is a base, so a list that isn't empty also means that base can
    // be dereferenced.
    return !breakPoints.empty() && Take(text, "]")
               ? std::optional(PiecewiseScale(std::move(*base), std::move(breakPoints)))
               : std::nullopt;
}

} // namespace Kelvane
