/*
 * Runs the file class against real files in a temporary folder: opening, reading, writing,
 * seeking, renaming, removing and saving whole files. Failures come back as outcomes, whose code,
 * system error and text ExpectError compares. Buffered writes may succeed and fail only on
 * closing, which several tests rely on. Whole-file saving is checked for what it leaves in the
 * folder as well as for the new content.
 */
#include "VyxBase/Util/File.h"

#include "support/FullDisk.h"
#include "support/TemporaryFolder.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <fstream>

namespace {

using Util::File;
using enum File::OpenMode;

class FileTest : public testing::Test {
protected:
    FilePath Make(const std::string& name, const std::string& content) const {
        // The stream is a temporary that closes at the end of the statement, so the content is in
        // the file before the path is returned.
        std::ofstream(folder / name, std::ios::binary) << content;
        return FilePath(String(folder / name));
    }

    // Returns the error's text in place of the content, so a failed comparison shows why the file
    // could not be read.
    static std::string Load(const FilePath& path) {
        const auto bytes = File::ReadWholeFile(path);
        return bytes ? std::string(bytes.GetValue().begin(), bytes.GetValue().end())
                     : bytes.GetError().GetDescription().GetBytes();
    }

    std::size_t CountEntries() const {
        return std::distance(std::filesystem::directory_iterator(folder.GetPath()), {});
    }

