// What developers want to know about redrawing, set by a host's tools or the console.
#pragma once

#include <cstdint>

namespace UI {

// One for the whole process; the last writer wins.
struct RedrawDiagnostics {
    struct Report {
        // Only gets the length of the text, in bytes: the text itself is null.
        void (*function)(void* context, const char* text, unsigned length) = nullptr;
        void* context = nullptr;
    };

    static RedrawDiagnostics& Get() {
        static RedrawDiagnostics settings;
        return settings;
    }

    std::uint32_t mode = 0; // a HotDraw::Mode
    bool flag = false;      // marks only texts
    Report report{};
};

} // namespace UI
