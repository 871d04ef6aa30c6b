// Vectors of four or eight floats, for what the compiler doesn't vectorise by itself.
#pragma once

#include "DSP/Valdor/Block.h"

#include <utility>

namespace DSP::Valdor {

template <int count>
struct VectorTypes;

template <>
struct VectorTypes<4> {
    typedef float Vector __attribute__((vector_size(16)));
    typedef float Loose __attribute__((vector_size(16), aligned(4)));
    typedef int Order __attribute__((vector_size(16)));
};

template <>
struct VectorTypes<8> {
    typedef float Vector __attribute__((vector_size(32)));
    typedef float Loose __attribute__((vector_size(32), aligned(4)));
    typedef int Order __attribute__((vector_size(32)));
};

template <int count>
struct Lanes {
    static constexpr unsigned perBlock = blockSize / count;

    using Vector = typename VectorTypes<count>::Vector;
    using Order = typename VectorTypes<count>::Order;

    [[gnu::always_inline]] static Vector Load(const float* from) {
        return *reinterpret_cast<const Loose*>(from);
    }

    [[gnu::always_inline]] static void Store(float* to, Vector value) {
        *reinterpret_cast<Loose*>(to) = value;
    }

    [[gnu::always_inline]] static float Sum(Vector v) {
        if constexpr (count == 4) {
            v += __builtin_shuffle(v, Order{2, 3, 0, 1});
            v += __builtin_shuffle(v, Order{1, 0, 3, 2});
        } else {
            v += __builtin_shuffle(v, Order{4, 5, 6, 7, 0, 1, 2, 3});
            v += __builtin_shuffle(v, Order{2, 3, 0, 1, 6, 7, 4, 5});
            v += __builtin_shuffle(v, Order{1, 0, 3, 2, 5, 4, 7, 6});
        }
        return v[0];
    }

    // The sum of each of as many vectors as there are lanes.
    [[gnu::always_inline]] static Vector SumEach(const Vector* v) {
        if constexpr (count == 4) {
            const auto half = [v](int i) {
                return __builtin_shuffle(v[i], v[i + 1], Order{0, 4, 1, 5}) +
                       __builtin_shuffle(v[i], v[i + 1], Order{2, 6, 3, 7});
            };
            const Vector a = half(0), b = half(2);
            return __builtin_shuffle(a, b, Order{0, 1, 4, 5}) + __builtin_shuffle(a, b, Order{2, 3, 6, 7});
        } else {
            const auto half = [v](int i) {
                return __builtin_shuffle(v[i], v[i + 1], Order{0, 8, 1, 9, 4, 12, 5, 13}) +
                       __builtin_shuffle(v[i], v[i + 1], Order{2, 10, 3, 11, 6, 14, 7, 15});
            };
            const auto quarter = [half](int i) {
                const Vector a = half(i), b = half(i + 2);
                return __builtin_shuffle(a, b, Order{0, 1, 8, 9, 4, 5, 12, 13}) +
                       __builtin_shuffle(a, b, Order{2, 3, 10, 11, 6, 7, 14, 15});
            };
            const Vector a = quarter(0), b = quarter(4);
            return __builtin_shuffle(a, b, Order{0, 1, 2, 3, 8, 9, 10, 11}) +
                   __builtin_shuffle(a, b, Order{4, 5, 6, 7, 12, 13, 14, 15});
        }
    }

private:
    using Loose = typename VectorTypes<count>::Loose;
};

// Tests switch it off to reach the kernels of older processors.
inline bool useEightLanes = __builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma");

// Runs Kernel::Run<lanes>(arguments) with as many lanes as the processor has.
template <typename Kernel>
class Widest {
public:
    template <typename... Arguments>
    static void Run(Arguments&&... arguments) {
        if (useEightLanes)
            RunEight(std::forward<Arguments>(arguments)...);
        else
            RunFour(std::forward<Arguments>(arguments)...);
    }

private:
    template <typename... Arguments>
    [[gnu::target("avx2,fma"), gnu::flatten, gnu::noinline]] static void RunEight(Arguments&&... arguments) {
        Kernel::template Run<8>(arguments...);
    }

    template <typename... Arguments>
    [[gnu::flatten, gnu::noinline]] static void RunFour(Arguments&&... arguments) {
        Kernel::template Run<4>(arguments...);
    }
};

} // namespace DSP::Valdor
