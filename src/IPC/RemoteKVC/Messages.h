// The messages between publishers and subscribers.
#pragma once

#include "IPC/MessageClientInterface.h"
#include "VyxBase/Util/VyxUUID.h"

#include <optional>

namespace RemoteKVC {

namespace MessageName {

// To one publisher, which answers.
inline constexpr const char* subscribe = "rkvc.subscribe";
inline constexpr const char* subscribeResult = "rkvc.subscribe_result";
inline constexpr const char* get = "rkvc.get";
inline constexpr const char* got = "rkvc.got";
inline constexpr const char* set = "rkvc.set";
inline constexpr const char* setResult = "rkvc.set_result";
inline constexpr const char* unsubscribe = "rkvc.unsubscribe"; // no answer

// To every publisher. The request is empty.
inline constexpr const char* requestUUIDs = "rkvc.request_uuids";
inline constexpr const char* uuid = "rkvc.uuid";

// From a publisher to everybody.
inline constexpr const char* hello = "rkvc.hello";
inline constexpr const char* goodbye = "rkvc.goodbye";
inline constexpr const char* uuidChanged = "rkvc.uuid_changed";
inline constexpr const char* event = "rkvc.event";

} // namespace MessageName

// The message of subscribe, get and unsubscribe.
struct SubscribeMsg {
    Util::VyxUUID publisherUUID;
    String kvcPath;
    String type;
};

struct SetValueMsg {
    Util::VyxUUID publisherUUID;
    String kvcPath;
    IPC::Bytes value;
    String type;
};

struct SubscribeResultMsg {
    Util::VyxUUID publisherUUID;
    IPC::ClientID subscriberID = 0;
    String kvcPath;
    bool success = false;
    IPC::Bytes subscriptionMetaData;
};

struct SetValueResultMsg {
    Util::VyxUUID publisherUUID;
    String kvcPath;
    IPC::ClientID subscriberID = 0;
    bool success = false;
};

struct GotValueMsg {
    Util::VyxUUID publisherUUID;
    IPC::ClientID subscriberID = 0;
    String kvcPath;
    bool success = false;
    IPC::Bytes value;
};

struct EventMsg {
    Util::VyxUUID publisherUUID;
    String kvcPath;
    IPC::Bytes eventData;
};

// The message of uuid, hello and goodbye.
struct UUIDMsg {
    Util::VyxUUID uuid;
};

struct UUIDChangedMsg {
    Util::VyxUUID oldUUID;
    Util::VyxUUID newUUID;
};

// For the records above. Nothing when the bytes are malformed.
template <typename Message>
IPC::Bytes EncodeMessage(const Message& message);
template <typename Message>
std::optional<Message> DecodeMessage(IPC::BytesView bytes);

template <typename Message>
void SendMessage(IPC::MessageClientInterface& client, const char* name, const Message& message) {
    client.Send(name, IPC::BytesView(EncodeMessage(message)));
}

// Doesn't wait until the others know.
template <typename Message>
void AnnounceMessage(IPC::MessageClientInterface& client, const char* name, const Message& message) {
    client.Announce(name, IPC::BytesView(EncodeMessage(message)));
}

// Sends the message to whoever has asked.
template <typename Message>
void SendAnswer(IPC::MessageClientInterface& client, IPC::ClientID asker, const char* name,
                const Message& message) {
    client.SendTo(asker, name, IPC::BytesView(EncodeMessage(message)));
}

// Hands the function every message of that name that isn't malformed, with the sender.
template <typename Message, typename Function>
void HandleMessage(IPC::MessageClientInterface& client, const char* name, DestructorObserver& owner,
                   Function function) {
    client.RegisterMessageHandler(name, &owner, [function](IPC::BytesView bytes, IPC::ClientID sender) {
        if (auto message = DecodeMessage<Message>(bytes))
            function(std::move(*message), sender);
    });
}

} // namespace RemoteKVC
