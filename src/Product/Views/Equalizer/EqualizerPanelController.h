// What the panel of one of the two equalisers binds to, and what its learning buttons do.
#pragma once

#include "Controller/EnumParamMemory.h"
#include "Product/DSP/Equalizer/LearnState.h"
#include "Product/Views/Equalizer/EqualizerViewController.h"

#include <memory>
#include <vector>

namespace OrvelReverb {

// All parameters but the first belong to the module, which must outlive this object. [main thread]
class EqualizerPanelController : public Trackable, noncopyable {
public:
    EqualizerPanelController(Controller::KeyValueCoding& module, float sampleRate, EQType moduleType);

    void StartLearning();
    void CancelLearning();
    void ClearLearnedBands();

    const EQType type;
    // A LearnState: DidLearn while learned bands are on, whatever the equaliser does now.
    const std::unique_ptr<Controller::EnumParam> learnDisplayState;
    Controller::BoolParam* const bypass;
    Controller::FloatParam* const learnedBandsAmount;
    const std::vector<Controller::EnumParam*> userBandShapeParams; // by band: which of its shapes it has
    const std::shared_ptr<EqualizerViewController> viewController;

private:
    void SetLearnState(LearnState state);
    void ShowLearnState(bool hasLearned, unsigned state);

    Controller::BoolParam* const learnedBandsEnabled;
    Controller::EnumParam* const learnState;
};

} // namespace OrvelReverb
