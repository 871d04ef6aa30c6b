/*
 * Chains the locks that each thread holds, the newest first, through a link in the locks
 * themselves.
 */
#include "Platform/Base/RunLoopLock.h"

namespace Platform {

namespace {

thread_local RunLoopLock* innermost = nullptr;

} // namespace

RunLoopLock* RunLoopLock::GetInnermost() { return innermost; }

void RunLoopLock::NoteTaken() {
    below = innermost;
    innermost = this;
}

void RunLoopLock::NoteReleased() {
    auto* place = &innermost;
    // The lock must be in this thread's chain.
    while (*place != this)
        place = &(*place)->below;
    *place = below;
}

} // namespace Platform
