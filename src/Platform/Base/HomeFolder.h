// Where the user's files are.
#pragma once

#include <string>

namespace Platform {

// Empty when the user has none.
std::string GetHomeFolder();

} // namespace Platform
