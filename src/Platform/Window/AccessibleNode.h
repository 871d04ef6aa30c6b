// One thing that screen readers and other assistive programs find in an editor.
#pragma once

#include "Platform/Window/AccessibleControl.h"
#include "Platform/Window/Geometry.h"

#include <memory>
#include <vector>

namespace Platform {

// Answers for something that may be gone.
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

    // Of windows: whether they have the keys.
    virtual bool IsActive() { return false; }

    // The selected one of several items that are no children.
    virtual Pointer GetSelectedItem() { return nullptr; }

    // The one below that has the focus.
    virtual Pointer FindFocus() { return nullptr; }

    virtual void TakeFocus() {}

    const unsigned number; // of all in the process
};

} // namespace Platform
