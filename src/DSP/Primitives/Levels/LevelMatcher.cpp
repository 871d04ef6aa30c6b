#include "DSP/Primitives/Levels/LevelMatcher.h"

#include "DSP/Primitives/Filter/SmoothingCoefficient.h"
#include "DSP/Primitives/MonoMix.h"
#include "Platform/Math/VectorMath.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace DSP {

namespace {

using Each = float __attribute__((vector_size(16)));

constexpr float attackSmoothingTime = 0.001f;
constexpr float sourceRiseTime = 0.01f;
constexpr float nearSilence = 0.00316228f; // a power
constexpr float offset = 0.01f;            // keeps the ratio of two faint levels near 1

// The first measurement takes the signal as it is, the others as if its source were set to these levels.
constexpr Each imaginedLevels{0, 1, 0.06f, 0.03f};
constexpr Each quickness{1, 0, 1, 1}; // of the attack near silence
constexpr float anyPower = std::numeric_limits<float>::infinity();
constexpr Each maxPower{anyPower, anyPower, nearSilence, nearSilence};

constexpr Each ones{1, 1, 1, 1};

Each Min(Each a, Each b) { return a < b ? a : b; }

Each Max(Each a, Each b) { return a > b ? a : b; }

Each GetRoot(Each x) { return Each{std::sqrt(x[0]), std::sqrt(x[1]), std::sqrt(x[2]), std::sqrt(x[3])}; }

float GetLeast(Each x) { return std::min({x[0], x[1], x[2], x[3]}); }

bool IsAny(auto condition) { return condition[0] | condition[1] | condition[2] | condition[3]; }

} // namespace

LevelMatcher::LevelMatcher(float sampleRate, const Settings& chosen)
    : settings(chosen),
      referenceSmoothing(ToSmoothingCoefficient(settings.referenceTime * sampleRate)),
      attackSmoothing(ToSmoothingCoefficient(attackSmoothingTime * sampleRate)),
      attackFloor(ToSmoothingCoefficient(settings.attackTime * sampleRate)),
      release(ToSmoothingCoefficient(settings.releaseTime * sampleRate)),
      gainSmoothing(ToSmoothingCoefficient(settings.gainTime * sampleRate)),
      riseLength(static_cast<std::uint32_t>(sourceRiseTime * sampleRate)),
      fallLength(std::max(riseLength, static_cast<std::uint32_t>(settings.sourceFallTime * sampleRate))) {
    Reset();
}

void LevelMatcher::Reset() {
    hasStarted = wasLoud = false;
    referencePower = 0;
    attack = attackFloor + (1 - attackFloor) * quickness;
    power = Each{};
    ratio = gain = ones;
    sourceLevel = 0;
    glideRest = 1;
}

void LevelMatcher::SetSourceLevel(float level) {
    wantedLevel = level;
    if (sourceLevel == 0 || sourceLevel == level)
        glideRest = 1; // there is no way to go
    else
        glideRest = level > sourceLevel ? riseLength : fallLength;
}

void LevelMatcher::FollowSource() {
    // Automation starts new falls all the time, so that a straight line would lag far behind.
    const auto steps = std::min(glideRest--, std::max(fallLength / 2, riseLength));
    sourceLevel += (wantedLevel - sourceLevel) / static_cast<float>(steps);
    // While it rises, the signal may be ahead of it.
    scale = imaginedLevels / std::max(sourceLevel, wantedLevel);
    scale[0] = 1;
    weight = Max(ones, imaginedLevels / sourceLevel);
}

void LevelMatcher::Measure(float reference, Each signal) {
    const float referenceInput = reference * reference;
    if (!hasStarted && !settings.referenceFromSilence)
        referencePower = referenceInput;
    referencePower += (referenceInput - referencePower) * referenceSmoothing;

    const Each silence = Max(Each{}, 1 - power / nearSilence);
    attack += (attackFloor + (1 - attackFloor) * quickness * silence - attack) * attackSmoothing;
    const Each input = signal * signal;
    const auto rises = input > power;
    if (IsAny(rises))
        power = Min(power + (input - power) * (rises ? attack : release * ones), maxPower);
    else // the usual case, without having to wait for the attack
        power += (input - power) * release;

    const float referenceLevel = std::sqrt(referencePower);
    if (referenceLevel > settings.threshold) {
        if (!std::exchange(wasLoud, true))
            gain = gain[0] / weight; // nothing is known yet: all count as much as the first
        ratio = (referenceLevel + offset) / (GetRoot(power) + offset);
    }
    if (settings.maxRatio)
        ratio = Min(ratio, *settings.maxRatio * ones);
    if (settings.minRatio)
        ratio = Max(ratio, *settings.minRatio * ones);
    if (!hasStarted)
        gain = ratio;
    hasStarted = true;
    gain += (ratio - gain) * gainSmoothing;
}

void LevelMatcher::Process(const float* reference, const MultichannelBufferView<const float>& signal,
                           const MultichannelBufferView<float>& out) {
    constexpr std::uint32_t pieceSize = 64;
    float work[pieceSize]; // the mean of the channels, then the gain
    for (std::uint32_t start = 0; start < signal.GetFrames(); start += pieceSize) {
        const auto piece = signal.Drop(start).Keep(pieceSize);
        const std::uint32_t count = piece.GetFrames();
        MixToMono(piece, work);
        for (std::uint32_t i = 0; i < count; ++i) {
            if (glideRest > 0)
                FollowSource();
            if (std::abs(work[i]) >= settings.minSignal)
                Measure(reference[start + i], work[i] * scale);
            work[i] = wasLoud ? GetLeast(gain * weight) : gain[0];
        }
        for (std::uint32_t c = 0; c < piece.GetChannelCount(); ++c)
            VectorMath::Multiply(piece.GetChannel(c), work, out.GetChannel(c) + start, count);
    }
}

} // namespace DSP
