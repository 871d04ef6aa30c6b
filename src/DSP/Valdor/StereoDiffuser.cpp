/*
 * Passes mode and size to both channels' diffusers, and holds the gliders for amount and high-pass
 * that the two share. The mode picks the corner from the variant table.
 */
#include "DSP/Valdor/StereoDiffuser.h"

#include "DSP/Valdor/OnePole.h"
#include "DSP/Valdor/Variants.h"

#include <iterator>

namespace DSP::Valdor {

StereoDiffuser::StereoDiffuser(float rate)
    : sampleRate(rate), left(0, rate), right(1, rate), amountGlider(rate), highPassGlider(rate) {}

void StereoDiffuser::SetMode(bool immediate, unsigned mode) {
    // A mode beyond the table gets corner 0, whose coefficient is 1 - exp(0) = 0.
    const float corner = mode < std::size(variantSettings) ? variantSettings[mode].highPassCorner : 0;
    highPassGlider.Set(immediate, OnePoleCoefficient(corner, sampleRate), 0.05f, Pace::EveryBlock);
    left.SetMode(immediate, mode);
    right.SetMode(immediate, mode);
}

void StereoDiffuser::SetSize(bool immediate, float size) {
    left.SetSize(immediate, size);
    right.SetSize(immediate, size);
}

void StereoDiffuser::SetAmount(bool immediate, float amount) {
    amountGlider.Set(immediate, amount, 0.05f, Pace::EverySample);
}

void StereoDiffuser::Reset() {
    left.Reset();
    right.Reset();
    amountGlider.Finish();
    highPassGlider.Finish();
}

} // namespace DSP::Valdor
