// Ends what an equaliser is learning, for a sound that comes from elsewhere.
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
