#include "DSP/Element/Element.h"
#include "DSP/Meter/MeterResultDelegateBase.h"
#include "Product/Context/ProductHost.h"
#include "Product/DSP/Equalizer/LearnerProcessor.h"
#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

namespace OrvelReverb {

namespace {

class RealtimeTest : public testing::Test {
protected:
    void SubscribeToAllMeters() {
        for (const auto& [elementName, element] : host.GetSet().GetElements())
            for (const auto& [name, object] : element->GetNameMap())
                if (auto* const meter = dynamic_cast<DSP::Meter::MeterResultDelegateBase*>(object)) {
                    meter->AddSubscriber();
                    ++meterCount;
                }
    }

    void Set(const char* element, const char* param, const DSP::ParamValueVariant& value) {
        host.GetSet().GetElement(element)->SetParamByName(Plugin::Side::UI, param, value);
    }

    // The next parameter, at another value each time round.
    void Automate(unsigned step) {
        const auto count = static_cast<unsigned>(parameters.size());
        const auto& range = parameters[step % count];
        const float share = static_cast<float>(step / count % 3) / 2;
        HostRecords::Value value{step % count, range.minimum + share * (range.maximum - range.minimum)};
        host.Call(11, ProductHost::audio, &value);
    }

    std::vector<HostParameterInfo> GetParameters() {
        std::uint32_t count = 0;
        host.Call(8, ProductHost::ui, &count);
        std::vector<HostParameterInfo> infos(count);
        HostRecords::InfoList<HostParameterInfo> list{count, infos.data()};
        host.Call(9, ProductHost::ui, &list);
        return infos;
    }

    ProductHost host;
    const std::vector<HostParameterInfo> parameters = GetParameters();
    int meterCount = 0;
};

// The processing lock, which each block takes, is the one that is allowed.
TEST_F(RealtimeTest, NeitherAllocatesNorLocksInABlock) {
    SubscribeToAllMeters();
    EXPECT_GT(meterCount, 10);
    Set("OutputElement", "ProcessDryPowerSpectrum", true);
    constexpr int blocks = 700; // for both learners to come to an end
    for (const bool automated : {false, true}) {
        for (const char* equalizer : {"PreEqualizer", "PostEqualizer"})
            Set(equalizer, "LearnState", static_cast<unsigned>(LearnState::WaitingForAudio));
        for (int i = 0; i < blocks; ++i) {
            const char* violation = nullptr;
            {
                const TestSupport::RealtimeGuard guard(*host.GetPlugin().GetProcessingLock());
                if (automated)
                    Automate(static_cast<unsigned>(i));
                host.Play(512 * i);
                violation = guard.Violation();
            }
            ASSERT_EQ(violation, nullptr) << violation << " in block " << i;
            if (i % 10 == 0)
                ProductHost::Idle();
        }
        // Automation may well have bypassed the equaliser, which forgets what it learns.
        if (!automated) {
            const auto state =
                host.GetSet().GetElement("PreEqualizer")->GetParamByName(Plugin::Side::UI, "LearnState");
            EXPECT_EQ(std::get<unsigned>(state), static_cast<unsigned>(LearnState::DidLearn));
        }
    }
}

} // namespace

} // namespace OrvelReverb
