// A host with one instance of the product.
#pragma once

#include "PluginCore/FakeHost.h"
#include "Product/Context/OrvelReverbContext.h"
#include "Product/DSP/DSPSet.h"

namespace OrvelReverb {

class ProductHost : public TestSupport::FakeHost {
public:
    // Started, unless the test has something to do before.
    explicit ProductHost(bool starts = true) {
        if (starts)
            Call(5, ui);
    }

    OrvelReverbContext& GetContext() { return static_cast<OrvelReverbContext&>(GetPlugin().GetContext()); }

    Controller::KeyValueCodingMap& GetValues() { return GetContext().GetValues(); }

    DSPSet& GetSet();

    // Processes 512 frames of noise from that position of the timeline.
    void Play(std::int64_t position);
    // Lets all instances of the process do their idle work.
    static void Idle();

    void SetSampleRate(float rate) {
        HostRecords::AudioConfiguration configuration{};
        configuration.sampleRate = rate;
        configuration.channelConfig = 1;
        EXPECT_EQ(Call(17, ui, &configuration), HostStatusOk);
    }
};

} // namespace OrvelReverb
