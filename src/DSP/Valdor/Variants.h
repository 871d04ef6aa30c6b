// The characters that a section of the reverb can have: how its input is diffused, and how its tail sounds.
#pragma once

#include "DSP/Valdor/Diffuser.h"
#include "DSP/Valdor/Tail/SectionTables.h"

#include <array>
#include <cstdint>
#include <iterator>

namespace DSP::Valdor {

// The numbers are the diffusers' modes.
enum class Variant : unsigned { Plate, Chamber, Hall, Count };

struct VariantSettings {
    float highPassCorner; // of the input, in Hz
    // Of the allpasses behind the high-pass, left and right, in reference samples; 0 for unused ones.
    std::array<std::array<std::int64_t, Diffuser::stageCount>, 2> diffusionLengths;
    std::array<float, Diffuser::stageCount> diffusionGains;

    float lattice;         // scale of the allpass coefficients in the tail's ring
    float quietReduction;  // how far they fall after a while of quiet input
    float modulationDepth; // how far they wander
    std::array<float, outputTapCount> tapGains;
};

inline constexpr VariantSettings variantSettings[] = {
    {.highPassCorner = 140,
     .diffusionLengths = {{{3, 11, 17, 31}, {5, 7, 23, 37}}},
     .diffusionGains = {.5f, .5f, .5f, .5f},
     .lattice = -.38f,
     .quietReduction = .1f,
     .modulationDepth = .04f,
     .tapGains = {.17015f, .05535f, .11275f, .16195f, .0902f, .19475f, .09225f, .205f, .14145f, .041f, .041f,
                  .041f}},
    {.highPassCorner = 85,
     .diffusionLengths = {{{19, 37, 43}, {29, 31, 47}}},
     .diffusionGains = {.45f, .45f, .45f},
     .lattice = .38f,
     .quietReduction = .2f,
     .modulationDepth = .08f,
     .tapGains = {.191f, .18718f, .1834364f, .17976767f, .17617232f, .17264888f, .1691959f, .16581199f,
                  .16249575f}},
    {.highPassCorner = 10,
     .diffusionLengths = {{{47, 89}, {59, 79}}},
     .diffusionGains = {.4f, .4f},
     .lattice = .35f,
     .quietReduction = .5f,
     .modulationDepth = .15f,
     .tapGains = {.268f, .2457565f, .22535917f, .20665477f, .1895028f}},
};
static_assert(std::size(variantSettings) == unsigned(Variant::Count), "each variant has a row");

} // namespace DSP::Valdor
