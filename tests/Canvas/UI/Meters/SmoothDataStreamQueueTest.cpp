/*
 * Checks a queue of limited length that collects audio of named streams and hands it on in chunks
 * of equal size. Push emits chunks when the new frames do not fit or a flush is asked for, while
 * Append drops the oldest frames instead. The samples simply count upwards, so a lost, doubled or
 * swapped frame shows up as a wrong number.
 */
#include "Canvas/UI/Meters/SmoothDataStreamQueue.h"

#include <gmock/gmock.h>

#include <numeric>

using UI::SmoothDataStreamQueue;

namespace {

// Makes frames whose values continue counting from the last ones.
class Source {
public:
    // The views point into the samples of this object and all names share them, so they must be
    // used before the next call overwrites them.
    SmoothDataStreamQueue::StreamDataMap Make(std::uint32_t frames,
                                              const std::vector<String>& names = {"a"}) {
        samples.assign(frames, 0);
        std::iota(samples.begin(), samples.end(), next);
        next += static_cast<float>(frames);
        float* const channels[] = {samples.data()};
        SmoothDataStreamQueue::StreamDataMap views;
        for (const String& name : names)
            views.emplace(name, DSP::MultichannelBufferView<float>(1, frames, channels));
        return views;
    }

private:
    std::vector<float> samples;
    float next = 0;
};

} // namespace

TEST(SmoothDataStreamQueueTest, HandsOnWhatDoesNotFit) {
    struct Case {
        std::uint32_t pending, incoming;
        bool flush;
        std::uint32_t threshold, chunks, left;
    };

    // 250 + 100 frames exceed 300, so chunks of 17 go out until fewer than 50 are left: after 17
    // chunks 61 remain, after 18 it is 44. 250 frames fit and stay. A flush of 220 gives 12 chunks
    // and leaves 16, too few for another. 1000 new frames pass through although they exceed the
    // queue.
    for (const auto& [pending, incoming, flush, threshold, chunks, left] :
         {Case{250, 100, false, 50, 18, 44}, Case{150, 100, false, 50, 0, 250},
          Case{120, 100, true, 0, 12, 16}, Case{0, 1000, false, 50, 56, 48}}) {
        SmoothDataStreamQueue queue({300, {"a"}});
        Source source;
        queue.Append(source.Make(pending), {0, pending});
        std::uint32_t emitted = 0;
        // Counts on across chunks, so the seam between queued and new frames is checked too.
        float expected = 0;
        queue.Push(source.Make(incoming), flush, threshold, 17, [&](const auto& data) {
            ++emitted;
            EXPECT_EQ(data.at("a").GetFrames(), 17U);
            for (const float sample : data.at("a")[0])
                EXPECT_EQ(sample, expected++);
        });
        EXPECT_EQ(emitted, chunks);
        EXPECT_EQ(queue.GetPendingFrames(), left);
    }
}

TEST(SmoothDataStreamQueueTest, DropsTheOldest) {
    SmoothDataStreamQueue queue({300, {"a"}});
    Source source;
    // Returns the number of frames dropped: 100 of 400 here, then 50 more, so the oldest one left
    // is 150.
    EXPECT_EQ(queue.Append(source.Make(400), {0, 400}), 100U);
    EXPECT_EQ(queue.Append(source.Make(50), {0, 50}), 50U);
    const auto read = queue.Read(1000);
    EXPECT_EQ(read.at("a").GetFrames(), 300U);
    EXPECT_EQ(read.at("a")[0][0], 150);
    // Reading takes the frames out, so a second read finds none.
    EXPECT_EQ(queue.Read(10).at("a").GetFrames(), 0U);
}

TEST(SmoothDataStreamQueueTest, ChangesNothingWithoutAllStreams) {
    // A name given twice counts as one stream.
    SmoothDataStreamQueue queue({300, {"b", "a", "a"}});
    Source source;
    queue.Append(source.Make(10, {"a", "b"}), {0, 10});
    // "b" is missing, and the call fails before "a" has grown; otherwise the streams would no
    // longer be in step.
    EXPECT_THROW(queue.Append(source.Make(10, {"a"}), {0, 10}), std::out_of_range);
    EXPECT_EQ(queue.Read(100).at("a").GetFrames(), 10U);
}

TEST(SmoothDataStreamQueueTest, EndsWhenAChunkIsLongerThanTheQueue) {
    SmoothDataStreamQueue queue({5, {"a"}});
    Source source;
    int emitted = 0;
    // A queue of 5 frames can never hold a chunk of 17, so Push has to return without emitting
    // instead of waiting for one.
    queue.Push(source.Make(100), true, 0, 17, [&](const auto&) { ++emitted; });
    EXPECT_EQ(emitted, 0);
    EXPECT_EQ(queue.GetPendingFrames(), 5U);
}
