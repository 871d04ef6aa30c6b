#include "VyxBase/Util/LaunchApplication.h"

#include "Platform/Base/Process.h"
#include "Platform/Base/Text.h"

#include <algorithm>

namespace Util {

namespace {

String GetPageSuffix(std::uint32_t page, std::span<const DocumentPage> pages) {
    const auto found = std::find_if(pages.begin(), pages.end(),
                                    [page](const DocumentPage& entry) { return entry.number == page; });
    if (found == pages.end() || found->name.IsEmpty())
        return "";
    const String name = found->name.ToLower();
    return name.FindChar('#') ? name : String("?page=pages/%1").Arg(name);
}

} // namespace

bool LaunchApplication(const String& path, bool waitForEnd, const String& argument) {
    const String program = FilePath(path).ToPortableNoTrailingSlash();
    return !program.IsEmpty() && Platform::RunProgram({program.GetBytes(), argument.GetBytes()}, waitForEnd);
}

bool OpenURL(const String& address, bool isPath) {
    const String target =
        isPath ? FilePath(address).ToPortableNoTrailingSlash() : address.ReplaceAll(" ", "%20");
    // The handler would take a leading '-' for an option.
    if (target.IsEmpty() || target.StartsWith("-") || !Platform::IsValidUTF8(target.GetView()))
        return false;
    return Platform::RunProgram({"xdg-open", target.GetBytes()});
}

bool OpenFileURL(const FilePath& document, std::optional<std::uint32_t> page,
                 std::span<const DocumentPage> pages) {
    const String path = document.ToPortableNoTrailingSlash()
                            .ReplaceAll("%", "%25")
                            .ReplaceAll("#", "%23")
                            .ReplaceAll("?", "%3F");
    return OpenURL("file://" + path + (page ? GetPageSuffix(*page, pages) : String("")));
}

} // namespace Util
