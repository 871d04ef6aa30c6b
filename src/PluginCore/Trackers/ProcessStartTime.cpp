/*
 * Adds the process's start, counted in ticks since boot, to the boot time in seconds, both read
 * from the proc file system; if either is missing, the result is 0.
 */
#include "PluginCore/Trackers/ProcessStartTime.h"

#include <unistd.h>

#include <fstream>
#include <sstream>
#include <string>

namespace VyxPluginCore {

namespace {

// In clock ticks since the machine was started.
std::int64_t ReadStartTicks() {
    std::ifstream file("/proc/self/stat");
    std::string text;
    std::getline(file, text);
    // The process's name, in parentheses, may hold spaces.
    const auto nameEnd = text.rfind(')');
    if (nameEnd == std::string::npos)
        return 0;
    std::istringstream fields(text.substr(nameEnd + 1));
    std::string field;
    // The text after the name begins with field 3 of the line, and field 22 is the start time.
    for (int index = 3; index <= 22; ++index)
        fields >> field;
    return std::strtoll(field.c_str(), nullptr, 10);
}

std::int64_t ReadBootSeconds() {
    std::ifstream file("/proc/stat");
    for (std::string name, rest; file >> name; std::getline(file, rest)) {
        std::int64_t seconds = 0;
        if (name == "btime" && file >> seconds)
            return seconds;
    }
    return 0;
}

} // namespace

std::int64_t GetProcessStartTime() {
    const auto ticks = ReadStartTicks();
    const auto boot = ReadBootSeconds();
    // With boot at second 1700000000, 12345 ticks and 100 ticks a second, the division leaves 123,
    // which gives 1700000123000000.
    return ticks == 0 || boot == 0 ? 0 : (boot + ticks / sysconf(_SC_CLK_TCK)) * 1000000;
}

} // namespace VyxPluginCore
