/*
 * Loads each factory preset into a plugin of its own and measures what it does to a click and to a
 * short piece of music. The click's response gives decay, density and flutter; the music, played
 * fully wet and then at half mix, gives loudness and peaks. The figures are printed as a table and
 * checked against limits, the decay against a value listed for each preset. A new preset therefore
 * needs an entry in that list.
 */
#include "Controller/BoolParam.h"
#include "Controller/FloatParam.h"
#include "Platform/Base/MainLock.h"
#include "Presets/LoadedFileManager.h"
#include "Presets/LoadedFileState.h"
#include "Product/Context/ClickResponse.h"
#include "Product/Context/ProductHost.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/Hierarchy.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <filesystem>
#include <map>
#include <mutex>
#include <numeric>
#include <random>

namespace OrvelReverb {

namespace {

using Samples = std::vector<float>;
using VyxBase::Hierarchy::LeafPath;

constexpr float rate = 48000;

// How long each rings, in s.
const std::map<std::string, float> decays{
    {"Drums/Big Kit in a Hall", 1.9f},
    {"Drums/Bright Snare Plate", 1.3f},
    {"Drums/Short and Dark", 0.62f},
    {"Drums/Tight Drum Room", 0.45f},
    {"Effects/Breathing Cloud", 8},
    {"Effects/One Bar Tail", 1.9f},
    {"Effects/Telephone in a Corridor", 1.45f},
    {"Keys and Guitars/Acoustic Guitar Corner", 0.7f},
    {"Keys and Guitars/Clean Guitar Plate", 2.1f},
    {"Keys and Guitars/Electric Piano Chamber", 1.7f},
    {"Keys and Guitars/Piano on a Stage", 2},
    {"Rooms and Halls/Concert Hall", 2.3f},
    {"Rooms and Halls/Small Wooden Room", 0.45f},
    {"Rooms and Halls/Stone Cathedral", 5.6f},
    {"Rooms and Halls/Tiled Bathroom", 1.2f},
    {"Strings and Pads/Endless Pad", 8.8f},
    {"Strings and Pads/Solo Cello Chamber", 1.7f},
    {"Strings and Pads/String Section Hall", 2.5f},
    {"Voices/Choir in a Chapel", 3.3f},
    {"Voices/Slow Ballad", 3},
    {"Voices/Speech in a Small Room", 0.33f},
    {"Voices/Warm Vocal Plate", 1.7f},
};

// Takes the folder directly above each file as its category and the file name without extension as
// its name, which together make the keys of the decay table. The order of the files is
// unspecified, and the test doesn't rely on it.
std::vector<LeafPath> FindPresets() {
    const std::filesystem::path root = SHARED_DATA_FOLDER "/Quellmark/Halvern/Presets";
    std::vector<LeafPath> presets;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root))
        if (entry.is_regular_file())
            presets.push_back({{entry.path().parent_path().filename()}, entry.path().stem()});
    return presets;
}

// Eight hits with chords of their own, four a second, that reach full scale.
Samples MakeMusic() {
    constexpr std::size_t length = std::size_t(rate / 4);
    Samples music(8 * length);
    // The fixed seed gives the same music in each run. The order of the draws matters as well: one
    // more or fewer shifts the numbers for whatever follows.
    std::minstd_rand random(1);
    // The distributions of the standard library give different numbers with each compiler.
    const auto draw = [&random](float first, float last) {
        const float share = float(random() - random.min()) / float(random.max() - random.min());
        return first + (last - first) * share;
    };
    for (std::size_t start = 0; start < music.size(); start += length)
        for (int note = 0; note < 12; ++note) {
            // Spreads the notes evenly over five octaves, from 80 to 2560 Hz.
            const float pitch = 80 * std::exp2(draw(0, 5));
            for (std::size_t i = 0; i < length; ++i) {
                const float time = float(i) / rate;
                // A sine that fades slowly plus noise that is gone after a fraction of the hit. At
                // the end of its 0.25 s the sine is still at about a tenth, exp(-2.25), and stops
                // there.
                music[start + i] += std::sin(6.2832f * pitch * time) * std::exp(-time * 9) +
                                    draw(-0.5f, 0.5f) * std::exp(-time * 40);
            }
        }
    float peak = 0;
    for (const float sample : music)
        peak = std::max(peak, std::abs(sample));
    for (float& sample : music)
        sample /= peak;
    return music;
}

float GetPeak(const Samples& sound) {
    float peak = 0;
    for (const float sample : sound)
        peak = std::max(peak, std::abs(sample));
    return peak;
}

// The mean square in dB: a constant 0.1 gives -20. Silence gives minus infinity.
float GetLevel(const Samples& sound) {
    return 10 * std::log10(std::inner_product(sound.begin(), sound.end(), sound.begin(), 0.f) /
                           float(sound.size()));
}

