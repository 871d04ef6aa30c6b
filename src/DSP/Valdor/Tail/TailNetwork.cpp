/*
 * Builds a reverb tail and turns its settings into targets for the gliders and parts that process
 * audio. The setters hand `immediate` down, so a value jumps while it is true and glides
 * afterwards. Size, tail time and band scales together decide the feedback: SetTime, SetSize and
 * SetBalance store their share, then call ApplyFeedback. SetVariant takes its values from a row of
 * variantSettings. Reset clears the running state and raises `immediate` again.
 */
#include "DSP/Valdor/Tail/TailNetwork.h"

#include "DSP/Valdor/LevelGlide.h"
#include "DSP/Valdor/OnePole.h"

#include <algorithm>
#include <cmath>

namespace DSP::Valdor {

namespace {

// Stays below 1, so that the ring keeps losing energy however long the tail time is.
constexpr float greatestFeedback = 0.996f;

// The gain of a junction with which the tail falls by some 45 dB in its time.
float FeedbackGain(float size, float tailTime) {
    // A larger size means longer trips round the ring, so more must be lost on each. The defaults,
    // size 8 and 6.18 s, give an exponent of -0.0706 and a gain of 0.85. At size 1, times above
    // about 31 s meet the limit.
    const float gain = std::pow(10.f, size * -0.054545455f / tailTime);
    return gain < greatestFeedback ? gain : greatestFeedback;
}

} // namespace

TailNetwork::TailNetwork(float rate, Interpolation chorusInterpolation)
    : sampleRate(rate),
      input(rate),
      spreadLeft(GetTailPattern(), 0, rate),
      spreadRight(GetTailPattern(), 1, rate),
      follower(rate),
      allpassModulator(rate),
      quietReductionGlider(rate),
      latticeGlider(rate),
      isBandLimited(chorusInterpolation == Interpolation::BandLimited),
      chorusModulator(rate),
      feedback(2, rate),
      crossover(rate),
      tapGains(outputTapCount, rate),
      outputLevel(rate, 0.9f),
      width(rate) {
    junctions.reserve(stageCount);
    sections.reserve(stageCount);
    for (unsigned k = 0; k < stageCount; ++k) {
        junctions.emplace_back(junctionSettings[k], rate, isBandLimited);
        sections.emplace_back(sectionSettings[k], rate);
    }
    // These calls need the loop above, since SetSize visits the sections. `immediate` is still
    // true, so the starting values apply without a glide.
    SetVariant(Variant::Hall);
    SetSize(size);
    SetWidthAngle(0);
}

void TailNetwork::Seed(std::uint32_t allpassSeed, std::uint32_t chorusSeed) {
    allpassModulator.GetGenerator().Seed(allpassSeed);
    chorusModulator.GetGenerator().Seed(chorusSeed);
}

void TailNetwork::SetVariant(Variant variant) {
    const auto& settings = variantSettings[unsigned(variant)];
    input.diffuser.SetMode(immediate, unsigned(variant));
    // Taps that a variant's row leaves out are 0 there, so a change from Plate to Hall fades them
    // out.
    tapGains.SetAll(immediate, settings.tapGains.data(), 0.2f, Pace::EveryBlock);
    latticeGlider.Set(immediate, settings.lattice, 0.2f, Pace::EveryBlock);
    quietReduction = settings.quietReduction;
    quietReductionGlider.Set(immediate, quietReduction, 0.1f, Pace::EveryBlock);
    modulationDepth = settings.modulationDepth;
}

void TailNetwork::SetLevel(float level) { GlideToLevel(outputLevel, immediate, level, 1); }

void TailNetwork::SetWidthAngle(float degrees) { width.SetAngle(immediate, degrees); }

void TailNetwork::SetShape(unsigned shape) {
    spreadLeft.SetShape(immediate, shape);
    spreadRight.SetShape(immediate, shape);
}

void TailNetwork::SetSpreadTime(float share) {
    spreadLeft.SetTime(immediate, share);
    spreadRight.SetTime(immediate, share);
}

void TailNetwork::SetTime(float seconds) {
    tailTime = seconds;
    // The first time stops growing at 10 s: a tail of 6 s gives 1.2 and 3.6, one of 20 s gives 2
    // and 12.
    follower.SetTimes(immediate, std::min(2.f, 0.2f * seconds), 0.6f * seconds);
    ApplyFeedback();
}

void TailNetwork::SetSize(float newSize) {
    size = newSize;
    input.diffuser.SetSize(immediate, size);
    for (auto& section : sections)
        section.SetSize(immediate, size);
    // The new lengths change how often sound passes the junctions, so the gain must follow to keep
    // the tail time.
    ApplyFeedback();
}

void TailNetwork::ApplyFeedback() {
    const float gain = FeedbackGain(size, tailTime);
    const float targets[] = {bandScales[0] * gain, bandScales[1] * gain};
    feedback.SetAll(immediate, targets, 0.05f, Pace::EverySample);
}

void TailNetwork::SetDampingFrequency(float frequency) {
    for (auto& junction : junctions)
        junction.SetDampingFrequency(immediate, frequency);
}

void TailNetwork::SetDampingColumn(unsigned column) {
    for (auto& junction : junctions)
        junction.SetDampingColumn(immediate, column);
}

void TailNetwork::SetBalance(float balance) {
    // At 0.5 both scales are 1, and towards either end one of them falls to 0.75. A balance of
    // 0.25 gives 0.875 and 1, one of 0.75 gives 1 and 0.875.
    bandScales[0] = balance < 0.5f ? 1 - 0.25f * (1 - 2 * balance) : 1;
    bandScales[1] = balance > 0.5f ? 1 - 0.5f * (balance - 0.5f) : 1;
    ApplyFeedback();
}

void TailNetwork::SetCrossover(float frequency) {
    crossover.Set(immediate, OnePoleCoefficient(frequency, sampleRate), 0.02f, Pace::EveryBlock);
}

void TailNetwork::Reset() {
    // Size, tail time and band scales survive a reset; the gliders are finished rather than
    // cleared.
    immediate = true;
    started = false;
    regrouper.Reset();
    input.Reset();
    spreadLeft.Reset();
    spreadRight.Reset();
    follower.Reset();
    allpassModulator.Reset();
    quietReductionGlider.Finish();
    latticeGlider.Finish();
    std::fill(std::begin(lastLattice), std::end(lastLattice), 0.f);
    chorusModulator.Reset();
    for (auto* const paths : {junctionPaths, sectionPaths})
        std::for_each_n(paths, 2, [](ChorusPath& path) { path.Reset(); });
    feedback.FinishAll();
    crossover.Finish();
    tapGains.FinishAll();
    for (auto& junction : junctions)
        junction.Reset();
    for (auto& section : sections)
        section.Reset();
    std::fill_n(circulating, blockSize, 0.f);
    outputLevel.Finish();
    width.Reset();
}

} // namespace DSP::Valdor
