// When the host's process was started.
#pragma once

#include <cstdint>

namespace VyxPluginCore {

// Microseconds since 1970, in whole seconds; 0 if unknown.
std::int64_t GetProcessStartTime();

} // namespace VyxPluginCore
