// The fonts installed on this computer, without touching those that the host uses.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Platform::Graphics {

struct SystemFont {
    std::string file;
    int faceIndex = 0;
    std::string postScriptName;
};

// Only fonts with outlines. The first call reads the system's list, which takes some 20 ms. [any thread]
class SystemFonts {
public:
    struct Request {
        std::string family;
        int weight = 400; // 100 to 900
        bool italic = false;
        std::string language{}; // such as "ko"; only counts if the family and any stand-in are missing
        std::string text{};     // a font with its characters wins over one of the family
    };

    // Makes a font file part of this process's fonts, at the next search.
    static void AddFile(const std::string& file);

    static std::optional<SystemFont> FindByPostScriptName(const std::string& name);
    // Nothing when the system has neither the family nor a font made to stand for it.
    static std::optional<SystemFont> FindFamily(const Request& request);
    // The nearest there is; nothing only without any font.
    static std::optional<SystemFont> FindNearest(const Request& request);
};

} // namespace Platform::Graphics
