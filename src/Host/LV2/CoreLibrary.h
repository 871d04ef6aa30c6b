// The plug-in core, loaded from the bundle.
#pragma once

#include "PluginCore/HostRecords.h"
#include "PluginCore/PluginCoreCallback.h"

#include <string>

// Stays loaded until the process ends: its threads may still be running when the last instance has gone.
class CoreLibrary {
public:
    // Loads it on the first call. Null when that fails. [any thread]
    static const CoreLibrary* Load(const std::string& bundleFolder);

    // Returns a HostStatus.
    unsigned Call(HostOperation operation, unsigned index, PluginCore* instance, void* record) const {
        return callback(PluginCoreMagic, static_cast<unsigned>(operation), index, instance, record);
    }

private:
    explicit CoreLibrary(decltype(&PluginCoreCallback) function) : callback(function) {}

    const decltype(&PluginCoreCallback) callback;
};
