#include "Platform/Window/DragAndDrop.h"

#include <charconv>
#include <sstream>
#include <string_view>

namespace Platform {

namespace {

// Nothing for what isn't a file on this machine.
std::optional<std::string> GetPathOfURI(std::string_view uri) {
    constexpr std::string_view scheme = "file://";
    if (!uri.starts_with(scheme))
        return std::nullopt;
    uri.remove_prefix(scheme.size());
    const auto root = uri.find('/'); // a host's name may stand before it
    if (root == std::string_view::npos)
        return std::nullopt;
    std::string path;
    for (auto rest = uri.substr(root); !rest.empty(); rest.remove_prefix(1)) {
        unsigned char byte = 0;
        if (rest[0] == '%' && rest.size() > 2 &&
            std::from_chars(rest.data() + 1, rest.data() + 3, byte, 16).ptr == rest.data() + 3) {
            path += char(byte);
            rest.remove_prefix(2);
        } else {
            path += rest[0];
        }
    }
    return path.find('\0') == std::string::npos ? std::optional(path) : std::nullopt;
}

} // namespace

std::vector<std::string> DraggedData::GetFiles() const {
    std::vector<std::string> files;
    const auto list = GetContent(fileListType);
    if (!list)
        return files;
    std::istringstream lines(std::string(list->begin(), list->end()));
    for (std::string line; std::getline(lines, line);) {
        if (line.ends_with('\r'))
            line.pop_back();
        if (auto path = GetPathOfURI(line))
            files.push_back(std::move(*path));
    }
    return files;
}

} // namespace Platform
