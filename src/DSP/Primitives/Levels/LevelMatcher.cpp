#include "DSP/Primitives/Levels/LevelMatcher.h"

#include "DSP/Primitives/Filter/SmoothingCoefficient.h"
#include "DSP/Primitives/MonoMix.h"
#include "Platform/Math/VectorMath.h"

#include <cmath>

namespace DSP {

namespace {

constexpr float attackSmoothingTime = 0.001f;
constexpr float nearSilence = 0.00316228f; // a power
constexpr float offset = 0.01f;            // keeps the ratio of two faint levels near 1

} // namespace

LevelMatcher::LevelMatcher(float sampleRate, const Settings& settings)
    : attackFloor(ToSmoothingCoefficient(settings.attackTime * sampleRate)),
      release(ToSmoothingCoefficient(settings.releaseTime * sampleRate)),
      threshold(settings.threshold),
      minSignal(settings.minSignal),
      minRatio(settings.minRatio),
      maxRatio(settings.maxRatio),
      firstPower(settings.referenceFromSilence ? std::optional<float>(0) : std::nullopt),
      referencePower{ToSmoothingCoefficient(settings.referenceTime * sampleRate), firstPower},
      attack{ToSmoothingCoefficient(attackSmoothingTime * sampleRate)},
      gain{ToSmoothingCoefficient(settings.gainTime * sampleRate)} {}

void LevelMatcher::Reset() {
    referencePower.value = firstPower;
    attack.value.reset();
    gain.value.reset();
    signalPower = 0;
    ratio = 1;
}

void LevelMatcher::Smoother::Follow(float input) {
    if (!value)
        value = input;
    *value += (input - *value) * coefficient;
}

float LevelMatcher::Step(float reference, float signal) {
    if (std::abs(signal) < minSignal)
        return gain.value.value_or(ratio);
    referencePower.Follow(reference * reference);

    const float silence = std::max(0.0f, 1 - signalPower / nearSilence);
    attack.Follow(attackFloor + (1 - attackFloor) * silence);
    const float power = signal * signal;
    signalPower += (power - signalPower) * (power > signalPower ? *attack.value : release);

    const float referenceLevel = std::sqrt(*referencePower.value);
    if (referenceLevel > threshold)
        ratio = (referenceLevel + offset) / (std::sqrt(signalPower) + offset);
    if (maxRatio && ratio > *maxRatio)
        ratio = *maxRatio;
    else if (minRatio && ratio < *minRatio)
        ratio = *minRatio;
    gain.Follow(ratio);
    return *gain.value;
}

void LevelMatcher::Process(const float* reference, const MultichannelBufferView<const float>& signal,
                           const MultichannelBufferView<float>& out) {
    constexpr std::uint32_t pieceSize = 64;
    float work[pieceSize]; // the mean of the channels, then the gain
    for (std::uint32_t start = 0; start < signal.GetFrames(); start += pieceSize) {
        const auto piece = signal.Drop(start).Keep(pieceSize);
        const std::uint32_t count = piece.GetFrames();
        MixToMono(piece, work);
        for (std::uint32_t i = 0; i < count; ++i)
            work[i] = Step(reference[start + i], work[i]);
        for (std::uint32_t c = 0; c < piece.GetChannelCount(); ++c)
            VectorMath::Multiply(piece.GetChannel(c), work, out.GetChannel(c) + start, count);
    }
}

} // namespace DSP
