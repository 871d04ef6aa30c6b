// Shows the values of the running plug-in as a tree: objects with keys are its directories.
#pragma once

#include "Controller/KeyValueCoding.h"
#include "VyxBase/Util/Hierarchy.h"

namespace KelvaneAudio {

// Keeps no copy: each listing shows what there is. Emits nothing. [main thread]
class KVCHierarchyProvider final : public VyxBase::Hierarchy::Provider {
public:
    // The root must outlive this object.
    explicit KVCHierarchyProvider(Controller::KeyValueCoding& itsRoot) : root(itsRoot) {}

    std::optional<VyxBase::Hierarchy::EntryList>
    GetEntries(const VyxBase::Hierarchy::DirectoryPath& directory) override;

    Connectable<>& GetChangedSignal() override { return changed; }

private:
    Controller::KeyValueCoding& root;
    Signal<> changed;
};

// The names with dots between them.
std::string GetKeyPath(const VyxBase::Hierarchy::DirectoryPath& directory);

} // namespace KelvaneAudio
