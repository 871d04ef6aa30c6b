/*
 * Builds the two constant tap patterns, early and tail. Each has five hand-set anchor shapes, from
 * which all 101 shapes are interpolated and scaled to equal energy. This happens on the first call
 * of each getter; later calls return the same object, so references to it stay valid.
 */
#include "DSP/Valdor/ShapeTables.h"

#include <cmath>

namespace DSP::Valdor {

namespace {

// Shapes 0, 25, 50, 75 and 100; the others lie between them.
using Anchors = double[5][SpreadPattern::maxTaps];

constexpr Anchors earlyAnchors = {
    {1, .88, .75, .55, .2, .15, .11, .09, .06, .04, .03, .02, .01},
    {1, .9, .75, .6, .54, .5, .45, .4, .3, .25, .16, .14, .1},
    {1, .96, 1, .98, .96, 1, .91, 1, .94, .977, 1, .945, .99},
    {.2, .223, .275, .295, .325, .395, .48, .51, .59, .615, .65, .707, 1},
    {.045, .058, .105, .125, .2, .211, .35, .365, .55, .6, .7, .79, 1},
};

// Seven taps are given; the remaining entries are zero and add nothing to the energy.
constexpr Anchors tailAnchors = {
    {1, .75, .15, .1, .05, .03, .01}, {1, .75, .6, .5, .3, .15, .1},    {1, 1, 1, 1, 1, 1, 1},
    {.2, .275, .325, .5, .6, .65, 1}, {.05, .125, .2, .35, .55, .7, 1},
};

SpreadPattern::Taps MakeShape(const Anchors& anchors, unsigned shape) {
    // Shape 30 gives lower 1 and weight 0.2, so 0.8 of anchor 1 and 0.2 of anchor 2. Shape 100
    // stays with lower 3 at weight 1, since lower 4 would read past the last anchor.
    const unsigned lower = shape == 100 ? 3 : shape / 25;
    const double weight = (shape - 25 * lower) / 25.;
    double gains[SpreadPattern::maxTaps];
    double energy = 0;
    for (unsigned t = 0; t < SpreadPattern::maxTaps; ++t) {
        gains[t] = (1 - weight) * anchors[lower][t] + weight * anchors[lower + 1][t];
        energy += gains[t] * gains[t];
    }
    SpreadPattern::Taps result;
    // Dividing by the root of the energy makes the squares sum to 1, so a change of shape keeps
    // the energy of the gains.
    for (unsigned t = 0; t < SpreadPattern::maxTaps; ++t)
        result[t] = float(gains[t] / std::sqrt(energy));
    return result;
}

// Works on its own copy, whose shapes the getters leave empty.
SpreadPattern WithShapes(SpreadPattern pattern, const Anchors& anchors) {
    for (unsigned shape = 0; shape < SpreadPattern::shapeCount; ++shape)
        pattern.shapes[shape] = MakeShape(anchors, shape);
    return pattern;
}

} // namespace

const SpreadPattern& GetEarlyPattern() {
    static const auto pattern = WithShapes(
        {13,
         {{{0, .0981f, .1617f, .309f, .3233f, .4557f, .4951f, .6123f, .6397f, .7677f, .7933f, .9217f, 1},
           {.031f, .0823f, .1967f, .2405f, .3737f, .4107f, .521f, .5801f, .6997f, .74f, .8542f, .9067f,
            .951f}}},
         {0, 0, .18f, .25f, .31f, .37f, .45f, .5f, .61f, .67f, .8f, .9f, 1},
         {}},
        earlyAnchors);
    return pattern;
}

const SpreadPattern& GetTailPattern() {
    static const auto pattern = WithShapes(
        {7,
         {{{.04f, .123f, .311f, .452f, .633f, .773f, .91f}, {0, .143f, .326f, .53f, .69f, .877f, 1}}},
         {0, .2f, .35f, .5f, .66f, .8f, 1},
         {}},
        tailAnchors);
    return pattern;
}

} // namespace DSP::Valdor
