// Instances of the product in two processes, which mask each other and share the user's files.
#include "Controller/BoolParam.h"
#include "Controller/FloatParam.h"
#include "Presets/LoadedFileActions.h"
#include "Product/Context/ShownInstance.h"
#include "support/PeerProcess.h"
#include "support/TemporaryHome.h"

#include <gmock/gmock.h>

#include <csignal>
#include <filesystem>
#include <iostream>
#include <sstream>
#include <thread>

namespace OrvelReverb {

namespace {

using namespace std::chrono_literals;
using testing::SizeIs;

// Four blocks, the 512 being what one Play() processes.
constexpr int framesPerTurn = 4 * 512;

// Returns the masking results of this turn alone, since counting clears them. The idle step comes
// before the count, so results delivered by idle work are included.
std::size_t PlayTurn(ShownInstance& instance, std::int64_t position) {
    for (int i = 0; i < framesPerTurn; i += 512)
        instance.host.Play(position + i);
    ProductHost::Idle();
    return instance.CountResults();
}

constexpr const char* sizePath = "dsp.Reverb.ReverbTailOneReverbSize";

// Loading and saving are published under different names but with the same function type, so one
// cast serves both.
void UsePreset(ProductHost& host, const std::string& action, const std::string& name) {
    const auto function = host.GetValues().ValueForKeyPath("loadedPreset." + action);
    EXPECT_TRUE((*std::any_cast<Scrivane::LoadedFileActions::LoadFile*>(function))({{"User Presets"}, name}));
}

// Writes a setting, and presets with that size: one that both use and one of its own. Returns whether the
// common one was whole each time it was read.
bool WriteUserFiles(ProductHost& host, const std::string& size) {
    const std::lock_guard lock(Platform::MainLock::Get());
    auto& param = *host.GetValues().GetFloatParam(sizePath);
    bool isWhole = true;
    for (int i = 0; i < 10; ++i) {
        // Ends with false, as the last i is 9. The test below relies on it.
        host.GetValues().GetBoolParam("options.tooltipsEnabled")->Set(i % 2 == 0);
        param.Set(std::stof(size));
        UsePreset(host, "saveDataAsFile", "Common");
        UsePreset(host, "saveDataAsFile", size);
        // Neither process saves 40. If it is still there after loading, the common preset was not
        // read, perhaps because the other process was writing it.
        param.Set(40);
        UsePreset(host, "loadFile", "Common");
        isWhole = isWhole && param.GetValue() != 40;
    }
    return isWhole;
}

// What the tests below run in another process.
TEST(AnotherProcess, DISABLED_FollowsCommands) {
    ShownInstance instance;
    // Each answer is one line and is flushed by std::endl, or the process at the other end of the
    // pipe would wait for it in vain.
    std::cout << "ready" << std::endl;
    std::string line;
    while (std::getline(std::cin, line)) {
        std::istringstream words(line);
        std::string command;
        std::string argument;
        words >> command >> argument;
        if (command == "restore") {
            // Puts another identity into the instance's own state and sets it again, so that it
            // returns as the instance it was before its process ended. The state is fetched before
            // the lock is taken here.
            auto state = instance.GetState();
            state["PluginUUID"] = String(argument);
            const std::lock_guard lock(Platform::MainLock::Get());
            instance.host.GetContext().SetState(state);
        } else if (command == "select") {
            instance.Select(String(argument));
        } else if (command == "play") {
            std::cout << PlayTurn(instance, std::stoll(argument)) << std::endl;
            // These commands have printed their own answer. The others fall through to the
            // identity, so there is exactly one line for each command.
            continue;
        } else if (command == "write") {
            std::cout << WriteUserFiles(instance.host, argument) << std::endl;
            continue;
        }
        std::cout << instance.GetIdentity().GetBytes() << std::endl;
    }
}

class TwoProcesses : public testing::Test {
protected:
    // Starts this same test program again, with a filter that leaves only the disabled test above.
    static std::vector<std::string> GetCommand() {
        return {std::filesystem::read_symlink("/proc/self/exe"), "--gtest_also_run_disabled_tests",
                "--gtest_filter=AnotherProcess.DISABLED_FollowsCommands"};
    }

