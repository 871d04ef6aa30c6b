// A signal that exists from its first connection on: most signals of most windows never get one.
#pragma once

#include "VyxBase/Util/Signal.h"

#include <memory>

namespace UI {

template <typename... Args>
class LazySignal {
public:
    explicit operator bool() const { return signal != nullptr; }

    Signal<Args...>& Get() {
        if (!signal)
            signal = std::make_unique<Signal<Args...>>();
        return *signal;
    }

    void Emit(Args... args) {
        if (signal)
            signal->Emit(std::forward<Args>(args)...);
    }

private:
    std::unique_ptr<Signal<Args...>> signal;
};

} // namespace UI
