// Base of objects that tell their observers when they are destroyed.
#pragma once

#include "VyxBase/Util/Signal.h"

class DestructorObserver {
public:
    DestructorObserver() = default;
    virtual ~DestructorObserver();

    DestructorObserver(const DestructorObserver&) = delete;
    DestructorObserver& operator=(const DestructorObserver&) = delete;

    // Emitted once, after the derived class's part is destroyed.
    Connectable<>& GetDestroyedSignal() { return destroyed; }

private:
    Signal<> destroyed;
};
