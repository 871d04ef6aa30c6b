// What an element can ask of, and tell, the plug-in instance that hosts it.
#pragma once

#include "DSP/Element/ElementThreadID.h"
#include "DSP/Primitives/ProcessingFFTPool.h"
#include "DSP/Primitives/ProcessingMemoryPool.h"

#include <cstdint>
#include <optional>

class String;

namespace Atomic {
class CriticalSection;
}

namespace Util {
class TaskQueue;
}

namespace DSP {

class DSPCommand;
class Element;

struct PlaybackInfo {
    std::optional<bool> playing;
    std::optional<std::int64_t> samplePosition;
};

struct TimeSignature {
    std::uint32_t numerator;
    std::uint32_t denominator;
};

// Further values of the host's time record, named by their offsets there: only hosts give them a meaning.
struct HostTimeValues {
    std::optional<double> value40, value56, value64, value80;
    std::optional<bool> flag104;
    std::optional<float> value112, value120;
};

// Outlives every element that it hosts. Outside a processing call the transport's values are empty.
class ElementHost : public ProcessingMemoryPool, public ProcessingFFTPool {
public:
    // The processing call, and the lock that serialises it with everything else on the audio side.
    virtual Atomic::CriticalSection* GetProcessingLock() = 0;
    // Whether audio runs or has just run. A hint: the next call may start right after this returns.
    virtual bool IsProcessingActive() const = 0;

    virtual std::uint32_t GetMaxBlockSize() const { return 8192; }

    // What the host says of the running call: that streams start over with it, and that it bypasses the
    // plug-in.
    virtual bool IsHostRestartingStreams() const { return false; }

    virtual bool IsHostBypassing() const { return false; }

    // Frames processed since the last reset, and those of them in the running host block.
    virtual std::uint64_t GetProcessedSamplePosition() const { return 0; }

    virtual void SetBlockOffset([[maybe_unused]] std::uint32_t frames) {}

    virtual std::uint32_t GetBlockOffset() const { return 0; }

    // What the instance is doing, and whether the calling thread may touch the audio side.
    virtual bool IsLoadingDSP() const = 0;
    virtual bool IsChangingAudioConfiguration() const = 0;
    virtual bool IsOutsideLockedHostCall() const = 0;
    virtual bool MayTouchDSPDirectly() const = 0;

    // Commands on their way, so that the host can cancel them. [main thread]
    virtual void AddPendingCommand(const Element* element, DSPCommand* command) = 0;
    virtual void RemovePendingCommand(const Element* element, DSPCommand* command) = 0;

    // An element's latency has changed on this side. [the thread of the side]
    virtual void LatencyChanged(ElementThreadID side) = 0;

    // Audio-side values have changed by themselves: the next idle pass brings them to the UI side.
    // Only raises a flag. [any thread]
    virtual void RequestHostParameterRefresh() {}

    // Automation. For parameters that the host doesn't know, gestures are ignored, and changes at most mark
    // the state as changed. [main thread]
    virtual void NotifyParamGestureBegin(const Element* element, const String& paramID) = 0;
    virtual void NotifyParamGestureEnd(const Element* element, const String& paramID) = 0;
    virtual void NotifyParamChanged(const Element* element, const String& paramID) = 0;

    virtual bool IsEditorOpen() const = 0;
    virtual Util::TaskQueue* GetTaskQueue() = 0;

    // Transport.
    virtual std::optional<std::int64_t> GetSamplePosition() const { return {}; }

    virtual PlaybackInfo GetPlaybackInfo() const { return {}; }

    virtual std::uint32_t GetTransportStateCode() const { return 0; } // 0 to 4

    virtual std::optional<double> GetTempo() const { return {}; } // above 0

    virtual std::optional<TimeSignature> GetTimeSignature() const { return {}; }

    virtual std::optional<double> GetSamplesToNextBeat() const { return {}; }

    virtual HostTimeValues GetHostTimeValues() const { return {}; }
};

} // namespace DSP
