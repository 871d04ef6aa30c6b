// Decibels of whole spectra, four values at a time.
#include "VyxBase/Util/Decibels.h"

#include <cstdint>
#include <cstring>

namespace Util {

namespace {

using Floats = float __attribute__((vector_size(16)));
using Ints = std::int32_t __attribute__((vector_size(16)));

constexpr float SmallestNormal = 1.17549435e-38f;
constexpr float SmallestLevel = 1e-20f;
constexpr float NepersToDecibels = 8.685889f; // 20 / ln(10)

// The logarithm of the Cephes library, without its branches.
Floats NaturalLog(Floats x) {
    // Raises zero, negative and subnormal inputs, whose exponent bits wouldn't suit the split
    // below. NaN fails the comparison and is replaced too.
    x = x >= SmallestNormal ? x : Floats{} + SmallestNormal;
    Ints bits;
    std::memcpy(&bits, &x, sizeof bits);
    // Splits x into m * 2^exponent with m from 0.5 up to 1: 8 has the exponent field 130, which
    // gives 4 and m = 0.5.
    Ints exponent = (bits >> 23) - 126;
    bits = (bits & 0x007FFFFF) | 0x3F000000;
    Floats m;
    std::memcpy(&m, &bits, sizeof m);

    const Ints isSmall = m < 0.707106781186547524f;
    // A true lane is -1, so this lowers the exponent where m is doubled. For 8 that leaves
    // exponent 3 and m = 0 after the subtraction.
    exponent += isSmall;
    m = (isSmall ? m + m : m) - 1;

    constexpr float coefficients[] = {7.0376836292e-2f,  -1.1514610310e-1f, 1.1676998740e-1f,
                                      -1.2420140846e-1f, 1.4249322787e-1f,  -1.6668057665e-1f,
                                      2.0000714765e-1f,  -2.4999993993e-1f, 3.3333331174e-1f};
    Floats polynomial{};
    for (const float coefficient : coefficients)
        polynomial = polynomial * m + coefficient;
    const Floats square = m * m;
    const Floats e = __builtin_convertvector(exponent, Floats);
    // The two factors of e together make ln 2; adding the small part first preserves precision.
    // For 8 this gives about 2.0794.
    return m + (polynomial * m * square - e * 2.12194440e-4f - square * 0.5f) + e * 0.693359375f;
}

void ConvertFour(const float* in, float* out) {
    Floats x;
    std::memcpy(&x, in, sizeof x);
    const Floats decibels = x >= SmallestLevel ? NaturalLog(x) * NepersToDecibels : Floats{} - 400.0f;
    std::memcpy(out, &decibels, sizeof decibels);
}

} // namespace

void VectorToDecibels(unsigned count, const float* in, float* out) {
    unsigned i = 0;
    for (; count - i >= 4; i += 4)
        ConvertFour(in + i, out + i);
    if (i == count)
        return;
    // Padding keeps the last one to three values from being read or written past the arrays' ends.
    float rest[4] = {};
    std::memcpy(rest, in + i, (count - i) * sizeof(float));
    ConvertFour(rest, rest);
    std::memcpy(out + i, rest, (count - i) * sizeof(float));
}

} // namespace Util
