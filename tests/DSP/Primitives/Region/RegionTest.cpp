/*
 * Checks regions, polygons over time in samples and frequency in hertz, built here mostly from
 * plain rectangles. The tests cover the sample range a region takes up, whether it spans the whole
 * band, splitting it at gaps in time, moving and comparing, the bytes it writes, and the
 * resolution it asks for. The helper fills loops, polygons and bounds together, since a region
 * relies on all three agreeing.
 */
#include "DSP/Primitives/Region/Region.h"

#include "VyxBase/Util/FileStream.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

using DSP::PolygonSet;
using DSP::Region;

struct Span {
    double first, last;
};

// Makes one polygon for each span, naming its outer loop by the index that loop is about to get.
// The default band of 0 to 24000 Hz is everything up to half of the 48000 Hz rate used below.
// Loops are closed by repeating the first point.
PolygonSet rectangles(std::initializer_list<Span> spans, double low = 0, double high = 24000) {
    PolygonSet set;
    for (const auto& [x0, x1] : spans) {
        set.polys.push_back({std::uint32_t(set.loops.size()), {}});
        set.loops.push_back({{x0, low}, {x1, low}, {x1, high}, {x0, high}, {x0, low}});
        // The loops are pushed directly, so the bounds have to be widened by hand.
        set.bounds.Include(set.loops.back());
    }
    return set;
}

TEST(Region, CoversTheSamplesInsideItsBounds) {
    const Region region(rectangles({{-3.5, 10.2}}));
    // The start is clipped to 0 and 10.2 is cut to 10; both ends count, which makes 11 samples.
    EXPECT_EQ(region.GetSampleRange(), (value_range<std::uint64_t>{0, 10}));
    EXPECT_EQ(region.GetSampleCount(), 11u);

    const Region empty;
    // An empty range is written with its minimum above its maximum, so that 0 - 1 + 1 gives no
    // samples.
    EXPECT_EQ(empty.GetSampleRange(), (value_range<std::uint64_t>{1, 0}));
    EXPECT_EQ(empty.GetSampleCount(), 0u);
    EXPECT_FALSE(empty.HasPolygons());
}

TEST(Region, TellsWhetherBandsNeedSplitting) {
    // The two questions differ at the edges: from -1 to 25000 Hz a rectangle still covers the full
    // band, but is not full band only. An empty region is the other way round, and two full-height
    // rectangles are full band only without being one rectangle.
    const struct {
        PolygonSet set;
        bool rectangle, only;
    } cases[] = {
        {{}, false, true},
        {rectangles({{0, 9}}), true, true},
        {rectangles({{0, 9}, {20, 30}}), false, true},
        {rectangles({{0, 9}}, 0, 23999), false, false},
        {rectangles({{0, 9}}, -1, 25000), true, false},
        {rectangles({{0, 9}}, 1, 24000), false, false},
    };

    for (const auto& test : cases) {
        const Region region(test.set);
        EXPECT_EQ(region.IsFullBandRectangle(48000), test.rectangle) << &test - cases;
        EXPECT_EQ(region.IsFullBandOnly(48000), test.only) << &test - cases;
    }
}

TEST(Region, SplitsWhereTheGapIsWide) {
    // The gap from 99 to 150 is 51 samples, so a limit of 51 keeps the spans together and 50 parts
    // them. In the third case the spans are sorted by start and 900 is compared with the end of 10
    // to 20, not with the 1000 of the long span that covers both.
    const struct {
        std::initializer_list<Span> spans;
        std::uint32_t gap;
        std::vector<std::uint64_t> starts;
    } cases[] = {
        {{{150, 300}, {0, 99}}, 51, {0}},
        {{{150, 300}, {0, 99}}, 50, {0, 150}},
        {{{0, 1000}, {10, 20}, {900, 950}}, 0, {0, 900}}, // compared with the one before alone
        {{{500, 600}, {-100, 20}}, 0, {0, 500}},          // a negative start comes first
    };

    for (const auto& test : cases) {
        auto set = rectangles(test.spans);
        // The hole belongs to the first polygon listed. Splitting renumbers the loops, so each
        // part must point to its own copy; the x of 7 identifies the hole, and it has to turn up
        // exactly once.
        set.polys[0].holeLoops = {std::uint32_t(set.loops.size())};
        set.loops.push_back({{7, 7}, {8, 8}, {7, 7}});
        const auto parts = Region::SplitByTime(std::make_shared<const Region>(set, 12.5f), test.gap);
        std::vector<std::uint64_t> starts;
        std::size_t holes = 0;
        for (const auto& part : parts) {
            starts.push_back(part->GetSampleRange().minimum);
            EXPECT_EQ(part->GetTimeMs(), 12.5f);
            for (const auto& poly : part->GetGeometry().polys)
                for (const auto hole : poly.holeLoops) {
                    EXPECT_EQ(part->GetGeometry().loops[hole][0].x, 7);
                    ++holes;
                }
        }
        EXPECT_EQ(starts, test.starts);
        EXPECT_EQ(holes, 1u);
    }
}

