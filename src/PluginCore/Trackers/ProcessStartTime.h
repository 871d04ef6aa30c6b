// When the host's process was started.
#pragma once

#include <cstdint>

namespace VyxPluginCore {

// Microseconds since 1970, in whole seconds; 0 when the system doesn't tell.
std::int64_t GetProcessStartTime();

} // namespace VyxPluginCore
