/*
 * Tests the manager that loads, saves, renames and removes preset files and reports which one is
 * current. A single size parameter is the data: it passes through the preset manager and the
 * serializer to a router over the folders "user/" and "factory/", and comes back the same way on
 * loading. Tests call the actions by key, then check the reported state and, separately, the size
 * in the files on disk. The state is Loaded while the data matches the current file, Modified when
 * it differs, and CustomData when no library file is current.
 */
#include "Presets/LoadedFileManager.h"

#include "Controller/FloatParamMemory.h"
#include "Controller/KeyValueCodingMap.h"
#include "Presets/FileSystemHierarchyDriver.h"
#include "Presets/MultiFileHierarchyRouter.h"
#include "Presets/Preset/KVCParamDelegates.h"
#include "Presets/Preset/PresetManagerDelegate.h"
#include "Presets/Preset/Serializer.h"
#include "support/FullDisk.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace Scrivane {

namespace {

using State = LoadedFileState;
using Router = MultiFileHierarchyRouter<Util::File::Error>;
using PresetFileManager = LoadedFileManager<Util::TypedDictionary, Router::Error>;
using VyxBase::Hierarchy::LeafPath;

// The first two belong to the writable "User" hierarchy. The third has no directory, so it goes to
// the router's fallback, which is read-only here.
const LeafPath hall{{"User"}, "Hall"}, room{{"User"}, "Room"}, factory{{}, "Factory"};

// The whole library over real files, used as views use it.
class LoadedFileManagerTest : public testing::Test {
protected:
    void SetUp() override {
        // Writes the initial size and leaves hall as the current file, which the tests rely on.
        // The factory preset has to be copied on disk, because the router would refuse to save it.
        SaveAs(hall); // 0.5
        std::filesystem::create_directory(folder / "factory");
        std::filesystem::copy(folder / "user/Hall.preset", folder / "factory/Factory.preset");
    }

    Preset::ParamDelegateMap MakeDelegates() {
        Controller::KeyValueCodingMap map;
        // The map is given the address of size, so size has to outlive the preset manager that is
        // made from these delegates.
        map.Add("size", &size);
        return *Preset::MakeKVCParamDelegates(map, std::vector<std::string>{"size"});
    }

    std::shared_ptr<Router> MakeRouter() const {
        const auto make = [this](const char* name) {
            return MakeFileSystemHierarchyDriver(FilePath(String(folder / name)), "preset");
        };
        // The flags tell where writing is allowed: in "User", but not in the fallback.
        return std::make_shared<Router>(Router::SubHierarchies{{"User", {make("user/"), true}}},
                                        Router::FileHierarchyWithMetadata{make("factory/"), false});
    }

    template <typename Action, typename... Args>
    typename Action::result_type Call(const char* key, const Args&... args) {
        // The key's value is a pointer to an action, and the cast needs its exact type; a key
        // paired with the wrong Action throws std::bad_any_cast.
        return (*std::any_cast<Action*>(files.GetKeyValueCoding().ValueForKey(key)))(args...);
    }

    // The reason for a failure, else nothing.
    template <typename Action, typename... Args>
    std::string Try(const char* key, const Args&... args) {
        const LoadedFileActions::Outcome outcome = Call<Action>(key, args...);
        return outcome ? "" : outcome.GetError().GetBytes();
    }

    std::string Load(const LeafPath& path) { return Try<LoadedFileActions::LoadFile>("loadFile", path); }

    // Leaves the data as it is and makes path the current file if saving succeeds.
    std::string SaveAs(const LeafPath& path) {
        return Try<LoadedFileActions::SaveDataAsFile>("saveDataAsFile", path);
    }

    std::string SaveToDisk(const std::string& name) {
        return Try<LoadedFileActions::SaveDataToDisk>("saveDataToDisk", FilePath(String(folder / name)));
    }

    std::string Rename(const std::string& name) {
        return Try<LoadedFileActions::RenameFile>("renameFile", name);
    }

    std::string Remove() { return Try<LoadedFileActions::RemoveFile>("removeFile"); }

