// The product's presets: the files of the factory and of the user, and the parameters that they set.
#pragma once

#include "Presets/LoadedFileManager.h"
#include "Presets/MultiFileHierarchyRouter.h"
#include "Presets/Preset/Manager.h"

namespace DSP {
class DSPSetBase;
}

namespace Util {
class ConfigFile;
}

namespace OrvelReverb {

// [main thread]
class PresetLibrary : noncopyable {
public:
    using Router = Scrivane::MultiFileHierarchyRouter<Util::File::Error>;
    using FileManager = Scrivane::LoadedFileManager<Util::TypedDictionary, Router::Error>;
    using LeafPath = VyxBase::Hierarchy::LeafPath;

    // The map must already hold the elements' parameters. Views find the presets in it as "loadedPreset".
    PresetLibrary(Controller::KeyValueCodingMap& values, DSP::DSPSetBase& elements,
                  const Util::ConfigFile& settings);

    // What a saved state has to remember; nothing while no preset is current.
    std::optional<LeafPath> GetCurrentPreset();
    // Makes a preset the current one again and leaves all values as they are.
    void RestoreCurrentPreset(const std::optional<LeafPath>& path);

private:
    Scrivane::Preset::Manager presets;
    FileManager files;
    const Tracker tracker;
};

} // namespace OrvelReverb
