// What publishers and subscribers need to know of each kind of item: parameters, meter streams.
#pragma once

#include "Controller/KeyValueCoding.h"
#include "IPC/MessageClientInterface.h"

#include <functional>
#include <memory>
#include <optional>

namespace RemoteKVC {

using IPC::Bytes;
using IPC::BytesView;

// Serves the items of one kind to other instances. What a key path holds may be of another kind: then nothing
// is done. [main thread]
class PublishDelegate {
public:
    using ChangeCallback = std::function<void(BytesView)>;

    struct Subscription {
        std::shared_ptr<void> handle; // ends the calls when it is destroyed
        Bytes metaData;               // describes the item to new subscribers
    };

    virtual ~PublishDelegate() = default;

    virtual std::optional<Subscription> SubscribeWithCallback(const Controller::KVCAny& item,
                                                              ChangeCallback onChange) = 0;
    virtual bool SetValue(const Controller::KVCAny& item, BytesView value) = 0;
    virtual std::optional<Bytes> GetValue(const Controller::KVCAny& item) = 0;
};

// Makes the local mirrors of other instances' items of one kind. [main thread]
class SubscriberDelegate {
public:
    // The way to a subscribed item.
    class SubscriptionConnection {
    public:
        virtual ~SubscriptionConnection() = default;

        virtual std::optional<Bytes> GetRemoteValue() = 0;
        // Whether the other instance has taken it.
        virtual bool SetRemoteValue(BytesView value) = 0;
    };

    // One subscribed item, with its mirror.
    class SubscriptionData {
    public:
        virtual ~SubscriptionData() = default;

        // The mirror, as long as the subscription lives.
        virtual Controller::KVCAny GetValue() = 0;

        // The other instance has left, or come back.
        virtual void Disconnect() = 0;
        virtual void Reconnect(std::shared_ptr<SubscriptionConnection> connection, BytesView metaData) = 0;

        virtual void OnEvent(BytesView eventData) = 0;
    };

    virtual ~SubscriberDelegate() = default;

    // Between a remote value's bytes and a plain value; empty where there is none. A value to encode is held
    // as a pointer to it.
    virtual Controller::KVCAny DecodeValue(BytesView value) = 0;
    virtual Bytes EncodeValue(const Controller::KVCAny& value) = 0;

    virtual std::shared_ptr<SubscriptionData>
    CreateSubscriptionData(std::shared_ptr<SubscriptionConnection> connection, BytesView metaData) = 0;
};

} // namespace RemoteKVC
