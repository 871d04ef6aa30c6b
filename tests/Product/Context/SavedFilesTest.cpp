// What the first version has saved loads for ever, with its values. The files in Saved are never regenerated.
#include "Platform/Base/RunLoop.h"
#include "Presets/LoadedFileActions.h"
#include "Presets/LoadedFileState.h"
#include "Product/Context/DSPKeyPaths.h"
#include "Product/Context/ProductHost.h"
#include "support/TemporaryHome.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <string>

namespace OrvelReverb {

namespace {

using Scrivane::LoadedFileState;
using VyxBase::Hierarchy::LeafPath;

// Gives each test a started host, the old preset in the user's folder and the expected values by
// key path. The project and the preset are both checked against Values.txt, so they have to hold
// the same sound.
class SavedFilesTest : public testing::Test {
protected:
    SavedFilesTest() {
        std::filesystem::create_directories(userFolder);
        std::filesystem::copy_file(files / "Old Hall.preset", userFolder / "Old Hall.preset");
        std::ifstream list(files / "Values.txt");
        // A line holds a path, a value and, for some, a range, separated by tabs. From "a\t0.5\t0
        // to 1" come the value "0.5" and the range "\t0 to 1", which keeps its tab. Without a
        // second tab the range is empty.
        for (std::string path, value; std::getline(list, path, '\t') && std::getline(list, value);) {
            const auto end = std::min(value.find('\t'), value.size());
            expected[path] = value.substr(0, end);
            ranges[path] = value.substr(end);
        }
        // A list that is missing or cut short would leave the loops of the tests with little to
        // check, and they would pass.
        EXPECT_GT(expected.size(), 100u);
    }

    ~SavedFilesTest() override { std::filesystem::remove_all(TestSupport::GetTemporaryHome() / "Documents"); }

    // Tries one type of parameter after the other, as a path doesn't tell its type. Nine
    // significant digits are enough to tell any two floats apart. A path that no longer exists
    // gives "nothing", which shows up as a difference.
    std::string GetValue(const std::string& path) {
        if (const auto* number = values.GetFloatParam(path))
            return fmt::format("{:.9g}", number->GetValue());
        if (const auto* choice = values.GetEnumParam(path))
            return std::to_string(choice->GetValue());
        if (const auto* flag = values.GetBoolParam(path))
            return std::to_string(flag->GetValue());
        const auto* text = values.GetStringParam(path);
        return text ? text->GetValue().GetBytes() : "nothing";
    }

    LoadedFileState GetPreset() {
        return Controller::GetKVCObject<Controller::ValueReporter<LoadedFileState>>(
                   values.ValueForKeyPath("loadedPreset.fileState"))
            ->GetValue();
    }

