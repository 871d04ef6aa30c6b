// Lets a loaded-file manager work on presets.
#pragma once

#include "Presets/LoadedFileManager.h"
#include "Presets/Preset/Manager.h"

namespace Scrivane::Preset {

// Passes each request of the loaded-file manager on to the preset manager and keeps no state of
// its own, so both sides see the one state that Manager holds.
template <typename Error>
class PresetManagerDelegate final
    : public LoadedFileManager<Util::TypedDictionary, Error>::ApplicationStateDelegate {
public:
    using LeafPath = VyxBase::Hierarchy::LeafPath;

    // The manager has to outlive the delegate.
    explicit PresetManagerDelegate(Manager& presetManager) : manager(presetManager) {}

    Controller::ValueReporter<LoadedFileState>& GetStateReporter() override { return manager.GetState(); }

    // There is always a path here, so success leads to Loaded; on false the parameters and the
    // state are as before.
    bool ApplyLoadedData(const LeafPath& path, const Util::TypedDictionary& preset) override {
        return manager.ApplyPreset(path, preset);
    }

    Util::TypedDictionary GetCurrentData() override { return manager.CapturePreset(); }

    void DataSaved(const LeafPath& path) override { manager.MarkSaved(path); }

    void DataUnloaded() override { manager.ResetToCustom(); }

    // Sets no parameter: unsaved changes survive the renaming and show as Modified under the new
    // path. A saved preset that doesn't fit makes the values custom.
    void FileRenamed(const LeafPath& path, const Util::TypedDictionary& savedPreset) override {
        manager.RestorePresetState(path, savedPreset);
    }

private:
    Manager& manager;
};

} // namespace Scrivane::Preset
