/*
 * Queues the host's input, hands it to the element in chunks of blockSize frames and gives the
 * results out with a constant delay. For a host block, BeginBlock queues the input, NextChunk
 * hands out chunks until it returns 0, and EndBlock writes the output and keeps the rest. As long
 * as input comes in, the queued frames and the unread frames of the carry add up to blockSize - 1
 * between host blocks, so the output doesn't run short. With a block size of 0 the host's own
 * pointers are passed through.
 */
#include "DSP/Element/ElementBlockAdapter.h"

#include <algorithm>

namespace DSP {

ElementBlockAdapter::ElementBlockAdapter(std::uint32_t inputCount, std::uint32_t outputCount,
                                         std::uint32_t sideCount)
    : inputFifo(inputCount),
      outputCarry(outputCount),
      outputStaging(outputCount),
      sideCarry(sideCount),
      sideStaging(sideCount) {}

// Reserve comes first, so that the reset finds room for the new carry. The reset is forced because
// the carry's length depends on the block size, even if nothing has been processed yet.
void ElementBlockAdapter::SetBlockSize(std::uint32_t frames) {
    blockSize = frames;
    Reserve(reservedFrames);
    ForceReset();
}

void ElementBlockAdapter::Reserve(std::uint32_t maxFrames) {
    reservedFrames = std::max(reservedFrames, maxFrames);
    if (reservedFrames == 0 || blockSize == 0)
        return;
    // Up to blockSize - 1 frames may still be queued when a host block arrives; the staging needs
    // room for the whole chunks in that sum. With 100 reserved frames and a block size of 64, the
    // queue takes 163 frames and the staging 128.
    const std::uint32_t fifo = reservedFrames + blockSize - 1;
    for (auto& channel : inputFifo)
        channel.reserve(fifo);
    for (auto* const carry : {&outputCarry, &sideCarry})
        for (auto& channel : *carry)
            channel.reserve(blockSize - 1);
    for (auto* const staging : {&outputStaging, &sideStaging})
        for (auto& channel : *staging)
            channel.reserve(fifo - fifo % blockSize);
}

void ElementBlockAdapter::ForceReset() {
    cleared = false;
    Reset();
}

void ElementBlockAdapter::Reset() {
    if (cleared)
        return;
    cleared = true;
    if (inBlock) {
        // The element resets itself from within its own processing: the frame counts mustn't change.
        for (auto* const carry : {&outputCarry, &sideCarry})
            for (auto& channel : *carry)
                std::fill(channel.begin(), channel.end(), 0.0f);
        return;
    }
    for (auto& channel : inputFifo)
        channel.clear();
    // These blockSize - 1 frames of silence are the delay: the host is served from them until the
    // first chunk is complete.
    for (auto* const carry : {&outputCarry, &sideCarry})
        for (auto& channel : *carry)
            channel.assign(blockSize ? blockSize - 1 : 0, 0.0f);
    carryRead = 0;
}

void ElementBlockAdapter::BeginBlock(std::uint32_t frames, float* const* inputs, float* const* outputs,
                                     const Marks& marks, float* const* sides) {
    // A stereo element may be given one channel only, and an extra bus may be left out.
    const auto countChannels = [](const Channels& all, float* const* pointers) {
        // Reads one pointer per channel of the adapter unless a null comes earlier, so the host's
        // array must be that long or end with a null.
        return static_cast<std::uint32_t>(std::find(pointers, pointers + all.size(), nullptr) - pointers);
    };
    cleared = false;
    inBlock = true;
    hostFrames = frames;
    hostInputs = inputs;
    hostOutputs = outputs;
    hostSides = sides;
    inputChannels = countChannels(inputFifo, inputs);
    outputChannels = outputs ? countChannels(outputCarry, outputs)
                             : std::min(inputChannels, static_cast<std::uint32_t>(outputCarry.size()));
    consumed = 0;
    hostMarks = marks;
    if (blockSize == 0 || inputChannels == 0)
        return;
    // Frames left from earlier host blocks lie before the new ones: with 36 queued, a mark at 10
    // moves to 46. This must happen before the new input is appended.
    if (hostMarks.first)
        *hostMarks.first += static_cast<std::uint32_t>(inputFifo[0].size());
    // Channels that are missing this time stay in step, with silence.
    for (std::uint32_t c = 0; c < inputFifo.size(); ++c) {
        if (c < inputChannels)
            inputFifo[c].insert(inputFifo[c].end(), inputs[c], inputs[c] + frames);
        else
            inputFifo[c].resize(inputFifo[c].size() + frames);
    }
}

std::uint32_t ElementBlockAdapter::NextChunk(float** chunkInputs, float** chunkOutputs, Marks& chunkMarks,
                                             float** chunkSides) {
    const std::uint32_t frames = blockSize == 0 ? NextWholeBlock(chunkInputs, chunkOutputs, chunkMarks)
                                                : NextFixedBlock(chunkInputs, chunkOutputs, chunkMarks);
    if (hostSides && chunkSides)
        NextSides(frames, chunkSides);
    consumed += frames;
    return frames;
}

void ElementBlockAdapter::NextSides(std::uint32_t frames, float** chunkSides) {
    for (std::uint32_t c = 0; c < sideStaging.size(); ++c) {
        // Growing adds silence and, within the reserved length, leaves the chunks handed out
        // earlier where they are.
        if (blockSize != 0)
            sideStaging[c].resize(consumed + frames);
        chunkSides[c] = frames == 0      ? nullptr
                        : blockSize == 0 ? hostSides[c]
                                         : sideStaging[c].data() + consumed;
    }
}

std::uint32_t ElementBlockAdapter::NextWholeBlock(float** chunkInputs, float** chunkOutputs,
                                                  Marks& chunkMarks) {
    // The host's block is one single chunk; once it is consumed, the 0 ends the caller's loop.
    if (consumed != 0)
        return 0;
    std::fill(std::copy_n(hostInputs, inputChannels, chunkInputs), chunkInputs + inputFifo.size(), nullptr);
    if (hostOutputs)
        std::fill(std::copy_n(hostOutputs, outputChannels, chunkOutputs), chunkOutputs + outputCarry.size(),
                  nullptr);
    chunkMarks = hostMarks;
    return hostFrames;
}

std::uint32_t ElementBlockAdapter::NextFixedBlock(float** chunkInputs, float** chunkOutputs,
                                                  Marks& chunkMarks) {
    if (inputChannels == 0 || inputFifo[0].size() < consumed + blockSize)
        return 0;
    for (std::uint32_t c = 0; c < inputFifo.size(); ++c)
        chunkInputs[c] = c < inputChannels ? inputFifo[c].data() + consumed : nullptr;
    if (hostOutputs) {
        for (auto& channel : outputStaging)
            channel.resize(consumed + blockSize);
        for (std::uint32_t c = 0; c < outputStaging.size(); ++c)
            chunkOutputs[c] = c < outputChannels ? outputStaging[c].data() + consumed : nullptr;
    }
    chunkMarks = {};
    // The subtraction is unsigned, so a mark that lies before this chunk wraps to a huge number
    // and fails the test. With a block size of 64, a first mark at 70 is absent from the first
    // chunk, 6 in the second and absent again from the third.
    if (hostMarks.first && *hostMarks.first - consumed < blockSize)
        chunkMarks.first = *hostMarks.first - consumed;
    if (hostMarks.second) {
        // Signed, because a second mark that has already passed is reported as 0 in later chunks.
        // With the first mark at 70 and the second 20 frames after it, three chunks of 64 get
        // none, 26 and 0.
        const auto position =
            static_cast<std::int32_t>(hostMarks.first.value_or(0) + *hostMarks.second - consumed);
        // The second mark may lie at the end of the chunk.
        if (position <= static_cast<std::int32_t>(blockSize))
            chunkMarks.second = std::max(position, 0);
    }
    return blockSize;
}

void ElementBlockAdapter::EndBlock(bool writeOutput) {
    inBlock = false;
    cleared = false; // even if the element has reset itself meanwhile
    if (blockSize == 0)
        return;
    float* const* const target = hostOutputs ? hostOutputs : hostInputs;
    const Channels& processed = hostOutputs ? outputStaging : inputFifo;

    const Channels& carry = outputCarry.empty() ? sideCarry : outputCarry; // all are equally long
    const auto carried = carry.empty() ? 0 : static_cast<std::uint32_t>(carry[0].size()) - carryRead;
    // With a block size of 64 and host blocks of 100, the first one gets 63 frames from the carry
    // and 37 of the 64 fresh ones. That leaves 27 in the carry and 36 in the queue, together 63
    // again.
    const std::uint32_t fromCarry = std::min(hostFrames, carried);
    const std::uint32_t fresh = std::min(hostFrames - fromCarry, consumed);
    if (writeOutput) {
        for (std::uint32_t c = 0; c < outputChannels; ++c) {
            std::copy_n(outputCarry[c].data() + carryRead, fromCarry, target[c]);
            std::copy_n(processed[c].data(), fresh, target[c] + fromCarry);
        }
    }
    for (std::uint32_t c = 0; c < sideStaging.size(); ++c) {
        sideStaging[c].resize(consumed); // silence, if the element has written nothing
        if (writeOutput && hostSides) {
            std::copy_n(sideCarry[c].data() + carryRead, fromCarry, hostSides[c]);
            std::copy_n(sideStaging[c].data(), fresh, hostSides[c] + fromCarry);
        }
    }
    // If more is carried than the host block takes, the queue holds less than a whole chunk. Then
    // consumed is 0 and there is nothing to store.
    carryRead += fromCarry;
    // The carry is always used up before there is more of it.
    if (fromCarry == carried) {
        for (std::uint32_t c = 0; c < outputCarry.size(); ++c) {
            // In place, the element may have fewer inputs than outputs. The surplus outputs get
            // silence, which keeps the carries equally long.
            if (c < processed.size())
                outputCarry[c].assign(processed[c].begin() + fresh, processed[c].begin() + consumed);
            else
                outputCarry[c].assign(consumed - fresh, 0.0f);
        }
        for (std::uint32_t c = 0; c < sideCarry.size(); ++c)
            sideCarry[c].assign(sideStaging[c].begin() + fresh, sideStaging[c].begin() + consumed);
        carryRead = 0;
    }
    // Emptied, so that growing them in the next host block yields silence instead of old samples.
    // The capacity stays.
    for (auto* const staging : {&outputStaging, &sideStaging})
        for (auto& channel : *staging)
            channel.clear();
    // Has to come last: in place, the results copied above lie in these very frames.
    for (auto& channel : inputFifo)
        channel.erase(channel.begin(), channel.begin() + consumed);
}

} // namespace DSP