    const std::filesystem::path files = SAVED_FILES;
    const std::filesystem::path userFolder =
        TestSupport::GetTemporaryHome() / "Documents/Quellmark/Halvern/Presets";
    const LeafPath hall{{"User Presets"}, "Old Hall"};
    // The members below are made in this order: the loop has to exist before the host, and the
    // host before the reference to its values.
    std::map<std::string, std::string> expected, ranges; // by key path
    // Keeps the plug-in's idle work, which uses the values too, from running beside the test.
    Platform::RunLoop::Manual loop;
    ProductHost host;
    Controller::KeyValueCodingMap& values = host.GetValues();
};

// Checks every path in the list, including those that a preset doesn't hold.
TEST_F(SavedFilesTest, LoadsAProject) {
    std::ifstream file(files / "Project.state", std::ios::binary);
    EXPECT_TRUE(host.Restore({std::istreambuf_iterator<char>(file), {}}));
    for (const auto& [path, value] : expected)
        EXPECT_EQ(GetValue(path), value) << path;
    EXPECT_EQ(GetPreset(), LoadedFileState::Loaded{hall});
}

TEST_F(SavedFilesTest, LoadsAPreset) {
    // The action is published as a pointer inside a std::any. The cast must name its exact type,
    // or it throws.
    const auto load = values.ValueForKeyPath("loadedPreset.loadFile");
    EXPECT_TRUE((*std::any_cast<Scrivane::LoadedFileActions::LoadFile*>(load))(hall).IsOk());
    // Limited to what presets hold. A path that is missing from Values.txt is compared with an
    // empty string.
    for (const std::string& path : GetPresetKeyPaths(values))
        EXPECT_EQ(GetValue(path), expected[path]) << path;
    EXPECT_EQ(GetPreset(), LoadedFileState::Loaded{hall});
}

TEST_F(SavedFilesTest, KeepsTheRanges) {
    for (const auto& [path, range] : ranges)
        if (const auto* const number = values.GetFloatParam(path)) {
            // The text is built with the leading tab that the constructor left in the range, so
            // the two can be compared as they are.
            const auto [minimum, maximum] = number->GetRange();
            EXPECT_EQ(fmt::format("\t{:.9g} to {:.9g}", minimum, maximum), range)
                << path << ": a narrower range would change saved values. Write a wider one into Values.txt.";
        }
}

// Used for both tails. The position in the list is the number saved: 1/64T is 0 and 1/4 is 13.
constexpr const char* decayNotes =
    "1/64T, 1/64, 1/64., 1/32T, 1/32, 1/32., 1/16T, 1/16, 1/16., 1/8T, 1/8, 1/8., 1/4T, 1/4, 1/4., 1/2T, "
    "1/2, 1/2., 1T, 1, 1., 2T, 2, 2., 4T, 4, 4., 8T, 8, 8.";
// The texts start at 1 but the numbers at 0, so a saved 6 means the factor "7".
constexpr const char* dampingFactors = "1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11";

// Presets hold a choice as its text, projects and hosts as its number. So each line may only grow, and only
// at its end.
const std::map<std::string, std::string> choices{
    {"dsp.Reverb.ChorusType", "RandomFat, Pitch"},
    {"dsp.Reverb.HostSyncPreDelay", "1/128T, 1/128, 1/128., 1/64T, 1/64, 1/64., 1/32T, 1/32, 1/32., 1/16T, "
                                    "1/16, 1/16., 1/8T, 1/8, 1/8., 1/4T, 1/4"},
    {"dsp.Reverb.ReverbTailOneReverbType", "Plate, M. Chamber, Room"},
    {"dsp.Reverb.ReverbTailOneHostSyncReverbTime", decayNotes},
    {"dsp.Reverb.ReverbTailOneDampingFactor", dampingFactors},
    {"dsp.Reverb.ReverbTailTwoReverbType", "Hall, L. Chamber"},
    {"dsp.Reverb.ReverbTailTwoHostSyncReverbTime", decayNotes},
    {"dsp.Reverb.ReverbTailTwoDampingFactor", dampingFactors},
    {"dsp.PreEqualizer.User Band 0 Shape", "Low Shelf, High Pass"},
    {"dsp.PreEqualizer.User Band 1 Shape", "High Shelf, Low Pass"},
    {"dsp.PreEqualizer.User Band 2 Shape", "Bell"},
    {"dsp.PostEqualizer.User Band 0 Shape", "Low Shelf, High Pass"},
    {"dsp.PostEqualizer.User Band 1 Shape", "High Shelf, Low Pass"},
    {"dsp.PostEqualizer.User Band 2 Shape", "Bell"},
};

// Joins the texts of each choice in the order of their numbers and compares the whole line, so a
// text that is renamed, moved or removed fails as surely as one that is added.
TEST_F(SavedFilesTest, KeepsTheTextsOfChoices) {
    for (const std::string& path : GetPresetKeyPaths(values)) {
        const auto* const choice = values.GetEnumParam(path);
        if (!choice)
            continue;
        std::string texts = choice->GetValueName(0).GetBytes();
        for (unsigned value = 1; value <= choice->GetRange().maximum; ++value)
            texts += ", " + choice->GetValueName(value).GetBytes();
        const auto saved = choices.find(path);
        // A choice without an entry is compared with an empty text and fails, so a new one has to
        // be entered in the table.
        EXPECT_EQ(texts, saved == choices.end() ? "" : saved->second) << path;
    }
}

} // namespace

} // namespace OrvelReverb
