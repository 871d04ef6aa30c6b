// Reports a value that never changes.
#pragma once

#include "Controller/ValueReporter.h"

namespace Controller::ValueReporter_detail {

// Lets a fixed value stand wherever a ValueReporter is expected.
template <typename T>
class ConstantValueReporter final : public ValueReporter<T> {
public:
    explicit ConstantValueReporter(T constant) : value(std::move(constant)) {}

    // Callers can connect as with other reporters, but nothing in this class emits the signal.
    Connectable<const T&>& GetValueSignal() override { return valueSignal; }

    T GetValue() const override { return value; }

private:
    const T value;
    Signal<const T&> valueSignal;
};

} // namespace Controller::ValueReporter_detail
