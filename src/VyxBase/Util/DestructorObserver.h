// Base of objects that tell their observers when they go away.
#pragma once

#include "VyxBase/Util/Signal.h"

class DestructorObserver {
public:
    DestructorObserver() = default;
    virtual ~DestructorObserver();

    DestructorObserver(const DestructorObserver&) = delete;
    DestructorObserver& operator=(const DestructorObserver&) = delete;

    // Emitted once, when what derives from this is already destroyed.
    Connectable<>& GetDestroyedSignal() { return destroyed; }

private:
    Signal<> destroyed;
};
