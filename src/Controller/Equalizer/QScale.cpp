/*
 * Converts a band's Q between its stored range and the range that its shape shows. A plain Q
 * passes through unchanged; other meanings are rescaled.
 */
#include "Controller/Equalizer/QScale.h"

#include "DSP/Shared/EqualizerIIR/BandFilterDesign.h"

namespace Controller::Equalizer {

namespace {

using namespace DSP::Shared::EqualizerIIR;

constexpr auto storedRange = BandRanges().quality;

const BandShapeInfo& GetInfo(unsigned shape) { return GetInfo(ToBandShape(shape)); }

} // namespace

float GetDisplayedQ(float stored, unsigned shape) {
    const auto& info = GetInfo(shape);
    // Shows an entry of the slope table, not the rescaled number, so a slope that was set between
    // two entries reads back as one of them.
    if (info.HasSlope())
        return static_cast<float>(flatSlopes[GetFlatSlopeIndex(stored)]);
    return info.HasPlainQ() ? stored : Rescale(stored, storedRange, info.meaningOfQ);
}

float GetStoredQ(float displayed, unsigned shape) {
    const auto& info = GetInfo(shape);
    return info.HasPlainQ() ? displayed : Rescale(displayed, info.meaningOfQ, storedRange);
}

unsigned GetFlatSlopeIndex(float stored) { return FindFlatSlope(Rescale(stored, storedRange, slopeRange)); }

float GetStoredQOfSlope(unsigned slope) {
    return Rescale(static_cast<float>(slope), slopeRange, storedRange);
}

} // namespace Controller::Equalizer
