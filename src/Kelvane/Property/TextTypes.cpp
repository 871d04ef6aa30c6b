/*
 * Leaves it to String::ToBool to decide which texts are switches.
 */
#include "Kelvane/Property/TextTypes.h"

#include "VyxBase/Util/String.h"

namespace Kelvane {

std::optional<bool> BoolPropertyType::FromString(const std::string& text) { return String(text).ToBool(); }

} // namespace Kelvane
