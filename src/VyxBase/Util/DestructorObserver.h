// Base class that tells its observers that an object goes away.
#pragma once

#include "VyxBase/Util/Signal.h"

// The signal comes once, when the deriving parts are already gone: receivers forget their pointer and
// must neither read the object nor throw. [one thread]
class DestructorObserver {
public:
    virtual ~DestructorObserver() { destroyed(); }

    Connectable<>& GetDestroyedSignal() { return destroyed; }

protected:
    DestructorObserver() = default;

private:
    Signal<> destroyed;
};
