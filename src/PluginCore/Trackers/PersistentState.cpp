/*
 * Keeps texts by key in the settings file; a lookup searches the list of names first, so a key
 * stored with empty text differs from one never set.
 */
#include "PluginCore/Trackers/PersistentState.h"

#include "VyxBase/Util/ConfigFile.h"

#include <algorithm>

namespace Analytics {

std::optional<std::string> PersistentState::Get(const std::string& key) const {
    const auto names = settings->GetValueNames({});
    if (std::find(names.begin(), names.end(), String(key)) == names.end())
        return {};
    return settings->GetString(String(key), "").GetBytes();
}

void PersistentState::Set(const std::string& key, const std::string& text) {
    settings->SetString(String(key), String(text));
}

} // namespace Analytics