    State GetState() {
        return Controller::GetKVCObject<Controller::ValueReporter<State>>(
                   files.GetKeyValueCoding().ValueForKey("fileState"))
            ->GetValue();
    }

    FileHierarchyDriver<Router::Error>& GetHierarchy() {
        // The views' interface gives only a Provider. The cast to the driver's type is needed for
        // Refresh, and throws if the object is something else.
        return dynamic_cast<FileHierarchyDriver<Router::Error>&>(
            *std::any_cast<VyxBase::Hierarchy::Provider*>(
                files.GetKeyValueCoding().ValueForKey("hierarchyProvider")));
    }

    // The size in a preset file.
    std::optional<float> GetSavedSize(const std::string& name) const {
        // Reads the file without the manager, so a test sees what is really on disk. An unreadable
        // or damaged file and a missing size all give nullopt.
        const auto content = Util::File::ReadWholeFile(FilePath(String(folder / name)));
        const auto preset = content ? Preset::MakeSerializer().deserialize(content.GetValue()) : std::nullopt;
        const auto* data = preset ? preset->GetDictionary("data") : nullptr;
        return data ? data->GetFloat("size") : std::nullopt;
    }

    // The order matters: the initializers below use the folder and size, and destruction runs the
    // other way, so the files manager goes before the preset manager that its delegate refers to.
    const TemporaryFolder folder;
    Controller::FloatParamMemory size{"", 0.5f, {0, 1}};
    Preset::Manager presets{MakeDelegates()};
    PresetFileManager files{Preset::MakeSerializer(), MakeRouter(),
                            std::make_shared<Preset::PresetManagerDelegate<Router::Error>>(presets)};
};

TEST_F(LoadedFileManagerTest, LoadsSavesAndRemoves) {
    EXPECT_EQ(GetState(), State::Loaded{hall});
    size.Set(0.25f);
    EXPECT_EQ(GetState(), State::Modified{hall});
    SaveAs(room);
    EXPECT_EQ(GetState(), State::Loaded{room});
    EXPECT_EQ(GetSavedSize("user/Room.preset"), 0.25f);
    // Saving under a new name must leave the earlier file as it was.
    EXPECT_EQ(GetSavedSize("user/Hall.preset"), 0.5f);

    Load(factory);
    // The factory file is a copy of the first Hall, so loading it brings 0.5 back in place of
    // 0.25.
    EXPECT_EQ(size.GetValue(), 0.5f);
    EXPECT_EQ(GetState(), State::Loaded{factory});
    EXPECT_EQ(Remove(), "Directory not writable");
    EXPECT_EQ(GetState(), State::Loaded{factory});

    Load(room);
    EXPECT_EQ(Remove(), "");
    // No file is current after the first removal, so the second succeeds without doing anything.
    // Hall must survive it.
    EXPECT_EQ(Remove(), "");
    EXPECT_EQ(GetState(), State::CustomData());
    // Removing the file doesn't reset the data that came from it.
    EXPECT_EQ(size.GetValue(), 0.25f);
    EXPECT_FALSE(std::filesystem::exists(folder / "user/Room.preset"));
    EXPECT_TRUE(std::filesystem::exists(folder / "user/Hall.preset"));

    std::ofstream(folder / "user/Room.preset") << "damaged";
    EXPECT_EQ(Load(room), "The file is damaged");
    EXPECT_EQ(Load({{"User"}, "None"}), "No such file or directory");
    // Neither failed load may make its path the current file.
    EXPECT_EQ(GetState(), State::CustomData());
    EXPECT_TRUE(Call<LoadedFileActions::IsDirectoryWritable>("isDirectoryWritable", room.directories));
    EXPECT_EQ(Call<LoadedFileActions::GetFileSaveInfoForPath>("getFileSaveInfoForPath", room.directories),
              (FileSaveInfo{FilePath(String(folder / "user/")), "preset"}));
}

TEST_F(LoadedFileManagerTest, SavesAnywhereOnDisk) {
    int changes = 0;
    const Tracker tracker;
    GetHierarchy().GetChangedSignal().Connect(tracker, [&changes] { ++changes; });
    size.Set(0.25f);
    // The path lies in the "User" folder, so the saved file is recognised as a leaf and becomes
    // current.
    SaveToDisk("user/New.preset");
    EXPECT_EQ(GetState(), (State::Loaded{{{"User"}, "New"}}));
    EXPECT_GT(changes, 0); // so that an open list shows it
    SaveToDisk("elsewhere.preset");
    // The save worked, but the file is outside the library and has no leaf path to report.
    EXPECT_EQ(GetState(), State::CustomData());
    EXPECT_EQ(GetSavedSize("user/New.preset"), 0.25f);
    EXPECT_EQ(GetSavedSize("elsewhere.preset"), 0.25f);
}

TEST_F(LoadedFileManagerTest, LosesNothingOnAFullDisk) {
    size.Set(0.25f);
    {
        const FullDisk full(10);
        // Three routes to the disk must fail alike: a leaf path, a disk path within the library,
        // and one outside it.
        EXPECT_EQ(SaveAs(hall), "File too large");
        EXPECT_EQ(SaveToDisk("user/Hall.preset"), "File too large");
        EXPECT_EQ(SaveToDisk("elsewhere.preset"), "File too large");
    }
    // The edit is still marked as unsaved, and the old file keeps its 0.5.
    EXPECT_EQ(GetState(), State::Modified{hall});
    EXPECT_EQ(GetSavedSize("user/Hall.preset"), 0.5f);
}

TEST_F(LoadedFileManagerTest, RenamesWithoutLosingEdits) {
    Rename("Chamber");
    // The new name replaces only the last part of the path; the directory stays "User".
    const LeafPath chamber{{"User"}, "Chamber"};
    EXPECT_EQ(GetState(), State::Loaded{chamber});

    size.Set(0.25f);
    Rename("Hall");
    EXPECT_EQ(GetState(), State::Modified{hall}); // the file still has the old size
    EXPECT_EQ(GetSavedSize("user/Hall.preset"), 0.5f);
    // Going back to the file's value ends the modification, so the state follows from comparing
    // the data and not from a mark set at the first edit.
    size.Set(0.5f);
    EXPECT_EQ(GetState(), State::Loaded{hall});

    size.Set(0.25f);
    // Makes Room current with 0.25 beside Hall with 0.5, so that an overwritten Hall would show
    // below.
    SaveToDisk("user/Room.preset");
    // None of these may change anything. The file's own name and an empty one count as success,
    // while a name already taken and one with a slash give a reason.
    const std::pair<const char*, const char*> failures[]{
        {"Room", ""},
        {"", ""},
        {"Hall", "There is another one of that name"},
        {"../x", "A name can't contain / or \\, or be . or .."},
    };
    for (const auto& [name, reason] : failures) {
        EXPECT_EQ(Rename(name), reason);
        EXPECT_EQ(GetState(), State::Loaded{room}) << name;
        EXPECT_EQ(GetSavedSize("user/Hall.preset"), 0.5f) << name;
    }
}

TEST_F(LoadedFileManagerTest, NoticesFilesThatComeAndGo) {
    // Moves the file behind the manager's back; Refresh is what makes it look again.
    std::filesystem::rename(folder / "user/Hall.preset", folder / "away");
    GetHierarchy().Refresh();
    EXPECT_EQ(GetState(), State::CustomData());
    std::filesystem::rename(folder / "away", folder / "user/Hall.preset");
    GetHierarchy().Refresh();
    // The file counts as loaded again without a new load, since the data still matches it.
    EXPECT_EQ(GetState(), State::Loaded{hall});
}

TEST_F(LoadedFileManagerTest, SavesThoughItsCallerForgetsThePath) {
    auto path = std::make_unique<LeafPath>(room);
    const Tracker tracker;
    // The save raises the change signal, which destroys the path that was passed by reference. The
    // manager may not read the caller's path after that, and must still report the right file.
    GetHierarchy().GetChangedSignal().Connect(tracker, [&path] { path.reset(); });
    SaveAs(*path);
    EXPECT_EQ(GetState(), State::Loaded{room});
}

} // namespace

} // namespace Scrivane
