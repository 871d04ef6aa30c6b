// The layer of a parameter that knows its default value.
#pragma once

#include "VyxBase/Util/Signal.h"

#include <utility>

namespace Controller {

template <typename T, typename Base>
class DefaultParam : public Base {
public:
    using Base::Base;

    // Announces the default even if it hasn't changed; the value stays.
    virtual void SetDefault(T newDefault) {
        currentDefault = newDefault;
        defaultSignal(newDefault);
    }

    virtual T GetDefault() const { return currentDefault; }

    virtual void ResetToDefault() { this->Set(GetDefault()); }

    Connectable<const T&>& GetDefaultSignal() { return defaultSignal; }

private:
    Signal<const T&> defaultSignal;
    T currentDefault{};
};

} // namespace Controller
