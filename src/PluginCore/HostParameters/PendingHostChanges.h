// Parameter changes that wait until the host takes them.
#pragma once

#include "PluginCore/HostRecords.h"
#include "VyxBase/Util/Types.h"

#include <algorithm>
#include <vector>

// [processing lock]
class PendingHostChanges : noncopyable {
public:
    using Entry = HostRecords::PendingChanges::Entry;

    // For hosts that take many changes at a time.
    void Reserve() { entries.reserve(100000 / sizeof(Entry)); }

    void Add(const Entry& entry) {
        entries.push_back(entry);
        ++counter;
    }

    // Without a buffer the host only asks how many there are.
    void Take(HostRecords::PendingChanges& record) {
        *record.counter = counter;
        *record.answer200 = 200;
        *record.count = static_cast<std::uint32_t>(entries.size());
        record.value20 = record.value28 = 0;
        if (!record.entries)
            return;
        std::copy(entries.begin(), entries.end(), record.entries);
        entries.clear();
        counter = 0;
    }

private:
    std::vector<Entry> entries;
    std::uint32_t counter = 0;
};
