// The parameters of an equaliser, one by one and band by band.
#pragma once

#include "Controller/Equalizer/BandController.h"
#include "DSP/Element/Binding/ElementDispatcherControllerSet.h"

#include <memory>
#include <vector>

namespace DSP::Shared::EqualizerIIR {
class EqualizerIIR;
} // namespace DSP::Shared::EqualizerIIR

namespace Controller::Equalizer {

class ControllerSet final : public ElementDispatcherControllerSet, public noncopyable {
public:
    // With aux, the names of the bands' parameters begin with "Aux: ".
    explicit ControllerSet(DSP::Shared::EqualizerIIR::EqualizerIIR& equalizer, bool aux = false);

    // Counted from 0; null for a band that the equaliser doesn't have.
    BandController* GetBandController(std::size_t band) const;

private:
    std::unique_ptr<BandController> MakeBandController(const String& prefix, unsigned number);

    std::vector<std::unique_ptr<BandController>> bands;
};

} // namespace Controller::Equalizer
