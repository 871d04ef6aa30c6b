/*
 * Writes values and texts through a file stream, compares the raw bytes and reads them back, then
 * provokes failures and checks the exact message of the exception. The fixture's Write creates the
 * file and returns its bytes, and GetFailure turns an exception into its text. A writing stream is
 * closed before its file is read, since bytes may still be in its buffer.
 */
#include "VyxBase/Util/FileStream.h"

#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <limits>

namespace {

using Util::File;
using Util::FileStream;
using enum File::OpenMode;
using Bytes = File::Bytes;

class FileStreamTest : public testing::Test {
protected:
    Bytes Write(const std::function<void(FileStream&)>& write) const {
        // The mode is spelled in full because inside this class the short name means the method
        // Write.
        FileStream stream(path, File::OpenMode::Write);
        write(stream);
        stream.Close();
        return File::ReadWholeFile(path).GetValue();
    }

    const TemporaryFolder folder;
    const FilePath path{String(folder / "x")};
};

// Only DataStreamIO is caught; an exception of another type leaves this function and fails the
// test.
std::string GetFailure(const std::function<void()>& action) {
    try {
        action();
    } catch (const Util::Exception::DataStreamIO& exception) {
        EXPECT_TRUE(exception.GetDescription().EndsWith("\nDataStreamIO\n"));
        return exception.what();
    }
    return "none";
}

// Callers name T where the literal would otherwise be an int and the wrong width would be written.
template <typename T>
void ExpectRoundTrip(const FilePath& path, std::endian order, T value) {
    FileStream writer(path, Write);
    writer.SetByteOrder(order);
    writer << value;
    writer.Close();
    const auto bytes = File::ReadWholeFile(path).GetValue();
    ASSERT_EQ(bytes.size(), sizeof(T));
    // Takes the first byte of the value in memory, which is the lowest one on a little-endian
    // machine. For 0x01020304 that is 04, expected at index 0 in little order and at index 3 in
    // big.
    EXPECT_EQ(bytes[order == std::endian::little ? 0 : sizeof(T) - 1],
              *reinterpret_cast<std::uint8_t*>(&value));
    FileStream reader(path, Read);
    reader.SetByteOrder(order);
    EXPECT_EQ(reader.Read<T>(), value);
}

TEST_F(FileStreamTest, KeepsEachKindInBothByteOrders) {
    for (const auto order : {std::endian::little, std::endian::big}) {
        ExpectRoundTrip(path, order, true);
        ExpectRoundTrip(path, order, 'x');
        ExpectRoundTrip<std::int16_t>(path, order, -2);
        ExpectRoundTrip<std::uint32_t>(path, order, 0x01020304);
        ExpectRoundTrip<std::int64_t>(path, order, -0x0102030405060708);
        ExpectRoundTrip<std::uint64_t>(path, order, 0xF102030405060708);
        ExpectRoundTrip(path, order, 1.5f);
        ExpectRoundTrip(path, order, -0.1);
    }
}

TEST_F(FileStreamTest, WritesTextWithItsLength) {
    // Each text has a four byte length in front, so the empty and the null one are both four zero
    // bytes. After the switch "de" is written bare, and byte vectors carry no length: 15 + 2 + 1 =
    // 18 bytes.
    EXPECT_EQ(Write([](FileStream& stream) {
                  stream.WriteString("abc").WriteString("").WriteString(String()).SetWriteStringLengths(
                      false);
                  stream.WriteString("de") << Bytes{2};
              }),
              (Bytes{3, 0, 0, 0, 'a', 'b', 'c', 0, 0, 0, 0, 0, 0, 0, 0, 'd', 'e', 2}));
    FileStream stream(path, Read);
    EXPECT_EQ(stream.GetBytesRemaining(), 18u);
    String text;
    stream.ReadString(text);
    EXPECT_EQ(text, "abc");
    stream.ReadString(text);
    // An empty text reads back as null, so the two cannot be told apart in the file.
    EXPECT_TRUE(text.IsNull());
    // The last byte is 2, and a byte other than 0 or 1 must still read as true.
    stream.Seek(17);
    EXPECT_TRUE(stream.Read<bool>());
    // Seeking beyond the end is allowed; the remaining count stops at 0 instead of wrapping
    // around.
    stream.Seek(100);
    EXPECT_EQ(stream.GetBytesRemaining(), 0u);
}

TEST_F(FileStreamTest, RefusesDamagedText) {
    const std::string longest(200'000, 'x');
    Write([&](FileStream& stream) {
        // The text ends at the zero byte, yet all five bytes are consumed; otherwise the next
        // length would be read from the wrong place.
        stream << 5u << Bytes{'a', 'b', 0, 'c', 'd'};
        stream.WriteString(String(longest));
        // 200,000 is the longest text accepted. The refused length has been consumed by then, so
        // the next read finds 9 with a single byte behind it.
        stream << 200'001u << 9u << Bytes{'a'};
    });
    FileStream stream(path, Read);
    String text;
    stream.ReadString(text);
    EXPECT_EQ(text, "ab");
    stream.ReadString(text);
    EXPECT_EQ(text.GetBytes(), longest);
    EXPECT_EQ(GetFailure([&] { stream.ReadString(text); }), "Improbable string length 200001");
    EXPECT_EQ(GetFailure([&] { stream.ReadString(text); }),
              "Can't extract string: Attempt to read 9 bytes, only read 1 bytes");
}

TEST_F(FileStreamTest, ReportsEachFailure) {
    // Nothing has been written yet, so the file does not exist.
    EXPECT_EQ(GetFailure([&] { FileStream(path, Read); }), "Can't open file: Error opening file");
    Write([](FileStream& stream) { stream << std::uint16_t(1); });
    FileStream stream(path, Read);
    int value = 7;
    EXPECT_EQ(GetFailure([&] { stream >> value; }),
              "Can't extract 7: Attempt to read 4 bytes, only read 2 bytes");
    // The message shows the value the target held before, and the two bytes that were read do not
    // reach it.
    EXPECT_EQ(value, 7);
    EXPECT_TRUE(stream.IsAtEnd());
    // Zero bytes can be read even at the end and with a null target.
    EXPECT_EQ(GetFailure([&] { stream.ReadBytes(0, nullptr); }), "none");
    Bytes bytes(3);
    EXPECT_EQ(GetFailure([&] { stream >> bytes; }),
              "Can't extract 3 bytes: Attempt to read 3 bytes, only read 0 bytes");
    EXPECT_EQ(GetFailure([&] { stream << 1.5f; }),
              "Can't insert 1.500000: Attempt to write 4 bytes, only wrote 0 bytes");
    // The position is unsigned, so -1 becomes 2^64 - 1.
    EXPECT_EQ(GetFailure([&] { stream.Seek(-1); }),
              "Can't seek to 18446744073709551615: Seek to 18446744073709551615 failed");
    EXPECT_EQ(GetFailure([] {
                  // This Linux device refuses data as a full disk does. The four bytes wait in the
                  // buffer, so the failure appears only in Close.
                  FileStream full(FilePath("/dev/full"), File::OpenMode::Write);
                  full << 1;
                  full.Close();
              }),
              "Can't close file: Close failed");
}

} // namespace
