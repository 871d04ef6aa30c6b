// The process's timing switches and the list of everything that is being measured.
#pragma once

#include "VyxBase/Util/ProfilerSection.h"

#include <mutex>

namespace Util {

// [main thread]
class Profiler : public noncopyable {
public:
    static Profiler& Instance();

    bool IsPerfLoggingEnabled() const { return loggingEnabled; }

    // Takes effect in the next process.
    void SetPerfLoggingEnabled(bool enabled);

    float GetDropoutThreshold() const { return dropoutThreshold; } // percent

    void SetDropoutThreshold(float percent);

    bool AreDropoutAlertsEnabled() const { return dropoutAlerts; }

    void SetDropoutAlertsEnabled(bool enabled);

    bool IsPaused() const { return paused; }

    void SetPaused(bool pause);

    // In the order of their construction.
    std::vector<ProfilerSection*> GetSections() const;
    // The first whose name is the same except for case and surrounding white space, or null.
    ProfilerSection* FindSection(const String& name) const;

private:
    friend class ProfilerSection;

    Profiler();

    void Add(ProfilerSection& section);
    void Remove(ProfilerSection& section);

    bool loggingEnabled;
    bool dropoutAlerts;
    float dropoutThreshold;
    bool paused = false;

    // Lets sections also be made and destroyed without the main lock.
    mutable std::mutex lock;
    std::vector<ProfilerSection*> sections;
};

} // namespace Util
