// How the toolkit that the host uses scales its windows.
#pragma once

#include <optional>

// Pixels that it makes of one of its own; nothing when no toolkit runs that could tell. [the host's UI
// thread]
std::optional<double> GetToolkitScale();
