// Serves an instance's streams of meter results of one type.
#pragma once

#include "DSP/Meter/MeterResultProvider.h"
#include "DSP/Meter/MeterSubscriberSentry.h"
#include "IPC/Meters/MeterResultCodec.h"
#include "IPC/Meters/MeterStreamInfo.h"
#include "IPC/RemoteKVC/Delegates.h"

namespace RemoteKVC {

// Every batch is one event. Results can only be subscribed to.
template <typename Result>
class MeterPublish final : public PublishDelegate {
public:
    // Results flow from the provider's signal to onChange: each emission is encoded as one batch,
    // before the pointers it was given can go stale. An item that holds no provider of exactly
    // this result type gives no subscription.
    std::optional<Subscription> SubscribeWithCallback(const Controller::KVCAny& item,
                                                      ChangeCallback onChange) override {
        auto* const provider = Controller::GetKVCObject<DSP::Meter::MeterResultProvider<Result>>(item);
        if (!provider)
            return {};
        // The connection is made through this tracker, so it has to outlive the call; Hold takes
        // it along.
        const auto tracker = std::make_shared<Tracker>();
        provider->GetResultsSignal().Connect(
            *tracker, [onChange = std::move(onChange)](const std::vector<Result*>& results) {
                MeterBatch batch;
                for (const Result* const result : results)
                    batch.push_back(EncodeResult(*result));
                onChange(EncodeBatch(batch));
            });
        // A snapshot for the subscriber's metadata. The callback carries results only, so later
        // changes of these properties don't travel with it.
        const MeterStreamInfo info{provider->GetName(),
                                   static_cast<std::uint32_t>(provider->GetChannelConfig()),
                                   provider->GetSampleRate(), provider->GetDecimationFactor()};
        return Subscription{std::make_shared<Hold>(tracker, provider), info.Encode()};
    }

    bool SetValue(const Controller::KVCAny&, BytesView) override { return false; }

    std::optional<Bytes> GetValue(const Controller::KVCAny&) override { return {}; }

private:
    // What the subscriber's handle keeps for as long as the subscription lasts. Members are
    // destroyed in reverse order, so the sentry goes first and the tracker after it.
    struct Hold {
        Hold(std::shared_ptr<Tracker> slots, DSP::Meter::MeterResultDelegateBase* provider)
            : tracker(std::move(slots)), sentry(provider) {}

        const std::shared_ptr<Tracker> tracker;
        const DSP::Meter::MeterSubscriberSentry sentry;
    };
};

} // namespace RemoteKVC
