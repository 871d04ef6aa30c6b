// One tail of the reverb: early echoes that go round a ring of ten modulated stages.
#pragma once

#include "DSP/Valdor/BlockRegrouper.h"
#include "DSP/Valdor/CoefficientMultiGlider.h"
#include "DSP/Valdor/EnvelopeFollower.h"
#include "DSP/Valdor/InputStage.h"
#include "DSP/Valdor/SpreadEnvelope.h"
#include "DSP/Valdor/Tail/AllpassModulator.h"
#include "DSP/Valdor/Tail/ChorusModulator.h"
#include "DSP/Valdor/Tail/ChorusPath.h"
#include "DSP/Valdor/Tail/InterpolationTable.h"
#include "DSP/Valdor/Tail/NestedSection.h"
#include "DSP/Valdor/Tail/ReverbJunction.h"
#include "DSP/Valdor/Variants.h"
#include "DSP/Valdor/WidthAdjuster.h"

#include <vector>

namespace DSP::Valdor {

// Settings take effect at once until the first block after construction or a reset, the pre-delay only until
// the first frames; later ones glide.
class TailNetwork {
public:
    // How the junctions' chorus reads between the samples: band-limited, or linearly at less cost and with
    // fewer highs. That of the sections always reads linearly.
    enum class Interpolation { BandLimited, Linear };

    explicit TailNetwork(float sampleRate, Interpolation chorusInterpolation = Interpolation::BandLimited);

    // Where the random modulation begins, now and after each reset.
    void Seed(std::uint32_t allpassSeed, std::uint32_t chorusSeed);

    // The character of the tail.
    void SetVariant(Variant variant);
    // In dB; from -70 dB down it is silence.
    void SetLevel(float level);
    void SetWidthAngle(float degrees);

    // In reference samples.
    void SetPreDelay(std::int64_t delay) { input.SetPreDelay(!started, delay); }

    // 0 to 1.
    void SetDiffusion(float amount) { input.diffuser.SetAmount(immediate, amount); }

    // The echoes that feed the ring: how their levels run, and the share of 250 ms over which they are
    // spread.
    void SetShape(unsigned shape);
    void SetSpreadTime(float share);

    // The time in which the tail falls by some 45 dB, in seconds, and the factor of the diffusion's and the
    // ring's lengths, 1 to 10.
    void SetTime(float seconds);
    void SetSize(float size);

    void SetDampingFrequency(float frequency);
    // 0 to 10.
    void SetDampingColumn(unsigned column);
    // 0 to 1: from a tail that loses its highs to one that loses its lows.
    void SetBalance(float balance);
    // The frequency that parts the highs from the lows.
    void SetCrossover(float frequency);

    void SetChorusRate(float rate) { chorusModulator.SetRate(immediate, rate); }

    void SetChorusDepth(float amount) { chorusModulator.SetDepth(immediate, amount); }

    void SetChorusMode(ChorusModulator::Mode mode) { chorusModulator.SetMode(mode); }

    // Works in place, 32 frames late.
    void Process(float* left, float* right, std::uint32_t frames);

    void Reset();

private:
    struct Kernel;

    void ApplyFeedback();

    bool immediate = true; // until the first full block
    bool started = false;  // whether any frames have come in
    float sampleRate;
    BlockRegrouper regrouper;
    InputStage input;
    SpreadEnvelope spreadLeft;
    SpreadEnvelope spreadRight;

    // What moves the allpass coefficients: the variant, chance, and how quiet the input is.
    EnvelopeFollower follower;
    AllpassModulator allpassModulator;
    CoefficientGlider quietReductionGlider; // stepped once a block
    CoefficientGlider latticeGlider;        // stepped once a block
    float quietReduction = 0;
    float modulationDepth = 0;
    float lastLattice[2] = {}; // of the even and of the odd sections

    const bool isBandLimited;
    const InterpolationTable& interpolation = InterpolationTable::Get(); // made here, not while audio runs
    ChorusModulator chorusModulator;
    ChorusPath junctionPaths[2]; // of the chorusers that follow the modulator, and of the inverted ones
    ChorusPath sectionPaths[2];

    float tailTime = 6.1824465f;
    float size = 8;
    float bandScales[2] = {1, 1};    // of the feedback above and below the crossover
    CoefficientMultiGlider feedback; // likewise, stepped once a sample
    CoefficientGlider crossover;     // stepped once a block
    CoefficientMultiGlider tapGains; // stepped once a block

    Platform::LargePageVector<ReverbJunction> junctions;
    Platform::LargePageVector<NestedSection> sections;
    float circulating[blockSize] = {}; // from the last section to the first junction

    CoefficientGlider outputLevel; // stepped once a sample of the left, then of the right channel
    WidthAdjuster width;
};

} // namespace DSP::Valdor
