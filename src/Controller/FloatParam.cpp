#include "Controller/FloatParam.h"

namespace Controller {

String FloatParam::GetLabel() const { return ""; }

bool FloatParam::GetFlag() const { return false; }

} // namespace Controller
