/*
 * Pins down the bytes of the messages and how forgiving their decoder is. Messages are MessagePack
 * maps with text keys; the tests write them as hex with quoted text, which FromHex turns into
 * bytes. Encoding is compared byte for byte, while decoding accepts reordered, unknown and missing
 * entries but rejects broken structure and values of the wrong type.
 */
#include "IPC/RemoteKVC/Messages.h"

#include "IPC/Hex.h"

#include <gmock/gmock.h>

namespace {

using namespace RemoteKVC;

// Sixteen bytes. The space at the end lets further hex be appended directly.
const std::string idText = "01 02 03 04 05 06 07 08 09 0a 0b 0c 0d 0e 0f 10 ";
const std::string idBytes = "c4 10 " + idText;
const auto id = Util::VyxUUID::FromBytes(FromHex(idText));

TEST(Messages, AreExactToTheByte) {
    const std::string publisher = "ad \"publisherUUID\" " + idBytes;
    const std::string path = "a7 \"kvcPath\" a3 \"a.b\" ";
    // Numbers take their shortest form: 3 is the single byte 03, while 128 no longer fits there
    // and becomes cc 80. A UUID is binary data, c4 with the length 10, which is 16.
    const std::pair<IPC::Bytes, std::string> cases[] = {
        {EncodeMessage(SubscribeMsg{id, "a.b", "float"}),
         "83 " + publisher + path + "a4 \"type\" a5 \"float\""},
        {EncodeMessage(SetValueMsg{id, "a.b", {1, 2}, "bool"}),
         "84 " + publisher + path + "a5 \"value\" c4 02 01 02 a4 \"type\" a4 \"bool\""},
        {EncodeMessage(SubscribeResultMsg{id, 128, "a.b", true, {}}),
         "85 " + publisher + "ac \"subscriberID\" cc 80 " + path +
             "a7 \"success\" c3 b4 \"subscriptionMetaData\" c4 00"},
        {EncodeMessage(SetValueResultMsg{id, "a.b", 3, true}),
         "84 " + publisher + path + "ac \"subscriberID\" 03 a7 \"success\" c3"},
        {EncodeMessage(GotValueMsg{id, 3, "a.b", false, {}}),
         "85 " + publisher + "ac \"subscriberID\" 03 " + path + "a7 \"success\" c2 a5 \"value\" c4 00"},
        {EncodeMessage(EventMsg{id, "a.b", {7}}), "83 " + publisher + path + "a9 \"eventData\" c4 01 07"},
        {EncodeMessage(UUIDMsg{id}), "81 a4 \"uuid\" " + idBytes},
        {EncodeMessage(UUIDChangedMsg{id, id}), "82 a7 \"oldUUID\" " + idBytes + "a7 \"newUUID\" " + idBytes},
    };
    for (const auto& [encoded, expected] : cases)
        EXPECT_EQ(ToHex(encoded), ToHex(FromHex(expected)));
}

TEST(Messages, AreReadWhateverTheOrderAndTheExtras) {
    // The type comes as binary data and the UUID as text, "new" is skipped together with its
    // array, the first of two paths wins, and the bytes after the map are ignored.
    const auto message =
        DecodeMessage<SubscribeMsg>(FromHex("85 a4 \"type\" c4 04 \"bool\" a3 \"new\" 93 01 02 03 a7 "
                                            "\"kvcPath\" a1 \"a\" a7 \"kvcPath\" a1 \"b\" "
                                            "ad \"publisherUUID\" b0" +
                                            idText + " ff ff"));
    ASSERT_TRUE(message);
    EXPECT_EQ(message->publisherUUID, id);
    EXPECT_EQ(message->kvcPath, "a");
    EXPECT_EQ(message->type, "bool");
}

TEST(Messages, NameNobodyWithoutAProperUUID) {
    // Such a message still decodes, but each decoding makes up a different UUID, so two faulty
    // senders can't be taken for the same publisher.
    for (const char* body : {"80", "81 a4 \"uuid\" c4 03 01 02 03", "81 a4 \"uuid\" a0"}) {
        const auto first = DecodeMessage<UUIDMsg>(FromHex(body));
        const auto second = DecodeMessage<UUIDMsg>(FromHex(body));
        ASSERT_TRUE(first && second) << body;
        EXPECT_NE(first->uuid, second->uuid) << body;
    }
}

TEST(Messages, AreDroppedWhenMalformed) {
    // Unlike a missing entry, a bad one spoils the whole message. The cf number is 4294967296, one
    // more than 32 bits can hold, and the last two claim 4294967295 elements or bytes that aren't
    // there.
    const char* const bodies[] = {"",
                                  "c1",
                                  "93 01 02 03",               // not a map
                                  "81 a7 \"kvcPath\"",         // cut
                                  "81 a7 \"kvcPath\" 05",      // not a text
                                  "81 ac \"subscriberID\" ff", // negative
                                  "81 ac \"subscriberID\" cf 00 00 00 01 00 00 00 00",
                                  "81 a7 \"success\" 01", // not a boolean
                                  "df ff ff ff ff",       // more entries than bytes
                                  "81 a5 \"value\" dd ff ff ff ff",
                                  "81 a5 \"value\" c6 ff ff ff ff 00"};
    for (const char* body : bodies)
        EXPECT_FALSE(DecodeMessage<GotValueMsg>(FromHex(body))) << body;
}

} // namespace
