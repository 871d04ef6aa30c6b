// A curve through given points, extended beyond both ends along its last segments.
#pragma once

#include <vector>

namespace DSP {

class PiecewiseLinearTable {
public:
    struct Point {
        float x;
        float y;
    };

    // At least two points, in any order.
    explicit PiecewiseLinearTable(std::vector<Point> curve);

    float operator()(float x) const;

private:
    std::vector<Point> points; // by ascending x
};

} // namespace DSP
