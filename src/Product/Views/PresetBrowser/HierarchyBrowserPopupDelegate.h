// What the preset pop-up works with: the presets, which of them is loaded, and what can be done with them.
#pragma once

#include "Controller/ValueReporter.h"
#include "Kelvane/Property/ControllerTypes.h"
#include "Presets/LoadedFileActions.h"
#include "Presets/LoadedFileState.h"

#include <optional>
#include <string>

namespace OrvelReverb {

// The provider and the state belong to others and must outlive this object.
struct HierarchyBrowserPopupDelegate {
    VyxBase::Hierarchy::Provider* hierarchyProvider = nullptr;
    Controller::ValueReporter<Scrivane::LoadedFileState>* fileState = nullptr;
    Scrivane::LoadedFileActions::LoadFile loadFile;
    Scrivane::LoadedFileActions::SaveDataAsFile saveDataAsFile;
    Scrivane::LoadedFileActions::SaveDataToDisk saveDataToDisk;
    // These two act on the loaded preset.
    Scrivane::LoadedFileActions::RenameFile renameFile;
    Scrivane::LoadedFileActions::RemoveFile removeFile;
    Scrivane::LoadedFileActions::GetFileSaveInfoForPath getFileSaveInfoForPath;
    Scrivane::LoadedFileActions::IsDirectoryWritable isDirectoryWritable;

    // Nothing while none is loaded.
    static std::optional<VyxBase::Hierarchy::LeafPath> GetPreset(const Scrivane::LoadedFileState& state);

    std::optional<VyxBase::Hierarchy::LeafPath> GetLoadedPreset() const {
        return GetPreset(fileState->GetValue());
    }

    // Finds each member by its name; nothing unless all are there.
    static std::optional<HierarchyBrowserPopupDelegate>
    FromKeyValueCoding(Controller::KeyValueCoding& values);
};

struct HierarchyBrowserPopupDelegatePropertyType
    : Kelvane::ControllerType<HierarchyBrowserPopupDelegatePropertyType, HierarchyBrowserPopupDelegate> {
    static std::string Key() { return "OrvelReverb::HierarchyBrowserPopupDelegatePropertyType"; }

    static std::optional<Value> Find(const Controller::KVCAny& value);
};

} // namespace OrvelReverb
