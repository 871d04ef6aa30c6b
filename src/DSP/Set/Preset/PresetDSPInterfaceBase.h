// An element set as the presets see it.
#pragma once

#include "DSP/Set/DSPSetBase.h"
#include "VyxBase/Util/Signal.h"

#include <memory>

namespace Preset {

class PresetFilter;

// [UI thread]
class PresetDSPInterfaceBase : public noncopyable {
public:
    explicit PresetDSPInterfaceBase(const PresetFilter* presetFilter) : filter(presetFilter) {}

    virtual ~PresetDSPInterfaceBase() = default;

    virtual const DSP::ElementMap& GetElementMap() const = 0;

    // Emits the target, as long as it lives, whenever a parameter that belongs to presets changes.
    virtual void ConnectParameterChangesToSignal(const std::shared_ptr<Signal<>>& target);

    // After a preset has been applied.
    virtual void OnPresetApplied() {}

protected:
    // The controller parameter whose changes are watched; null if there is none.
    virtual Controller::KVCObject* FindController(const String& elementName, DSP::Element& element,
                                                  const String& paramID) const;

    Signal<> changed; // for what derived interfaces change by other ways

private:
    const PresetFilter* const filter;
};

} // namespace Preset
