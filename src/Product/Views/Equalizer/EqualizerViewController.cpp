/*
 * Turns the parameters of one equaliser into the list of band options from which its EQController
 * is made. What a band lets the user change is bound to the module's parameters or to a value
 * derived from them, and what is fixed to constants that this object holds. The constructor does
 * all this in its initialiser list, so the members that the options point to must be declared
 * before eqController.
 */
#include "Product/Views/Equalizer/EqualizerViewController.h"

#include "Controller/KeyValueCoding.h"
#include "Controller/ReporterFunctions.h"
#include "DSP/Shared/EqualizerIIR/BandShape.h"
#include "Product/DSP/Equalizer/OrvelReverbEqualizer.h"

#include <fmt/format.h>

#include <utility>
#include <vector>

namespace OrvelReverb {

EqualizerViewController::EqualizerViewController(Controller::KeyValueCoding& module, float moduleSampleRate,
                                                 EQType type)
    : sampleRate(moduleSampleRate),
      eqController(std::make_shared<Drovel::EQController>(MakeBands(module, type))) {}

std::vector<EqualizerViewController::BandOptions>
EqualizerViewController::MakeBands(Controller::KeyValueCoding& module, EQType type) {
    std::vector<BandOptions> bands;
    // The user's bands take the first places: with three of them, learned band 0 is at index 3 of
    // the list.
    for (std::uint32_t band = 0; band < OrvelReverbEqualizer::userBandCount; ++band)
        bands.push_back(MakeUserBand(module, band));
    // The module's parameters are looked up by name for each number below this count, so it has to
    // suit the type of the module.
    const std::uint32_t learnedBandCount = type == EQType::PreEqualizer
                                               ? OrvelReverbEqualizer::preLearnedBandCount
                                               : OrvelReverbEqualizer::maxLearnedBands;
    for (std::uint32_t band = 0; band < learnedBandCount; ++band) {
        // Must come first, since MakeLearnedBand takes the display at this index.
        AddLearnedGainDisplay(module, band);
        bands.push_back(MakeLearnedBand(module, band));
    }
    return bands;
}

void EqualizerViewController::AddLearnedGainDisplay(Controller::KeyValueCoding& module,
                                                    std::uint32_t learnedBand) {
    // The function below keeps this reference. It stays valid while the vector grows, because only
    // the pointers move and not what they point to.
    auto& display = *learnedGainDisplays.emplace_back(
        std::make_unique<Controller::FloatParamMemory>("dB", 0.f, OrvelReverbEqualizer::bandRanges.gain));
    const std::tuple params(module.GetFloatParam(fmt::format("Learned Band {} Gain", learnedBand)),
                            module.GetFloatParam("LearnedBandsAmount"),
                            module.GetBoolParam("LearnedBandsEnabled"));
    Controller::Follow(display, params, [&display](float fullGain, float percent, bool isEnabled) {
        // At an amount of 50, a learned gain of -6 dB is shown as 50 * 0.01 * -6 = -3 dB. While
        // the learned bands are off it is 0 dB, whatever the other two values are.
        display.Set(isEnabled ? percent * 0.01f * fullGain : 0);
    });
}

EqualizerViewController::BandOptions EqualizerViewController::MakeUserBand(Controller::KeyValueCoding& module,
                                                                           std::uint32_t userBand) {
    // The band gets this controller and not the module's parameter, as its shape is shown in other
    // numbers. The vector owns it, since the options hold a bare pointer.
    auto& shape = *userBandShapes.emplace_back(std::make_unique<BandShapeControllerUI>(
        *module.GetEnumParam(fmt::format("User Band {} Shape", userBand)), userBand));
    BandOptions options;
    options.frequency.param = module.GetFloatParam(fmt::format("User Band {} Frequency", userBand));
    options.gain.param = module.GetFloatParam(fmt::format("User Band {} Gain", userBand));
    options.q.param = module.GetFloatParam(fmt::format("User Band {} Q", userBand));
    options.shape.param = &shape;
    options.enabled.param = &alwaysOn;
    options.shown.param = &alwaysOn;
    options.useAlternateFrequency.param = &alwaysOff;
    options.alternateUsesOwnGain.param = &alwaysOn;
    options.gainMode.param = &constantMode;
    // Gets the number of the shape as displayed, so it has to be converted before the lookup.
    options.ignoresGain = [](unsigned displayedShape) {
        using namespace DSP::Shared::EqualizerIIR;
        return !GetInfo(ToBandShape(displayedShape)).hasGain;
    };
    return options;
}

EqualizerViewController::BandOptions
EqualizerViewController::MakeLearnedBand(Controller::KeyValueCoding& module, std::uint32_t learnedBand) {
    BandOptions options;
    options.frequency.param = module.GetFloatParam(fmt::format("Learned Band {} Frequency", learnedBand));
    // The scaled gain and not the module's own, so the band's curve flattens as the amount is
    // turned down.
    options.gain.param = learnedGainDisplays[learnedBand].get();
    options.q.param = module.GetFloatParam(fmt::format("Learned Band {} Q", learnedBand));
    options.shape.param = &constantShape;
    options.enabled.param = module.GetBoolParam(fmt::format("Learned Band {} Enable", learnedBand));
    // Unlike a user's band, a learned one is never marked as shown, while the module decides
    // whether it is enabled.
    options.shown.param = &alwaysOff;
    options.useAlternateFrequency.param = &alwaysOff;
    options.alternateUsesOwnGain.param = &alwaysOn;
    options.gainMode.param = &constantMode;
    options.hidesQ = [](unsigned) { return true; };
    return options;
}

} // namespace OrvelReverb
