// Turns a set of parameters into a preset and back, and knows whether they still match the current one.
#pragma once

#include "Controller/ValueReporter.h"
#include "Presets/LoadedFileState.h"
#include "Presets/Preset/ParamDelegate.h"
#include "VyxBase/Util/TypedDictionary.h"

#include <memory>
#include <optional>

namespace Scrivane::Preset {

using State = LoadedFileState; // never Empty here: without a preset the values are custom data

// A preset holds "version", the signed 0, and "data", one value for each parameter. Reads and writes no
// files. [main thread]
class Manager {
public:
    using LeafPath = VyxBase::Hierarchy::LeafPath;

    explicit Manager(ParamDelegateMap params);
    Manager(Manager&&) noexcept;
    Manager& operator=(Manager&&) noexcept;
    ~Manager();

    // Sets all parameters, or none when the preset doesn't fit them exactly. Without a path the values are
    // custom ones afterwards.
    bool ApplyPreset(const std::optional<LeafPath>& path, const Util::TypedDictionary& preset);
    // Only compares the values with the preset. They are custom without a path, or if the preset doesn't fit.
    void RestorePresetState(const std::optional<LeafPath>& path, const Util::TypedDictionary& preset);
    void ResetToCustom();

    Util::TypedDictionary CapturePreset() const;
    // What CapturePreset gave is now in that file.
    void MarkSaved(const LeafPath& path);

    Controller::ValueReporter<State>& GetState();
    // Emitted before the parameters are read to be saved or compared, as their owner may have newer values.
    Connectable<>& GetWillReadSignal();
    // Emitted before and after a preset is applied, which can't fail by then.
    Connectable<>& GetWillApplySignal();
    Connectable<>& GetDidApplySignal();

private:
    struct Implementation;
    std::unique_ptr<Implementation> implementation;
};

} // namespace Scrivane::Preset
