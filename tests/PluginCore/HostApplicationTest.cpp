/*
 * Feeds process names to DetectHostApplication and compares the ids it gives; a name that fits no
 * rule, the empty one included, gives UnknownHostApplication.
 */
#include "PluginCore/HostApplication.h"

#include <gtest/gtest.h>

using VyxPluginCore::DetectHostApplication;

namespace {

TEST(HostApplication, IsKnownByTheFirstRuleThatFits) {
    struct Case {
        const char* process;
        std::uint32_t id;
    };

    // The order of the rules counts: "dp11 studio one" gives 0, although "Studio One" by itself
    // gives 38.
    const Case cases[] = {{"Pro Tools", 2},
                          {"Adobe Premiere Pro 2024", 15},
                          {"LOGIC PRO X", 17},
                          {"Logic Express", 18},
                          {"FL Studio", 36},
                          {"Studio One", 38},
                          {"Sample Editor", 8},
                          {"Samplitude", 25},
                          {"dp11 studio one", 0},
                          {"reaper", 24},
                          {"jalv", VyxPluginCore::UnknownHostApplication},
                          {"", VyxPluginCore::UnknownHostApplication}};
    for (const auto& each : cases)
        EXPECT_EQ(DetectHostApplication(each.process), each.id) << each.process;
}

} // namespace
