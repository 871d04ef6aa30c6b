// The host's musical time during a block, advanced from chunk to chunk.
#pragma once

#include "DSP/Element/ElementHost.h"
#include "PluginCore/HostRecords.h"
#include "VyxBase/Util/Types.h"

// Outside a block, or without the host's record, nothing is known. [audio thread]
class MusicalTime : noncopyable {
public:
    class Block : noncopyable {
    public:
        Block(MusicalTime& owner, const HookMusicalContext* context);

        ~Block() { time.context.reset(); }

    private:
        MusicalTime& time;
    };

    // Only the sample position moves on; all else stays as the host gave it.
    void Advance(std::uint32_t frames);

    std::optional<std::int64_t> GetSamplePosition() const;
    std::uint32_t GetTransportCode() const;
    DSP::PlaybackInfo GetPlaybackInfo() const;
    std::optional<double> GetTempo() const;
    std::optional<DSP::TimeSignature> GetTimeSignature() const;
    std::optional<double> GetSamplesToNextBeat(float sampleRate) const; // from the start of the block
    DSP::HostTimeValues GetValues() const;

private:
    std::optional<HookMusicalContext> context;
    double advanced = 0; // frames since the start of the block
};
