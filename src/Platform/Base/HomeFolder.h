// Where the user's files are.
#pragma once

#include <string>

namespace Platform {

// Empty when the user has none. Then the other folders are, too, except one named by XDG_CONFIG_HOME.
std::string GetHomeFolder();
std::string GetConfigurationFolder();
// Desktops name it in the user's language.
std::string GetDocumentsFolder();

} // namespace Platform
