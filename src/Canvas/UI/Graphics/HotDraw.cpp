/*
 * Decides from the diagnostics mode whether redraws are to be marked, and supplies the reds to
 * mark them with.
 */
#include "Canvas/UI/Graphics/HotDraw.h"

#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/RedrawDiagnostics.h"

#include <ctime>

namespace UI::HotDraw {

bool IsActive() {
    switch (static_cast<Mode>(RedrawDiagnostics::Get().mode)) {
    case Mode::Off: return false;
    case Mode::CapsLock: return Native::GetPlatformSupportFactory().IsCapsLockOn();
    case Mode::Cursor: return Rect{0, 19, 0, 19}.Contains(Cursor::GetMouseScreenPosition());
    case Mode::On: return true;
    }
    // Reached when the stored number is none of the four modes.
    return false;
}

std::uint32_t GetNextRed() {
    static std::uint64_t state = static_cast<std::uint32_t>(std::time(nullptr));
    state = state * 214013 + 2531011;
    // The remainder is 0 to 204, so red runs from 50 to 254.
    return 0xFF000000 | (50 + (state >> 16 & 0x7FFF) % 205) << 16;
}

} // namespace UI::HotDraw
