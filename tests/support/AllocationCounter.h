// Counts a program's allocations by plain new. Include it in one source only, since it defines that operator.
#pragma once

#include <cstdlib>
#include <new>

namespace TestSupport {

inline std::size_t allocations = 0;

} // namespace TestSupport

void* operator new(std::size_t size) {
    ++TestSupport::allocations;
    if (void* memory = std::malloc(size))
        return memory;
    throw std::bad_alloc();
}

// Not inline: the compiler would warn that free() is given what comes from new.
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }

[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
