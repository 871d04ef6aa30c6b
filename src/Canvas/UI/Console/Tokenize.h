// How the console reads arguments.
#pragma once

#include "VyxBase/Util/String.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ConsoleCommand {

// Arguments are separated by spaces and may be in single or double quotes; a backslash takes the next byte as
// it is. Nothing if a quote isn't closed, or is followed by anything but a space.
std::optional<std::vector<std::string>> Tokenize(std::string_view text);

// Takes either decimal mark, but not "nan".
std::optional<double> ReadNumber(const String& text);

} // namespace ConsoleCommand
