// A selected area of the plane of time and frequency.
#pragma once

#include "DSP/Primitives/Region/PolygonSet.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Util {
class DataStream;
}

namespace DSP {

// The x coordinates are sample positions, the y coordinates frequencies in Hz. [one thread at a time]
class Region : noncopyable {
public:
    Region() = default;
    explicit Region(PolygonSet polygons, float milliseconds = 0);

    const PolygonSet& GetGeometry() const { return geometry; }

    bool HasPolygons() const { return !geometry.polys.empty(); }

    bool IsRectangle() const;

    // First and last sample that the region touches; the first is above the last if it touches none.
    value_range<std::uint64_t> GetSampleRange() const;
    std::uint64_t GetSampleCount() const;
    value_range<float> GetFrequencyRange() const;

    // One rectangle that reaches from 0 Hz, or below, to half the sample rate, or above.
    bool IsFullBandRectangle(float sampleRate) const;
    // Nothing but spans of time over exactly the whole band, so that no band needs splitting off.
    bool IsFullBandOnly(float sampleRate) const;

    float GetTimeMs() const { return timeMs; }

    void SetTimeMs(float milliseconds) { timeMs = milliseconds; }

    void Translate(std::int64_t samples, float hertz);

    // Compares time value and outlines exactly.
    bool IsEqual(const Region& other) const;
    std::unique_ptr<Region> Clone() const;

    // False when the stream failed; what was written until then stays in it.
    bool Serialize(Util::DataStream& stream) const;
    // Prints to standard output.
    void Dump() const;

    // One region for each group of polygons whose neighbours in time lie at most gap samples apart, in the
    // order of their starts.
    static std::vector<std::shared_ptr<Region>> SplitByTime(const std::shared_ptr<const Region>& source,
                                                            std::uint32_t gap);

    // How finely a crossover has to resolve the region, from 0.001 to 2.
    static float ComputeResolutionScale(const Region& region, float sampleRate);

private:
    PolygonSet geometry;
    float timeMs = 0;
};

} // namespace DSP
