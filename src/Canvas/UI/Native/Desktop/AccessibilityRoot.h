// Shows a frame to assistive technology.
#pragma once

#include "Canvas/UI/Native/AccessibilityServerRoot.h"

#include <string>

namespace UI::Native {

// Null unless the canvas allows it.
std::unique_ptr<AccessibilityServerRoot> MakeAccessibilityRoot(Frame& frame);

// For developers: all windows of the frame as statements of a Graphviz graph. Red is what assistive
// technology finds, and where it finds it.
std::string DrawAccessibilityTree(Frame& frame);

} // namespace UI::Native
