// A lock of UI code inside the main lock, such as an editor's, that a waiting thread gives up.
#pragma once

namespace Platform {

// [with the main lock]
class RunLoopLock {
public:
    struct Levels {
        unsigned lock = 0;
        unsigned stretches = 0; // of UI code
    };

    virtual ~RunLoopLock() = default;

    // Releases all that the calling thread holds of it, which may be nothing.
    virtual Levels GiveUp() = 0;
    virtual void TakeBack(Levels levels) = 0;

    // The one that the calling thread took last and hasn't released.
    static RunLoopLock* GetInnermost();

protected:
    // Called at a thread's first entry and last exit, in any order with those of other locks.
    void NoteTaken();
    void NoteReleased();

private:
    RunLoopLock* below = nullptr; // the one that the same thread took before
};

} // namespace Platform
