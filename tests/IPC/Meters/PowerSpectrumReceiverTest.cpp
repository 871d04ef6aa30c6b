/*
 * Checks the queue that carries spectra from a meter provider to a reader, which may be on another
 * thread. Emit sends a batch through a fake source, an attached PowerSpectrumReceiver keeps its
 * newest spectrum, and ReadSpectrum hands the kept ones to a callback, oldest first, returning
 * false when none is left. Each spectrum carries its position in the last fPower element as well,
 * so a half-written one would show.
 */
#include "IPC/Meters/PowerSpectrumReceiver.h"

#include "DSP/Meter/FakeProvider.h"
#include "support/RealtimeGuard.h"

#include <gmock/gmock.h>

#include <thread>

namespace {

using DSP::Meter::PowerSpectrumResult;
using IPC::PowerSpectrumReceiver;
using testing::ElementsAre;

using Source = FakeProvider<PowerSpectrumResult>;

// The newest of a batch counts.
void Emit(Source& source, std::int32_t position) {
    std::vector<PowerSpectrumResult> batch(2);
    batch[1].nSampleIdx = position;
    batch[1].fPower.back() = static_cast<float>(position);
    source.Emit(std::move(batch));
}

std::vector<std::int32_t> ReadAll(PowerSpectrumReceiver& receiver) {
    std::vector<std::int32_t> positions;
    while (receiver.ReadSpectrum([&](const PowerSpectrumReceiver::ReceivedSpectrum& received) {
        EXPECT_EQ(received.spectrum.fPower.back(), static_cast<float>(received.spectrum.nSampleIdx));
        positions.push_back(received.spectrum.nSampleIdx);
    })) {
    }
    return positions;
}

TEST(PowerSpectrumReceiver, KeepsTheOldestWhenNobodyReads) {
    Source source;
    PowerSpectrumReceiver receiver;
    EXPECT_FALSE(receiver.IsActive());
    receiver.Attach({}, source);
    EXPECT_TRUE(receiver.IsActive());
    for (int i = 0; i < 9; ++i)
        Emit(source, i);
    // Of nine spectra the first seven stay, and 7 and 8 are lost. Reading makes room again, so 10
    // gets in.
    EXPECT_THAT(ReadAll(receiver), ElementsAre(0, 1, 2, 3, 4, 5, 6));
    Emit(source, 10);
    EXPECT_THAT(ReadAll(receiver), ElementsAre(10));
}

TEST(PowerSpectrumReceiver, TellsPublishersApart) {
    const auto first = Util::VyxUUID::MakeRandom();
    const auto second = Util::VyxUUID::MakeRandom();
    std::optional<Source> source(std::in_place);
    Source other;
    PowerSpectrumReceiver receiver;
    receiver.Attach(first, *source);
    Emit(*source, 1);
    receiver.Attach(second, other);
    EXPECT_EQ(source->subscriberCount, 0);
    Emit(*source, 2);
    // By attaching to the second source the receiver has let go of this one, so it may be
    // destroyed.
    source.reset();
    Emit(other, 3);
    receiver.Detach();
    EXPECT_EQ(other.subscriberCount, 0);
    Emit(other, 4);
    // Read after Detach: what was kept stays readable, each with the UUID given at its Attach.
    std::vector<Util::VyxUUID> sources;
    while (receiver.ReadSpectrum([&](const auto& received) { sources.push_back(received.source); })) {
    }
    EXPECT_THAT(sources, ElementsAre(first, second));
}

TEST(PowerSpectrumReceiver, HandsOverBetweenThreadsWithoutWaiting) {
    Source source;
    PowerSpectrumReceiver receiver;
    receiver.Attach({}, source);
    std::atomic<bool> done = false;
    bool inOrder = true;
    const char* violation = nullptr;
    std::thread reader([&] {
        const TestSupport::RealtimeGuard guard;
        std::int32_t last = -1;
        for (int received = 0; received < 1000;)
            received += receiver.ReadSpectrum([&](const PowerSpectrumReceiver::ReceivedSpectrum& next) {
                const auto position = next.spectrum.nSampleIdx;
                // Positions may skip, since spectra are lost while the queue is full, but they
                // must rise.
                inOrder =
                    inOrder && position > last && next.spectrum.fPower.back() == static_cast<float>(position);
                last = position;
            });
        violation = guard.Violation();
        done = true;
    });
    // How many get lost is not known beforehand, so this sends until the reader has its 1000.
    for (std::int32_t i = 0; !done; ++i)
        Emit(source, i);
    reader.join();
    EXPECT_TRUE(inOrder);
    EXPECT_EQ(violation, nullptr);
}

} // namespace
