// Paths as URIs, which hold any path in plain ASCII.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Platform {

std::string GetURIOfPath(std::string_view path);
// Nothing for what isn't the URI of a file.
std::optional<std::string> GetPathOfURI(std::string_view uri);

} // namespace Platform
