/*
 * Derives the coefficient of the damping low-pass from a frequency and a cell of the openness
 * table. A change of frequency or column recomputes the corner from both stored values, then hands
 * the coefficient to a glider stepped once a block.
 */
#include "DSP/Valdor/ReverbJunctionBase.h"

namespace DSP::Valdor {

namespace {

// How far the corner moves from the damping frequency towards half the sample rate.
constexpr float openness[3][11] = {
    {0, 0.1f, 0.4f, 0.6f, 0.8f, 1, 1, 1, 1, 1, 1},
    {0, 0, 0, 0, 0, 0, 0.15f, 0.25f, 0.4f, 0.75f, 1},
    {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
};

} // namespace

ReverbJunctionBase::ReverbJunctionBase(unsigned character, float sign, float rate)
    : sampleRate(rate), dampingRow(character), polarity(sign), damping(rate) {
    SetDampingFrequency(true, dampingFrequency);
}

void ReverbJunctionBase::SetDampingFrequency(bool immediate, float frequency) {
    dampingFrequency = frequency;
    // At 48 kHz, 4000 Hz and openness 0.4 give 20000 * 0.4 + 4000 = 12000 Hz; openness 1 gives
    // half the sample rate, where the filter is open.
    const float corner = (0.5f * sampleRate - frequency) * openness[dampingRow][dampingColumn] + frequency;
    damping.Set(immediate, OnePoleCoefficient(corner, sampleRate), 0.02f, Pace::EveryBlock);
}

void ReverbJunctionBase::SetDampingColumn(bool immediate, unsigned column) {
    dampingColumn = column;
    SetDampingFrequency(immediate, dampingFrequency);
}

void ReverbJunctionBase::Reset() {
    crossoverFilter.state = dampingFilter.state = 0;
    damping.Finish();
}

} // namespace DSP::Valdor
