// What event trackers remember from one session to the next.
#pragma once

#include <optional>
#include <string>

namespace Util {
class ConfigFile;
}

namespace Analytics {

class PersistentState {
public:
    explicit PersistentState(Util::ConfigFile& productSettings) : settings(&productSettings) {}

    // Nothing only when the key has never been set.
    std::optional<std::string> Get(const std::string& key) const;
    void Set(const std::string& key, const std::string& text);

private:
    Util::ConfigFile* settings;
};

} // namespace Analytics
