// Shows an editor to screen readers and other assistive programs, over the message bus that they share.
#pragma once

#include "Platform/Base/RunLoopGuard.h"
#include "Platform/Window/AccessibleControl.h"
#include "Platform/Window/Geometry.h"

#include <memory>
#include <string>
#include <vector>

namespace Platform {

// Answers for something that may be gone.
class AccessibleNode {
public:
    AccessibleNode();
    virtual ~AccessibleNode() = default;
    AccessibleNode(const AccessibleNode&) = delete;
    AccessibleNode& operator=(const AccessibleNode&) = delete;

    virtual AccessibleControl Describe() = 0;
    // Null for the root.
    virtual std::shared_ptr<AccessibleNode> GetParent() = 0;
    virtual std::vector<std::shared_ptr<AccessibleNode>> GetChildren() = 0;
    // In the pixels of the screen.
    virtual Rect GetRectOnScreen() = 0;

    virtual bool IsEnabled() { return true; }

    virtual bool HasFocus() { return false; }

    virtual void TakeFocus() {}

    const unsigned number; // of all in the process
};

// [main thread, inside the guard]
class AccessibilityBus {
public:
    // Null while no assistive technology is in use. Calls come under the guard.
    static std::unique_ptr<AccessibilityBus> Connect(std::shared_ptr<AccessibleNode> root,
                                                     std::shared_ptr<RunLoopGuard> guard);

    virtual ~AccessibilityBus() = default;

    virtual void ReportFocus(const std::shared_ptr<AccessibleNode>& node) = 0;
};

} // namespace Platform
