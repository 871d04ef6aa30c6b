// For tests of what real windows draw on the screen.
#pragma once

#include "Platform/Base/MainLock.h"
#include "Platform/Window/Desktop.h"

#include <chrono>
#include <cstdint>
#include <mutex>
#include <thread>

namespace TestSupport {

// Waits until the condition holds for whoever has the main lock. Call it without that lock.
template <typename Condition>
bool BecomesUnderMainLock(const Condition& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (std::chrono::steady_clock::now() < end) {
        {
            const std::lock_guard main(Platform::MainLock::Get());
            if (condition())
                return true;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    return false;
}

// Waits for the threads that paint.
inline bool ShowsOnScreen(Platform::Point at, std::uint32_t colour) {
    return BecomesUnderMainLock([&] { return Platform::Desktop::Get()->GetPixel(at) == colour; });
}

// Leaves its view to others.
struct IdleClient final : Platform::ViewClient {
    Platform::Pixels Paint(std::span<const Platform::Rect>) override { return {}; }

    bool OnInput(const Platform::Input&) override { return false; }

    void OnResized(Platform::Size) override {}

    void OnChanged(Platform::Change) override {}
};

} // namespace TestSupport
