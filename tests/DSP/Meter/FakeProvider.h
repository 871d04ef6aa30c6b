// A source of meter results without a meter.
#pragma once

#include "DSP/Meter/MeterResultProvider.h"

template <typename Result>
class FakeProvider final : public DSP::Meter::MeterResultProvider<Result> {
public:
    // Announced here, while the provider is still whole and its base class not yet torn down.
    ~FakeProvider() override { this->AnnounceDestruction(); }

    std::int32_t AddSubscriber() override { return ++subscriberCount; }

    std::int32_t RemoveSubscriber() override { return --subscriberCount; }

    String GetName() const override { return "Fake"; }

    DSP::ChannelConfig GetChannelConfig() const override { return DSP::ChannelConfig::Stereo; }

    float GetSampleRate() const override { return 48000; }

    std::uint32_t GetDecimationFactor() const override { return 4; }

    // The pointers lead into this batch and are void once the call returns, so a receiver has to
    // copy what it keeps.
    void Emit(std::vector<Result> batch) {
        std::vector<Result*> pointers;
        for (Result& result : batch)
            pointers.push_back(&result);
        EmitPointers(pointers);
    }

    // Passes the pointers on unchanged, so the caller must keep their targets alive during the
    // call.
    void EmitPointers(const std::vector<Result*>& batch) { this->results(batch); }

    void ChangeProperties() { this->propertiesChanged(); }

    int subscriberCount = 0;
};
