#include "Product/Context/EndLearning.h"

#include "Controller/EnumParam.h"
#include "DSP/Element/Element.h"
#include "Product/DSP/Equalizer/LearnState.h"

namespace OrvelReverb {

void EndLearning(Controller::EnumParam& learnState, DSP::Element& equalizer) {
    learnState.Set(static_cast<unsigned>(LearnState::NotLearned));
    // The running block may be the one that ends the learning: what it still writes is replaced.
    for (const auto& [id, param] : equalizer.GetParamTable())
        equalizer.ResendParam(id);
}

} // namespace OrvelReverb
