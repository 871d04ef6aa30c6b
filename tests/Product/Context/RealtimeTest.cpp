/*
 * Plays audio through two instances that mask each other, with meters subscribed and both
 * equalisers learning, and fails as soon as a block or a parameter change breaks the realtime
 * guard. A first pass leaves the parameters alone so that the learners can finish; a second one
 * changes a parameter before each block. Between blocks the idle work runs now and then, outside
 * the guard.
 */
#include "DSP/Element/Element.h"
#include "DSP/Meter/MeterResultDelegateBase.h"
#include "Product/Context/ShownInstance.h"
#include "Product/DSP/Equalizer/LearnerProcessor.h"
#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

namespace OrvelReverb {

namespace {

class RealtimeTest : public testing::Test {
protected:
    // Finds the meters among all named objects of the elements by a dynamic cast. The
    // subscriptions are kept to the end, so that the meters have someone to work for.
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

    // Sets the next parameter, to another value each time round.
    void Automate(unsigned step) {
        const auto count = static_cast<unsigned>(parameters.size());
        const auto& range = parameters[step % count];
        // With 100 parameters, steps 0 to 99 set the minimum (share 0), 100 to 199 the middle
        // (0.5) and 200 to 299 the maximum (1). Step 205 thus sets parameter 5 to its maximum.
        const float share = static_cast<float>(step / count % 3) / 2;
        HostRecords::Value value{step % count, range.minimum + share * (range.maximum - range.minimum)};
        const TestSupport::RealtimeGuard guard(*host.GetPlugin().GetProcessingLock());
        EXPECT_EQ(host.Call(11, ProductHost::audio, &value), HostStatusOk);
        EXPECT_STREQ(guard.Violation(), nullptr) << range.name;
    }

    // Asks twice: first for the count, then for the infos, which the host call writes into a
    // vector of that size.
    std::vector<HostParameterInfo> GetParameters() {
        std::uint32_t count = 0;
        host.Call(8, ProductHost::ui, &count);
        std::vector<HostParameterInfo> infos(count);
        HostRecords::InfoList<HostParameterInfo> list{count, infos.data()};
        host.Call(9, ProductHost::ui, &list);
        return infos;
    }

    // The order of the members matters: the parameters are read through the host reference, which
    // needs the shown instance.
    ShownInstance shown;
    ShownInstance neighbour;
    ProductHost& host = shown.host;
    const std::vector<HostParameterInfo> parameters = GetParameters();
    int meterCount = 0;
};

// Each block is played under a guard that allows only the processing lock.
TEST_F(RealtimeTest, NeitherAllocatesNorWaitsInABlock) {
    constexpr const char* equalizers[] = {"PreEqualizer", "PostEqualizer"};
    SubscribeToAllMeters();
    EXPECT_GT(meterCount, 10);
    shown.Select(neighbour.GetIdentity());
    neighbour.Select(shown.GetIdentity());
    Set("OutputElement", "ProcessDryPowerSpectrum", true);
    std::int64_t position = 0;
    for (const bool automated : {false, true}) {
        // Started again for each pass, since the first one leaves the learners finished.
        for (const char* equalizer : equalizers)
            Set(equalizer, "LearnState", static_cast<unsigned>(LearnState::WaitingForAudio));
        // Enough for each parameter to take its three values, or for both learners to finish.
        const auto blocks = automated ? 3 * parameters.size() : 700;
        // The position runs on across both passes, so the timeline never jumps back. The loop ends
        // at the first failure, which would otherwise be repeated for hundreds of blocks.
        for (unsigned i = 0; i < blocks && !HasFailure(); ++i, position += 512) {
            if (automated)
                Automate(i);
            host.Play(position);
            if (i < 100) // later its spectra are missing
                neighbour.host.Play(position);
            if (i % 10 == 0)
                ProductHost::Idle();
        }
        // Counting also clears the results, so each pass has to deliver its own.
        EXPECT_GT(shown.CountResults(), 30u);
        EXPECT_GT(neighbour.CountResults(), 30u);
        // Automation may well have bypassed the equalisers, which forget what they learn.
        if (automated)
            continue;
        for (const char* equalizer : equalizers) {
            const auto state =
                host.GetSet().GetElement(equalizer)->GetParamByName(Plugin::Side::UI, "LearnState");
            EXPECT_GE(std::get<unsigned>(state), static_cast<unsigned>(LearnState::DidLearn)) << equalizer;
        }
    }
}

} // namespace

} // namespace OrvelReverb
