/*
 * Tests how events and profile changes become the encoded text of a request, without a server or a
 * database. Messages are decoded from Base64 and compared as whole texts, so the order of members,
 * the indentation and the final line feed all count. Times and insert IDs are tested by
 * themselves.
 */
#include "Analytics/MixpanelMessage.h"

#include "VyxBase/Util/Base64.h"
#include "VyxBase/Util/JSONWriter.h"

#include <gmock/gmock.h>

#include <limits>
#include <stdexcept>

namespace Analytics {
namespace {

std::string Decode(const MixpanelEncodedData& message) {
    const auto bytes = Util::Base64Decode(String(message.data));
    return {bytes.begin(), bytes.end()};
}

// Members come out in byte order whatever order they were given in: '$' before capitals, capitals
// before small letters. Whole numbers lose their fraction, 2.0 becoming 2, and "Größe" stays
// unescaped.
TEST(MixpanelMessage, IsExactToTheByte) {
    const v2::Event event{"Größe",
                          {{"distinct_id", "me"},
                           {"Size", 2.0},
                           {"$insert_id", "0123456789abcdef"},
                           {"time", 1700000000.0},
                           {"token", "t"},
                           {"List", PropertyList{true, 0.5, PropertyList{}, PropertyValue()}}}};
    EXPECT_EQ(Decode(EncodeMessage(BuildTrackEventJSON(event))), R"({
   "event" : "Größe",
   "properties" : {
      "$insert_id" : "0123456789abcdef",
      "List" : [ true, 0.5, [], null ],
      "Size" : 2,
      "distinct_id" : "me",
      "time" : 1700000000,
      "token" : "t"
   }
}
)");
    EXPECT_EQ(Decode(EncodeMessage(BuildEngageJSON("me", "t", true, "$set", "A User"))), R"({
   "$distinct_id" : "me",
   "$set" : {
      "A User" : true
   },
   "$token" : "t"
}
)");
}

TEST(MixpanelMessage, WritesTimesAsUTCInFullSeconds) {
    constexpr std::int64_t second = 1'000'000;
    constexpr std::int64_t day = 86400 * second;

    // Fractions are cut towards zero: -1.5 seconds become -1, hence 23:59:59 and not 23:59:58.
    // 3661 seconds are 01:01:01, with the 999'000 microseconds dropped. Day 19782 is a leap day.
    const struct {
        std::int64_t microseconds;
        const char* text;
    } cases[] = {
        {0, "1970-01-01T00:00:00"},
        {-second, "1969-12-31T23:59:59"},
        {-second * 3 / 2, "1969-12-31T23:59:59"},
        {day + 3661 * second + 999'000, "1970-01-02T01:01:01"},
        {19782 * day, "2024-02-29T00:00:00"},
    };

    for (const auto& [microseconds, text] : cases)
        EXPECT_EQ(PropertyValueToJSON(TimePoint(std::chrono::microseconds(microseconds))).AsText(), text);
    // Both ends of the clock's range must throw instead of giving a text.
    EXPECT_THROW(PropertyValueToJSON(TimePoint::max()), std::out_of_range);
    EXPECT_THROW(PropertyValueToJSON(TimePoint::min()), std::out_of_range);
}

TEST(MixpanelMessage, DrawsInsertIDs) {
    const auto makeID = CreateMixpanelInsertIDGenerator();
    const auto first = makeID();
    // The pattern accepts any length, so the 16 characters are checked separately.
    EXPECT_THAT(first, testing::MatchesRegex("[0-9A-Za-z]+"));
    EXPECT_EQ(first.size(), 16u);
    EXPECT_NE(makeID(), first);
}

} // namespace
} // namespace Analytics
