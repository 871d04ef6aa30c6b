// One thing that screen readers and other assistive programs find in an editor.
#pragma once

#include "Platform/Window/AccessibleControl.h"
#include "Platform/Window/Geometry.h"

#include <memory>
#include <vector>

namespace Platform {

// Has to answer even when that thing is gone.
class AccessibleNode {
public:
    using Pointer = std::shared_ptr<AccessibleNode>;

    AccessibleNode();
    virtual ~AccessibleNode() = default;
    AccessibleNode(const AccessibleNode&) = delete;
    AccessibleNode& operator=(const AccessibleNode&) = delete;

    virtual AccessibleControl Describe() = 0;
    // Null for the root.
    virtual Pointer GetParent() = 0;
    virtual std::vector<Pointer> GetChildren() = 0;
    // In the pixels of the screen.
    virtual Rect GetRectOnScreen() = 0;

    virtual bool IsEnabled() { return true; }

    virtual bool IsVisible() { return true; }

    // For windows: whether they have the keys.
    virtual bool IsActive() { return false; }

    // The selected one of several items that aren't children.
    virtual Pointer GetSelectedItem() { return nullptr; }

    // The node below this one that has the focus.
    virtual Pointer FindFocus() { return nullptr; }

    virtual void TakeFocus() {}

    const unsigned number; // unique in the process
};

} // namespace Platform
