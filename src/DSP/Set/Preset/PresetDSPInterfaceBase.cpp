/*
 * Links a signal to the parameters that belong to presets. VisitPresetParams walks the map a
 * derived class supplies and passes on what both the persistence and the filter admit.
 * ConnectParameterChangesToSignal finds each of these in its element's controller set and connects
 * its value signal.
 */
#include "DSP/Set/Preset/PresetDSPInterfaceBase.h"

#include "Controller/BoolParam.h"
#include "Controller/ControllerSet.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "DSP/Element/Element.h"
#include "DSP/Element/Params/ElementDispatcherParamEnum.h"
#include "DSP/Set/Preset/PresetFilter.h"

namespace Preset {

void PresetDSPInterfaceBase::ConnectParameterChangesToSignal(Signal<>& target) {
    changedSignal.Connect(target);
    VisitPresetParams([&](const String& name, const String& id, const DSP::ElementParamVariant& param) {
        // The name comes from the walk over this same map, so the element is there to be found.
        Controller::ControllerSet* controllers = GetElementMap().find(name)->second->GetControllerSet();
        switch (param.index()) {
        case 0: controllers->GetFloatParam(id)->GetValueSignal().Connect(target); break;
        case 1: controllers->GetBoolParam(id)->GetValueSignal().Connect(target); break;
        default: controllers->GetEnumParam(id)->GetValueSignal().Connect(target); break;
        }
    });
}

void PresetDSPInterfaceBase::VisitPresetParams(const Visitor& visit) const {
    for (const auto& [name, element] : GetElementMap())
        for (const auto& [id, variant] : element->GetParamTable()) {
            const auto flags =
                std::visit([](const auto& param) { return param->GetInfo().persistence; }, variant);
            // The persistence is tested first, so the filter is asked only about parameters saved
            // with the state.
            if (flags == DSP::ParamPersistence::State && filter.IsInPresets(name, id))
                visit(name, id, variant);
        }
}

} // namespace Preset
