// How the toolkit that the host uses scales its windows.
#pragma once

#include <optional>

// Screen pixels per pixel of the toolkit; nothing if no toolkit runs that can scale. [the host's UI thread]
std::optional<double> GetToolkitScale();
