/*
 * Checks that 16-byte identifiers survive the way to text and back, how they compare, and when
 * random ones are made.
 */
#include "VyxBase/Util/VyxUUID.h"

#include <gmock/gmock.h>

namespace {

using Util::VyxUUID;

TEST(VyxUUID, KeepsItsTextForm) {
    VyxUUID uuid;
    for (std::uint8_t i = 0; i < 16; ++i)
        uuid.bytes[i] = i;
    const String text = "00010203-0405-0607-0809-0A0B0C0D0E0F";
    EXPECT_EQ(uuid.ToString(), text);
    EXPECT_EQ(VyxUUID::FromText(text), uuid);
    // Lower case is accepted, and any character may stand between the groups.
    EXPECT_EQ(VyxUUID::FromText(text.ToLower().Replace('-', '?')), uuid);
    // The wrong texts are empty, a digit short, or hold a G or a sign, which some number parsers
    // would accept.
    for (const char* wrong : {"", "00010203-0405-0607-0809-0A0B0C0D0E0",
                              "00010203-0405-0607-0809-0A0B0C0D0E0G", "00010203-0405-0607-0809-0A0B0C0D0E+1"})
        EXPECT_TRUE(VyxUUID::FromText(wrong).IsNull()) << wrong;
}

TEST(VyxUUID, IsRandomUnlessThereAreSixteenBytes) {
    VyxUUID uuid;
    // As a signed byte 0x80 would be negative and sort before the null identifier.
    uuid.bytes[0] = 0x80;
    EXPECT_EQ(VyxUUID::FromBytes(uuid.bytes), uuid);
    EXPECT_LT(VyxUUID(), uuid);
    EXPECT_NE(VyxUUID::FromBytes({}), VyxUUID::FromBytes({}));
    EXPECT_FALSE(VyxUUID::MakeRandom().IsNull());
}

} // namespace
