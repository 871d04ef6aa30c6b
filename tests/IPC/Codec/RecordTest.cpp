/*
 * Checks the bytes and the length that Encode gives for numbers, texts, byte strings, arrays and
 * maps. Each row of one table holds an encoded value, the start it must have, as hex text, and its
 * whole size; the loop at the end compares them. Many cases sit at the limits where the next
 * longer head is needed, such as 127 and 128.
 */
#include "IPC/Codec/Record.h"

#include "IPC/Hex.h"

#include <gmock/gmock.h>

namespace {

using IPC::Bytes, IPC::Encode;

Bytes EncodeText(std::size_t size) { return Encode(String(std::string(size, 'x'))); }

// The size grows with the keys as well: for 65536 entries the head takes 5 bytes, the zeros 65536,
// and the keys 128 * 1 + 128 * 2 + 65280 * 3 = 196224, which makes 261765.
Bytes EncodeMap(std::uint32_t size) {
    std::map<std::uint32_t, int> entries;
    for (std::uint32_t key = 0; key < size; ++key)
        entries[key] = 0;
    return Encode(entries);
}

TEST(Record, TakesTheShortestFormButForFloats) {
    struct Case {
        Bytes written;
        const char* start;
        std::size_t size;
    };

    const Case cases[] = {
        {Encode(0), "00", 1},
        {Encode(127), "7f", 1},
        {Encode(128), "cc 80", 2},
        {Encode(65535u), "cd ff ff", 3},
        {Encode(65536), "ce 00 01 00 00", 5},
        {Encode(std::int64_t{4294967296}), "cf 00 00 00 01 00 00 00 00", 9},
        {Encode(-32), "e0", 1},
        {Encode(-33), "d0 df", 2},
        {Encode(-129), "d1 ff 7f", 3},
        {Encode(-32769), "d2 ff ff 7f ff", 5},
        {Encode(std::int64_t{-2147483649}), "d3 ff ff ff ff 7f ff ff ff", 9},
        {Encode(1.0f), "ca 3f 80 00 00", 5},
        {Encode(-0.5f), "ca bf 00 00 00", 5},
        {Encode(std::optional<int>()), "c0", 1},
        {Encode(true), "c3", 1},
        {EncodeText(0), "a0", 1},
        {EncodeText(31), "bf", 32},
        {EncodeText(32), "d9 20", 34},
        {EncodeText(256), "da 01 00", 259},
        {EncodeText(65536), "db 00 01 00 00", 65541},
        {Encode(Bytes()), "c4 00", 2},
        {Encode(Bytes(256)), "c5 01 00", 259},
        {Encode(Bytes(65536)), "c6 00 01 00 00", 65541},
        {Encode(std::vector<int>(15)), "9f", 16},
        {Encode(std::vector<int>(16)), "dc 00 10", 19},
        {EncodeMap(15), "8f", 31},
        {EncodeMap(65536), "df 00 01 00 00", 261765},
    };
    for (const Case& c : cases) {
        const auto start = FromHex(c.start);
        EXPECT_EQ(c.written.size(), c.size) << c.start;
        // Only the head is compared; the size above accounts for the payload behind it.
        EXPECT_TRUE(std::ranges::equal(start, IPC::BytesView(c.written).first(start.size())))
            << c.start << " not " << ToHex(c.written);
    }
}

} // namespace