    const TemporaryFolder folder;
};

// The system error is empty where no system call was to blame, such as a file that is not open.
// That differs from 0, which a read cut short by the end of the file reports. The first check
// returns early, as a success has no error to look at.
template <typename Outcome>
void ExpectError(const Outcome& outcome, int code, std::optional<int> systemError, const char* description) {
    ASSERT_FALSE(outcome);
    EXPECT_EQ(outcome.GetError().GetCategory(), "File");
    EXPECT_EQ(outcome.GetError().GetCode(), code);
    EXPECT_EQ(outcome.GetError().GetSystemError(), systemError);
    EXPECT_EQ(outcome.GetError().GetDescription(), description);
}

TEST_F(FileTest, OpensInEachMode) {
    struct Case {
        File::OpenMode mode;
        const char* expected; // of "1234" after writing "ab"; null: doesn't open
    };

    // Write alone empties the file, Read | Write keeps it and overwrites from the start, and
    // Append adds at the end. Exclusive refuses a file that exists.
    for (const auto& [mode, expected] :
         {Case{Write, "ab"}, Case{Write | Append, "1234ab"}, Case{Read | Write, "ab34"},
          Case{ReadWrite | Truncate, "ab"}, Case{ReadWrite | Append, "1234ab"},
          Case{Write | Exclusive, nullptr}}) {
        // Written anew in each round, so that no mode sees what the one before left behind.
        const FilePath path = Make("x", "1234");
        File file(path);
        const auto opened = file.Open(mode);
        ASSERT_EQ(opened.IsOk(), expected != nullptr);
        if (!expected) {
            ExpectError(opened, File::Error::Open, EEXIST, "Error opening file");
            continue;
        }
        ASSERT_TRUE(file.Write("ab", 2));
        ASSERT_TRUE(file.Close());
        EXPECT_EQ(Load(path), expected);
    }
    const FilePath missing(String(folder / "missing"));
    ExpectError(File(missing).Open(Read), File::Error::Open, ENOENT, "Error opening file");
    // Adding Write to the mode creates the missing file, which Read alone does not.
    EXPECT_TRUE(File(missing).Open(Read | Write));
    EXPECT_TRUE(File::Exists(missing));
}

TEST_F(FileTest, ReadsExactCounts) {
    File file(Make("x", "1234"));
    char buffer[10];
    ExpectError(file.Read(buffer, 2), File::Error::Read, {}, "Attempt to read 2 bytes when not open");
    ExpectError(file.ReadAll(), File::Error::Read, {}, "Could not get the number of bytes remaining");
    ExpectError(file.Seek(3), File::Error::Query, {}, "Attempt to seek to 3 when not open");
    ASSERT_TRUE(file.Open(Read));
    // A short read is an error even though four bytes arrived, and it leaves the position at the
    // end.
    ExpectError(file.Read(buffer, 10), File::Error::Read, 0, "Attempt to read 10 bytes, only read 4 bytes");
    EXPECT_TRUE(file.IsAtEnd());
    // At the end there is nothing left to read, which is a success with no bytes.
    EXPECT_EQ(file.ReadAll().GetValue().size(), 0u);
    ASSERT_TRUE(file.Seek(1));
    // Reads from the current position, not from the start.
    EXPECT_EQ(file.ReadAll().GetValue(), (File::Bytes{'2', '3', '4'}));
    // The file was opened for reading only.
    ExpectError(file.Write("a", 1), File::Error::Write, EBADF,
                "Attempt to write 1 bytes, only wrote 0 bytes");
}

TEST_F(FileTest, MixesReadingAndWriting) {
    const FilePath path = Make("x", "123456");
    File file(path);
    ASSERT_TRUE(file.Open(ReadWrite));
    char byte = 0;
    ASSERT_TRUE(file.Read(&byte, 1));
    // There is no seek between reading and writing, so both must share one position: after '1' is
    // read, "b" replaces '2' and the next read gives '3'.
    ASSERT_TRUE(file.Write("b", 1));
    ASSERT_TRUE(file.Read(&byte, 1));
    EXPECT_EQ(byte, '3');
    ASSERT_TRUE(file.Seek(6));
    ASSERT_TRUE(file.Write("7", 1));
    // The size already includes the byte just written, although the file is still open.
    EXPECT_EQ(file.GetSize(), 7u);
    ASSERT_TRUE(file.Close());
    EXPECT_EQ(Load(path), "1b34567");
}

TEST_F(FileTest, RenamesOntoAnExistingFileAndRemoves) {
    const FilePath source = Make("new", "new"), target = Make("old", "old");
    ASSERT_TRUE(File::Rename(source, target));
    EXPECT_FALSE(File::Exists(source));
    EXPECT_EQ(Load(target), "new");
    ExpectError(File::Rename(source, target), File::Error::Rename, ENOENT, "Rename failed");
    // Renaming a file onto itself must keep it; removing the target first would lose the content.
    ASSERT_TRUE(File::Rename(target, target));
    EXPECT_EQ(Load(target), "new");
    ASSERT_TRUE(File(target).Remove());
    ExpectError(File(target).Remove(), File::Error::Remove, ENOENT, "Remove failed");
}

TEST_F(FileTest, TellsOfAFullDiskWhenClosing) {
    File file(FilePath("/dev/full"));
    ASSERT_TRUE(file.Open(Write));
    // Succeeds because the byte only goes into the buffer. A caller that ignores the result of
    // Close would miss the loss.
    ASSERT_TRUE(file.Write("a", 1));
    ExpectError(file.Close(), File::Error::Close, ENOSPC, "Close failed");
    // A failed Close still closes the file.
    EXPECT_FALSE(file.IsOpen());
}

TEST_F(FileTest, ReplacesWholeFilesOrLeavesThemAlone) {
    const FilePath path = Make("x", "old");
    std::filesystem::permissions(folder / "x", std::filesystem::perms(0640));
    std::filesystem::create_symlink("x", folder / "link");
    // Saving through a link changes the file it points to; the link itself and the permissions of
    // that file are kept.
    ASSERT_TRUE(File::WriteWholeFile(FilePath(String(folder / "link")), "new"));
    EXPECT_EQ(Load(path), "new");
    EXPECT_EQ(std::filesystem::status(folder / "x").permissions(), std::filesystem::perms(0640));
    EXPECT_TRUE(std::filesystem::is_symlink(folder / "link"));

    // Within the stream's buffer only the end of writing fails, beyond it the writing itself.
    for (const std::size_t size : {10, 100'000}) {
        // Lives for one round only, so the restriction is lifted before the next begins.
        const FullDisk full(4);
        const auto saved = File::WriteWholeFile(path, std::string(size, 'x'));
        ASSERT_FALSE(saved);
        EXPECT_EQ(saved.GetError().GetSystemError(), EFBIG);
        // The error names the path the caller gave.
        EXPECT_EQ(saved.GetError().GetPath(), path.GetPath());
        EXPECT_EQ(Load(path), "new");
    }
    EXPECT_EQ(CountEntries(), 2u); // nothing half written stays behind
    // A missing folder is not created.
    ExpectError(File::WriteWholeFile(FilePath(String(folder / "none/x")), "a"), File::Error::Open, ENOENT,
                "Error opening file");
}

// A pipe must receive the bytes itself; putting a new file in its place would leave the reader
// with nothing.
TEST_F(FileTest, WritesIntoPipesInPlace) {
    const std::string pipe = folder / "pipe";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    // ENXIO is what a non-blocking open for writing gives when a pipe has no reader; a blocking
    // one would wait here for ever.
    ExpectError(File::WriteWholeFile(FilePath(String(pipe)), "lost"), File::Error::Open, ENXIO,
                "Error opening file"); // nobody reads
    // O_NONBLOCK lets the reading end open although nobody writes yet.
    const int reader = open(pipe.c_str(), O_RDONLY | O_NONBLOCK);
    EXPECT_TRUE(File::WriteWholeFile(FilePath(String(pipe)), "new"));
    // One byte longer than the text and zeroed, so that it ends in a zero for the comparison
    // below.
    char text[4]{};
    EXPECT_EQ(read(reader, text, sizeof text), 3);
    EXPECT_STREQ(text, "new");
    close(reader);
    EXPECT_TRUE(std::filesystem::is_fifo(pipe));
}

// Saving also removes old temporary files from the same folder. The name must match in full: a
// dot, hexadecimal digits grouped 8-4-4-4-12, then ".tmp". The file must also be old enough, with
// the limit between 23 and 25 hours.
TEST_F(FileTest, TidiesUpAfterProcessesThatWereKilledWhileSaving) {
    // Moves the time of the last change into the past, so that no waiting is needed.
    const auto age = [this](const char* name, std::chrono::hours hours) {
        std::filesystem::last_write_time(folder / name,
                                         std::filesystem::file_time_type::clock::now() - hours);
    };
    constexpr const char* forgotten = ".01234567-89AB-CDEF-0123-456789ABCDEF.tmp";
    // Each name misses one condition: the first is too young, the others lack the dot, have a
    // further ending, contain a G or have no digits at all.
    constexpr const char* kept[] = {".11234567-89AB-CDEF-0123-456789ABCDEF.tmp", // perhaps in use
                                    "01234567-89AB-CDEF-0123-456789ABCDEF.tmp",
                                    ".01234567-89AB-CDEF-0123-456789ABCDEF.tmp.preset",
                                    ".01234567-89AB-CDEF-0123-456789ABCDEG.tmp", ".tmp"};
    Make(forgotten, "half");
    age(forgotten, std::chrono::hours(25));
    for (const char* name : kept) {
        Make(name, "whole");
        // Compares pointers, which works because the name comes from this very array.
        age(name, std::chrono::hours(name == kept[0] ? 23 : 25));
    }
    ASSERT_TRUE(File::WriteWholeFile(FilePath(String(folder / "x")), "new"));
    EXPECT_FALSE(std::filesystem::exists(folder / forgotten));
    // The kept files and the new one: the save has left no temporary file of its own.
    EXPECT_EQ(CountEntries(), std::size(kept) + 1);
}

} // namespace
