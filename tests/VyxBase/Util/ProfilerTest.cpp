// Block timing: dropouts, the bounded log, and the switches in the settings.
#include "VyxBase/Util/Profiler.h"

#include "VyxBase/Util/ConfigFile.h"
#include "support/RealtimeGuard.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <thread>

namespace {

using Util::Profiler;
using Util::ProfilerSection;

// Read when the profiler is first used, so this must come before every test.
const bool isLoggingOn = [] {
    // The setting is written before Instance() is first called, since a later change would not be
    // seen.
    Util::ConfigFile("com.quellmark").SetBool("EnablePerfLogging", true);
    return Profiler::Instance().IsPerfLoggingEnabled();
}();

// Without work there is no sleep, so the measured time is close to zero.
void Measure(ProfilerSection& section, unsigned frames, std::chrono::milliseconds work = {}) {
    section.Start(frames);
    if (work.count() > 0)
        std::this_thread::sleep_for(work);
    section.Stop();
}

TEST(Profiler, LogsUntilItsRoomIsUsedUp) {
    ASSERT_TRUE(isLoggingOn);
    ProfilerSection section("Plugin", {}, 48000);
    const char* violation = nullptr;
    {
        // Measuring has to satisfy the guard even after the log is full.
        const TestSupport::RealtimeGuard guard;
        for (unsigned i = 0; i < ProfilerSection::MaxSamples + 5; ++i)
            Measure(section, i);
        violation = guard.Violation();
    }
    EXPECT_EQ(violation, nullptr);
    ASSERT_EQ(section.GetSamples().size(), ProfilerSection::MaxSamples);
    // The frame counts run from 0, so a last entry of MaxSamples - 1 shows that the five extra
    // measurements were dropped and did not push out older ones.
    EXPECT_EQ(section.GetSamples().back().frames, ProfilerSection::MaxSamples - 1);

    section.ClearSamples();
    section.Start(7);
    section.Start(8);
    // The clearing has not taken effect yet: the old samples remain visible until a measurement
    // ends.
    EXPECT_EQ(section.GetSamples().size(), ProfilerSection::MaxSamples);
    section.Stop();
    section.Stop();
    // Two starts followed by two stops count as one measurement, with the frames of the first
    // start.
    ASSERT_EQ(section.GetSamples().size(), 1u);
    EXPECT_EQ(section.GetSamples()[0].frames, 7u);

    Profiler::Instance().SetPaused(true);
    Measure(section, 9);
    Profiler::Instance().SetPaused(false);
    EXPECT_EQ(section.GetSamples().size(), 1u);
}

TEST(Profiler, KeepsTheFirstDropout) {
    ProfilerSection section("Plugin", {}, 48000);
    Measure(section, 48000 * 100);
    EXPECT_FALSE(section.GetDropout()); // a tiny part of 100 s
    // At 48000 frames per second, 480 frames last 10 ms, so 9 ms of work uses 90 % of the time and
    // counts as a dropout.
    Measure(section, 480, std::chrono::milliseconds(9));
    ASSERT_TRUE(section.GetDropout());
    EXPECT_EQ(section.GetDropout()->frames, 480u);
    EXPECT_GE(section.GetDropout()->seconds, 0.009f);
    // One frame lasts about 0.02 ms, so this overrun is far worse, yet the first dropout stays on
    // record.
    Measure(section, 1, std::chrono::milliseconds(9));
    EXPECT_EQ(section.GetDropout()->frames, 480u);
    // Turning the alerts on also discards the recorded dropout.
    Profiler::Instance().SetDropoutAlertsEnabled(true);
    EXPECT_FALSE(section.GetDropout());
    Profiler::Instance().SetDropoutAlertsEnabled(false);
}

TEST(Profiler, SettingsReachSectionsWithoutAGroup) {
    ProfilerSection single("One", {}, 48000);
    ProfilerSection grouped("Two", 0, 48000);
    // The sections exist already, so the new threshold has to reach them afterwards. 1 ms for one
    // frame is 48 times the time available, still far below 1e9; the section in group 0 does not
    // take the setting and reports it.
    Profiler::Instance().SetDropoutThreshold(1e9f);
    for (ProfilerSection* section : {&single, &grouped})
        Measure(*section, 1, std::chrono::milliseconds(1));
    EXPECT_FALSE(single.GetDropout());
    EXPECT_TRUE(grouped.GetDropout());

    // A new ConfigFile for each call reads what is stored at that moment.
    const auto stored = [] { return Util::ConfigFile("com.quellmark").GetFloat("DropoutThreshold", 0); };
    EXPECT_EQ(stored(), 1e9f);
    Util::ConfigFile("com.quellmark").Remove("DropoutThreshold");
    // Setting the value already in force writes nothing, so the removed key stays away and the
    // fallback 0 comes back.
    Profiler::Instance().SetDropoutThreshold(1e9f);
    EXPECT_EQ(stored(), 0);
    Profiler::Instance().SetDropoutThreshold(85);
    EXPECT_EQ(stored(), 85);
}

TEST(Profiler, FindsLiveSectionsByName) {
    const auto first = std::make_unique<ProfilerSection>("Plugin");
    auto second = std::make_unique<ProfilerSection>(" PLUGIN", 0);
    const ProfilerSection third("Other");
    // The search ignores case and the spaces around a name.
    EXPECT_EQ(Profiler::Instance().FindSection(" plugin "), first.get());
    EXPECT_EQ(Profiler::Instance().FindSection("none"), nullptr);
    // A destroyed section leaves the list, and the others keep the order in which they were made.
    second.reset();
    EXPECT_THAT(Profiler::Instance().GetSections(), testing::ElementsAre(first.get(), &third));
}

} // namespace
