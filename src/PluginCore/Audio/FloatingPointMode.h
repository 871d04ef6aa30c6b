// Keeps the processor from slowing down on values next to zero.
#pragma once

#include "VyxBase/Util/Types.h"

#include <cstdint>

#ifdef __SSE__
#include <xmmintrin.h>
#endif

// Flushes denormal numbers to zero for the length of a scope. [any thread]
class FloatingPointMode : noncopyable {
public:
    FloatingPointMode() : former(Read()) { Write(former | flushing); }

    ~FloatingPointMode() { Write(former); }

private:
#ifdef __SSE__
    // Flushes results and operands, with the two exceptions masked.
    static constexpr std::uint32_t flushing = 0x8940;

    static std::uint32_t Read() { return _mm_getcsr(); }

    static void Write(std::uint32_t mode) { _mm_setcsr(mode); }
#elif defined(__aarch64__)
    static constexpr std::uint32_t flushing = 1u << 24;

    static std::uint32_t Read() {
        std::uint64_t mode = 0;
        asm volatile("mrs %0, fpcr" : "=r"(mode));
        return static_cast<std::uint32_t>(mode);
    }

    static void Write(std::uint32_t mode) { asm volatile("msr fpcr, %0" : : "r"(std::uint64_t{mode})); }
#endif

    const std::uint32_t former;
};
