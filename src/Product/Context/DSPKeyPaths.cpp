/*
 * Builds the dotted key paths of element parameters and picks those that a preset stores.
 * GetPresetKeyPaths lists the parameters of four elements and drops the paths found in a fixed set
 * of exclusions. Both sides use GetDSPKeyPath, so they compare as equal text.
 */
#include "Product/Context/DSPKeyPaths.h"

#include "Controller/KeyValueCoding.h"

#include <fmt/format.h>

#include <set>

namespace OrvelReverb {

namespace {

void AddUnpresetEqualizerPaths(std::string_view equalizer, std::set<std::string>& paths) {
    for (const char* param :
         {"GlobalBypass", "LearnState", "LearnedBandsEnabled", "LearnedBandsAmount", "LearningProgress"})
        paths.insert(GetDSPKeyPath(equalizer, param));
    // Bands count from 0 to 9, giving names such as "Learned Band 0 Gain". With the five above,
    // that makes 45 paths for an equaliser.
    for (int band = 0; band < 10; ++band)
        for (const char* param : {"Enable", "Gain", "Frequency", "Q"})
            paths.insert(GetDSPKeyPath(equalizer, fmt::format("Learned Band {} {}", band, param)));
}

std::set<std::string> GetUnpresetPaths() {
    // These three and 45 for each of the two equalisers make 93 excluded paths.
    std::set<std::string> paths{GetDSPKeyPath("Shaper", "GlobalBypass"),
                                GetDSPKeyPath("Reverb", "GlobalBypass"),
                                GetDSPKeyPath("Reverb", "UseFixedSeed")};
    AddUnpresetEqualizerPaths("PreEqualizer", paths);
    AddUnpresetEqualizerPaths("PostEqualizer", paths);
    return paths;
}

} // namespace

std::string GetDSPKeyPath(std::string_view element) { return fmt::format("dsp.{}", element); }

std::string GetDSPKeyPath(std::string_view element, std::string_view param) {
    return fmt::format("dsp.{}.{}", element, param);
}

std::vector<std::string> GetPresetKeyPaths(Controller::KeyValueCoding& values) {
    const auto unpreset = GetUnpresetPaths();
    std::vector<std::string> paths;
    // This order is also the order of the result. A parameter added to one of these elements is
    // stored in presets unless GetUnpresetPaths names it.
    for (const char* element : {"Reverb", "PreEqualizer", "PostEqualizer", "Shaper"}) {
        const auto* params = values.GetNestedKeyValueCoding(GetDSPKeyPath(element));
        if (!params)
            continue;
        for (const String& param : params->GetKeys())
            if (auto path = GetDSPKeyPath(element, param.GetView()); !unpreset.contains(path))
                paths.push_back(std::move(path));
    }
    return paths;
}

} // namespace OrvelReverb
