// Decides which parameters of the elements belong to presets.
#pragma once

class String;

namespace Preset {

class PresetFilter {
public:
    virtual ~PresetFilter() = default;
    virtual bool IsInPresets(const String& elementName, const String& paramID) const = 0;
};

} // namespace Preset
