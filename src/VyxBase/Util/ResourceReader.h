// The one type under which property readers are handed a way to the resources.
#pragma once

#include "VyxBase/Util/String.h"

#include <cstdint>
#include <functional>
#include <span>

namespace Util {

// An empty view when there is no such resource. Views stay valid until the process ends.
using ResourceReader = std::function<std::span<const std::uint8_t>(const String& name)>;

} // namespace Util
