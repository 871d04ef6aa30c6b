/*
 * Gets the screen's size from a replaceable function, held in an atomic pointer.
 */
#include "Platform/Base/Screen.h"

#include <atomic>

namespace Platform {

namespace {

constinit std::atomic<ScreenSize (*)()> sizeSource = nullptr;

} // namespace

ScreenSize GetMainScreenSize() {
    // Loaded once, so that the pointer tested is the one called.
    const auto source = sizeSource.load();
    return source ? source() : ScreenSize();
}

void SetMainScreenSizeSource(ScreenSize (*source)()) { sizeSource = source; }

} // namespace Platform
