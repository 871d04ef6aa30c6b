/*
 * Feeds encoded batches into a MeterSubscriptionData and checks what its provider passes on. The
 * data is made from an encoded stream description; the fixture takes the provider from it and
 * notes the values of each emitted batch as one list. Batches get through only while a
 * MeterSubscriberSentry stands on the provider.
 */
#include "IPC/Meters/MeterSubscriber.h"

#include "DSP/Meter/MeterSubscriberSentry.h"
#include "DSP/Meter/SingleValueResult.h"
#include "IPC/Hex.h"

#include <gmock/gmock.h>

namespace {

using namespace RemoteKVC;
using DSP::Meter::SingleValueResult;
using Provider = DSP::Meter::MeterResultProvider<SingleValueResult>;
using testing::ElementsAre;

class MeterSubscriberTest : public testing::Test {
protected:
    MeterSubscriberTest() {
        provider.GetResultsSignal().Connect(tracker, [this](const std::vector<SingleValueResult*>& batch) {
            std::vector<float> values;
            for (const auto* const result : batch)
                values.push_back(result->value);
            heard.push_back(values);
            // Feeds the second batch in from within the report of the first; the size check keeps
            // the nested report from doing so again.
            if (heard.size() == 1 && !nextBatch.empty())
                data.OnEvent(nextBatch);
        });
    }

    static IPC::Bytes Batch(std::initializer_list<float> values) {
        MeterBatch batch;
        for (const float value : values) {
            SingleValueResult result;
            result.value = value;
            batch.push_back(EncodeResult(result));
        }
        return EncodeBatch(batch);
    }

    MeterSubscriptionData<SingleValueResult> data{MeterStreamInfo{"Level", 1, 44100, 1}.Encode()};
    // Taken from data, so it has to be declared after it.
    Provider& provider = *Controller::GetKVCObject<Provider>(data.GetValue());
    const Tracker tracker;
    std::vector<std::vector<float>> heard;
    IPC::Bytes nextBatch;
};

TEST_F(MeterSubscriberTest, EmitsWholeBatchesToThoseWhoWantThem) {
    data.OnEvent(Batch({1}));
    const DSP::Meter::MeterSubscriberSentry sentry(&provider);
    data.OnEvent(Batch({2, 3}));
    // c1 has no meaning in MessagePack. Both results become fresh ones with value 0, but the batch
    // around them is well formed and is emitted, unlike the ones below.
    data.OnEvent(FromHex("92 c4 00 c4 01 c1")); // malformed results are empty ones
    for (const char* bytes : {"", "80", "05", "91 05"})
        data.OnEvent(FromHex(bytes));
    EXPECT_THAT(heard, ElementsAre(ElementsAre(2, 3), ElementsAre(0, 0)));
}

TEST_F(MeterSubscriberTest, KeepsABatchThatArrivesDuringAnother) {
    const DSP::Meter::MeterSubscriberSentry sentry(&provider);
    nextBatch = Batch({2, 3});
    data.OnEvent(Batch({1}));
    EXPECT_THAT(heard, ElementsAre(ElementsAre(1), ElementsAre(2, 3)));
}

TEST_F(MeterSubscriberTest, TellsWhenTheStreamHasChanged) {
    int changes = 0;
    provider.GetPropertiesChangedSignal().Connect(tracker, [&] { ++changes; });
    const auto reconnect = [this](const IPC::Bytes& metaData) {
        data.Disconnect();
        data.Reconnect(nullptr, metaData);
    };
    reconnect(MeterStreamInfo{"Level", 1, 44100, 1}.Encode());
    // Neither the same description nor an empty one counts as a change.
    reconnect({});
    EXPECT_EQ(changes, 0);
    reconnect(MeterStreamInfo{"Level", 1, 48000, 1}.Encode());
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(provider.GetSampleRate(), 48000);
    EXPECT_EQ(provider.GetName(), "Level");
}

} // namespace
