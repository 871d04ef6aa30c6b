/*
 * Moves a position between targets from 0 to 1 and scales it by a gliding depth, which gives the
 * excursion of the chorused delays. Step moves the position and, once it rests, sends it to a new
 * target. GetExcursion then reads the result for either direction, so Step has to come first in a
 * block.
 */
#include "DSP/Valdor/Tail/ChorusModulator.h"

#include <algorithm>
#include <cmath>

namespace DSP::Valdor {

namespace {

constexpr float slowestGlide = 4; // seconds
constexpr float fastestGlide = 0.25f;
constexpr float depthScale = 0.25f;
constexpr float leastDistance = 0.4f; // between two random targets, unless an end is nearer

} // namespace

ChorusModulator::ChorusModulator(float sampleRate)
    : glideTime(slowestGlide),
      depthGlider(sampleRate, depth),
      positionGlider(sampleRate),
      generator(524329) {}

void ChorusModulator::SetRate(bool immediate, float rate) {
    const float speed = (rate - 0.25f) / 3.75f;
    // Rate 0.25 gives 4 seconds and rate 4 gives 0.25; rate 1 gives 4 - 3.75 * 0.2 = 3.25.
    glideTime = slowestGlide - (slowestGlide - fastestGlide) * speed;
    // What is left of the way is covered at the new speed.
    const float time = glideTime * std::abs(lastTarget - positionGlider.GetValue());
    positionGlider.Set(immediate, lastTarget, time, Pace::EveryBlock);
}

void ChorusModulator::SetDepth(bool immediate, float amount) {
    depth = (1 - depthScale) * (amount * 1.25f) * depthScale;
    depthGlider.Set(immediate, depth, 0.5f, Pace::EveryBlock);
}

void ChorusModulator::Step() {
    positionGlider.Step();
    if (positionGlider.IsResting()) {
        lastTarget = ChooseTarget();
        positionGlider.Set(false, lastTarget, glideTime, Pace::EveryBlock);
    }
    depthGlider.Step();
}

float ChorusModulator::ChooseTarget() {
    // Drawn in every mode, so that the sequence doesn't depend on when the mode was changed.
    const float chance = generator.Uniform(0, 1.0000001f);
    if (mode == Mode::Still)
        return 0;
    if (mode == Mode::Sweep || mode == Mode::SweepAgainst)
        return lastTarget == 1 ? 0 : 1;
    if (std::abs(chance - lastTarget) >= leastDistance)
        return chance;
    // A draw too close to the last target is pushed further the same way: after 0.5, a draw of 0.6
    // becomes 1. After 0.9, a draw of 0.95 would become 1.35 and is held at 1.
    return std::clamp(chance + (chance < lastTarget ? -leastDistance : leastDistance), 0.f, 1.f);
}

float ChorusModulator::GetExcursion(bool inverted) const {
    if (mode == Mode::Still)
        return 0;
    const float position = positionGlider.GetValue();
    const bool against = mode == Mode::SweepAgainst || mode == Mode::RandomAgainst;
    return depthGlider.GetValue() * (inverted && against ? 1 - position : position);
}

void ChorusModulator::Reset() {
    lastTarget = 0;
    depthGlider.Jump(depth);
    positionGlider.Jump(0);
    generator.Reseed();
}

} // namespace DSP::Valdor