class PresetPlayer : public ProductHost {
public:
    // Seed and mix are set after loading, so that they hold whatever values the preset brings.
    explicit PresetPlayer(const LeafPath& preset) : ProductHost(false) {
        Load(preset);
        {
            // The braces release the lock before SetMix(), which takes it itself and then renders
            // without it.
            const std::lock_guard mainThread(Platform::MainLock::Get());
            GetValues().GetBoolParam("dsp.Reverb.UseFixedSeed")->Set(true);
        }
        SetMix(100);
    }

    // Clears the setting that Load() made, so that the path to the test data doesn't outlast the
    // player.
    ~PresetPlayer() { GetPlugin().GetProductSettings().SetString("InstallPath", ""); }

    void SetMix(float percentage) {
        {
            const std::lock_guard mainThread(Platform::MainLock::Get());
            GetValues().GetFloatParam("dsp.OutputElement.DryWetMix")->Set(percentage);
        }
        // Half a second of silence goes through after the change and its output is dropped, so
        // that the next sound isn't measured during the transition.
        Render(Samples(std::size_t(rate / 2)));
    }

    void Load(const LeafPath& preset) {
        const std::lock_guard mainThread(Platform::MainLock::Get());
        // Must come before the preset is loaded, since this is the folder where the test's presets
        // lie.
        GetPlugin().GetProductSettings().SetString("InstallPath", SHARED_DATA_FOLDER "/Quellmark/Halvern");
        Call(5, ui);
        namespace Actions = Scrivane::LoadedFileActions;
        const auto load = GetValues().ValueForKeyPath("loadedPreset.loadFile");
        // The cast needs exactly this pointer type and throws std::bad_any_cast for another. A
        // failed load ends up in isLoaded, which the test checks.
        isLoaded = (*std::any_cast<Actions::LoadFile*>(load))(preset).IsOk();
    }

    // What comes out on the left.
    Samples Render(Samples left) {
        Samples right = left;
        for (std::size_t i = 0; i < left.size(); i += blockSize) {
            float* channels[] = {left.data() + i, right.data() + i};
            HostRecords::Process block{};
            // The last block may be shorter: six seconds are 288000 samples, or 281 full blocks
            // and one of 256.
            block.frames = std::uint32_t(std::min(blockSize, left.size() - i));
            block.channels = channels;
            Call(23, audio, &block);
        }
        return left;
    }

    bool isLoaded = false;

private:
    static constexpr std::size_t blockSize = 1024;
};

ClickResponse PlayClick(PresetPlayer& player) {
    // Six seconds suffice for the decay, which is read at -25 dB: the longest in the table, 8.8 s,
    // gets there after about 3.7 s.
    Samples click(std::size_t(6 * rate));
    click[0] = 1;
    return {player.Render(std::move(click)), rate};
}

TEST(FactoryPresets, SoundAsTheirNamesSay) {
    const auto presets = FindPresets();
    // Finds entries whose preset is gone; a preset without an entry is reported in the loop.
    EXPECT_EQ(presets.size(), decays.size());
    const Samples music = MakeMusic();
    std::puts("decay/s  onset/ms  density  flutter/dB  wet/dB  peak  at 50 %");
    for (const auto& preset : presets) {
        const std::string name = preset.directories.front() + "/" + preset.name;
        PresetPlayer player(preset);
        EXPECT_TRUE(player.isLoaded) << name;
        // The click comes first, while the new player has had nothing but silence, so that no tail
        // of the music gets into the response.
        const auto response = PlayClick(player);
        const Samples wet = player.Render(music);
        player.SetMix(50);
        const Samples mixed = player.Render(music);
        const float level = GetLevel(wet) - GetLevel(music);
        std::printf("%7.2f  %8.1f  %7.2f  %10.2f  %6.1f  %4.2f  %4.2f  %s\n", response.GetDecay(),
                    response.GetOnset(), response.GetDensity(), response.GetFlutter(), level, GetPeak(wet),
                    GetPeak(mixed), name.c_str());
        const auto decay = decays.find(name);
        if (decay == decays.end())
            ADD_FAILURE() << name << " has no decay in the table";
        else
            EXPECT_NEAR(response.GetDecay(), decay->second, 0.1f * decay->second) << name;
        EXPECT_GE(response.GetDensity(), 0.45f) << name << " sounds like gravel";
        EXPECT_LE(response.GetFlutter(), 0.95f) << name;
        // The wet sound may lie between 5.5 and 2.5 dB below the music that went in.
        EXPECT_NEAR(level, -4, 1.5) << name; // so that switching doesn't change the loudness
        EXPECT_LE(std::max(GetPeak(wet), GetPeak(mixed)), 1) << name;
    }
}

} // namespace

} // namespace OrvelReverb
