// Where the blend pad's node stands for the levels of the reverb's sections, and the other way round.
#pragma once

#include "Kelvane/Geometry.h"

#include <array>

// Each section has a corner, where it plays at 0 dB; it falls to -70 dB at the opposite side. The sides are
// arcs around the corners. Points are fractions of the pad's size, from its upper left.
namespace OrvelReverb::BlendGeometry {

// The corners of the early reflections, the medium and the large tail.
constexpr std::array<Kelvane::Point, 3> Corners{
    {{0.5f, 0.075f}, {0.1319392f, 0.7125f}, {0.8680608f, 0.7125f}}};

constexpr float LowestLevel = -70;

using Levels = std::array<float, 3>;

// If all levels are 0 dB, or all are the lowest, the point is the centre.
Kelvane::Point GetPoint(const Levels& levels);
Levels GetLevels(Kelvane::Point point);

// A point beside the pad moves to its side. With snapToCorners, one beyond a corner moves to it, or near it.
Kelvane::Point Clamp(Kelvane::Point point, bool snapToCorners);

} // namespace OrvelReverb::BlendGeometry
