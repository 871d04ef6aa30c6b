// The preferences file: every type, several processes at once, a full disk, a power cut and damaged files.
#include "Platform/Base/Preferences.h"

#include "support/FullDisk.h"
#include "support/TemporaryFolder.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sqlite3.h>
#include <sys/file.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>

namespace {

namespace fs = std::filesystem;
using Platform::Preferences;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

class PreferencesTest : public testing::Test {
protected:
    const TemporaryFolder folder;
    const std::string path = folder / "settings.sqlite";
};

TEST_F(PreferencesTest, KeepsTypesApart) {
    // The string has a zero byte at index 1, so its length of 3 has to be stored, and -7 comes in
    // two widths. Each value replaces the one before it under the same key, so the type has to
    // change along with the content.
    const Preferences::Value values[] = {std::string("a\0b", 3),
                                         "",
                                         std::int32_t{-7},
                                         std::int64_t{-7},
                                         std::int64_t{1} << 40,
                                         1.0,
                                         true,
                                         Preferences::Data{0, 1, 255},
                                         Preferences::Data{}};
    Preferences(path).Set("app", "other", 1);
    Preferences preferences(path);
    for (const auto& value : values) {
        ASSERT_TRUE(preferences.Set("app", "key", value));
        EXPECT_EQ(Preferences(path).Get("app", "key"), value);
    }
    EXPECT_THAT(preferences.GetKeys("app"), UnorderedElementsAre("key", "other"));
    EXPECT_FALSE(preferences.Get("App", "key"));
    ASSERT_TRUE(preferences.Remove("app", "key"));
    EXPECT_FALSE(preferences.Get("app", "key"));
}

TEST_F(PreferencesTest, TheCurrentHostWins) {
    Preferences preferences(":memory:");
    preferences.Set("app", "key", 1, Preferences::Host::Current);
    preferences.Set("app", "key", 2);
    EXPECT_EQ(preferences.Get("app", "key"), Preferences::Value(1));
    EXPECT_THAT(preferences.GetKeys("app"), UnorderedElementsAre("key"));
    // Without a host argument this removes just the 2; the 1 set for the current host stays until
    // that host is named.
    preferences.Remove("app", "key");
    EXPECT_EQ(preferences.Get("app", "key"), Preferences::Value(1));
    preferences.Remove("app", "key", Preferences::Host::Current);
    EXPECT_FALSE(preferences.Get("app", "key"));
}

TEST_F(PreferencesTest, SeveralProcessesWriteAtOnce) {
    constexpr int Processes = 6, Rounds = 8, Keys = 10;
    std::vector<pid_t> children;
    for (int process = 0; process < Processes; ++process) {
        children.push_back(fork());
        if (children.back() != 0)
            continue;
        // A failed expectation in a child wouldn't reach the parent's test result, so failures are
        // gathered here and passed on as the exit status.
        bool isWhole = true;
        for (int round = 0; round < Rounds; ++round) {
            Preferences own(path); // opening and closing race too
            for (int key = 0; key < Keys; ++key)
                isWhole &= own.Set("app", std::to_string(process) + "/" + std::to_string(key), round);
            own.Synchronize();
        }
        // Leaves the child at once, so that it neither goes on with the other tests nor runs the
        // fixture's destructor.
        _exit(isWhole ? 0 : 1);
    }
    for (const pid_t child : children) {
        int status = 0;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0);
    }
    const Preferences preferences(path);
    // 6 processes with 10 keys each make 60, and each key ends with the last round's value, 7.
    EXPECT_EQ(preferences.GetKeys("app").size(), std::size_t{Processes * Keys});
    for (const std::string& key : preferences.GetKeys("app"))
        EXPECT_EQ(preferences.Get("app", key), Preferences::Value(Rounds - 1));
}

TEST_F(PreferencesTest, IsSharedWithAHostThatLocksItsOwnDatabases) {
    const pid_t host = fork();
    if (host == 0) {
        // Makes "unix-excl" the host's default VFS, under which SQLite keeps its database files
        // locked against other processes. The settings file has to stay shared even so.
        sqlite3_vfs_register(sqlite3_vfs_find("unix-excl"), true);
        const Preferences own(path);
        // Stops with the file still open; the parent's waitpid() returns at this point because of
        // WUNTRACED.
        raise(SIGSTOP);
        _exit(0);
    }
    waitpid(host, nullptr, WUNTRACED);
    EXPECT_NO_THROW(EXPECT_TRUE(Preferences(path).Set("app", "key", 1)));
    kill(host, SIGKILL);
    waitpid(host, nullptr, 0);
}

