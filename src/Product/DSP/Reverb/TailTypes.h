// The types that the tails can have, with all that tells them apart.
#pragma once

#include "DSP/Valdor/Variants.h"
#include "Product/DSP/Reverb/ReverbParams.h"

#include <span>

namespace OrvelReverb {

inline constexpr float shortestDecay = 0.02f; // s: what users can set, and as far as the models go

// How loud a tail is at a time and a size. Short tails follow a line in the size, long ones a logarithm of
// it.
struct TailModel {
    float lineSlope, lineOffset;
    float sizeFactor, sizeShift, sizeOffset;
    float fade; // how fast the one gives way to the other
    float timeFactor, timeShift, timeOffset;
};

struct TailType {
    const char* name;
    DSP::Valdor::Variant variant; // its character
    TailModel model;              // by which it's made as loud as the others
};

// Presets hold the names, and projects the numbers: none may change, and new ones go to the end.
inline constexpr TailType mediumTailTypes[] = {
    {"Plate",
     DSP::Valdor::Variant::Plate,
     {0.173959002f, 12.1163797f, -2.99028993f, 4.49212408f, 4.11952209f, 51.47995f, 2.45927405f,
      0.00685731694f, 2.15348697f}},
    {"M. Chamber",
     DSP::Valdor::Variant::Chamber,
     {0.0352179296f, -6.57544184f, -2.76837301f, 2.87387109f, -8.29271126f, 25.7127304f, 2.50574803f,
      0.0273058098f, 15.0743198f}},
    {"Room",
     DSP::Valdor::Variant::Hall,
     {-0.0303959996f, 0.0239239f, -3.27348709f, 5.04955721f, 4.50068808f, 10.9954004f, 2.47530603f,
      0.117796697f, 4.1223402f}},
};

inline constexpr TailType largeTailTypes[] = {
    {"Hall",
     DSP::Valdor::Variant::Hall,
     {-0.0233286992f, 2.08743f, -3.20931411f, 8.24083328f, 4.50466204f, 5.21178913f, 2.04651308f,
      5.020351e-13f, 4.35429001f}},
    {"L. Chamber",
     DSP::Valdor::Variant::Chamber,
     {0.0251233093f, 2.3979671f, -2.40261006f, 3.3547039f, -0.174823999f, 20.7433109f, 2.09939504f, 1e-15f,
      5.83318996f}},
};

// A tail's types, by the value of its parameter.
constexpr std::span<const TailType> GetTailTypes(ReverbTail tail) {
    if (tail == ReverbTail::ReverbTailOne)
        return mediumTailTypes;
    return largeTailTypes;
}

// How much louder a tail has to be made so that all types, times and sizes sound equally loud. In dB; the
// time is in seconds, the size in metres.
float GetTailCompensation(ReverbTail tail, unsigned type, float time, float size);

} // namespace OrvelReverb
