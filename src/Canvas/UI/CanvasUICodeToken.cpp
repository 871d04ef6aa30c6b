/*
 * Counts nested stretches of UI code, so that Enter and Leave run at the outermost ones. GiveUp
 * empties the count and gives up the lock, and TakeBack restores both, the lock first.
 */
#include "Canvas/UI/CanvasUICodeToken.h"

#include "VyxBase/Util/CriticalSection.h"

namespace UI {

void CanvasUICodeToken::BeginStretch() {
    if (entries++ == 0) {
        Enter();
        NoteTaken();
    }
}

void CanvasUICodeToken::EndStretch() {
    if (--entries == 0) {
        NoteReleased();
        Leave();
    }
}

CanvasUICodeToken::Levels CanvasUICodeToken::GiveUp() {
    const auto stretches = entries.exchange(0);
    if (stretches > 0) {
        NoteReleased();
        Leave();
    }
    return {.lock = GetLock().GiveUp(), .stretches = stretches};
}

void CanvasUICodeToken::TakeBack(Levels levels) {
    GetLock().TakeBack(levels.lock);
    if (levels.stretches > 0) {
        Enter();
        NoteTaken();
        // Three nested stretches need one Enter but a count of 3.
        entries = levels.stretches;
    }
}

} // namespace UI
