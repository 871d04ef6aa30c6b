/*
 * Registers itself as the maker of controller sets for equalizers, and builds one BandController
 * for each band from parameters looked up by name. The individual parameters stay reachable
 * through the base class.
 */
#include "Controller/Equalizer/ControllerSet.h"

#include "DSP/Shared/EqualizerIIR/EqualizerIIR.h"

namespace Controller::Equalizer {

namespace {

using DSP::Shared::EqualizerIIR::EqualizerIIR;

// Initialising this constant registers the factory, so no other code has to call for it.
[[maybe_unused]] const bool isRegistered = [] {
    EqualizerIIR::SetControllerSetFactory(
        [](EqualizerIIR& equalizer) -> std::unique_ptr<Controller::ControllerSet> {
            return std::make_unique<ControllerSet>(equalizer);
        });
    return true;
}();

} // namespace

ControllerSet::ControllerSet(EqualizerIIR& equalizer, bool aux) : ElementDispatcherControllerSet(&equalizer) {
    bands.reserve(equalizer.GetBandCount());
    // Names count bands from 1 but the vector from 0, so "Band 1" is found at index 0.
    for (unsigned number = 1; number <= equalizer.GetBandCount(); ++number)
        bands.push_back(MakeBandController(aux ? "Aux: " : "", number));
}

BandController* ControllerSet::GetBandController(std::size_t band) const {
    return band < bands.size() ? bands[band].get() : nullptr;
}

std::unique_ptr<BandController> ControllerSet::MakeBandController(const String& prefix, unsigned number) {
    // With the prefix, band 2 gives names such as "Aux: Band 2 Frequency".
    const String band = prefix + "Band " + String::FromUnsigned(number) + " ";
    auto* const frequency = GetFloatParam(band + "Frequency");
    auto* const gain = GetFloatParam(band + "Gain");
    auto* const q = GetFloatParam(band + "Q");
    auto* const shape = GetEnumParam(band + "Shape");
    auto* const enable = GetBoolParam(band + "Enable");
    // A band that lacks one of its five parameters becomes null. It still takes its place in the
    // vector, which keeps the later indices right.
    if (!frequency || !gain || !q || !shape || !enable)
        return nullptr;
    return std::make_unique<BandController>(frequency, gain, q, shape, enable);
}

} // namespace Controller::Equalizer
