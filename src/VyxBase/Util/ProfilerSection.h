// Measures one stretch of audio processing, block by block, and notices when it took too long.
#pragma once

#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Types.h"

#include <atomic>
#include <memory>

namespace Util {

// [main thread, except for Start and Stop]
class ProfilerSection : public noncopyable {
public:
    struct Sample {
        float seconds = -1; // nothing measured
        unsigned frames = 0;
    };

    static constexpr unsigned MaxSamples = 10000;

    // A section with a group index keeps a threshold of 85 % and no alerts, whatever the profiler's settings
    // say. The parent is the name of the section that encloses the group.
    explicit ProfilerSection(String name, std::optional<unsigned> group = {},
                             std::optional<float> sampleRate = {}, String parent = {});
    ~ProfilerSection();

    // Bracket the measured work, also when that ends by an exception. [audio thread]
    void Start(unsigned frames);
    void Stop();

    const String& GetName() const { return name; }

    std::optional<unsigned> GetGroup() const { return group; }

    const String& GetParent() const { return parent; } // null without one

    std::optional<float> GetSampleRate() const;
    void SetSampleRate(float newSampleRate);

    std::vector<Sample> GetSamples() const;

    // Takes effect at the end of the next block that is measured.
    void ClearSamples() { clearRequested.store(true, std::memory_order_relaxed); }

    // The first block that took longer than allowed since the alerts were last switched.
    std::optional<Sample> GetDropout() const;

private:
    friend class Profiler;

    void UpdateMeasuring();
    void SetAlerts(bool enabled);

    const String name;
    const std::optional<unsigned> group;
    const String parent;

    std::atomic<float> sampleRate;            // 0 while unknown
    std::atomic<float> dropoutThreshold = 85; // percent of the block's own duration
    std::atomic<bool> alerts = false;
    std::atomic<bool> measuring = false;
    std::atomic<bool> clearRequested = false;

    // Written by the audio thread. Switching the alerts also resets dropoutSeen.
    std::atomic<bool> dropoutSeen = false;
    std::atomic<Sample> dropout{Sample()};
    std::unique_ptr<std::atomic<Sample>[]> samples; // none when logging was off at construction
    std::atomic<unsigned> sampleCount = 0;

    // The audio thread's own.
    std::optional<unsigned> blockFrames; // present during a block
    double blockStart = 0;
};

} // namespace Util
