/*
 * Builds three macro controls, each joining a section's time and size parameters, which it looks
 * up by key path, and publishes them by name in one map. The two tails also get the switch and the
 * choice for a time that follows the host, while the early section has a plain time in
 * milliseconds.
 */
#include "Product/Context/SizeMacros.h"

#include "Product/Context/DSPKeyPaths.h"

namespace OrvelReverb {

namespace {

// Section and parameter are joined without a separator: "ReverbTailOne" and "ReverbSize" give
// "ReverbTailOneReverbSize".
std::string GetSectionPath(std::string_view section, std::string_view param) {
    return GetDSPKeyPath("Reverb", std::string(section).append(param));
}

// A tail's time can follow the host's tempo.
Controller::MacroFloatParam MakeTailMacro(Controller::KeyValueCoding& values, std::string_view section) {
    return {"s", values.GetFloatParam(GetSectionPath(section, "ReverbTime")),
            values.GetFloatParam(GetSectionPath(section, "ReverbSize")),
            values.GetBoolParam(GetSectionPath(section, "HostSyncReverbTimeEnabled")),
            values.GetEnumParam(GetSectionPath(section, "HostSyncReverbTime"))};
}

} // namespace

SizeMacros::SizeMacros(Controller::KeyValueCoding& contextValues)
    : early("ms", contextValues.GetFloatParam(GetSectionPath("ReverbEarlyOne", "EarlyTime")),
            contextValues.GetFloatParam(GetSectionPath("ReverbEarlyOne", "ReverbSize"))),
      tail(MakeTailMacro(contextValues, "ReverbTailOne")),
      distance(MakeTailMacro(contextValues, "ReverbTailTwo")) {
    // The map gets pointers to members. It is declared after them, so it is destroyed before them.
    values.Add("EarlySize", &early);
    values.Add("TailSize", &tail);
    values.Add("DistanceSize", &distance);
}

} // namespace OrvelReverb
