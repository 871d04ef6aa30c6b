// Tells the user something, or asks a question with two or three answers.
#pragma once

#include "VyxBase/Util/String.h"

#include <cstdint>

namespace UI::Native {

enum class MessageStyle : std::uint32_t { Plain, Error, Warning, Information, Notice };

struct MessageBoxOptions {
    // Without one of the three there is a single "OK".
    bool okCancel = false;
    bool yesNo = false;
    bool retryCancel = false;
    bool positiveFirst = true;
    bool* cancelled = nullptr; // with yesNo there is a "Cancel" too, which sets it
};

// True for "OK", "Yes" and "Retry". Returns when the user has answered; without a screen, or when the editor
// closes meanwhile, as if cancelled. [main thread, in an item of the run loop]
bool ShowMessageBox(const String& text, MessageStyle style, const MessageBoxOptions& options = {});

} // namespace UI::Native
