/*
 * Smooths the peaks it gets once a block and counts down while the level stays below the
 * threshold; when the hold has run out the gain glides to 0, and the next loud level opens it
 * again.
 */
#include "DSP/Valdor/EnvelopeFollower.h"

#include <algorithm>
#include <cmath>

namespace DSP::Valdor {

namespace {

constexpr float threshold = 0.125f;
constexpr float openTime = 0.05f; // seconds

} // namespace

EnvelopeFollower::EnvelopeFollower(float sampleRate)
    : blocksPerSecond(sampleRate / blockSize),
      smoothing(std::pow(0.5f, 1 / (blocksPerSecond * 0.01f))),
      holdBlocks(std::uint32_t(2 * blocksPerSecond)),
      holdCounter(holdBlocks),
      gain(sampleRate, 1) {}

float EnvelopeFollower::Follow(float peak) {
    envelope = std::min(smoothing * peak + (1 - smoothing) * envelope, 1.f);
    if (envelope >= threshold) {
        holdCounter = holdBlocks;
        if (closed)
            gain.Set(false, 1, openTime, Pace::EveryBlock);
        closed = false;
    } else if (!closed && holdCounter != 0 && --holdCounter == 0) {
        gain.Set(false, 0, closeTime, Pace::EveryBlock);
        closed = true;
    }
    gain.Step();
    return gain.GetValue();
}

void EnvelopeFollower::SetTimes(bool immediate, float newHoldTime, float newCloseTime) {
    closeTime = newCloseTime;
    gain.Set(immediate, gain.GetTarget(), closeTime, Pace::EveryBlock);
    // At least 1: Follow() closes the gain when the counter steps down to 0, which a counter that
    // starts at 0 can't do.
    holdBlocks = std::max(std::uint32_t(newHoldTime * blocksPerSecond), 1u);
    // A shorter hold also shortens a wait that has begun.
    holdCounter = std::min(holdCounter, holdBlocks);
}

void EnvelopeFollower::Reset() {
    gain.Jump(1);
    closed = false;
    envelope = 1;
    holdCounter = holdBlocks;
}

} // namespace DSP::Valdor
