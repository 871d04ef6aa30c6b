// Vectors of floats as wide as the processor has them, for what the compiler doesn't vectorise by itself.
#pragma once

#include "DSP/Valdor/Block.h"

#include <utility>

namespace DSP::Valdor {

// Only declared here, so a lane count other than 4, 8 or 16 fails to compile.
template <int count>
struct VectorTypes;

template <>
struct VectorTypes<4> {
    typedef float Vector __attribute__((vector_size(16)));
    // Aligned like a single float, so that loads and stores work at any float address. Going
    // through Vector would promise the compiler full alignment, and a misaligned address could
    // then crash.
    typedef float Loose __attribute__((vector_size(16), aligned(4)));
};

template <>
struct VectorTypes<8> {
    typedef float Vector __attribute__((vector_size(32)));
    typedef float Loose __attribute__((vector_size(32), aligned(4)));
};

template <>
struct VectorTypes<16> {
    typedef float Vector __attribute__((vector_size(64)));
    typedef float Loose __attribute__((vector_size(64), aligned(4)));
};

template <int count>
struct Lanes {
    static constexpr unsigned perBlock = blockSize / count;

    using Vector = typename VectorTypes<count>::Vector;

    [[gnu::always_inline]] static Vector Load(const float* from) {
        return *reinterpret_cast<const Loose*>(from);
    }

    [[gnu::always_inline]] static void Store(float* to, Vector value) {
        *reinterpret_cast<Loose*>(to) = value;
    }

    // Calls function<0, 1, 2...>(), to write vectors whose elements follow from their index.
    [[gnu::always_inline]] static auto ForEach(auto&& function) {
        // The indices arrive as template arguments because __builtin_shufflevector takes only
        // constants.
        return [&]<int... lane>(std::integer_sequence<int, lane...>) {
            return function.template operator()<lane...>();
        }(std::make_integer_sequence<int, count>());
    }

    // Adds to each lane its partner at the given distance, then halves the distance. Four lanes a,
    // b, c, d become a+c, b+d, a+c, b+d, and the pass at distance 1 leaves the whole sum in every
    // lane. Rounding can differ from a sum taken in order.
    template <int distance = count / 2>
    [[gnu::always_inline]] static float Sum(Vector v) {
        v += ForEach([&]<int... lane>() { return __builtin_shufflevector(v, v, (lane ^ distance)...); });
        if constexpr (distance == 1)
            return v[0];
        else
            return Sum<distance / 2>(v);
    }

    // Takes one vector per lane.
    template <int distance = 1>
    [[gnu::always_inline]] static void Transpose(Vector* v) {
        // Row i pairs with row i + distance, and rows with that bit set were handled as partners.
        // At distance 1, four-lane rows a and b become a0 b0 a2 b2 and a1 b1 a3 b3.
        for (int i = 0; i < count; ++i)
            if ((i & distance) == 0) {
                // Copies, because v[i] is overwritten before the second shuffle reads it.
                const Vector a = v[i], b = v[i + distance];
                v[i] = ForEach([&]<int... lane>() {
                    return __builtin_shufflevector(a, b,
                                                   (lane & distance ? count + lane - distance : lane)...);
                });
                v[i + distance] = ForEach([&]<int... lane>() {
                    return __builtin_shufflevector(a, b,
                                                   (lane & distance ? count + lane : lane + distance)...);
                });
            }
        // Distances 1, 2, 4 and so on up to count / 2 complete the transposition.
        if constexpr (2 * distance < count)
            Transpose<2 * distance>(v);
    }

private:
    using Loose = typename VectorTypes<count>::Loose;
};

// How many lanes the kernels use on this processor. Tests lower it to reach the kernels of older ones.
#ifdef __x86_64__
inline int widestLanes = __builtin_cpu_supports("avx512vbmi2")                             ? 16
                         : __builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma") ? 8
                                                                                           : 4;
#else
inline int widestLanes = 4;
#endif

// Runs Kernel::Run<lanes>(arguments) with widestLanes lanes.
template <typename Kernel>
class Widest {
public:
    // Arguments are passed on as lvalues, so a kernel works on the caller's own objects.
    template <typename... Arguments>
    static void Run(Arguments&&... arguments) {
        switch (widestLanes) {
#if defined(__x86_64__) && !defined(__SANITIZE_ADDRESS__) // with it wide kernels take minutes to compile
        case 16: return Run16(arguments...);
        case 8: return Run8(arguments...);
#endif
        default: return Run4(arguments...);
        }
    }

private:
#ifdef __x86_64__
    // The target applies to this function alone; flatten pulls the kernel into it, so that the
    // kernel is compiled for these instructions too, and noinline keeps them out of callers that
    // run on every processor.
    template <typename... Arguments>
    [[gnu::target("avx512f,avx512vl,avx512bw,avx512dq,fma,prefer-vector-width=512"), gnu::flatten,
      gnu::noinline]] static void Run16(Arguments&... arguments) {
        Kernel::template Run<16>(arguments...);
    }

    template <typename... Arguments>
    [[gnu::target("avx2,fma"), gnu::flatten, gnu::noinline]] static void Run8(Arguments&... arguments) {
        Kernel::template Run<8>(arguments...);
    }
#endif

    // Has no target of its own, so it uses only what the whole build may use.
    template <typename... Arguments>
    [[gnu::flatten, gnu::noinline]] static void Run4(Arguments&... arguments) {
        Kernel::template Run<4>(arguments...);
    }
};

} // namespace DSP::Valdor
