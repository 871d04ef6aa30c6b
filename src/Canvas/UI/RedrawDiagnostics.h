// What developers want to know about redrawing, set by a host's tools or the console.
#pragma once

#include <cstdint>

namespace UI {

// One for the whole process; the last writer wins.
struct RedrawDiagnostics {
    struct Report {
        void (*function)(void* context, const char* text) = nullptr;
        void* context = nullptr;
    };

    static RedrawDiagnostics& Get() {
        static RedrawDiagnostics settings;
        return settings;
    }

    std::uint32_t mode = 0;
    bool flag = false;
    Report report{};
};

} // namespace UI
