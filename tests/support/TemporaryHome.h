// The home folder that each test program has to itself.
#pragma once

#include <filesystem>

namespace TestSupport {

// Only tests that are linked with it get one: nobody removes files below a user's home by mistake.
std::filesystem::path GetTemporaryHome();

} // namespace TestSupport
