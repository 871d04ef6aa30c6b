/*
 * Computes how loud a tail is from its time and size, and returns the negative of that as the gain
 * in dB. The tail picks one of two tables and the type a row in it; the row's numbers then go
 * through one formula shared by all types.
 */
#include "Product/DSP/Reverb/TailModel.h"

#include <cmath>

namespace OrvelReverb {

namespace {

// Short tails follow a line in the size, long ones a logarithm of it.
struct TailModel {
    float lineSlope, lineOffset;
    float sizeFactor, sizeShift, sizeOffset;
    float fade; // how fast the one gives way to the other
    float timeFactor, timeShift, timeOffset;

    float operator()(float time, float size) const {
        const float line = lineSlope * size + lineOffset;
        const float curve = sizeFactor * std::log(size + sizeShift) + sizeOffset;
        // Is 1 at time 0 and falls towards 0 as the time grows. With a fade of 51.48 and 0.02 s it
        // is exp(-1.03), about 0.36, so the line still counts for 36 %.
        const float shortness = std::exp(-(fade * time));
        const float bySize = line * shortness + (1 - shortness) * curve;
        const float byTime = timeFactor * std::log(time + timeShift) + timeOffset;
        return -(bySize + byTime);
    }
};

constexpr TailModel tailOne[] = {
    {0.173959002f, 12.1163797f, -2.99028993f, 4.49212408f, 4.11952209f, 51.47995f, 2.45927405f,
     0.00685731694f, 2.15348697f},
    {0.0352179296f, -6.57544184f, -2.76837301f, 2.87387109f, -8.29271126f, 25.7127304f, 2.50574803f,
     0.0273058098f, 15.0743198f},
    {-0.0303959996f, 0.0239239f, -3.27348709f, 5.04955721f, 4.50068808f, 10.9954004f, 2.47530603f,
     0.117796697f, 4.1223402f},
};

constexpr TailModel tailTwo[] = {
    {-0.0233286992f, 2.08743f, -3.20931411f, 8.24083328f, 4.50466204f, 5.21178913f, 2.04651308f,
     5.020351e-13f, 4.35429001f},
    {0.0251233093f, 2.3979671f, -2.40261006f, 3.3547039f, -0.174823999f, 20.7433109f, 2.09939504f, 1e-15f,
     5.83318996f},
};

} // namespace

// The type indexes the table directly, so it has to be below 3 for the first tail and below 2 for
// the second.
float GetTailCompensation(ReverbTail tail, unsigned type, float time, float size) {
    return (tail == ReverbTail::ReverbTailOne ? tailOne : tailTwo)[type](time, size);
}

} // namespace OrvelReverb
