/*
 * Delays one channel through a ring of samples and crossfades between two read positions when the
 * delay changes. Process goes sample by sample while a change waits or a fade runs, then copies
 * the rest in whole runs. The current delay isn't stored: it is the distance from the read index
 * to the write index, so both have to advance together.
 */
#include "DSP/Primitives/ChannelDelay.h"

#include <algorithm>
#include <cstddef>

namespace DSP {

// The extra sample lets a delay of the full maximum differ from 0, where both indices are equal.
// The fade lasts about 1 / crossfadeStep samples.
ChannelDelay::ChannelDelay(std::uint32_t maxDelay, float crossfadeStep)
    : samples(std::size_t(maxDelay) + 1), fadeStep(crossfadeStep) {}

void ChannelDelay::SetDelay(std::uint32_t delay) {
    // A delay that doesn't fit in the ring is ignored, and the old one stays.
    if (delay == GetDelay() || delay >= samples.size())
        return;
    // With no audio in the line there is nothing to fade from, so the index moves at once.
    // Otherwise the change waits for Process, and a later request replaces one still waiting.
    if (empty) {
        readIndex = Behind(delay);
    } else {
        requestedDelay = delay;
        changePending = true;
    }
}

std::uint32_t ChannelDelay::GetDelay() const {
    if (changePending)
        return requestedDelay;
    // The second case is a write index that has wrapped: with 5 samples, writing at 1 and reading
    // at 3, the delay is 5 - 2 = 3.
    return writeIndex >= readIndex ? writeIndex - readIndex
                                   : static_cast<std::uint32_t>(samples.size()) - (readIndex - writeIndex);
}

void ChannelDelay::Process(std::uint32_t frames, const float* input, float* output) {
    // An empty call must not mark the line as filled, or the next change would fade needlessly.
    if (frames == 0)
        return;
    empty = false;
    std::uint32_t done = 0;
    for (; done < frames && (changePending || crossfading); ++done)
        output[done] = ProcessFading(input[done]);
    ProcessBlock(frames - done, input + done, output + done);
}

void ChannelDelay::Reset() {
    // Has to be read before the flags and indices are cleared, so that a change still waiting
    // survives the reset.
    const std::uint32_t delay = GetDelay();
    std::fill(samples.begin(), samples.end(), 0.0f);
    changePending = crossfading = false;
    empty = true;
    writeIndex = 0;
    readIndex = Behind(delay);
}

std::uint32_t ChannelDelay::Behind(std::uint32_t delay) const {
    const std::size_t size = samples.size();
    // Adding the size first keeps the unsigned difference from going below 0. The delay must not
    // exceed the size.
    return static_cast<std::uint32_t>((writeIndex + size - delay) % size);
}

void ChannelDelay::Advance(std::uint32_t& index, std::uint32_t frames) const {
    index = static_cast<std::uint32_t>((std::size_t(index) + frames) % samples.size());
}

float ChannelDelay::ProcessFading(float input) {
    // A change that arrives during a fade waits until that fade has ended, since only two read
    // positions can be blended.
    if (changePending && !crossfading) {
        previousReadIndex = readIndex;
        readIndex = Behind(requestedDelay);
        fadeGain = fadeStep;
        crossfading = true;
        changePending = false;
    }
    // Written before reading, so that a delay of 0 returns this very sample.
    samples[writeIndex] = input;
    const float output = samples[readIndex] * fadeGain + (1 - fadeGain) * samples[previousReadIndex];
    for (std::uint32_t* index : {&writeIndex, &readIndex, &previousReadIndex})
        if (++*index == samples.size())
            *index = 0;
    // With a step of 0.25 the new position gets 0.25, 0.5 and 0.75; then the fade is over and the
    // next sample is all new.
    fadeGain += fadeStep;
    crossfading = fadeGain < 1;
    return output;
}

void ChannelDelay::ProcessBlock(std::uint32_t frames, const float* input, float* output) {
    const auto size = static_cast<std::uint32_t>(samples.size());
    // Reached with frames left only when no change waits, so this is the delay between the
    // indices. The output is written before the input is stored, so the two buffers must not
    // overlap.
    const std::uint32_t delay = GetDelay();

    // The start of the output is still in the line, the rest is the start of the input.
    const std::uint32_t old = std::min(frames, delay);
    // The old samples may wrap round the end of the ring. With 5 samples, reading at 4, a delay of
    // 3 and 10 frames, 1 comes from the end, 2 from the start and 7 from the input.
    const std::uint32_t oldRun = std::min(old, size - readIndex);
    std::copy_n(samples.data() + readIndex, oldRun, output);
    std::copy_n(samples.data(), old - oldRun, output + oldRun);
    std::copy_n(input, frames - old, output + old);

    // A block may be longer than the line, which then keeps its end.
    const std::uint32_t kept = std::min(frames, size);
    const float* const newest = input + (frames - kept);
    std::uint32_t start = writeIndex;
    // Skips the places of the samples not kept, so that the rest land where writing one by one
    // would have put them. With 12 frames and a ring of 5, the start moves on by 7, which is 2
    // places.
    Advance(start, frames - kept);
    const std::uint32_t run = std::min(kept, size - start);
    std::copy_n(newest, run, samples.data() + start);
    std::copy_n(newest + run, kept - run, samples.data());

    Advance(writeIndex, frames);
    Advance(readIndex, frames);
}

} // namespace DSP