TEST_F(PreferencesTest, AFullDiskCostsNothing) {
    Preferences preferences(path);
    ASSERT_TRUE(preferences.Set("app", "key", "old"));

    {
        const FullDisk full(100'000);
        // The value is ten times what FullDisk is given, so the write fails. The old value has to
        // survive that, and the same object has to be usable once there is room again.
        EXPECT_FALSE(preferences.Set("app", "key", Preferences::Data(1'000'000)));
    }
    EXPECT_EQ(preferences.Get("app", "key"), Preferences::Value("old"));
    EXPECT_TRUE(preferences.Set("app", "key", "new"));
    EXPECT_EQ(Preferences(path).Get("app", "key"), Preferences::Value("new"));
}

// A power cut may take the log that lies beside the file.
TEST_F(PreferencesTest, KeepsWhatIsSynchronizedInAPowerCut) {
    Preferences preferences(path);
    const auto getKeysAfterwards = [&] {
        preferences.Synchronize();
        const auto left = folder / "left.sqlite";
        // Copies the main file alone while the database is open, so whatever is still in the log
        // is missing from the copy. The second call overwrites the first copy.
        fs::copy_file(path, left, fs::copy_options::overwrite_existing);
        return Preferences(left).GetKeys("app");
    };
    preferences.Set("app", "key", 1);
    EXPECT_THAT(getKeysAfterwards(), UnorderedElementsAre("key"));
    preferences.Remove("app", "key");
    EXPECT_THAT(getKeysAfterwards(), IsEmpty());
}

TEST_F(PreferencesTest, SetsADamagedFileAside) {
    const auto write = [this](std::string_view bytes, std::streamoff position) {
        // Opening for reading as well keeps the rest of the file; with out alone it would be
        // emptied.
        std::fstream file(path, std::ios::in | std::ios::out | std::ios::binary);
        file.seekp(position);
        file << bytes;
    };
    const auto damages = std::vector<std::function<void()>>{
        [&] { write("This is no database at all", 0); },
        [&] { write(std::string(4096, '\x7F'), 4096); },
        [&] { fs::resize_file(path, 5000); },
    };
    for (const auto& damage : damages) {
        // The 20000 bytes make the file long enough that cutting it to 5000 really loses data.
        Preferences(path).Set("app", "key", Preferences::Data(20000));
        damage();
        // Taken after the damage, to show that the file is set aside whole, just as it was found.
        const auto size = fs::file_size(path);
        {
            Preferences preferences(path);
            EXPECT_FALSE(preferences.Get("app", "key"));
            EXPECT_TRUE(preferences.Set("app", "key", 1));
        }
        EXPECT_EQ(Preferences(path).Get("app", "key"), Preferences::Value(1));
        EXPECT_EQ(fs::file_size(path + ".damaged"), size);
    }
}

// A host may be stopped just when it opens its preferences.
TEST_F(PreferencesTest, WaitsForNobodyForEver) {
    Preferences(path).Set("app", "key", 1);
    const int stopped = open(folder.GetPath().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    // flock() locks belong to the open file description, so this one also shuts out a Preferences
    // in the same process that opens the folder for itself.
    ASSERT_EQ(flock(stopped, LOCK_EX), 0);
    constexpr std::chrono::milliseconds patience(20);
    Preferences sound(path, patience);
    EXPECT_EQ(sound.Get("app", "key"), Preferences::Value(1));
    EXPECT_TRUE(sound.Set("app", "key", 2));
    // An existing file can be used without the lock, but a new one isn't created without it: the
    // constructor runs out of patience, throws and leaves nothing behind.
    EXPECT_THROW(Preferences(folder / "new.sqlite", patience), std::runtime_error);
    EXPECT_FALSE(fs::exists(folder / "new.sqlite"));
    close(stopped);
    EXPECT_EQ(Preferences(path).Get("app", "key"), Preferences::Value(2));
}

TEST_F(PreferencesTest, SharesOneStoreInTheConfigurationFolder) {
    // Has to be set before GetShared(), which places the store under this folder.
    setenv("XDG_CONFIG_HOME", folder.GetPath().c_str(), 1);
    const auto shared = Preferences::GetShared();
    EXPECT_EQ(Preferences::GetShared(), shared);
    shared->Set("app", "key", 1);
    EXPECT_EQ(Preferences(folder / "quellmark/settings.sqlite").Get("app", "key"), Preferences::Value(1));
    unsetenv("XDG_CONFIG_HOME");
}

} // namespace
