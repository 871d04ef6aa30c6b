#include "Controller/Equalizer/QScale.h"

#include "DSP/Shared/EqualizerIIR/BandShape.h"

namespace Controller::Equalizer {

namespace {

using DSP::Shared::EqualizerIIR::BandShape;

constexpr float storedMinimum = 0.2f;
constexpr float storedSpan = 11.8f;

// What the ends of the stored range stand for; no span where the Q is shown as it is.
struct Scale {
    float minimum = 0;
    float span = 0;
};

constexpr Scale slopeScale{6, 42};

Scale GetScale(unsigned shape) {
    switch (static_cast<BandShape>(shape)) {
    case BandShape::LowShelf:
    case BandShape::HighShelf: return {1, 23};
    case BandShape::FlatLowPass:
    case BandShape::FlatHighPass: return slopeScale;
    case BandShape::VintageLowShelf:
    case BandShape::VintageHighShelf: return {0, 1};
    case BandShape::ResonantLowShelf:
    case BandShape::ResonantHighShelf: return {0.2f, 2.3f};
    default: return {};
    }
}

float FromStored(float stored, Scale scale) {
    return (stored - storedMinimum) / storedSpan * scale.span + scale.minimum;
}

float ToStored(float displayed, Scale scale) {
    return (displayed - scale.minimum) / scale.span * storedSpan + storedMinimum;
}

} // namespace

float GetDisplayedQ(float stored, unsigned shape) {
    const Scale scale = GetScale(shape);
    if (scale.span == 0)
        return stored;
    if (scale.span == slopeScale.span)
        return static_cast<float>(flatSlopes[GetFlatSlopeIndex(stored)]);
    return FromStored(stored, scale);
}

float GetStoredQ(float displayed, unsigned shape) {
    const Scale scale = GetScale(shape);
    return scale.span == 0 ? displayed : ToStored(displayed, scale);
}

unsigned GetFlatSlopeIndex(float stored) {
    const float slope = FromStored(stored, slopeScale);
    return slope < 9 ? 0 : slope < 18 ? 1 : slope < 36 ? 2 : 3;
}

float GetStoredQOfSlope(unsigned slope) { return ToStored(static_cast<float>(slope), slopeScale); }

} // namespace Controller::Equalizer
