// Where a parameter keeps its value; the storage alone decides what counts as a change.
#pragma once

#include "VyxBase/Util/Signal.h"

namespace Controller {

// [main thread]
template <typename T>
class ParamStorage {
public:
    virtual ~ParamStorage() = default;
    virtual void Set(T value) = 0;
    virtual T Get() const = 0;

    // Emitted with the stored value after every change.
    Connectable<const T&>& GetChangedSignal() { return changed; }

protected:
    ParamStorage() = default;

    Signal<const T&> changed;
};

} // namespace Controller
