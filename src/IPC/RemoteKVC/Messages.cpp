/*
 * Lists the fields of each message record for the codec, then instantiates encoding and decoding
 * for each record. The two templates are defined only here, so a new message needs both a field
 * list and a line at the end, or its users fail to link. The lists come first because a
 * specialization must be declared before its first use.
 */
#include "IPC/RemoteKVC/Messages.h"

#include "IPC/Codec/Record.h"

namespace IPC {

using namespace RemoteKVC;

// Three requests share this record, so a change to it affects subscribe, get and unsubscribe
// alike.
template <>
inline constexpr auto fieldsOf<SubscribeMsg> =
    std::tuple{Field{"publisherUUID", &SubscribeMsg::publisherUUID}, Field{"kvcPath", &SubscribeMsg::kvcPath},
               Field{"type", &SubscribeMsg::type}};

// The value is plain bytes at this level; the type selects the delegate that decodes them.
template <>
inline constexpr auto fieldsOf<SetValueMsg> =
    std::tuple{Field{"publisherUUID", &SetValueMsg::publisherUUID}, Field{"kvcPath", &SetValueMsg::kvcPath},
               Field{"value", &SetValueMsg::value}, Field{"type", &SetValueMsg::type}};

// Success has a field of its own because empty metadata is valid, as with text parameters.
template <>
inline constexpr auto fieldsOf<SubscribeResultMsg> =
    std::tuple{Field{"publisherUUID", &SubscribeResultMsg::publisherUUID},
               Field{"subscriberID", &SubscribeResultMsg::subscriberID},
               Field{"kvcPath", &SubscribeResultMsg::kvcPath}, Field{"success", &SubscribeResultMsg::success},
               Field{"subscriptionMetaData", &SubscribeResultMsg::subscriptionMetaData}};

template <>
inline constexpr auto fieldsOf<SetValueResultMsg> = std::tuple{
    Field{"publisherUUID", &SetValueResultMsg::publisherUUID}, Field{"kvcPath", &SetValueResultMsg::kvcPath},
    Field{"subscriberID", &SetValueResultMsg::subscriberID}, Field{"success", &SetValueResultMsg::success}};

// On failure the value is empty, so a reader has to look at success first.
template <>
inline constexpr auto fieldsOf<GotValueMsg> =
    std::tuple{Field{"publisherUUID", &GotValueMsg::publisherUUID},
               Field{"subscriberID", &GotValueMsg::subscriberID}, Field{"kvcPath", &GotValueMsg::kvcPath},
               Field{"success", &GotValueMsg::success}, Field{"value", &GotValueMsg::value}};

// Names no subscriber, since one event serves all of them: receivers recognise it by publisher and
// key path.
template <>
inline constexpr auto fieldsOf<EventMsg> =
    std::tuple{Field{"publisherUUID", &EventMsg::publisherUUID}, Field{"kvcPath", &EventMsg::kvcPath},
               Field{"eventData", &EventMsg::eventData}};

template <>
inline constexpr auto fieldsOf<UUIDMsg> = std::tuple{Field{"uuid", &UUIDMsg::uuid}};

// Carries both UUIDs, so that a receiver can find what it knows under the old one.
template <>
inline constexpr auto fieldsOf<UUIDChangedMsg> =
    std::tuple{Field{"oldUUID", &UUIDChangedMsg::oldUUID}, Field{"newUUID", &UUIDChangedMsg::newUUID}};

} // namespace IPC

namespace RemoteKVC {

template <typename Message>
IPC::Bytes EncodeMessage(const Message& message) {
    return IPC::Encode(message);
}

template <typename Message>
std::optional<Message> DecodeMessage(IPC::BytesView bytes) {
    return IPC::Decode<Message>(bytes);
}

// The compiler deduces Message from the argument in the first line and from the return type in the
// second. The last semicolon is left to the place of use.
#define RKVC_MESSAGE(Message)                                                                                \
    template IPC::Bytes EncodeMessage(const Message&);                                                       \
    template std::optional<Message> DecodeMessage(IPC::BytesView)

RKVC_MESSAGE(SubscribeMsg);
RKVC_MESSAGE(SetValueMsg);
RKVC_MESSAGE(SubscribeResultMsg);
RKVC_MESSAGE(SetValueResultMsg);
RKVC_MESSAGE(GotValueMsg);
RKVC_MESSAGE(EventMsg);
RKVC_MESSAGE(UUIDMsg);
RKVC_MESSAGE(UUIDChangedMsg);

} // namespace RemoteKVC
