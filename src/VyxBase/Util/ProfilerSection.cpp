// The timing of blocks: two clock reads and a few relaxed atomics each.
#include "VyxBase/Util/ProfilerSection.h"

#include "VyxBase/Util/Profiler.h"

#include <chrono>

namespace Util {

namespace {

// Enough for the single values; the two flags that publish other data are stored and read with
// stronger orders.
constexpr auto Relaxed = std::memory_order_relaxed;

// The steady clock never goes back, so the difference of two readings stays a valid duration when
// the system time changes.
double GetMonotonicSeconds() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

} // namespace

ProfilerSection::ProfilerSection(String name_, std::optional<unsigned> group_,
                                 std::optional<float> sampleRate_, String parent_)
    : name(std::move(name_)), group(group_), parent(std::move(parent_)), sampleRate(sampleRate_.value_or(0)) {
    Profiler& profiler = Profiler::Instance();
    // Allocated once, here, so that Stop only has to fill the array.
    if (profiler.IsPerfLoggingEnabled())
        samples = std::make_unique<std::atomic<Sample>[]>(MaxSamples);
    // Comes last, since from here on the profiler can reach this section through the reference.
    profiler.Add(*this);
}

ProfilerSection::~ProfilerSection() { Profiler::Instance().Remove(*this); }

void ProfilerSection::Start(unsigned frames) {
    // A second Start before Stop is ignored, so the outer block keeps its frames and its start
    // time.
    if (!measuring.load(Relaxed) || blockFrames)
        return;
    blockFrames = frames;
    blockStart = GetMonotonicSeconds();
}

void ProfilerSection::Stop() {
    // Tests the block and not measuring, so a block that began before measuring was switched off
    // is still recorded.
    if (!blockFrames)
        return;
    const Sample sample{static_cast<float>(GetMonotonicSeconds() - blockStart), *blockFrames};
    blockFrames.reset();

    const float rate = sampleRate.load(Relaxed);
    if (sample.frames != 0 && rate > 0 && !dropoutSeen.load(Relaxed)) {
        const float duration = static_cast<float>(sample.frames) / rate;
        // 512 frames at 48,000 per second last 10.67 ms, so with a threshold of 85 a block counts
        // as a dropout from 9.07 ms on.
        if (sample.seconds >= duration * dropoutThreshold.load(Relaxed) * 0.01f) {
            dropout.store(sample, Relaxed);
            // Stored after the sample, with release order: GetDropout, which acquires the flag,
            // then sees the sample too.
            dropoutSeen.store(true, std::memory_order_release);
        }
    }

    // The clearing is done here, so that sampleCount has one writer. Once the array is full,
    // further samples are dropped until a clear.
    unsigned count = clearRequested.exchange(false, Relaxed) ? 0 : sampleCount.load(Relaxed);
    if (samples && count < MaxSamples)
        samples[count++].store(sample, Relaxed);
    sampleCount.store(count, std::memory_order_release);
}

std::optional<float> ProfilerSection::GetSampleRate() const {
    const float rate = sampleRate.load(Relaxed);
    return rate > 0 ? std::optional(rate) : std::nullopt;
}

void ProfilerSection::SetSampleRate(float newSampleRate) { sampleRate.store(newSampleRate, Relaxed); }

std::vector<ProfilerSection::Sample> ProfilerSection::GetSamples() const {
    // Without an array the count stays 0, so the null pointer is never indexed.
    std::vector<Sample> copies(sampleCount.load(std::memory_order_acquire));
    for (std::size_t i = 0; i < copies.size(); ++i)
        copies[i] = samples[i].load(Relaxed);
    return copies;
}

std::optional<ProfilerSection::Sample> ProfilerSection::GetDropout() const {
    if (!dropoutSeen.load(std::memory_order_acquire))
        return {};
    return dropout.load(Relaxed);
}

void ProfilerSection::UpdateMeasuring() {
    const Profiler& profiler = Profiler::Instance();
    // A pause ends only the logging; alerts keep the section measuring.
    const bool logs = profiler.IsPerfLoggingEnabled() && !profiler.IsPaused();
    measuring.store(logs || alerts.load(Relaxed), Relaxed);
}

void ProfilerSection::SetAlerts(bool enabled) {
    dropoutSeen.store(false, Relaxed);
    alerts.store(enabled, Relaxed);
    UpdateMeasuring();
}

} // namespace Util
