/*
 * Finds out which application has loaded the plug-in by searching the process name for known
 * pieces of text. The ID of the first matching rule is also the index into the table of names, so
 * rows of that table can't be moved without changing the IDs.
 */
#include "PluginCore/HostApplication.h"

#include "VyxBase/Util/SystemInfo.h"

namespace VyxPluginCore {

namespace {

// The applications by ID. Some are never detected.
constexpr const char* names[] = {
    "Digital Performer",
    "Pro Tools",
    "Pro Tools",
    "Media Composer 7",
    "Media Composer 8",
    "Cubase",
    "Nuendo",
    "Peak",
    "Sample Editor",
    "Wave Editor",
    "SONAR",
    "Wavelab",
    "Sound Forge",
    "Vegas",
    "Audition",
    "Premiere Pro",
    "Soundtrack Pro",
    "Logic Pro",
    "Logic Express",
    "Final Cut Pro",
    "Live",
    "Tracktion",
    "Garageband",
    "DSP Quattro",
    "Reaper",
    "Samplitude",
    "Sequoia",
    "Pyramix",
    "Renoise",
    "DaVinci Resolve",
    "auval",
    "Tellwick",
    "VST Bridge 32",
    "VST Bridge 64",
    "gtest (unit tests)",
    "Sorvik",
    "FL Studio",
    "Reason",
    "Studio One",
};

// The first row whose texts all occur in the name decides.
struct Rule {
    HostApplicationID id;
    const char* first;
    // An empty text is found in every name, so a rule with one text depends on that alone.
    const char* second = "";
};

// The order matters, since short texts occur in longer names: "sample editor" also contains "sam",
// so rule 8 must stand before rule 25. All texts are in lower case, like the name they are
// compared with.
constexpr Rule rules[] = {
    {0, "dp"},
    {0, "digital performer"},
    {2, "pro", "tools"},
    {4, "dsm_server"},
    {4, "mediacomposer"},
    {5, "cubase"},
    {6, "nuendo"},
    {7, "peak"},
    {8, "sample", "editor"},
    {9, "wave", "editor"},
    {10, "sonar"},
    {11, "wavelab"},
    {12, "forge"},
    {13, "vegas"},
    {14, "audition"},
    {15, "premiere", "pro"},
    {16, "soundtrack", "pro"},
    {17, "logic", "pro"},
    {18, "logic", "express"},
    {19, "final", "cut"},
    {20, "live"},
    {21, "tracktion"},
    {22, "garageband"},
    {23, "quattro"},
    {24, "reaper"},
    {25, "sam"},
    {26, "sequoia"},
    {27, "pyramix"},
    {28, "renoise"},
    {29, "resolve"},
    {30, "auval"},
    {31, "tellwick"},
    {32, "vstbridge32"},
    {33, "vstbridge64"},
    {34, "otest"},
    {34, "unit tests"},
    {34, "xctest"},
    {35, "sorvik"},
    {36, "fl"},
    {37, "reason"},
    {38, "studio", "one"},
    {38, "studio", "app"},
};

} // namespace

HostApplicationID DetectHostApplication() { return DetectHostApplication(Util::GetHostProcessName()); }

HostApplicationID DetectHostApplication(const String& processName) {
    const auto name = processName.ToLower().GetBytes();
    for (const auto& rule : rules)
        if (name.find(rule.first) != std::string::npos && name.find(rule.second) != std::string::npos)
            return rule.id;
    return UnknownHostApplication;
}

std::optional<String> GetHostApplicationName() {
    const auto id = DetectHostApplication();
    // The unknown ID, 39, is one past the last name and must not be used as an index.
    return id == UnknownHostApplication ? std::nullopt : std::optional<String>(names[id]);
}

} // namespace VyxPluginCore
