// For tests of what real windows draw on the screen.
#pragma once

#include "Platform/Base/MainLock.h"
#include "Platform/Window/Desktop.h"

#include <chrono>
#include <cstdint>
#include <mutex>
#include <thread>

namespace TestSupport {

// Waits for the threads that paint. Without the main lock.
inline bool ShowsOnScreen(Platform::Point at, std::uint32_t colour) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (std::chrono::steady_clock::now() < end) {
        {
            const std::lock_guard main(Platform::MainLock::Get());
            if (Platform::Desktop::Get()->GetPixel(at) == colour)
                return true;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    return false;
}

// Leaves its view to others.
struct IdleClient final : Platform::ViewClient {
    Platform::Pixels Paint(std::span<const Platform::Rect>) override { return {}; }

    bool OnInput(const Platform::Input&) override { return false; }

    void OnResized(Platform::Size) override {}

    void OnChanged(Platform::Change) override {}
};

} // namespace TestSupport
