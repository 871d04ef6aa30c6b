// Keeps the profiler's switches in the settings and hands them to the sections.
#include "VyxBase/Util/Profiler.h"

#include "VyxBase/Util/ConfigFile.h"

#include <algorithm>

namespace Util {

namespace {

constexpr const char* ApplicationID = "com.quellmark";
constexpr const char* LoggingKey = "EnablePerfLogging";
constexpr const char* ThresholdKey = "DropoutThreshold";
constexpr const char* AlertsKey = "DropoutAlerts";

} // namespace

Profiler& Profiler::Instance() {
    static Profiler profiler;
    return profiler;
}

Profiler::Profiler() {
    const ConfigFile settings(ApplicationID);
    loggingEnabled = settings.GetBool(LoggingKey, false);
    dropoutThreshold = settings.GetFloat(ThresholdKey, 85);
    dropoutAlerts = settings.GetBool(AlertsKey, false);
}

void Profiler::SetPerfLoggingEnabled(bool enabled) { ConfigFile(ApplicationID).SetBool(LoggingKey, enabled); }

void Profiler::SetDropoutThreshold(float percent) {
    const std::lock_guard guard(lock);
    if (percent == dropoutThreshold)
        return;
    dropoutThreshold = percent;
    for (ProfilerSection* section : sections)
        if (!section->group)
            section->dropoutThreshold.store(percent, std::memory_order_relaxed);
    ConfigFile(ApplicationID).SetFloat(ThresholdKey, percent);
}

void Profiler::SetDropoutAlertsEnabled(bool enabled) {
    const std::lock_guard guard(lock);
    if (enabled == dropoutAlerts)
        return;
    dropoutAlerts = enabled;
    for (ProfilerSection* section : sections)
        if (!section->group)
            section->SetAlerts(enabled);
    ConfigFile(ApplicationID).SetBool(AlertsKey, enabled);
}

void Profiler::SetPaused(bool pause) {
    const std::lock_guard guard(lock);
    paused = pause;
    for (ProfilerSection* section : sections)
        section->UpdateMeasuring();
}

std::vector<ProfilerSection*> Profiler::GetSections() const {
    const std::lock_guard guard(lock);
    return sections;
}

ProfilerSection* Profiler::FindSection(const String& name) const {
    const std::lock_guard guard(lock);
    const String wanted = name.Trimmed().ToLower();
    const auto isWanted = [&wanted](const ProfilerSection* section) {
        return section->GetName().Trimmed().ToLower() == wanted;
    };
    const auto found = std::find_if(sections.begin(), sections.end(), isWanted);
    return found == sections.end() ? nullptr : *found;
}

void Profiler::Add(ProfilerSection& section) {
    const std::lock_guard guard(lock);
    sections.push_back(&section);
    if (!section.group) {
        section.dropoutThreshold.store(dropoutThreshold, std::memory_order_relaxed);
        section.alerts.store(dropoutAlerts, std::memory_order_relaxed);
    }
    section.UpdateMeasuring();
}

void Profiler::Remove(ProfilerSection& section) {
    const std::lock_guard guard(lock);
    std::erase(sections, &section);
}

} // namespace Util
