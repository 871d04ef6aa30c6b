// How the travel of a control is spread over a range of values.
#pragma once

#include "VyxBase/Util/Types.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Kelvane {

// Position 0 is the range's minimum, 1 its maximum. Nothing is limited, except that a piecewise scale takes
// what lies outside for the minimum. Odd ranges and parameters give results that aren't numbers.
class FloatScale {
public:
    using Conversion = std::function<float(float valueOrPosition, value_range<float> range)>;

    FloatScale(); // linear
    FloatScale(Conversion valueToPosition, Conversion positionToValue, std::string text);

    static FloatScale LinearScale();
    // Equal ratios of the value take equal travel.
    static FloatScale EqualOctaveScale();
    static FloatScale PowerScale(float power);
    // LogScale changes the value fast at the beginning of the travel, ExpScale at its end.
    static FloatScale LogScale(float curvature);
    static FloatScale ExpScale(float curvature);

    struct PiecewiseBreakPoint {
        float logical; // position
        float nominal; // value, as a part of the range
    };

    // From each point on, its scale takes over from the one before.
    static FloatScale PiecewiseScale(FloatScale base,
                                     std::vector<std::pair<PiecewiseBreakPoint, FloatScale>> breakPoints);

    // Reads what GetText gives, and ignores what follows it. A piecewise scale can't be part of another.
    static std::optional<FloatScale> MakeFromString(std::string_view text);

    float ToLogical(float value, value_range<float> range) const { return toLogical(value, range); }

    float ToNominal(float position, value_range<float> range) const { return toNominal(position, range); }

    // "linear", "power_2.000000", "piecewise[linear,(0.25,0.25,equal_octave)]"
    const std::string& GetText() const { return text; }

private:
    Conversion toLogical;
    Conversion toNominal;
    std::string text;
};

} // namespace Kelvane
