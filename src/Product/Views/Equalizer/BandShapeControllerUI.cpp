#include "Product/Views/Equalizer/BandShapeControllerUI.h"

#include "DSP/Shared/EqualizerIIR/BandShape.h"

#include <iterator>
#include <vector>

namespace OrvelReverb {

namespace {

using DSP::Shared::EqualizerIIR::bandShapes;
using enum DSP::Shared::EqualizerIIR::BandShape;

std::vector<String> GetShapeNames() {
    std::vector<String> names;
    for (const auto& shape : bandShapes)
        names.emplace_back(shape.name);
    return names;
}

} // namespace

BandShapeControllerUI::BandShapeControllerUI(Controller::EnumParam& moduleShape, unsigned userBand)
    : EnumParamMemory(moduleShape.GetDefault(), {0, bandShapes.size() - 1}, GetShapeNames()),
      source(moduleShape),
      band(userBand) {
    source.GetValueSignal().Connect(&BandShapeControllerUI::EmitCurrentValue, this);
}

unsigned BandShapeControllerUI::GetFromStorage() const {
    constexpr DSP::Shared::EqualizerIIR::BandShape shapes[][2] = {
        {LowShelf, FlatHighPass}, {HighShelf, FlatLowPass}, {ProportionalBell, ProportionalBell}};
    const unsigned choice = source.GetValue();
    if (band >= std::size(shapes))
        return choice;
    return static_cast<unsigned>(choice < 2 ? shapes[band][choice] : ProportionalBell);
}

} // namespace OrvelReverb
