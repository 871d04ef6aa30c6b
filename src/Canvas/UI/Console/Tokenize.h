// How the console reads arguments.
#pragma once

#include "VyxBase/Util/String.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ConsoleCommand {

// Arguments are separated by blanks and may stand in single or double quotes; a backslash takes the next byte
// as it is. Nothing when a quote isn't closed, or not followed by a blank.
std::optional<std::vector<std::string>> Tokenize(std::string_view text);

// With either decimal mark; "nan" is none.
std::optional<double> ReadNumber(const String& text);

} // namespace ConsoleCommand
