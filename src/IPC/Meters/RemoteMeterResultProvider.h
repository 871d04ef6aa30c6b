// Another instance's stream of meter results, as a provider for this one's consumers.
#pragma once

#include "DSP/Meter/MeterResultProvider.h"
#include "IPC/Meters/MeterStreamInfo.h"

#include <algorithm>
#include <deque>

namespace RemoteKVC {

// Emits only the typed signal.
template <typename Result>
class RemoteMeterResultProvider final : public DSP::Meter::MeterResultProvider<Result> {
public:
    explicit RemoteMeterResultProvider(MeterStreamInfo streamInfo) : info(std::move(streamInfo)) {}

    // Called here and not left to a base class, while this object is still whole for those who
    // react.
    ~RemoteMeterResultProvider() override { this->AnnounceDestruction(); }

    std::int32_t AddSubscriber() override { return ++subscriberCount; }

    // Stops at zero, so a surplus removal can't make a later subscriber go unnoticed by
    // HasSubscribers.
    std::int32_t RemoveSubscriber() override {
        subscriberCount = std::max(subscriberCount - 1, 0);
        return subscriberCount;
    }

    bool HasSubscribers() const { return subscriberCount > 0; }

    String GetName() const override { return info.dataStreamName; }

    DSP::ChannelConfig GetChannelConfig() const override { return DSP::ChannelConfig(info.channelConfig); }

    float GetSampleRate() const override { return info.samplingRate; }

    std::uint32_t GetDecimationFactor() const override { return info.decimationFactor; }

    // A reconnect often brings the same description, which is then not announced. The new one is
    // stored before the signal, so handlers that ask the getters see it.
    void SetInfo(const MeterStreamInfo& newInfo) {
        if (newInfo == info)
            return;
        info = newInfo;
        this->propertiesChanged();
    }

    // A receiver may bring about the next batch, which waits until all have received this one.
    void Emit(std::vector<Result> batch) {
        pending.push_back(std::move(batch));
        // An emission is already under way further up the stack, and its loop will take this batch
        // when the current one is through. All receivers thus get batches in order.
        if (pending.size() > 1)
            return;
        // Also runs when a receiver throws; a batch left behind would make every later Emit return
        // early.
        const Util::ScopeGuard end([this] { pending.clear(); });
        for (; !pending.empty(); pending.pop_front()) {
            std::vector<Result*> pointers;
            for (Result& result : pending.front())
                pointers.push_back(&result);
            this->results(pointers);
        }
    }

private:
    MeterStreamInfo info;
    std::int32_t subscriberCount = 0;
    // The front is the batch being emitted. A deque, since appending to it leaves references to
    // its elements valid, and receivers hold pointers into the front one.
    std::deque<std::vector<Result>> pending;
};

} // namespace RemoteKVC
