/*
 * Gathers a module's equaliser parameters for the views and condenses two of them into one state
 * of learning to display. Commands only write to the module's parameters; the display state
 * follows from these through ShowLearnState and is never set by a command directly.
 */
#include "Product/Views/Equalizer/EqualizerPanelController.h"

#include "Controller/KeyValueCoding.h"
#include "Controller/ReporterFunctions.h"
#include "Product/DSP/Equalizer/OrvelReverbEqualizer.h"

#include <fmt/format.h>

namespace OrvelReverb {

namespace {

constexpr value_range<unsigned> learnStates{static_cast<unsigned>(LearnState::NotLearned),
                                            static_cast<unsigned>(LearnState::CouldNotLearn)};

// The position in the result is the band's number, which BandBar relies on when it binds its
// buttons.
std::vector<Controller::EnumParam*> FindUserBandShapes(Controller::KeyValueCoding& module) {
    std::vector<Controller::EnumParam*> shapes;
    for (std::uint32_t band = 0; band < OrvelReverbEqualizer::userBandCount; ++band)
        shapes.push_back(module.GetEnumParam(fmt::format("User Band {} Shape", band)));
    return shapes;
}

} // namespace

EqualizerPanelController::EqualizerPanelController(Controller::KeyValueCoding& module, float sampleRate,
                                                   EQType moduleType)
    : type(moduleType),
      learnDisplayState(std::make_unique<Controller::EnumParamMemory>(learnStates.minimum, learnStates)),
      bypass(module.GetBoolParam("Bypass")),
      learnedBandsAmount(module.GetFloatParam("LearnedBandsAmount")),
      userBandShapeParams(FindUserBandShapes(module)),
      viewController(std::make_shared<EqualizerViewController>(module, sampleRate, moduleType)),
      learnedBandsEnabled(module.GetBoolParam("LearnedBandsEnabled")),
      learnState(module.GetEnumParam("LearnState")) {
    // Comes last, when the display state that the handler writes to exists.
    Controller::Follow(*this, std::tuple(learnedBandsEnabled, learnState),
                       [this](bool hasLearned, unsigned state) { ShowLearnState(hasLearned, state); });
}

void EqualizerPanelController::StartLearning() { SetLearnState(LearnState::WaitingForAudio); }

void EqualizerPanelController::CancelLearning() { SetLearnState(LearnState::NotLearned); }

void EqualizerPanelController::ClearLearnedBands() {
    // The flag has to go as well, since ShowLearnState lets it override the state: with the state
    // alone reset, DidLearn would still be shown.
    learnedBandsEnabled->Set(false);
    SetLearnState(LearnState::NotLearned);
}

void EqualizerPanelController::SetLearnState(LearnState state) {
    learnState->Set(static_cast<unsigned>(state));
}

// Enabled learned bands count as DidLearn whatever the state says. Otherwise a state outside the
// known range is shown as NotLearned, which keeps the value within the display parameter's limits.
void EqualizerPanelController::ShowLearnState(bool hasLearned, unsigned state) {
    if (hasLearned)
        state = static_cast<unsigned>(LearnState::DidLearn);
    else if (!learnStates.Contains(state))
        state = static_cast<unsigned>(LearnState::NotLearned);
    learnDisplayState->Set(state);
}

} // namespace OrvelReverb
