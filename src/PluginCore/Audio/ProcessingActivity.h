// Knows whether the host is processing, and on which thread.
#pragma once

#include "VyxBase/Util/Types.h"

#include <atomic>
#include <cstdint>
#include <thread>

// Any thread may ask, without a lock.
class ProcessingActivity : noncopyable {
public:
    // Marks the calling thread as doing audio-side work under the processing lock. Nests, since a host may
    // set a parameter while the plug-in calls it.
    class AudioWork : noncopyable {
    public:
        explicit AudioWork(ProcessingActivity& owner)
            : activity(owner), former(activity.workingThread.exchange(std::this_thread::get_id())) {}

        ~AudioWork() { activity.workingThread = former; }

    private:
        ProcessingActivity& activity;
        const std::thread::id former;
    };

    // Marks the calling thread as processing a block.
    class Block : noncopyable {
    public:
        explicit Block(ProcessingActivity& owner);
        ~Block();

    private:
        ProcessingActivity& activity;
        AudioWork work;
    };

    // Stays true for a while after the last block, since the next one may be on its way.
    bool IsActive() const;
    // Counts as idle from now on.
    void Stop();

    bool IsWorkingThread() const { return workingThread == std::this_thread::get_id(); }

    bool IsLastProcessingThread() const { return lastThread == std::this_thread::get_id(); }

private:
    std::atomic<bool> processing = false;
    std::atomic<std::uint32_t> lastBlock = 0; // milliseconds; 0 when there was none
    std::atomic<std::thread::id> workingThread{};
    std::atomic<std::thread::id> lastThread{};
};
