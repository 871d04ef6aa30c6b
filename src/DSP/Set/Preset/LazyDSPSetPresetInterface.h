// The preset side of a set whose elements are rebuilt while it runs.
#pragma once

#include "DSP/Set/Preset/PresetDSPInterfaceBase.h"

namespace DSP {

class LazyLoadingDSPSet;

class LazyDSPSetPresetInterface final : public Preset::PresetDSPInterfaceBase {
public:
    LazyDSPSetPresetInterface(const Preset::PresetFilter& presetFilter, LazyLoadingDSPSet& owner);

    const ElementMap& GetElementMap() const override;

    // Follows the set's persistent parameters, which outlive the elements.
    void ConnectParameterChangesToSignal(Signal<>& target) override;

    // The preset may have changed what a load condition depends on.
    void OnAfterApply() override;

private:
    LazyLoadingDSPSet& set;
};

} // namespace DSP
