#include "VyxBase/Util/FilePath.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <vector>

namespace {

constexpr std::string_view separators = "/\\";

bool EndsWithSeparator(std::string_view text) {
    return !text.empty() && separators.find(text.back()) != text.npos;
}

std::string_view WithoutTrailingSeparators(std::string_view text) {
    return text.substr(0, text.find_last_not_of(separators) + 1);
}

// Gives the root for an empty text.
std::string WithSlash(std::string folder) {
    if (!folder.ends_with('/'))
        folder += '/';
    return folder;
}

} // namespace

FilePath::FilePath(const String& path) {
    if (!path.Simplified().IsEmpty())
        text = MakeAbsolute(path);
}

FilePath FilePath::FromCString(const char* text) { return FilePath(String(text)); }

FilePath FilePath::AsFolderPath(const String& text) {
    FilePath path(text);
    if (!path.IsNull() && !EndsWithSeparator(path.text.GetView()))
        path.text += "/";
    return path;
}

FilePath FilePath::Combine(const FilePath& folder, const String& name) {
    return FilePath(folder.text + name);
}

FilePath FilePath::Append(const FilePath& folder, const String& relative) {
    return AsFolderPath(folder.text + relative);
}

String FilePath::ToPortable() const { return Normalize(text); }

String FilePath::ToPortableNoTrailingSlash() const {
    std::string portable = Normalize(text).GetBytes();
    portable.pop_back();
    return String(std::move(portable));
}

FilePath FilePath::GetParentFolder() const {
    const std::string_view path = WithoutTrailingSeparators(text.GetView());
    if (path.empty())
        return {};
    const std::size_t separator = path.find_last_of(separators);
    if (separator == path.npos || separator == 0)
        return AsFolderPath(String("/"));
    return AsFolderPath(String(path.substr(0, separator)));
}

FilePath FilePath::GetParentFolder(const String& path) {
    return IsRoot(path) ? FilePath() : FilePath(path).GetParentFolder();
}

String FilePath::GetLastComponent() const {
    const std::string_view path = WithoutTrailingSeparators(text.GetView());
    return String(path.substr(path.find_last_of(separators) + 1));
}

String FilePath::GetExtension() const {
    const String name = GetLastComponent();
    const std::size_t dot = name.GetView().rfind('.');
    if (dot == std::string_view::npos)
        return "";
    return dot + 1 == name.GetLength() ? String() : String(name.GetView().substr(dot + 1));
}

bool FilePath::IsRoot(const String& path) {
    if (path.IsEmpty())
        return true;
    const String normalized = Normalize(path);
    return normalized == "/" || normalized == "./";
}

String FilePath::GetDisplayName(const String& path) {
    return IsRoot(path) ? String() : FilePath(path).GetLastComponent();
}

String FilePath::MakeAbsolute(const String& path) {
    const std::string_view view = path.GetView();
    if (view == "~" || view.starts_with("~/") || view.starts_with("~\\")) {
        const char* home = std::getenv("HOME");
        return String(WithSlash(home ? home : "").append(view.substr(std::min<std::size_t>(2, view.size()))));
    }
    if (view.empty() || separators.find(view.front()) != view.npos)
        return path;
    std::error_code error;
    const std::string folder = std::filesystem::current_path(error).string();
    return String(WithSlash(folder).append(view));
}

String FilePath::Normalize(const String& path) {
    std::string all = path.GetBytes();
    std::replace(all.begin(), all.end(), '\\', '/');
    all.resize(all.find_last_not_of('/') + 1);
    if (all.empty())
        return "/";
    const std::string_view view = all;
    // Two slashes at the front name a network host.
    const std::string_view root = view.substr(0, std::min<std::size_t>(2, view.find_first_not_of('/')));

    std::vector<std::string_view> segments;
    for (std::size_t start = root.size(); start < view.size();) {
        const std::size_t end = std::min(view.find('/', start), view.size());
        const std::string_view segment = view.substr(start, end - start);
        start = end + 1;
        if (segment.empty())
            continue;
        if (segment != "..") {
            segments.push_back(segment);
            continue;
        }
        while (!segments.empty() && segments.back() == ".")
            segments.pop_back();
        if (!segments.empty() && segments.back() != "..")
            segments.pop_back();
        else if (root.empty())
            segments.push_back(segment);
    }
    if (segments.empty())
        return root.empty() ? "./" : "/";

    std::string normalized(root);
    normalized.reserve(view.size() + 1);
    for (const std::string_view segment : segments)
        normalized.append(segment).append("/");
    return String(std::move(normalized));
}

bool operator<(const FilePath& a, const FilePath& b) {
    return a.ToPortable().ToLower() < b.ToPortable().ToLower();
}
