// Shows an editor to screen readers and other assistive programs, as long as somebody uses them.
#pragma once

#include "Platform/Base/RunLoopGuard.h"
#include "Platform/Window/AccessibleNode.h"

#include <memory>

namespace Platform {

// [main thread, inside the guard]
class AccessibilityBus {
public:
    // Nodes are only called under the guard.
    AccessibilityBus(AccessibleNode::Pointer root, std::shared_ptr<RunLoopGuard> guard);
    ~AccessibilityBus();

    bool IsInUse() const;

    // Call it after the focus has moved. Other changes are looked for ten times a second.
    void Update();

private:
    class Session;

    const std::unique_ptr<Session> session;
};

} // namespace Platform
