// Opens a database of messages that the code under test may be using.
#pragma once

#include "Analytics/MixpanelDatabase.h"

#include <utility>

namespace Analytics {

// Waits longer for a slow disk than the program would.
inline MixpanelDatabase OpenDatabase(const FilePath& path) {
    auto database = MixpanelDatabase::Open(path);
    for (int attempt = 1; attempt < 20 && !database; ++attempt)
        database = MixpanelDatabase::Open(path);
    return std::move(database).value();
}

} // namespace Analytics
