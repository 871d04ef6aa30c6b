/*
 * Runs each channel through its own delay line into a shared block, which readers see until the
 * next Push. Reset clears the lines and the block together, so that no old sound is left in
 * either.
 */
#include "Product/DSP/DryPath.h"

#include <cmath>

namespace OrvelReverb {

namespace {

constexpr float atOnce = 1; // a crossfade of one sample

// The shaper's 3 ms and the 32 samples of the reverb.
std::uint32_t GetMaxDelay(float sampleRate) {
    // At 48000 Hz this is 144 + 32 = 176 samples.
    return static_cast<std::uint32_t>(std::lround(0.003f * sampleRate)) + 32;
}

} // namespace

DryPath::DryPath(std::uint32_t channelCount, float sampleRate, std::uint32_t maxBlockSize)
    : lines(channelCount, DSP::ChannelDelay(GetMaxDelay(sampleRate), atOnce)),
      block(channelCount, maxBlockSize) {}

void DryPath::SetDelay(std::uint32_t delay) {
    // Lines that already have this delay are left alone, so the same value can be set repeatedly.
    for (auto& line : lines)
        if (line.GetDelay() != delay)
            line.SetDelay(delay);
}

void DryPath::Push(std::uint32_t frames, const float* const* channels) {
    // Gives the view exactly the length of this push, which must stay within the maxBlockSize of
    // the constructor.
    block.Resize(block.GetChannelCount(), frames);
    for (std::uint32_t c = 0; c < lines.size(); ++c)
        lines[c].Process(frames, channels[c], block.GetChannel(c));
}

void DryPath::Reset() {
    for (auto& line : lines)
        line.Reset();
    block.Clear();
}

} // namespace OrvelReverb
