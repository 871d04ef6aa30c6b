// Stops an equaliser's learning when its settings are replaced, as by a preset or a restored state.
#pragma once

namespace Controller {
class EnumParam;
}

namespace DSP {
class Element;
}

namespace OrvelReverb {

// The parameter is the equaliser's "LearnState". [main thread]
void EndLearning(Controller::EnumParam& learnState, DSP::Element& equalizer);

} // namespace OrvelReverb
