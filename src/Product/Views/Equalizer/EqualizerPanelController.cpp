#include "Product/Views/Equalizer/EqualizerPanelController.h"

#include "Controller/KeyValueCoding.h"
#include "Controller/ReporterFunctions.h"

namespace OrvelReverb {

namespace {

constexpr value_range<unsigned> learnStates{static_cast<unsigned>(LearnState::NotLearned),
                                            static_cast<unsigned>(LearnState::CouldNotLearn)};

} // namespace

EqualizerPanelController::EqualizerPanelController(Controller::KeyValueCoding& module, float sampleRate,
                                                   EQType moduleType)
    : type(moduleType),
      learnDisplayState(std::make_unique<Controller::EnumParamMemory>(learnStates.minimum, learnStates)),
      bypass(module.GetBoolParam("Bypass")),
      learnedBandsAmount(module.GetFloatParam("LearnedBandsAmount")),
      userBandShapeParams{module.GetEnumParam("User Band 0 Shape"), module.GetEnumParam("User Band 1 Shape"),
                          module.GetEnumParam("User Band 2 Shape")},
      viewController(std::make_shared<EqualizerViewController>(module, sampleRate, moduleType)),
      learnedBandsEnabled(module.GetBoolParam("LearnedBandsEnabled")),
      learnState(module.GetEnumParam("LearnState")) {
    Controller::Follow(*this, std::tuple(learnedBandsEnabled, learnState),
                       [this](bool hasLearned, unsigned state) { ShowLearnState(hasLearned, state); });
}

void EqualizerPanelController::StartLearning() { SetLearnState(LearnState::WaitingForAudio); }

void EqualizerPanelController::CancelLearning() { SetLearnState(LearnState::NotLearned); }

void EqualizerPanelController::ClearLearnedBands() {
    learnedBandsEnabled->Set(false);
    SetLearnState(LearnState::NotLearned);
}

void EqualizerPanelController::SetLearnState(LearnState state) {
    learnState->Set(static_cast<unsigned>(state));
}

void EqualizerPanelController::ShowLearnState(bool hasLearned, unsigned state) {
    if (hasLearned)
        state = static_cast<unsigned>(LearnState::DidLearn);
    else if (!learnStates.Contains(state))
        state = static_cast<unsigned>(LearnState::NotLearned);
    learnDisplayState->Set(state);
}

} // namespace OrvelReverb
