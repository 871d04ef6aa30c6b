/*
 * Holds one band's parameters and its alternate frequency and gain, which start from the band's
 * own values and then change through the setters. Missing functions are replaced on construction,
 * so later calls need no check.
 */
#include "Kelvane/Audio/Drovel/EQBandController.h"

#include <cmath>
#include <utility>

namespace Drovel {

namespace {

EQBandControllerOptions FillFunctions(EQBandControllerOptions options) {
    if (!options.alternateGainFunction)
        options.alternateGainFunction = [](float, unsigned) { return 1.0F; };
    for (auto* const question : {&options.hidesQ, &options.ignoresGain})
        if (!*question)
            *question = [](unsigned) { return false; };
    return options;
}

} // namespace

EQBandController::EQBandController(EQBandControllerOptions bandOptions, int bandIndex, EQController& owner)
    : options(FillFunctions(std::move(bandOptions))),
      index(bandIndex),
      controller(owner),
      alternateFrequency(GetFrequency()),
      alternateGain(options.gainMode.param ? options.alternateGainFunction(GetGain(), GetGainMode())
                                           : GetGain()) {}

void EQBandController::SetAlternateFrequency(float frequency) {
    // Stored before the signal, so that listeners who ask the getter get the new value.
    alternateFrequency = frequency;
    alternateFrequencyChanged(frequency);
}

void EQBandController::SetAlternateGain(float gain) {
    alternateGain = gain;
    alternateGainChanged(gain);
}

void SetParamValue(Controller::FloatParam& param, float value) {
    // NaN has no place in a range and is dropped; in a range of 20 to 20000, 30000 becomes 20000.
    if (!std::isnan(value))
        param.Set(param.GetRange().Clamp(value));
}

} // namespace Drovel