TEST(Region, MovesAndCompares) {
    Region region(rectangles({{0, 10}}, 100, 200));
    const auto copy = region.Clone();
    EXPECT_TRUE(copy->IsEqual(region));
    // Samples 0 to 10 become 5 to 15 and 100 to 200 Hz become 50 to 150 Hz. These small whole
    // numbers are exact in floating point, so moving back restores equality.
    region.Translate(5, -50);
    EXPECT_FALSE(copy->IsEqual(region));
    EXPECT_EQ(region.GetSampleRange(), (value_range<std::uint64_t>{5, 15}));
    EXPECT_EQ(region.GetFrequencyRange(), (value_range<float>{50, 150}));
    region.Translate(-5, 50);
    EXPECT_TRUE(copy->IsEqual(region));
    region.SetTimeMs(1);
    EXPECT_FALSE(copy->IsEqual(region));

    Region empty;
    // Moving an empty region must not turn its inverted range into a real one.
    empty.Translate(5, 5);
    EXPECT_EQ(empty.GetSampleCount(), 0u);
}

TEST(Region, WritesItself) {
    TemporaryFolder folder;
    const FilePath path(String(folder / "region"));
    const Region region(rectangles({{1, 2}}, 3, 4), 5);
    {
        Util::FileStream file(path, Util::File::OpenMode::Write);
        EXPECT_TRUE(region.Serialize(file));
        // Closed before it is opened again, so that all bytes are there to be read.
        file.Close();
    }
    Util::FileStream file(path, Util::File::OpenMode::Read);
    // The header and counts take 4 + 1 + 4 + 4 + 4 = 17 bytes and five points of two doubles take
    // 80, which puts the polygons at byte 97; 12 more bytes make 109.
    EXPECT_EQ(file.GetSize(), 109u);
    EXPECT_EQ(file.Read<std::uint32_t>(), 0x00A7EA00u);
    EXPECT_EQ(file.Read<std::uint8_t>(), 0);
    EXPECT_EQ(file.Read<float>(), 5);
    EXPECT_EQ(file.Read<std::uint32_t>(), 1u);
    EXPECT_EQ(file.Read<std::uint32_t>(), 5u);
    EXPECT_EQ(file.Read<double>(), 1);
    EXPECT_EQ(file.Read<double>(), 3);
    file.Seek(97);
    EXPECT_EQ(file.Read<std::uint32_t>(), 1u);
    EXPECT_EQ(file.Read<std::uint64_t>(), 0u);

    EXPECT_FALSE(region.Serialize(file)); // open for reading only
}

TEST(Region, AsksForMoreResolutionTheNarrowerItIs) {
    EXPECT_FLOAT_EQ(Region::ComputeResolutionScale(Region(), 48000), 0.05f);
    EXPECT_FLOAT_EQ(Region::ComputeResolutionScale(Region(rectangles({{0, 48000}}, 0, 1280)), 48000), 0.05f);
    // 32 Hz wide: 32 / (32 * 0.05) * 0.05
    EXPECT_FLOAT_EQ(Region::ComputeResolutionScale(Region(rectangles({{0, 48000}}, 0, 32)), 48000), 1);
    // Inverse proportion from the 32 Hz case would give 32 here, so 2 is the upper limit.
    EXPECT_EQ(Region::ComputeResolutionScale(Region(rectangles({{0, 48000}}, 0, 1)), 48000), 2);
    // A region without any length in time gets a value of its own, far below the 0.05 of the empty
    // region.
    EXPECT_EQ(Region::ComputeResolutionScale(Region(rectangles({{5, 5}})), 48000), 0.001f);
}

} // namespace
