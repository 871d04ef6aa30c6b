// Opens other applications, addresses and documents.
#pragma once

#include "VyxBase/Util/FilePath.h"

#include <cstdint>
#include <optional>
#include <span>

namespace Util {

// Hands over exactly one argument, even an empty one. False when the application can't be started.
bool LaunchApplication(const String& path, bool waitForEnd, const String& argument);

// Uses the user's default handler. False only for an unusable address, or without xdg-open.
bool OpenURL(const String& address, bool isPath = false);

struct DocumentPage {
    std::uint32_t number;
    String name; // of a page, or an anchor with its '#'
};

// Opens the document, at the page of that number if the list has it.
bool OpenFileURL(const FilePath& document, std::optional<std::uint32_t> page = {},
                 std::span<const DocumentPage> pages = {});

} // namespace Util
