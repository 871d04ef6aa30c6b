/*
 * Names a value by its digits, so 3 becomes "3", unless a subclass overrides this.
 */
#include "Controller/EnumParam.h"

namespace Controller {

String EnumParam::GetValueName(unsigned index) const { return String::FromUnsigned(index); }

} // namespace Controller