    struct Results {
        std::size_t own = 0;
        std::size_t others = 0;
    };

    // Both play the same stretch.
    Results PlayTogether() {
        Results results;
        for (int turn = 0; turn < 20; ++turn, position += framesPerTurn) {
            // Waits for the other's answer before playing here, so the two take turns over the
            // same 2048 frames. Twenty turns make 80 blocks for each.
            results.others += std::stoul(other->Ask("play " + std::to_string(position)));
            results.own += PlayTurn(instance, position);
        }
        return results;
    }

    ShownInstance instance;
    std::optional<PeerProcess> other{GetCommand()};
    std::int64_t position = 0;
};

TEST_F(TwoProcesses, MaskEachOtherAgainWhenOneReturns) {
    const std::string own = instance.GetIdentity().GetBytes();
    // The answer to the selection is the other's identity, which is then selected here.
    const std::string identity = other->Ask("select " + own);
    instance.Select(String(identity));
    const auto first = PlayTogether();
    EXPECT_GT(first.own, 40u);
    EXPECT_GT(first.others, 40u);

    // Stopped, the process still exists but no longer answers. Playing must go on without waiting
    // for it in each turn.
    other->Signal(SIGSTOP);
    const auto start = std::chrono::steady_clock::now();
    for (int turn = 0; turn < 20; ++turn, position += framesPerTurn)
        PlayTurn(instance, position);
    EXPECT_LT(std::chrono::steady_clock::now() - start, 2s); // it may wait once
    other->Signal(SIGCONT);
    const auto second = PlayTogether();
    EXPECT_GT(second.own, 40u);
    EXPECT_GT(second.others, 40u);

    other->Signal(SIGKILL);
    // A killed process can't sign off, so its instance disappears from the choices only after a
    // while. This waits 10 seconds at most.
    for (int i = 0; i < 1000 && instance.GetChoices().size() > 1; ++i)
        std::this_thread::sleep_for(10ms);
    EXPECT_THAT(instance.GetChoices(), SizeIs(1));
    other.emplace(GetCommand());
    // The new process takes over the old identity. The selection made here at the start is
    // therefore still right and isn't repeated.
    other->Ask("restore " + identity);
    other->Ask("select " + own);
    const auto third = PlayTogether();
    EXPECT_GT(third.own, 40u);
    EXPECT_GT(third.others, 40u);
}

TEST_F(TwoProcesses, ShareSettingsAndPresets) {
    // Only sends the command, without waiting for the answer, so that both processes write at the
    // same time. The answer is fetched afterwards.
    other->Say("write 10");
    EXPECT_TRUE(WriteUserFiles(instance.host, "20"));
    EXPECT_EQ(other->Hear(), "1");

    // A new instance has nothing of its own to go by and shows what has really reached the files.
    ProductHost next;
    const std::lock_guard lock(Platform::MainLock::Get());
    auto& tooltips = *next.GetValues().GetBoolParam("options.tooltipsEnabled");
    EXPECT_FALSE(tooltips.GetValue());
    tooltips.Set(true);
    for (const char* size : {"10", "20"}) {
        UsePreset(next, "loadFile", size);
        EXPECT_EQ(next.GetValues().GetFloatParam(sizePath)->GetValue(), std::stof(size));
    }
    const auto documents = TestSupport::GetTemporaryHome() / "Documents";
    const std::filesystem::directory_iterator files(documents / "Quellmark/Halvern/Presets");
    // The common preset, "10" and "20". A fourth would be something left behind by the writing.
    EXPECT_EQ(std::distance(files, {}), 3);
    std::filesystem::remove_all(documents);
}

} // namespace

} // namespace OrvelReverb
