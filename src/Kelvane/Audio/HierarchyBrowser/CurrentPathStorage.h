// The directory that a hierarchy browser shows, with its contents as they were last listed.
#pragma once

#include "Controller/Param.h"
#include "Controller/ParamMemoryStorage.h"
#include "VyxBase/Util/Hierarchy.h"

#include <memory>
#include <optional>

namespace KelvaneAudio {

using CurrentPath = std::optional<VyxBase::Hierarchy::DirectoryPath>; // empty for the root, none for nothing
using CurrentEntries = std::optional<VyxBase::Hierarchy::EntryList>;

// A directory that can't be listed gives way to the root, and that to none. [main thread]
class CurrentPathStorage final : public Controller::ParamStorage<CurrentPath> {
public:
    void Set(CurrentPath newPath) override;

    CurrentPath Get() const override { return path; }

    // Announced before the path that they belong to.
    Controller::Param<CurrentEntries>& GetEntries() { return entries; }

    // Starts at the root, unless the new provider has the present directory, too. The provider must outlive
    // this object.
    void SetProvider(VyxBase::Hierarchy::Provider* newProvider);
    // Lists the directory again.
    void Refresh();

private:
    void Store(CurrentPath newPath, CurrentEntries newEntries);

    VyxBase::Hierarchy::Provider* provider = nullptr;
    Controller::Param<CurrentEntries> entries{Controller::MakeParamMemoryStorage<CurrentEntries>({})};
    CurrentPath path;
    std::unique_ptr<Tracker> providerTracker;
};

} // namespace KelvaneAudio
