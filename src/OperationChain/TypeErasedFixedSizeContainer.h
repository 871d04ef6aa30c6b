// A piece of work that is stored in place, so that posting and running it allocates nothing.
#pragma once

#include <concepts>
#include <cstddef>
#include <new>
#include <type_traits>
#include <utility>

namespace OperationChain {

// Holds one callable without arguments, or none.
class TypeErasedFixedSizeContainer {
public:
    static constexpr std::size_t Capacity = 512;

    TypeErasedFixedSizeContainer() = default;

    // Throws std::bad_alloc for a callable that doesn't fit: nothing is ever put on the heap.
    template <std::invocable Function>
        requires(!std::same_as<std::remove_cvref_t<Function>, TypeErasedFixedSizeContainer>)
    explicit TypeErasedFixedSizeContainer(Function&& function) {
        using Stored = std::decay_t<Function>;
        static_assert(alignof(Stored) <= alignof(std::max_align_t));
        if constexpr (sizeof(Stored) <= Capacity) {
            ::new (storage) Stored(std::forward<Function>(function));
            operations = &operationsFor<Stored>;
        } else {
            throw std::bad_alloc();
        }
    }

    TypeErasedFixedSizeContainer(TypeErasedFixedSizeContainer&& other) noexcept { Take(other); }

    TypeErasedFixedSizeContainer& operator=(TypeErasedFixedSizeContainer&& other) noexcept {
        if (this != &other) {
            Reset();
            Take(other);
        }
        return *this;
    }

    ~TypeErasedFixedSizeContainer() { Reset(); }

    explicit operator bool() const { return operations; }

    void operator()() { operations->invoke(storage); }

    void Reset() {
        if (const auto* former = std::exchange(operations, nullptr))
            former->destroy(storage);
    }

private:
    struct Operations {
        void (*invoke)(void* callable);
        void (*move)(void* from, void* to); // destroys what it has moved from
        void (*destroy)(void* callable);
    };

    template <typename Stored>
    static constexpr Operations operationsFor = {
        [](void* callable) { (*static_cast<Stored*>(callable))(); },
        [](void* from, void* to) {
            auto& source = *static_cast<Stored*>(from);
            ::new (to) Stored(std::move(source));
            source.~Stored();
        },
        [](void* callable) { static_cast<Stored*>(callable)->~Stored(); },
    };

    void Take(TypeErasedFixedSizeContainer& other) noexcept {
        operations = std::exchange(other.operations, nullptr);
        if (operations)
            operations->move(other.storage, storage);
    }

    const Operations* operations = nullptr;
    alignas(std::max_align_t) std::byte storage[Capacity];
};

} // namespace OperationChain
