// The host application and the machine it runs on.
#pragma once

#include "Platform/Base/Screen.h"
#include "VyxBase/Util/String.h"

#include <cstdint>

// [any thread]
namespace Util {

String GetHostProcessName();

// Applications carry neither a name for display nor a version of their own here.
inline String GetHostApplicationDisplayName() { return GetHostProcessName(); }

inline String GetHostApplicationVersion() { return {}; }

String GetOSVersionString();       // such as "Linux 6.1.0"; null when it isn't known
std::uint32_t GetProcessorCount(); // at least 1
std::int64_t GetPhysicalMemory();  // in units of 1000000 bytes

inline Platform::ScreenSize GetMainScreenFrame() { return Platform::GetMainScreenSize(); }

} // namespace Util
