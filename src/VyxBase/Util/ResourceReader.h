// The one type of function by which property readers get resources.
#pragma once

#include "VyxBase/Util/String.h"

#include <cstdint>
#include <functional>
#include <span>

namespace Util {

// An empty view when there is no such resource. Views stay valid until the process ends.
using ResourceReader = std::function<std::span<const std::uint8_t>(const String& name)>;

} // namespace Util
