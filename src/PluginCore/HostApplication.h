// Recognises the application that has loaded the plug-in.
#pragma once

#include "VyxBase/Util/String.h"

#include <cstdint>
#include <optional>

namespace VyxPluginCore {

// Numbers that the static information and saved states depend on.
using HostApplicationID = std::uint32_t;

inline constexpr HostApplicationID UnknownHostApplication = 39;

// Uses the name of the process.
HostApplicationID DetectHostApplication();
HostApplicationID DetectHostApplication(const String& processName);
// Nothing if the application isn't known.
std::optional<String> GetHostApplicationName();

} // namespace VyxPluginCore
