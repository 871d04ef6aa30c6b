#include "Product/Views/PresetBrowser/HierarchyBrowserPopupDelegate.h"

#include <string_view>

namespace OrvelReverb {

namespace {

using Type = HierarchyBrowserPopupDelegatePropertyType;

const Kelvane::RegisterPropertyTypes<Type, Kelvane::OptionalProperty<Type>> registration;

template <typename Function>
bool Read(Controller::KeyValueCoding& values, std::string_view key, Function& function) {
    const auto value = values.ValueForKeyPath(key);
    const auto* found = std::any_cast<Function*>(&value);
    if (!found || !*found)
        return false;
    function = **found;
    return true;
}

} // namespace

std::optional<VyxBase::Hierarchy::LeafPath>
HierarchyBrowserPopupDelegate::GetPreset(const Scrivane::LoadedFileState& state) {
    return state.GetPath() ? std::optional(*state.GetPath()) : std::nullopt;
}

std::optional<HierarchyBrowserPopupDelegate>
HierarchyBrowserPopupDelegate::FromKeyValueCoding(Controller::KeyValueCoding& values) {
    HierarchyBrowserPopupDelegate found;
    const auto provider = values.ValueForKeyPath("hierarchyProvider");
    if (auto* const* held = std::any_cast<VyxBase::Hierarchy::Provider*>(&provider))
        found.hierarchyProvider = *held;
    found.fileState = Controller::GetKVCObject<Controller::ValueReporter<Scrivane::LoadedFileState>>(
        values.ValueForKeyPath("fileState"));
    const bool isComplete =
        found.hierarchyProvider && found.fileState && Read(values, "loadFile", found.loadFile) &&
        Read(values, "saveDataAsFile", found.saveDataAsFile) &&
        Read(values, "saveDataToDisk", found.saveDataToDisk) &&
        Read(values, "renameFile", found.renameFile) && Read(values, "removeFile", found.removeFile) &&
        Read(values, "getFileSaveInfoForPath", found.getFileSaveInfoForPath) &&
        Read(values, "isDirectoryWritable", found.isDirectoryWritable);
    return isComplete ? std::optional(std::move(found)) : std::nullopt;
}

std::optional<HierarchyBrowserPopupDelegate> Type::Find(const Controller::KVCAny& value) {
    auto* values = Controller::GetKVCObject<Controller::KeyValueCoding>(value);
    return values ? HierarchyBrowserPopupDelegate::FromKeyValueCoding(*values) : std::nullopt;
}

} // namespace OrvelReverb
