// Polygons with holes in a plane of double coordinates.
#pragma once

#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <span>
#include <vector>

namespace DSP {

struct PolygonSet {
    struct Vertex {
        double x = 0;
        double y = 0;

        friend bool operator==(const Vertex&, const Vertex&) = default;
    };

    // A closed ring: the first vertex stands again at the end.
    using EdgeLoop = std::vector<Vertex>;

    // Indices into the loops, which must be in range.
    struct Poly {
        std::uint32_t outerLoop = 0;
        std::vector<std::uint32_t> holeLoops;

        friend bool operator==(const Poly&, const Poly&) = default;
    };

    // Until something is included, the minima lie above the maxima.
    struct Box {
        value_range<double> x{1, 0};
        value_range<double> y{1, 0};

        void Include(std::span<const Vertex> vertices);
    };

    // Whether a polygon has no holes and is an axis-aligned rectangle, give or take 1e-5.
    bool IsRectangle(std::uint32_t poly) const;

    // Two values for whoever made the set; nothing here reads them.
    std::uint64_t tag = 0;
    bool flag = false;

    std::vector<Poly> polys;
    std::vector<EdgeLoop> loops;
    Box bounds;
};

} // namespace DSP
