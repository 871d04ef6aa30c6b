/*
 * Answers for parameters that have no unit and an ordinary minimum.
 */
#include "Controller/FloatParam.h"

namespace Controller {

String FloatParam::GetLabel() const { return ""; }

bool FloatParam::IsMinusInfinityAtMinimum() const { return false; }

} // namespace Controller
