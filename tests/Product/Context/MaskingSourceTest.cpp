#include "Product/Context/MaskingSource.h"

#include "Controller/BoolParam.h"
#include "DSP/Meter/Listener.h"
#include "DSP/Meter/LoudnessResult.h"
#include "Platform/Base/MainLock.h"
#include "Product/Context/ProductHost.h"
#include "support/PeerProcess.h"

#include <gmock/gmock.h>

#include <csignal>
#include <mutex>
#include <thread>

namespace OrvelReverb {

namespace {

using testing::ElementsAre;

// An instance whose editor shows the masking.
class ShownInstance {
public:
    ShownInstance() {
        const std::lock_guard lock(Platform::MainLock::Get());
        host.GetContext().OnEditorOpened();
        Listen();
    }

    ~ShownInstance() {
        const std::lock_guard lock(Platform::MainLock::Get());
        listener.reset();
        host.GetContext().OnEditorClosed();
    }

    void Reopen() {
        const std::lock_guard lock(Platform::MainLock::Get());
        host.GetContext().OnEditorClosed();
        host.GetContext().OnEditorOpened();
    }

    void SetSampleRate(float rate) {
        listener.reset();
        host.SetSampleRate(rate);
        Listen();
    }

    void Select(const String& source) {
        const std::lock_guard lock(Platform::MainLock::Get());
        host.GetContext().GetMaskingSource().GetSelection().Set(source);
    }

    String GetIdentity() { return *GetState().GetString("PluginUUID"); }

    Util::TypedDictionary GetState() {
        const std::lock_guard lock(Platform::MainLock::Get());
        return host.GetContext().GetState();
    }

    std::vector<std::string> GetChoices() {
        const std::lock_guard lock(Platform::MainLock::Get());
        std::vector<std::string> names;
        for (const auto& choice : host.GetContext().GetMaskingSource().GetChoices().GetValue())
            names.push_back(choice.name.GetBytes());
        return names;
    }

    // Those since the last call.
    std::size_t CountResults() {
        const auto count = listener->results.size();
        listener->results.clear();
        return count;
    }

    ProductHost host;

private:
    using Loudness = Listener<DSP::Meter::LoudnessResult>;

    void Listen() {
        const auto stream = host.GetValues().ValueForKeyPath("meter.MaskingMeter.Masking Amount");
        listener.emplace(*Controller::GetKVCObject<Loudness::Provider>(stream));
    }

    std::optional<Loudness> listener;
};

class MaskingSourceTest : public testing::Test {
protected:
    // The instances play the same stretch.
    void Play(std::initializer_list<ShownInstance*> instances) {
        for (int i = 0; i < 60; ++i, position += 512) {
            for (auto* instance : instances)
                instance->host.Play(position);
            if (i % 4 == 3)
                ProductHost::Idle();
        }
    }

    std::int64_t position = 0;
};

TEST_F(MaskingSourceTest, InstancesMaskEachOther) {
    ShownInstance first;
    std::optional<ShownInstance> second(std::in_place);
    EXPECT_THAT(first.GetChoices(), ElementsAre("Dry vs. Wet", "Halvern 2"));
    EXPECT_THAT(second->GetChoices(), ElementsAre("Dry vs. Wet", "Halvern"));
    Play({&first, &*second});
    EXPECT_EQ(first.CountResults(), 0u);

    first.Select(second->GetIdentity());
    second->Select(first.GetIdentity());
    Play({&first, &*second});
    EXPECT_GT(first.CountResults(), 30u);
    EXPECT_GT(second->CountResults(), 30u);

    position = std::int64_t(1) << 31; // after half a day, where the numbers between instances wrap around
    Play({&first, &*second});
    EXPECT_GT(first.CountResults(), 30u);
    EXPECT_GT(second->CountResults(), 30u);

    for (auto* instance : {&first, &*second}) {
        instance->SetSampleRate(44100);
        Play({&first, &*second});
        EXPECT_GT(first.CountResults(), 30u);
        EXPECT_GT(second->CountResults(), 30u);
    }

    // Closing a project and opening it again brings the source back.
    const auto saved = second->GetState();
    second.reset();
    EXPECT_THAT(first.GetChoices(), ElementsAre("Dry vs. Wet"));
    EXPECT_EQ(first.GetState().GetString("SourcePluginUUID"), saved.GetString("PluginUUID"));
    Play({&first}); // uses up what has been received
    first.CountResults();
    Play({&first});
    EXPECT_EQ(first.CountResults(), 0u);
    second.emplace();
    second->host.GetContext().SetState(saved);
    Play({&first, &*second});
    EXPECT_GT(first.CountResults(), 30u);
    EXPECT_GT(second->CountResults(), 30u);

    first.Select(MaskingSource::dryVsWet);
    first.Reopen();
    Play({&first});
    EXPECT_GT(first.CountResults(), 30u);
}

TEST_F(MaskingSourceTest, TakesSpectraOfAnotherProcess) {
    ShownInstance instance;
    PeerProcess peer;
    const String identity(peer.Ask("uuid").substr(5));
    peer.Ask("publish string maskingmeter.name beta");
    peer.Ask("publish spectrum maskingmeter.powerSpectrum");
    const std::pair<const char*, std::size_t> versions[] = {{"2.0.0", 1}, {"", 1}, {"1.4.2", 2}};
    peer.Ask("publish string maskingmeter.version");
    for (const auto& [version, choiceCount] : versions) {
        peer.Ask(std::string("change maskingmeter.version ") + version);
        instance.Reopen();
        EXPECT_EQ(instance.GetChoices().size(), choiceCount) << version;
    }

    instance.Select(identity);
    for (; position < 60 * 512; position += 512) {
        const auto command = "emit maskingmeter.powerSpectrum " + std::to_string(position) + " 0.5";
        EXPECT_EQ(peer.Ask(command), "emitted to 1");
        instance.host.Play(position);
        ProductHost::Idle();
    }
    ProductHost::Idle();
    EXPECT_GT(instance.CountResults(), 30u);

    peer.Signal(SIGKILL);
    for (int i = 0; i < 1000 && instance.GetChoices().size() > 1; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_THAT(instance.GetChoices(), ElementsAre("Dry vs. Wet"));
    EXPECT_EQ(instance.GetState().GetString("SourcePluginUUID"), identity);
    Play({&instance});
}

} // namespace

} // namespace OrvelReverb
