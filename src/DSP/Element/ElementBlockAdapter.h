// Regroups the host's blocks into blocks of one fixed size for an element that needs them.
#pragma once

#include "Platform/Base/LargePages.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace DSP {

// With a block size N, output comes N - 1 frames late, so that every host block can be filled. Without one,
// the host's own block is handed on. Allocates nothing for blocks up to the reserved length.
// [under the processing lock]
class ElementBlockAdapter {
public:
    // Two frame positions that travel with the samples. When a block begins, the second counts from the first
    // if there is one; in the chunks of a fixed block size both count from the chunk's start.
    struct Marks {
        std::optional<std::uint32_t> first;
        std::optional<std::uint32_t> second;
    };

    // Side channels are further outputs, which the host may take or leave.
    ElementBlockAdapter(std::uint32_t inputCount, std::uint32_t outputCount, std::uint32_t sideCount = 0);

    void SetBlockSize(std::uint32_t frames);

    std::uint32_t GetBlockSize() const { return blockSize; }

    void Reserve(std::uint32_t maxFrames);

    std::uint32_t GetReservedFrames() const { return reservedFrames; }

    // Drops what is under way. Does nothing when nothing has been processed since the last reset.
    void Reset();
    void ForceReset();

    // Without outputs the element works in place. Call NextChunk until it returns 0 frames. Channels are
    // missing from the first null on, and are null in the chunks.
    void BeginBlock(std::uint32_t frames, float* const* inputs, float* const* outputs, const Marks& marks,
                    float* const* sides = nullptr);
    std::uint32_t NextChunk(float** chunkInputs, float** chunkOutputs, Marks& chunkMarks,
                            float** chunkSides = nullptr);
    // With a block size, fills the host's block unless writeOutput is false. Without one the element has
    // written there itself.
    void EndBlock(bool writeOutput);

private:
    using Channels = Platform::LargePageVector<std::vector<float>>;

    void NextSides(std::uint32_t frames, float** chunkSides);
    std::uint32_t NextWholeBlock(float** chunkInputs, float** chunkOutputs, Marks& chunkMarks);
    std::uint32_t NextFixedBlock(float** chunkInputs, float** chunkOutputs, Marks& chunkMarks);

    std::uint32_t blockSize = 0;
    std::uint32_t reservedFrames = 0;
    bool cleared = true;
    Channels inputFifo;
    Channels outputCarry;   // processed frames for which an earlier host block had no room
    Channels outputStaging; // what the element writes in this host block, when it doesn't work in place
    Channels sideCarry;
    Channels sideStaging;
    std::uint32_t carryRead = 0;

    // The host block that is running.
    bool inBlock = false;
    float* const* hostInputs = nullptr;
    float* const* hostOutputs = nullptr;
    float* const* hostSides = nullptr;
    std::uint32_t inputChannels = 0;
    std::uint32_t outputChannels = 0;
    std::uint32_t hostFrames = 0;
    std::uint32_t consumed = 0;
    Marks hostMarks;
};

} // namespace DSP
