// The code of a signal's slot, kept without an allocation when it is small.
#pragma once

#include <concepts>
#include <cstddef>
#include <functional>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

namespace vyx_signal_detail {

// May be empty, can't be copied. A member function with its object is small.
template <typename... Args>
class SlotFunction {
public:
    SlotFunction(std::nullptr_t = nullptr) {}

    template <std::invocable<Args...> Function>
    SlotFunction(Function function) {
        // A function that is too large goes into a box on the heap. The lambda that owns the box
        // is as small as a pointer, so building a SlotFunction from it takes the first branch and
        // the recursion ends.
        if constexpr (IsSmall<Function>) {
            new (storage) Function(std::move(function));
            operations = &OperationsOf<Function>;
        } else {
            *this = [boxed = std::make_unique<Function>(std::move(function))](Args... values) {
                std::invoke(*boxed, std::forward<Args>(values)...);
            };
        }
    }

    SlotFunction(SlotFunction&& other) noexcept { TakeFrom(other); }

    SlotFunction& operator=(SlotFunction&& other) noexcept {
        // The old function is moved out first and destroyed on return, when the new one is in
        // place. Code that its destructor runs thus finds this object complete.
        const SlotFunction replaced(std::move(*this));
        TakeFrom(other);
        return *this;
    }

    ~SlotFunction() {
        if (operations)
            operations->relocate(storage, nullptr);
    }

    explicit operator bool() const { return operations != nullptr; }

    // Must not be called while empty, since operations is null then; test with the bool conversion
    // first.
    void operator()(Args... values) { operations->call(storage, std::forward<Args>(values)...); }

private:
    static constexpr std::size_t Capacity = 3 * sizeof(void*);

    // The move must not throw, because relocate runs inside the noexcept move operations.
    template <typename Function>
    static constexpr bool IsSmall = std::is_nothrow_move_constructible_v<Function> &&
                                    sizeof(Function) <= Capacity && alignof(Function) <= alignof(void*);

    // One constant table for each stored type stands in for virtual functions.
    struct Operations {
        void (*call)(void* function, Args... values);
        void (*relocate)(void* function, void* destination); // without a destination it only destroys
    };

    template <typename Function>
    static constexpr Operations OperationsOf = {
        [](void* function, Args... values) {
            std::invoke(*static_cast<Function*>(function), std::forward<Args>(values)...);
        },
        [](void* function, void* destination) {
            auto& source = *static_cast<Function*>(function);
            if (destination)
                new (destination) Function(std::move(source));
            source.~Function();
        },
    };

    // Only while empty.
    void TakeFrom(SlotFunction& other) {
        // Empties the other side. Its function is destroyed by relocate below, so its destructor
        // must not do that again.
        operations = std::exchange(other.operations, nullptr);
        if (operations)
            operations->relocate(other.storage, storage);
    }

    // Null while empty; storage holds no object then.
    const Operations* operations = nullptr;
    alignas(void*) std::byte storage[Capacity];
};

} // namespace vyx_signal_detail
