// HOME goes first, since users and tests redirect it.
#include "Platform/Base/HomeFolder.h"

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>

namespace Platform {

std::string GetHomeFolder() {
    if (const char* home = std::getenv("HOME"); home && home[0] == '/')
        return home;
    char buffer[16384];
    passwd entry;
    passwd* user = nullptr;
    getpwuid_r(getuid(), &entry, buffer, sizeof buffer, &user);
    return user ? user->pw_dir : "";
}

} // namespace Platform
