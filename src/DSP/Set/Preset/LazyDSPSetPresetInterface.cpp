/*
 * Connects a signal to preset parameters through the set's paths instead of the elements' own
 * controllers, so the connections survive a swap of elements. Once a preset is applied, it has the
 * set swap in what the load conditions now call for.
 */
#include "DSP/Set/Preset/LazyDSPSetPresetInterface.h"

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "DSP/Element/Element.h"
#include "DSP/Set/LazyLoadingDSPSet.h"

#include <fmt/format.h>

namespace DSP {

LazyDSPSetPresetInterface::LazyDSPSetPresetInterface(const Preset::PresetFilter& presetFilter,
                                                     LazyLoadingDSPSet& owner)
    : PresetDSPInterfaceBase(presetFilter), set(owner) {}

const ElementMap& LazyDSPSetPresetInterface::GetElementMap() const { return set.GetElements(); }

void LazyDSPSetPresetInterface::ConnectParameterChangesToSignal(Signal<>& target) {
    const auto connect = [&target](auto* param) {
        if (param)
            param->GetValueSignal().Connect(target);
    };
    VisitPresetParams([&](const String& element, const String& id, const ElementParamVariant& param) {
        const auto path = fmt::format("{}.{}", element.GetView(), id.GetView());
        switch (param.index()) {
        case 0: connect(set.GetFloatParam(path)); break;
        case 1: connect(set.GetBoolParam(path)); break;
        default: connect(set.GetEnumParam(path)); break;
        }
    });
}

void LazyDSPSetPresetInterface::OnAfterApply() {
    // The swap comes first, so that the next call can do the audio side's part for the new
    // elements at once when no audio is processed, without waiting for a block.
    set.ReevaluateLoadConditions();
    set.RunAudioChannelWhileIdle();
}

} // namespace DSP
