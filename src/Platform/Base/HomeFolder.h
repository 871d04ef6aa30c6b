// Where the user's files are.
#pragma once

#include <string>

namespace Platform {

// Empty when the user has none, as the others are then.
std::string GetHomeFolder();
std::string GetConfigurationFolder();
// Desktops name it in the user's language.
std::string GetDocumentsFolder();

} // namespace Platform
