/*
 * Compares encoded preset paths with MessagePack bytes written out by hand, then feeds the decoder
 * records that the encoder would not produce itself. A path becomes a map of its folders and its
 * leaf name, so the tests cover both the exact bytes and the freedom a reader has to allow.
 * Whatever can't be read as such a map has to come back as an empty optional.
 */
#include "Product/Context/PresetRecord.h"

#include <gtest/gtest.h>

#include <numeric>

namespace OrvelReverb {

namespace {

using VyxBase::Hierarchy::LeafPath;

IPC::Bytes ToBytes(std::string_view text) { return {text.begin(), text.end()}; }

TEST(PresetRecordTest, IsExactToTheByte) {
    const LeafPath path{{"User Presets", ""}, "Big Hall"};
    const auto bytes = EncodePresetRecord(path);
    EXPECT_EQ(bytes, ToBytes("\x82\xA4path\x92\xACUser Presets\xA0\xA8leafName\xA8"
                             "Big Hall"));
    EXPECT_EQ(DecodePresetRecord(bytes), path);

    // 16 folders and 32 characters are the smallest sizes that no longer fit MessagePack's
    // one-byte headers, which end at 15 elements and 31 bytes.
    const LeafPath deep{std::vector<std::string>(16, "f"), std::string(32, 'x')};
    const auto longForm = EncodePresetRecord(deep);
    // The array starts at offset 6, after the map byte, the key's header and its four letters. The
    // explicit 5 keeps the zero byte in the string.
    EXPECT_EQ(std::string(longForm.begin() + 6, longForm.begin() + 11), std::string("\xDC\0\x10\xA1"
                                                                                    "f",
                                                                                    5));
    // Counted from the end: 32 characters, their length byte, then the header.
    EXPECT_EQ(longForm[longForm.size() - 34], 0xD9);
    EXPECT_EQ(DecodePresetRecord(longForm), deep);
}

TEST(PresetRecordTest, ReadsWhatOthersMayHaveWritten) {
    using namespace std::string_literals;

    const struct {
        std::string bytes;
        // Empty if the bytes must be refused. An empty map isn't: it gives an empty path, so both
        // keys are optional.
        std::optional<LeafPath> path;
    } cases[] = {
        {"\x82\xA8leafName\xA1"
         "a\xA4path\x91\xC4\1b"s,
         LeafPath{{"b"}, "a"}}, // other order, binary text
        {"\x83\xA8leafName\xA1"
         "a\xA8leafName\xA1"
         "b\xA1x\xC0"s,
         LeafPath{{}, "a"}}, // a key twice, and an unknown one
        {"\x80"s, LeafPath()},
        {""s, {}},
        {"\x90"s, {}}, // not a map
        {"\x82\xA8leafName\xA1"
         "a\1\2"s,
         {}},                        // a number as key
        {"\x81\xA8leafName\1"s, {}}, // and as name
        {"\x81\xA4path\xA1"
         "a"s,
         {}},                                      // not an array
        {"\x81\xA4path\xDD\xFF\xFF\xFF\xFF"s, {}}, // far too long
        {"\x82\xA8leafName\xA1"
         "a\xA4pat"s,
         {}}, // cut off
    };

    for (const auto& each : cases)
        EXPECT_EQ(DecodePresetRecord(ToBytes(each.bytes)), each.path) << testing::PrintToString(each.bytes);
}

} // namespace

} // namespace OrvelReverb
