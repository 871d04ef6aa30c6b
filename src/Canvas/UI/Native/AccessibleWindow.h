// A window that tells assistive technology itself what it is.
#pragma once

#include "Platform/Window/AccessibleControl.h"

#include <optional>

namespace UI::Native {

// A second base beside Window.
class AccessibleWindow {
public:
    virtual ~AccessibleWindow() = default;

    // Nothing while it only holds others.
    virtual std::optional<Platform::AccessibleControl> DescribeControl() = 0;
};

} // namespace UI::Native
