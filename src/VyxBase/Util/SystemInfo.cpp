#include "VyxBase/Util/SystemInfo.h"

#include "Platform/Base/Text.h"

#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>

namespace Util {

String GetHostProcessName() {
    std::string name;
    if (!std::getline(std::ifstream("/proc/self/comm"), name))
        return {};
    // The system cuts names at this length.
    constexpr std::size_t longestName = 15;
    std::error_code error;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe", error).filename();
    if (name.size() == longestName && program.starts_with(name))
        name = program;
    return Platform::IsValidUTF8(name) ? String(std::move(name)) : String("");
}

String GetOSVersionString() {
    utsname system;
    if (uname(&system) != 0)
        return {};
    const std::string release = system.release;
    return String(system.sysname) + " " + String(release.substr(0, release.find_first_not_of("0123456789.")));
}

std::uint32_t GetProcessorCount() {
    return static_cast<std::uint32_t>(std::max(1L, sysconf(_SC_NPROCESSORS_ONLN)));
}

std::int64_t GetPhysicalMemory() {
    const long pages = sysconf(_SC_PHYS_PAGES), pageSize = sysconf(_SC_PAGESIZE);
    if (pages <= 0 || pageSize <= 0)
        return 0;
    return std::llround(static_cast<float>(static_cast<double>(pages) * static_cast<double>(pageSize)) /
                        1e6f);
}

} // namespace Util
