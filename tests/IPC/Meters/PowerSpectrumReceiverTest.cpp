#include "IPC/Meters/PowerSpectrumReceiver.h"

#include "support/RealtimeGuard.h"

#include <gmock/gmock.h>

#include <thread>

namespace {

using DSP::Meter::PowerSpectrumResult;
using IPC::PowerSpectrumReceiver;
using testing::ElementsAre;

class Source final : public PowerSpectrumReceiver::Provider {
public:
    ~Source() override { AnnounceDestruction(); }

    std::int32_t AddSubscriber() override { return ++subscriberCount; }

    std::int32_t RemoveSubscriber() override { return --subscriberCount; }

    String GetName() const override { return "Spectrum"; }

    DSP::ChannelConfig GetChannelConfig() const override { return {}; }

    float GetSampleRate() const override { return 48000; }

    std::uint32_t GetDecimationFactor() const override { return 1; }

    void Emit(std::int32_t position) {
        PowerSpectrumResult older;
        older.nSampleIdx = -1;
        PowerSpectrumResult newest;
        newest.nSampleIdx = position;
        newest.fPower.back() = static_cast<float>(position);
        results({&older, &newest});
    }

    int subscriberCount = 0;
};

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
        source.Emit(i);
    EXPECT_THAT(ReadAll(receiver), ElementsAre(0, 1, 2, 3, 4, 5, 6));
    source.Emit(10);
    EXPECT_THAT(ReadAll(receiver), ElementsAre(10));
}

TEST(PowerSpectrumReceiver, TellsPublishersApart) {
    const auto first = Util::VyxUUID::MakeRandom();
    const auto second = Util::VyxUUID::MakeRandom();
    std::optional<Source> source(std::in_place);
    Source other;
    PowerSpectrumReceiver receiver;
    receiver.Attach(first, *source);
    source->Emit(1);
    receiver.Attach(second, other);
    EXPECT_EQ(source->subscriberCount, 0);
    source->Emit(2);
    source.reset();
    other.Emit(3);
    receiver.Detach();
    EXPECT_EQ(other.subscriberCount, 0);
    other.Emit(4);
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
                inOrder =
                    inOrder && position > last && next.spectrum.fPower.back() == static_cast<float>(position);
                last = position;
            });
        violation = guard.Violation();
        done = true;
    });
    for (std::int32_t i = 0; !done; ++i)
        source.Emit(i);
    reader.join();
    EXPECT_TRUE(inOrder);
    EXPECT_EQ(violation, nullptr);
}

} // namespace
