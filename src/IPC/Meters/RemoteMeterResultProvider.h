// Another instance's stream of meter results, as a provider for this one's consumers.
#pragma once

#include "DSP/Meter/MeterResultProvider.h"
#include "IPC/Meters/MeterStreamInfo.h"

#include <algorithm>

namespace RemoteKVC {

// Emits only the typed signal.
template <typename Result>
class RemoteMeterResultProvider final : public DSP::Meter::MeterResultProvider<Result> {
public:
    explicit RemoteMeterResultProvider(MeterStreamInfo streamInfo) : info(std::move(streamInfo)) {}

    ~RemoteMeterResultProvider() override { this->AnnounceDestruction(); }

    std::int32_t AddSubscriber() override { return ++subscriberCount; }

    std::int32_t RemoveSubscriber() override {
        subscriberCount = std::max(subscriberCount - 1, 0);
        return subscriberCount;
    }

    bool HasSubscribers() const { return subscriberCount > 0; }

    String GetName() const override { return info.dataStreamName; }

    DSP::ChannelConfig GetChannelConfig() const override { return DSP::ChannelConfig(info.channelConfig); }

    float GetSampleRate() const override { return info.samplingRate; }

    std::uint32_t GetDecimationFactor() const override { return info.decimationFactor; }

    void SetInfo(const MeterStreamInfo& newInfo) {
        if (newInfo == info)
            return;
        info = newInfo;
        this->propertiesChanged();
    }

    void Emit(const std::vector<Result*>& batch) { this->results(batch); }

private:
    MeterStreamInfo info;
    std::int32_t subscriberCount = 0;
};

} // namespace RemoteKVC
