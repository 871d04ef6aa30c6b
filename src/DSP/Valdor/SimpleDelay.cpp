/*
 * Moves one read position by crossfading. A deferred request waits until the update after a block,
 * which starts the fade; a later update ends it once the glider rests. An immediate request drops
 * any fade and pending change.
 */
#include "DSP/Valdor/SimpleDelay.h"

#include <algorithm>
#include <cassert>

namespace DSP::Valdor {

void SimpleDelay::SetMaxDelay(std::int64_t longestDelay) {
    Resize(longestDelay);
    // Resizing comes first, because SetDelay checks against the new longest delay.
    SetDelay(std::min(requestedDelay, longestDelay), true);
}

void SimpleDelay::SetDelay(std::int64_t newDelay, bool immediate) {
    assert(newDelay >= 0 && newDelay <= GetMaxDelay());
    requestedDelay = newDelay;
    delayPending = !immediate;
    if (!immediate)
        return;
    delay = nextDelay = newDelay;
    crossfading = false;
    crossfade.Jump(1);
}

void SimpleDelay::ContinueChange() {
    if (!crossfading) {
        nextDelay = requestedDelay;
        delayPending = false;
        crossfade.Set(false, 0, crossfadeTime, Pace::EverySample);
        crossfading = true;
    } else if (crossfade.IsResting()) {
        crossfading = false;
        delay = nextDelay;
        crossfade.Jump(1);
    }
}

void SimpleDelay::Reset() {
    Clear();
    SetDelay(requestedDelay, true);
}

} // namespace DSP::Valdor
