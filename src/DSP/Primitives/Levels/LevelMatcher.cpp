#include "DSP/Primitives/Levels/LevelMatcher.h"

#include "DSP/Primitives/Filter/SmoothingCoefficient.h"
#include "DSP/Primitives/MonoMix.h"
#include "Platform/Math/VectorMath.h"

#include <algorithm>
#include <cmath>

namespace DSP {

namespace {

constexpr float attackSmoothingTime = 0.001f;
constexpr float nearSilence = 0.00316228f; // a power
constexpr float offset = 0.01f;            // keeps the ratio of two faint levels near 1

// In seconds.
constexpr float fadeTime = 0.06f;  // the longest that a source takes to a lower level
constexpr float fallTime = 0.01f;  // of the gain, when the source is turned up
constexpr float attentionTime = 1; // music that pauses for no longer is still loud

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
      gain{ToSmoothingCoefficient(settings.gainTime * sampleRate)},
      fadeLength(static_cast<std::uint32_t>(fadeTime * sampleRate)),
      attentionLength(static_cast<std::uint32_t>(attentionTime * sampleRate)),
      fallLength(static_cast<std::uint32_t>(3 * fallTime * sampleRate)),
      fall(ToSmoothingCoefficient(fallTime / 3 * sampleRate)) {}

void LevelMatcher::Reset() {
    referencePower.value = firstPower;
    attack.value.reset();
    gain.value.reset();
    signalPower = 0;
    ratio = 1;
    source = {};
    fallRest = attentionRest = 0;
}

void LevelMatcher::Smoother::Follow(float input) {
    if (!value)
        value = input;
    *value += (input - *value) * coefficient;
}

void LevelMatcher::SetSourcePower(float power) {
    source.isOn = power > 0;
    if (!source.isOn || power == source.power)
        return;
    if (source.power > 0)
        source.signalPower *= power / source.power;
    if (power < source.power)
        source.fadingRest = fadeLength;
    else if (attentionRest > 0)
        // If it was that loud a moment ago, what was measured then is the better guess.
        ExpectPower(std::min(source.signalPower, signalPower * power / source.recentPower));
    source.power = power;
    source.recentPower = std::max(source.recentPower, power);
}

void LevelMatcher::ExpectPower(float power) {
    const float referenceLevel = std::sqrt(*referencePower.value);
    const float before = GetRatio(referenceLevel);
    signalPower = std::max(signalPower, power);
    ratio *= GetRatio(referenceLevel) / before; // while the reference is soft it is held
    fallRest = fallLength;
}

void LevelMatcher::MeasureSource(float power) {
    if (!source.isOn)
        return;
    if (source.fadingRest > 0)
        --source.fadingRest;
    else if (power >= minSignal * minSignal * source.power)
        source.signalPower +=
            (power - source.signalPower) * (power > source.signalPower ? attackFloor : release);
}

float LevelMatcher::Limit(float wished) const {
    if (maxRatio && wished > *maxRatio)
        return *maxRatio;
    return minRatio && wished < *minRatio ? *minRatio : wished;
}

float LevelMatcher::GetRatio(float referenceLevel) const {
    return Limit((referenceLevel + offset) / (std::sqrt(signalPower) + offset));
}

float LevelMatcher::Step(float reference, float signal) {
    const float power = signal * signal;
    MeasureSource(power);
    if (std::abs(signal) < minSignal)
        return gain.value.value_or(ratio);
    referencePower.Follow(reference * reference);

    const float silence = std::max(0.0f, 1 - signalPower / nearSilence);
    attack.Follow(attackFloor + (1 - attackFloor) * silence);
    signalPower += (power - signalPower) * (power > signalPower ? *attack.value : release);

    const float referenceLevel = std::sqrt(*referencePower.value);
    if (referenceLevel > threshold) {
        ratio = GetRatio(referenceLevel);
        attentionRest = attentionLength;
    } else {
        ratio = Limit(ratio);
        attentionRest -= attentionRest > 0;
    }
    if (fallRest > 0) {
        --fallRest;
        if (ratio < *gain.value)
            *gain.value += (ratio - *gain.value) * fall;
    }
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
        if (source.isOn)
            source.recentPower +=
                (source.power - source.recentPower) * 2 * release * static_cast<float>(count);
        for (std::uint32_t i = 0; i < count; ++i)
            work[i] = Step(reference[start + i], work[i]);
        for (std::uint32_t c = 0; c < piece.GetChannelCount(); ++c)
            VectorMath::Multiply(piece.GetChannel(c), work, out.GetChannel(c) + start, count);
    }
}

} // namespace DSP
