// Shows a frame to assistive technology.
#pragma once

#include "Canvas/UI/Native/AccessibilityServerRoot.h"

namespace UI::Native {

// Null unless the canvas allows it.
std::unique_ptr<AccessibilityServerRoot> MakeAccessibilityRoot(Frame& frame);

} // namespace UI::Native
