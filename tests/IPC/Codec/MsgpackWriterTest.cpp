/*
 * Checks that MsgpackWriter spends no more bytes on a value than the format needs. Each case in
 * the table writes one value or header with a fresh writer, then compares the whole size and the
 * leading bytes. Many cases lie right at a limit where a longer form takes over, such as 127 and
 * 128.
 */
#include "IPC/Codec/MsgpackWriter.h"

#include "IPC/Hex.h"

#include <gmock/gmock.h>

#include <functional>

namespace {

using IPC::MsgpackWriter;

TEST(MsgpackWriter, TakesTheShortestForm) {
    // Numbers from 0 up go into the unsigned forms although the call is for signed ones: 128
    // becomes cc 80.
    const auto integer = [](std::int64_t value) {
        return [value](MsgpackWriter& writer) { writer.WriteSigned(value); };
    };
    // The size of a text includes its head: 31 characters need 1 byte more, 32 need 2, 256 need 3
    // and 65536 need 5.
    const auto text = [](std::size_t size) {
        return [size](MsgpackWriter& writer) { writer.WriteText(std::string(size, 'x')); };
    };
    // Bytes have no head of a single byte, so even none at all take c4 00.
    const auto bytes = [](std::size_t size) {
        return [size](MsgpackWriter& writer) { writer.WriteBytes(IPC::Bytes(size)); };
    };

    struct Case {
        std::function<void(MsgpackWriter&)> write;
        // In hex, and for texts and bytes the head alone; their contents count only in the size.
        const char* start;
        std::size_t size;
    };

    const Case cases[] = {
        {integer(0), "00", 1},
        {integer(127), "7f", 1},
        {integer(128), "cc 80", 2},
        {integer(65535), "cd ff ff", 3},
        {integer(65536), "ce 00 01 00 00", 5},
        {integer(4294967296), "cf 00 00 00 01 00 00 00 00", 9},
        {integer(-1), "ff", 1},
        {integer(-32), "e0", 1},
        {integer(-33), "d0 df", 2},
        {integer(-129), "d1 ff 7f", 3},
        {integer(-32769), "d2 ff ff 7f ff", 5},
        {integer(-2147483649), "d3 ff ff ff ff 7f ff ff ff", 9},
        {[](MsgpackWriter& writer) { writer.WriteFloat(1); }, "ca 3f 80 00 00", 5},
        {[](MsgpackWriter& writer) { writer.WriteNil(); }, "c0", 1},
        {[](MsgpackWriter& writer) { writer.WriteBool(true); }, "c3", 1},
        {text(0), "a0", 1},
        {text(31), "bf", 32},
        {text(32), "d9 20", 34},
        {text(256), "da 01 00", 259},
        {text(65536), "db 00 01 00 00", 65541},
        {bytes(0), "c4 00", 2},
        {bytes(256), "c5 01 00", 259},
        {bytes(65536), "c6 00 01 00 00", 65541},
        {[](MsgpackWriter& writer) { writer.WriteArrayHeader(15); }, "9f", 1},
        {[](MsgpackWriter& writer) { writer.WriteArrayHeader(16); }, "dc 00 10", 3},
        {[](MsgpackWriter& writer) { writer.WriteMapHeader(15); }, "8f", 1},
        {[](MsgpackWriter& writer) { writer.WriteMapHeader(65536); }, "df 00 01 00 00", 5},
    };
    for (const Case& c : cases) {
        MsgpackWriter writer;
        c.write(writer);
        const auto written = writer.Take();
        const auto start = FromHex(c.start);
        EXPECT_EQ(written.size(), c.size) << c.start;
        EXPECT_TRUE(std::equal(start.begin(), start.end(), written.begin()))
            << c.start << " not " << ToHex(written);
    }
}

} // namespace
