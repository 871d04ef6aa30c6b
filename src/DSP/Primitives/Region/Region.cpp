// What a region covers, how it moves, splits and is written.
#include "DSP/Primitives/Region/Region.h"

#include "VyxBase/Util/DataStream.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <limits>

namespace DSP {

namespace {

// Positions before the start count as 0.
std::uint64_t ToSample(double position) {
    // Written as a negation so that NaN also ends up at 0.
    if (!(position > 0))
        return 0;
    // From 2^64 on, the conversion to an integer would be undefined, so the result stops at the
    // largest value.
    if (position >= 0x1p64)
        return std::numeric_limits<std::uint64_t>::max();
    return static_cast<std::uint64_t>(position);
}

PolygonSet::Box BoundsOf(const PolygonSet::EdgeLoop& loop) {
    PolygonSet::Box box;
    box.Include(loop);
    return box;
}

} // namespace

Region::Region(PolygonSet polygons, float milliseconds)
    : geometry(std::move(polygons)), timeMs(milliseconds) {}

bool Region::IsRectangle() const {
    return geometry.polys.size() == 1 && geometry.loops.size() == 1 && geometry.IsRectangle(0);
}

value_range<std::uint64_t> Region::GetSampleRange() const {
    const auto& x = geometry.bounds.x;
    // Holds for reversed bounds, for NaN and for a region that ends before sample 0. Without the
    // last test, -3.5 to -0.5 would be clamped to 0 at both ends and seem to touch sample 0.
    if (!(x.maximum >= x.minimum) || std::floor(x.maximum) < 0)
        return {1, 0};
    // Rounds inwards: 2.3 to 5.7 gives 3 to 5, and -2.5 to 3.7 gives 0 to 3. Bounds between two
    // samples, such as 2.2 to 2.8, give 3 to 2, which GetSampleCount takes as 0.
    return {ToSample(std::ceil(x.minimum)), ToSample(std::floor(x.maximum))};
}

std::uint64_t Region::GetSampleCount() const {
    const auto range = GetSampleRange();
    return range.maximum < range.minimum ? 0 : range.maximum - range.minimum + 1;
}

value_range<float> Region::GetFrequencyRange() const {
    return {static_cast<float>(geometry.bounds.y.minimum), static_cast<float>(geometry.bounds.y.maximum)};
}

bool Region::IsFullBandRectangle(float sampleRate) const {
    if (!IsRectangle())
        return false;
    const float nyquist = sampleRate * 0.5f;
    const auto band = GetFrequencyRange();
    // The edges may lie beyond the band here, whereas IsFullBandOnly wants them exact: at 48000
    // Hz, 0 to 30000 Hz passes here and fails there.
    return nyquist < 0 || (band.minimum <= 0 && band.maximum >= band.minimum && band.maximum >= nyquist);
}

bool Region::IsFullBandOnly(float sampleRate) const {
    const double nyquist = sampleRate * 0.5f;
    for (std::uint32_t i = 0; i < geometry.polys.size(); ++i) {
        if (!geometry.IsRectangle(i))
            return false;
        const auto band = BoundsOf(geometry.loops[geometry.polys[i].outerLoop]).y;
        if (band.maximum < band.minimum && nyquist < 0)
            continue;
        if (band.minimum != 0 || band.maximum != nyquist)
            return false;
    }
    return true;
}

void Region::Translate(std::int64_t samples, float hertz) {
    const auto move = [](value_range<double>& range, double distance) {
        if (range.maximum >= range.minimum)
            range = {range.minimum + distance, range.maximum + distance};
    };
    const auto dx = static_cast<double>(samples);
    for (auto& loop : geometry.loops)
        for (auto& vertex : loop) {
            vertex.x += dx;
            vertex.y += hertz;
        }
    // The bounds are stored, and the sample and frequency ranges are read from them, so they have
    // to move along with the vertices.
    move(geometry.bounds.x, dx);
    move(geometry.bounds.y, hertz);
}

// The bounds take no part. Order counts: the same loops listed in another sequence make the
// regions unequal.
bool Region::IsEqual(const Region& other) const {
    return timeMs == other.timeMs && geometry.polys == other.geometry.polys &&
           geometry.loops == other.geometry.loops;
}

std::unique_ptr<Region> Region::Clone() const { return std::make_unique<Region>(geometry, timeMs); }

// The loops go out before the polygons, which refer to them by index. Each list follows its
// length, so that a reader knows where it ends. The bounds are not written.
bool Region::Serialize(Util::DataStream& stream) const {
    const auto count = [](const auto& list) { return static_cast<std::uint32_t>(list.size()); };
    try {
        stream << std::uint32_t(0x00A7EA00) << std::uint8_t(0) << timeMs;
        stream << count(geometry.loops);
        for (const auto& loop : geometry.loops) {
            stream << count(loop);
            for (const auto& vertex : loop)
                stream << vertex.x << vertex.y;
        }
        stream << count(geometry.polys);
        for (const auto& poly : geometry.polys) {
            stream << poly.outerLoop << count(poly.holeLoops);
            for (const auto hole : poly.holeLoops)
                stream << hole;
        }
        return true;
    } catch (const Util::Exception::DataStreamIO&) {
        return false;
    }
}

void Region::Dump() const {
    std::printf("PolyRegion: ");
    for (std::size_t i = 0; i < geometry.polys.size(); ++i) {
        std::printf("\tPoly %d edgeloops: %d", int(i), int(geometry.polys[i].outerLoop));
        for (const auto hole : geometry.polys[i].holeLoops)
            std::printf(",%d", int(hole));
        std::printf("\n");
    }
    for (std::size_t j = 0; j < geometry.loops.size(); ++j) {
        std::printf("\t edge loop %d vertices: ", int(j));
        const char* separator = "";
        for (const auto& vertex : geometry.loops[j]) {
            std::printf("%s%a,%a", separator, vertex.x, vertex.y);
            separator = " ";
        }
        std::printf("\n");
    }
}

// Sorts the polygons by their first sample and walks through them once, closing a region when the
// next polygon starts too late after the one before it. Without polygons the result is empty.
std::vector<std::shared_ptr<Region>> Region::SplitByTime(const std::shared_ptr<const Region>& source,
                                                         std::uint32_t gap) {
    struct Span {
        const PolygonSet::Poly* poly;
        std::uint64_t first;
        std::uint64_t last;
    };

    const auto& geometry = source->geometry;
    std::vector<Span> spans;
    for (const auto& poly : geometry.polys) {
        const auto x = BoundsOf(geometry.loops[poly.outerLoop]).x;
        spans.push_back({&poly, ToSample(std::ceil(x.minimum)), ToSample(std::floor(x.maximum))});
    }
    // Stable, so that polygons with the same start keep their order from the source.
    std::stable_sort(spans.begin(), spans.end(),
                     [](const Span& a, const Span& b) { return a.first < b.first; });

    std::vector<std::shared_ptr<Region>> regions;
    for (auto next = spans.begin(); next != spans.end();) {
        PolygonSet group;
        // Copies a loop and returns its index within the group, as the indices of the source do
        // not hold there.
        const auto append = [&](std::uint32_t loop) {
            group.loops.push_back(geometry.loops[loop]);
            return static_cast<std::uint32_t>(group.loops.size() - 1);
        };
        do {
            PolygonSet::Poly poly;
            poly.outerLoop = append(next->poly->outerLoop);
            for (const auto hole : next->poly->holeLoops)
                poly.holeLoops.push_back(append(hole));
            group.bounds.Include(group.loops[poly.outerLoop]);
            group.polys.push_back(std::move(poly));
            // From here on, next[-1] is the polygon just added. The first comparison also keeps
            // the unsigned subtraction from wrapping when the two overlap. After a polygon that
            // ends at sample 99, one that starts at 110 is 11 away: it joins with a gap of 11, not
            // of 10.
            ++next;
        } while (next != spans.end() && (next->first <= next[-1].last || next->first - next[-1].last <= gap));
        regions.push_back(std::make_shared<Region>(std::move(group), source->GetTimeMs()));
    }
    return regions;
}

float Region::ComputeResolutionScale(const Region& region, float sampleRate) {
    if (!region.HasPolygons())
        return 0.05f;

    // The shortest span of time against the narrowest band.
    float shortness = 1;
    float narrowness = 1;
    for (const auto& poly : region.geometry.polys) {
        const auto box = BoundsOf(region.geometry.loops[poly.outerLoop]);
        const double width = box.x.minimum > box.x.maximum ? 0 : box.x.maximum - box.x.minimum;
        // At 48000 Hz, 38400 samples or more count as 1 and 3840 as 10. A width of 0 gives
        // infinity.
        shortness = std::max(shortness, static_cast<float>(double(sampleRate * 0.8f) / width));
        const double height = box.y.maximum - box.y.minimum;
        // 640 Hz or more count as 1 and 64 Hz as 10. No height, or a reversed range, gives
        // infinity.
        narrowness = std::max(narrowness, height >= 0 ? static_cast<float>(32 / (height * double(0.05f)))
                                                      : std::numeric_limits<float>::infinity());
    }
    // A narrower band raises the scale and a shorter time lowers it: 3840 samples at 48000 Hz by
    // 64 Hz give 10 * 0.05 / 10 = 0.05.
    const float scale = narrowness * 0.05f / shortness;
    // A region without any extent divides infinity by itself.
    return std::isnan(scale) ? 0.001f : std::clamp(scale, 0.001f, 2.0f);
}

} // namespace DSP
