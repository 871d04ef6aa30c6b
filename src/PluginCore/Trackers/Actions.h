// Actions that a plug-in instance reports to its event trackers.
#pragma once

#include <cstdint>
#include <string>

namespace VyxPluginCore {

struct NotifyStarted {};

struct NotifyStopped {};

struct NotifyUIOpened {};

struct NotifyUIClosed {};

struct UpdateAudioConfiguration {
    float sampleRate;
    std::uint32_t channelCount;
};

struct SelectPreset {
    std::string name;
};

struct SavePreset {
    std::string name;
};

struct SelectModulePreset {
    std::string module;
    std::string name;
};

struct SaveModulePreset {
    std::string module;
    std::string name;
};

} // namespace VyxPluginCore

namespace Analytics {

struct EnableAnalytics {};

struct DisableAnalytics {};

struct NotifyOptInDialogSeen {};

} // namespace Analytics
