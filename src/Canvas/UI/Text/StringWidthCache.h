// Remembers how wide texts are, also from one run of the editor to the next.
#pragma once

#include "Canvas/UI/Text/FontDescription.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <memory>
#include <optional>

namespace UI {

// Measures nothing itself. [main thread]
class StringWidthCache : noncopyable {
public:
    // Keeps widths in memory only.
    StringWidthCache();
    // Reads "stringCache.dat" in the folder now, and writes it when destroyed.
    explicit StringWidthCache(String folder);
    ~StringWidthCache();

    std::optional<std::uint32_t> Lookup(const String& text, const FontDescription& description, float scale);
    // The first width of a text stays. Fonts of an unknown file are left out, unless the system draws them.
    void Store(const String& text, const FontDescription& description, std::uint32_t width, float scale);

private:
    struct Impl;
    const std::unique_ptr<Impl> impl;
};

} // namespace UI
