/*
 * Leaves one source and one sink registered out of two each, asks for every pairing of them, and
 * counts who would receive from each source.
 */
#include "SharedData/Registry.h"

#include <gtest/gtest.h>

namespace {

TEST(SharedDataRegistry, SubscribesOnlyWhatIsStillThere) {
    constexpr std::uint32_t source = 1, sink = 2, oldSource = 3, oldSink = 4;
    SharedData::Registry registry("test");
    const auto ignoreEvent = [](std::uint32_t, std::int32_t, void*) {};
    for (const std::uint32_t number : {sink, oldSink})
        registry.AddSink(number, ignoreEvent, nullptr);
    for (const std::uint32_t number : {source, oldSource})
        registry.AddSource(number);
    registry.RemoveSink(oldSink);
    registry.RemoveSource(oldSource);

    const auto countReceivers = [&registry](std::uint32_t number) {
        int count = 0;
        registry.ForEachReceiver(number, [&count](const auto&) { ++count; });
        return count;
    };
    // Of the four pairs only 1 to 2 has both ends left; Subscribe has to pass over the other
    // three, which name a removed number.
    for (const std::uint32_t wantedSource : {source, oldSource})
        for (const std::uint32_t wantedSink : {sink, oldSink})
            registry.Subscribe(wantedSource, wantedSink, {});
    EXPECT_EQ(countReceivers(source), 1);
    EXPECT_EQ(countReceivers(oldSource), 0);
}

} // namespace
