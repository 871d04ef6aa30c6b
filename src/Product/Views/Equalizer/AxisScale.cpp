/*
 * Turns the mode and range of a frequency scale into an exponential scale for rulers, or a linear
 * one for modes without an offset.
 */
#include "Product/Views/Equalizer/AxisScale.h"

#include "Canvas/UI/Meters/FreqScale.h"

#include <cmath>
#include <optional>

namespace OrvelReverb {

namespace {

// What a logarithmic mode adds to the frequency.
std::optional<float> GetOffset(int mode) {
    switch (mode) {
    case UI::FreqScale::Mel: return 700.f;
    case UI::FreqScale::LogPlus100: return 100.f;
    case UI::FreqScale::LogPlus20: return 20.f;
    case UI::FreqScale::Log: return 0.f;
    default: return std::nullopt;
    }
}

} // namespace

Kelvane::FloatScale MakeAxisScale(const UI::FreqScale& freqScale) {
    const auto offset = GetOffset(freqScale.GetMode());
    if (!offset)
        return Kelvane::FloatScale::LinearScale();
    const auto [minimum, maximum] = freqScale.GetRange();
    // With LogPlus20 and a range of 20 to 20000, the ratio is 20020 / 40 = 500.5, and the exponent
    // its logarithm, about 6.2.
    const float ratio = (maximum + *offset) / (minimum + *offset);
    return Kelvane::FloatScale::ExpScale(std::abs(ratio) < 1e-36f ? -1e35f : std::log(ratio));
}

} // namespace OrvelReverb
