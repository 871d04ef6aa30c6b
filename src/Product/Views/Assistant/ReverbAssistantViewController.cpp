/*
 * Looks up the assistant's parameters once, by key path, and keeps plain pointers that it doesn't
 * own.
 */
#include "Product/Views/Assistant/ReverbAssistantViewController.h"

#include "Controller/FloatParam.h"
#include "Controller/KeyValueCoding.h"
#include "Product/Context/DSPKeyPaths.h"

namespace OrvelReverb {

ReverbAssistantViewController::ReverbAssistantViewController(Controller::KeyValueCoding& values)
    : space(values.GetFloatParam("assistant.space")),
      size(values.GetEnumParam("assistant.size")),
      dryWet(values.GetFloatParam(GetDSPKeyPath("OutputElement", "DryWetMix"))),
      state(values.GetEnumParam("assistant.state")),
      preLearnState(values.GetEnumParam(GetDSPKeyPath("PreEqualizer", "LearnState"))),
      postLearnState(values.GetEnumParam(GetDSPKeyPath("PostEqualizer", "LearnState"))) {
    // Splits the one tone parameter into four switches, so toneChoices[2] stands for the value 2.
    // Without the parameter all four stay null.
    if (auto* const tone = values.GetEnumParam("assistant.tone"))
        for (unsigned i = 0; i < toneChoices.size(); ++i)
            toneChoices[i] = std::make_shared<Controller::EnumToBool>(tone, i);
}

} // namespace OrvelReverb
