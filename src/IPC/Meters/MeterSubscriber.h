// Mirrors other instances' streams of meter results of one type.
#pragma once

#include "IPC/Meters/MeterResultCodec.h"
#include "IPC/Meters/RemoteMeterResultProvider.h"
#include "IPC/RemoteKVC/Delegates.h"

namespace RemoteKVC {

// The provider stays while the other instance is away. Results that nobody wants aren't decoded.
template <typename Result>
class MeterSubscriptionData final : public SubscriberDelegate::SubscriptionData {
public:
    // Unreadable metadata doesn't fail the subscription: the provider starts with an empty name
    // and zeros, until Reconnect brings a readable description.
    explicit MeterSubscriptionData(BytesView metaData)
        : provider(MeterStreamInfo::Decode(metaData).value_or(MeterStreamInfo())) {}

    // Points into this object, so the value is good only as long as the subscription data lives.
    Controller::KVCAny GetValue() override { return Controller::MakeKVCAny(&provider); }

    // Consumers keep the same provider with its last description, and just get no batches
    // meanwhile.
    void Disconnect() override {}

    // Unreadable metadata leaves the old description in place. The new connection isn't kept,
    // since results arrive through OnEvent.
    void Reconnect(std::shared_ptr<SubscriberDelegate::SubscriptionConnection>, BytesView metaData) override {
        if (const auto info = MeterStreamInfo::Decode(metaData))
            provider.SetInfo(*info);
    }

    // An unreadable batch is dropped whole, but an unreadable result within a batch becomes a
    // default one and keeps its place: of 3 results with the second malformed, still 3 are
    // emitted.
    void OnEvent(BytesView eventData) override {
        const auto batch = provider.HasSubscribers() ? DecodeBatch(eventData) : std::nullopt;
        if (!batch)
            return;
        std::vector<Result> results;
        results.reserve(batch->size());
        for (const Bytes& bytes : *batch)
            results.push_back(DecodeResult<Result>(bytes));
        provider.Emit(std::move(results));
    }

private:
    RemoteMeterResultProvider<Result> provider;
};

// There are no single values.
template <typename Result>
class MeterSubscriber final : public SubscriberDelegate {
public:
    // Streams deliver their results as events, so there is nothing to decode or encode here.
    Controller::KVCAny DecodeValue(BytesView) override { return {}; }

    Bytes EncodeValue(const Controller::KVCAny&) override { return {}; }

    std::shared_ptr<SubscriptionData> CreateSubscriptionData(std::shared_ptr<SubscriptionConnection>,
                                                             BytesView metaData) override {
        return std::make_shared<MeterSubscriptionData<Result>>(metaData);
    }
};

} // namespace RemoteKVC
