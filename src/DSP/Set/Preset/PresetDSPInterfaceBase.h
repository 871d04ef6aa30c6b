// What a preset system needs of an element set.
#pragma once

#include "DSP/Element/Params/ElementParam.h"
#include "DSP/Set/DSPSetBase.h"
#include "VyxBase/Util/Signal.h"

#include <functional>

namespace Preset {

class PresetFilter;

// [main thread]
class PresetDSPInterfaceBase {
public:
    explicit PresetDSPInterfaceBase(const PresetFilter& presetFilter) : filter(presetFilter) {}

    virtual ~PresetDSPInterfaceBase() = default;
    PresetDSPInterfaceBase(const PresetDSPInterfaceBase&) = delete;
    PresetDSPInterfaceBase& operator=(const PresetDSPInterfaceBase&) = delete;

    virtual const DSP::ElementMap& GetElementMap() const = 0;

    // Emits the target whenever a parameter changes that belongs to presets, for as long as the target lives.
    virtual void ConnectParameterChangesToSignal(Signal<>& target);

    // Called before and after a preset is applied.
    virtual void OnBeforeApply() {}

    virtual void OnAfterApply() {}

    Signal<>& GetChangedSignal() { return changedSignal; }

protected:
    // For each parameter that belongs to presets, calls the function with its element's name, its ID and
    // itself.
    using Visitor =
        std::function<void(const String& element, const String& id, const DSP::ElementParamVariant&)>;
    void VisitPresetParams(const Visitor& visit) const;

private:
    const PresetFilter& filter;
    Signal<> changedSignal;
};

} // namespace Preset
