#include "Product/Views/Equalizer/BandShapeControllerUI.h"

#include "DSP/Shared/EqualizerIIR/BandShape.h"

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

BandShapeControllerUI::BandShapeControllerUI(Controller::EnumParam& moduleShape, int userBand)
    : EnumParamMemory(moduleShape.GetDefault(), {0, bandShapes.size() - 1}, GetShapeNames()),
      source(moduleShape),
      band(userBand) {
    source.GetValueSignal().Connect(&BandShapeControllerUI::EmitCurrentValue, this);
}

unsigned BandShapeControllerUI::GetFromStorage() const {
    const unsigned choice = source.GetValue();
    const auto getShape = [choice, this] {
        if (choice == 0 && band < 2)
            return band == 0 ? LowShelf : HighShelf;
        if (choice == 1 && band < 2)
            return band == 0 ? FlatHighPass : FlatLowPass;
        return ProportionalBell;
    };
    return static_cast<unsigned>(getShape());
}

} // namespace OrvelReverb
