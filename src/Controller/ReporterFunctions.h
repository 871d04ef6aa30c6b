// Functions that follow the values of one or several reporters.
#pragma once

#include "Controller/ValueReporter.h"

#include <cassert>
#include <concepts>
#include <functional>
#include <memory>
#include <tuple>
#include <type_traits>
#include <utility>
#include <variant>

namespace Controller {

namespace ValueReporter_detail {

// Connects the slot for as long as the owner lives: a Trackable, or an object that a shared pointer holds.
template <typename Owner, typename... Args, typename Slot>
void ConnectFor(const Owner& owner, Connectable<Args...>& signal, Slot slot) {
    if constexpr (std::derived_from<Owner, Trackable>) {
        signal.Connect(owner, std::move(slot));
    } else {
        const std::weak_ptr<const void> shared = owner.weak_from_this();
        assert(!shared.expired()); // as it would be in the owner's constructor
        signal.ConnectTracked(shared, std::move(slot));
    }
}

// Calls the function with all current values whenever one changes, until the owner or a reporter dies.
template <typename Owner, typename Function, typename... T>
void hookUpValueReportersTrackable(const Owner& owner, Function function, ValueReporter<T>*... reporters) {
    const auto alive = std::make_shared<bool>(true);
    const auto apply = [alive, function = std::make_shared<Function>(std::move(function)), reporters...] {
        if (*alive)
            std::invoke(*function, reporters->GetValue()...);
    };
    (ConnectFor(owner, reporters->GetDestroyedSignal(), [alive] { *alive = false; }), ...);
    (ConnectFor(owner, reporters->GetValueSignal(), [apply](const T&) { apply(); }), ...);
}

// Its value is a function of other reporters' values; it keeps the last one when a reporter dies.
template <typename Result, typename... T>
class AppliedFunctionValueReporter final : public ValueReporter<Result> {
public:
    template <typename Function>
    explicit AppliedFunctionValueReporter(Function function, ValueReporter<T>*... reporters)
        : value(std::invoke(function, reporters->GetValue()...)) {
        hookUpValueReportersTrackable(
            *this,
            [this, applied = std::move(function)](T... values) mutable {
                const auto alive = this->GetToken(); // the function may destroy its binding
                Result result = std::invoke(applied, std::move(values)...);
                if (alive.expired() || result == value)
                    return;
                value = result;
                valueSignal(result);
            },
            reporters...);
    }

    Connectable<const Result&>& GetValueSignal() override { return valueSignal; }

    Result GetValue() const override { return value; }

private:
    Result value;
    Signal<const Result&> valueSignal;
};

} // namespace ValueReporter_detail

// Calls the function with all values, now and after every change, while the owner and the reporters live. The
// owner is a Trackable or a view, or whatever else is held by shared pointers. If a reporter is null, nothing
// happens.
template <typename Owner, typename... Reporters, typename Function>
void Follow(const Owner& owner, const std::tuple<Reporters*...>& reporters, Function function) {
    std::apply(
        [&](auto*... reporter) {
            if (!(reporter && ...))
                return;
            ValueReporter_detail::hookUpValueReportersTrackable(owner, function, reporter...);
            std::invoke(function, reporter->GetValue()...);
        },
        reporters);
}

template <typename Owner, typename Reporter, typename Function>
void Follow(const Owner& owner, Reporter* reporter, Function function) {
    Follow(owner, std::tuple(reporter), std::move(function));
}

// Applies the function at once and after every change. Returns a reporter of its result, or just an Object if
// it has none; the binding ends with that object.
template <typename Function, typename... T>
auto ApplyFunctionToReporters(Function function, ValueReporter<T>*... reporters) {
    using Result = std::invoke_result_t<Function&, T...>;
    if constexpr (std::is_void_v<Result>) {
        const auto apply = [applied = std::move(function)](T... values) mutable {
            std::invoke(applied, std::move(values)...);
            return std::monostate();
        };
        return std::unique_ptr<Object>(
            std::make_unique<ValueReporter_detail::AppliedFunctionValueReporter<std::monostate, T...>>(
                apply, reporters...));
    } else {
        return std::unique_ptr<ValueReporter<Result>>(
            std::make_unique<ValueReporter_detail::AppliedFunctionValueReporter<Result, T...>>(
                std::move(function), reporters...));
    }
}

} // namespace Controller
