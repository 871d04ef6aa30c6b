/*
 * Collects host frames into blocks and turns each into echoes on both sides. A block is diffused
 * and pre-delayed in place, spread into taps per side, and replaced by the sum of such taps times
 * the level. Most setters pass on the immediate flag, which the first full block clears and
 * Reset() sets again, so that settings made before a block has run jump instead of gliding.
 */
#include "DSP/Valdor/EarlySection.h"

#include "DSP/Valdor/FrontOps.h"
#include "DSP/Valdor/LevelGlide.h"
#include "DSP/Valdor/Variants.h"

namespace DSP::Valdor {

namespace {

constexpr float levelScale = 0.85f;
// Bits 3, 6, 8, 10 and 12, counted from 0.
constexpr unsigned crossingTaps = 0x1548; // a bit for each tap that is heard on the other side

} // namespace

struct EarlySection::Kernel {
    template <int lanes>
    static void Run(EarlySection& section, float* left, float* right) {
        using Front = FrontOps<lanes>;
        Front::Diffuse(section.input, left, right);
        // The echoes that cross over to the left are from the right side's previous block.
        Front::Spread(section.spreadLeft, left);
        SumEchoes<lanes>(section.spreadLeft, section.spreadRight, left);
        ScaleBlock(section.outputLevel, 1, left);
        Front::Spread(section.spreadRight, right);
        // By now both sides hold the echoes of this block, so what crosses to the right is not a
        // block late.
        SumEchoes<lanes>(section.spreadRight, section.spreadLeft, right);
        ScaleBlock(section.outputLevel, 1, right);
    }

    // The taps' gains are already in their outputs, so they are added with gain 1.
    template <int lanes>
    static void SumEchoes(const SpreadEnvelope& own, const SpreadEnvelope& other, float* out) {
        FillBlock(out, 0);
        AddBlocks<lanes>(
            SpreadEnvelope::maxTaps,
            [&](unsigned t) { return (crossingTaps >> t & 1 ? other : own).GetTapOutput(t); },
            [](unsigned) { return 1.f; }, out);
    }
};

EarlySection::EarlySection(float sampleRate)
    : input(sampleRate),
      spreadLeft(GetEarlyPattern(), 0, sampleRate),
      spreadRight(GetEarlyPattern(), 1, sampleRate),
      outputLevel(sampleRate, 0.9f * levelScale) {
    input.diffuser.SetMode(immediate, unsigned(Variant::Hall));
}

void EarlySection::SetLevel(float level) { GlideToLevel(outputLevel, immediate, level, levelScale); }

void EarlySection::SetShape(unsigned shape) {
    spreadLeft.SetShape(immediate, shape);
    spreadRight.SetShape(immediate, shape);
}

void EarlySection::SetTime(float share) {
    spreadLeft.SetTime(immediate, share);
    spreadRight.SetTime(immediate, share);
}

void EarlySection::SetDampingFrequency(float frequency) {
    spreadLeft.SetDamping(immediate, frequency);
    spreadRight.SetDamping(immediate, frequency);
}

void EarlySection::Process(float* left, float* right, std::uint32_t frames) {
    // After a first call with 20 frames, started is set but immediate still holds, as no block is
    // full yet.
    started = true;
    regrouper.Run(left, right, frames, [this](float* l, float* r) {
        immediate = false;
        Widest<Kernel>::Run(*this, l, r);
    });
}

void EarlySection::Reset() {
    immediate = true;
    started = false;
    regrouper.Reset();
    input.Reset();
    spreadLeft.Reset();
    spreadRight.Reset();
    outputLevel.Finish();
}

} // namespace DSP::Valdor
