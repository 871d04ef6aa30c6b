// A message with buttons.
#pragma once

#include <nlohmann/json.hpp>

namespace DialogHelper {

// Returns when the user has answered.
void ShowAlert(const nlohmann::json& alert);

} // namespace DialogHelper
