// The layer of a parameter that keeps its value within a range.
#pragma once

#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/Types.h"

#include <utility>

namespace Controller {

template <typename T, typename Base>
class RangeParam : public Base {
public:
    template <typename... Args>
    explicit RangeParam(Args&&... args) : Base(std::forward<Args>(args)...) {
        // Asked each time, as subclasses report the range of what they stand for.
        this->AddValueModifier([this](T& value) { value = GetRange().Clamp(value); });
    }

    // Announces the range even if it hasn't changed; the value stays until the next Set.
    virtual void SetRange(value_range<T> newRange) {
        currentRange = newRange;
        rangeSignal(newRange);
    }

    virtual value_range<T> GetRange() const { return currentRange; }

    Connectable<const value_range<T>&>& GetRangeSignal() { return rangeSignal; }

private:
    Signal<const value_range<T>&> rangeSignal;
    value_range<T> currentRange{T(1), T(0)};
};

} // namespace Controller
