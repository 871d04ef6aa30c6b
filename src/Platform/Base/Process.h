// Starts other programs from inside the host's process.
#pragma once

#include <string>
#include <vector>

namespace Platform {

// The first argument names the program, which is looked for in PATH unless it holds a '/'. No shell takes
// part. False when the system refuses. Waits for the program's end only if asked to. [any thread]
bool RunProgram(const std::vector<std::string>& arguments, bool wait = false);

} // namespace Platform
