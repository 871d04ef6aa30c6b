/*
 * Presents a parameter that counts within one band's choice of shapes as a parameter over the full
 * list of shapes, translating whenever it is read.
 */
#include "Product/Views/Equalizer/BandShapeControllerUI.h"

#include "Product/DSP/Equalizer/OrvelReverbEqualizer.h"

#include <vector>

namespace OrvelReverb {

namespace {

using DSP::Shared::EqualizerIIR::bandShapes;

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
    // The value is kept only in the source, so listeners here learn of its changes through this
    // connection.
    source.GetValueSignal().Connect(&BandShapeControllerUI::EmitCurrentValue, this);
}

unsigned BandShapeControllerUI::GetFromStorage() const {
    return static_cast<unsigned>(OrvelReverbEqualizer::GetUserBandShape(band, source.GetValue()));
}

} // namespace OrvelReverb
