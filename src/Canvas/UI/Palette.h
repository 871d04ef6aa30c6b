// Named colours and numbers that override the built-in looks of a canvas's windows.
#pragma once

#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <map>

namespace UI {

// One name may have an entry of each kind. [main thread]
class Palette {
public:
    std::map<String, std::uint32_t> colors; // 0xAARRGGBB
    std::map<String, std::uint8_t> alphas;
    std::map<String, bool> switches;
    std::map<String, int> integers;
    bool savedEntriesLoaded = false; // from the settings, which is done once

    checked_value<std::uint32_t> GetColor(const String& name) const { return Find(colors, name); }

    checked_value<std::uint8_t> GetAlpha(const String& name) const { return Find(alphas, name); }

    checked_value<bool> GetBool(const String& name) const { return Find(switches, name); }

    checked_value<int> GetInt(const String& name) const { return Find(integers, name); }

private:
    template <typename T>
    static checked_value<T> Find(const std::map<String, T>& entries, const String& name) {
        const auto entry = entries.find(name);
        return entry == entries.end() ? checked_value<T>() : checked_value<T>(entry->second);
    }
};

} // namespace UI
