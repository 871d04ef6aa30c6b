// An element host that answers what the test sets, and records what elements tell it.
#pragma once

#include "DSP/Element/ElementHost.h"
#include "DSP/Element/ScratchMemory.h"
#include "VyxBase/Util/CriticalSection.h"
#include "VyxBase/Util/String.h"

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace TestSupport {

// Tests set the answers, let elements call the overrides, and then read the records. Only the
// atomic members may be used while another thread touches them; the rest, such as notifications
// and tempo, have no lock of their own.
class RecordingElementHost : public DSP::ElementHost {
public:
    // Reserved up front, since SetBlockOffset must not allocate while audio is processed.
    RecordingElementHost() { blockOffsets.reserve(1 << 16); }

    // Answers.
    std::atomic<bool> processingActive = false;
    std::uint32_t maxBlockSize = 8192;
    // Starts as true, so that elements can reserve memory. Set it to false for the state after
    // loading.
    bool loading = true;
    bool isRestartingStreams = false;
    // Empty, like the position below, until a test provides a value.
    std::optional<double> tempo;
    std::optional<std::int64_t> samplePosition;

    // Records.
    std::vector<std::uint32_t> blockOffsets; // as announced; room for 65536 without allocation
    // Commands are only listed here. The host neither runs nor deletes them, so a test that wants
    // their effect must do that itself.
    std::vector<std::pair<const DSP::Element*, DSP::DSPCommand*>> pendingCommands;
    std::vector<std::string> notifications; // "begin ID", "changed ID", "end ID"
    std::atomic<unsigned> latencyChanges = 0;
    std::atomic<unsigned> refreshRequests = 0;

    // Hands out the same lock at each call, so a test can take it to play the audio thread.
    Atomic::CriticalSection* GetProcessingLock() override { return &lock; }

    bool IsProcessingActive() const override { return processingActive; }

    std::uint32_t GetMaxBlockSize() const override { return maxBlockSize; }

    bool IsHostRestartingStreams() const override { return isRestartingStreams; }

    void SetBlockOffset(std::uint32_t frames) override {
        // The current offset is updated even when the record is full; from the 65537th call on,
        // only the record stands still.
        blockOffset = frames;
        if (blockOffsets.size() < blockOffsets.capacity())
            blockOffsets.push_back(frames);
    }

    std::uint32_t GetBlockOffset() const override { return blockOffset; }

    bool IsLoadingDSP() const override { return loading; }

    bool IsChangingAudioConfiguration() const override { return false; }

    bool IsOutsideLockedHostCall() const override { return true; }

    // Follows from processingActive, so one setting changes both answers.
    bool MayTouchDSPDirectly() const override { return !processingActive; }

    void AddPendingCommand(const DSP::Element* element, DSP::DSPCommand* command) override {
        pendingCommands.emplace_back(element, command);
    }

    void RemovePendingCommand(const DSP::Element* element, DSP::DSPCommand* command) override {
        // Looks for the same element and the same command. If a pair was added twice, one entry
        // remains, and an unknown pair changes nothing.
        const auto found = std::find(pendingCommands.begin(), pendingCommands.end(),
                                     std::pair<const DSP::Element*, DSP::DSPCommand*>(element, command));
        if (found != pendingCommands.end())
            pendingCommands.erase(found);
    }

    void LatencyChanged(DSP::ElementThreadID) override { ++latencyChanges; }

    void RequestHostParameterRefresh() override { ++refreshRequests; }

    // All three kinds go into one list, which keeps their order: a complete gesture on "x" reads
    // "begin x", "changed x", "end x".
    void NotifyParamGestureBegin(const DSP::Element*, const String& id) override {
        notifications.push_back("begin " + id.GetBytes());
    }

    void NotifyParamGestureEnd(const DSP::Element*, const String& id) override {
        notifications.push_back("end " + id.GetBytes());
    }

    void NotifyParamChanged(const DSP::Element*, const String& id) override {
        notifications.push_back("changed " + id.GetBytes());
    }

    bool IsEditorOpen() const override { return false; }

    // Elements under test must cope with a null queue.
    Util::TaskQueue* GetTaskQueue() override { return nullptr; }

    std::optional<std::int64_t> GetSamplePosition() const override { return samplePosition; }

    std::optional<double> GetTempo() const override { return tempo; }

    void ReserveProcessingMemory(std::uint32_t bytes) override {
        // Requests after loading are ignored, so an element that reserves too late gets no more
        // room from it.
        if (loading)
            memory.Reserve(bytes);
    }

    void* AllocateProcessingMemory(std::uint32_t bytes) override { return memory.Allocate(bytes); }

    void FreeProcessingMemory(void* block, std::uint32_t bytes) override { memory.Free(block, bytes); }

    // Lets a test compare the amount before and after a block, to see whether an element gave back
    // what it took.
    std::uint32_t GetProcessingMemoryInUse() const override { return memory.GetInUse(); }

    // Elements that transform need a host with an FFT pool.
    void PrepareFFT(std::uint32_t) override {}

    // Null for every size, so this host suits only elements that do without a transform.
    const DSP::RealFFTSetup* GetFFT(std::uint32_t) override { return nullptr; }

private:
    Atomic::CriticalSection lock{"Processing"};
    DSP::ScratchMemory memory;
    std::uint32_t blockOffset = 0;
};

} // namespace TestSupport
