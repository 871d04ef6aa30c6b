/*
 * Keeps a local text parameter in step with one in another instance. A local change is offered to
 * the connection first and stored here only if it isn't refused, while an event from the other
 * side goes straight into the storage. The subscription owns one such parameter for its whole life
 * and only swaps the connection behind it.
 */
#include "IPC/Params/StringParamSubscriber.h"

#include "Controller/Param.h"
#include "Controller/ParamMemoryStorage.h"
#include "IPC/Params/StringValue.h"

namespace RemoteKVC {

namespace {

using Connection = SubscriberDelegate::SubscriptionConnection;

// Keeps its value while the other instance is away, and takes over that one's when it returns.
class RemoteStringParam final : public Controller::Param<String>,
                                public std::enable_shared_from_this<RemoteStringParam> {
public:
    RemoteStringParam() : Param(Controller::MakeParamMemoryStorage<String>("")) {}

    void setConnection(std::shared_ptr<Connection> newConnection) {
        // Runs before the new connection is in place. After Disconnect, or at the first
        // connection, there is none yet, so the fetched value isn't sent back to where it came
        // from.
        if (const auto value = newConnection ? newConnection->GetRemoteValue() : std::nullopt)
            Set(DecodeString(*value));
        connection = std::move(newConnection);
    }

    void OnRemoteChange(const String& value) {
        ++eventCount;
        // The qualified call bypasses the override below, which would send the value back.
        Param::SetInStorage(value);
    }

protected:
    // During the call the other instance reports the change, with the value that it has made of it.
    void SetInStorage(String value) override {
        // Keeps this object alive should the remote call lead to the release of its last other
        // owner. It therefore has to be owned by a shared_ptr.
        const auto self = shared_from_this();
        const auto eventsBefore = eventCount;
        // A copy, as the member may be replaced during the call.
        const auto current = connection;
        if (current && !current->SetRemoteValue(EncodeString(value)))
            return;
        // An event during the call has already stored the other side's version, which must win.
        // Say the count is 4 and "abc" is set: if the other instance reports "ab", the count
        // becomes 5 and "ab" stays; without an event it is still 4 and "abc" is stored.
        if (eventCount == eventsBefore)
            Param::SetInStorage(std::move(value));
    }

private:
    std::shared_ptr<Connection> connection; // while the other instance is there
    unsigned eventCount = 0;
};

class RemoteStringSubscription final : public SubscriberDelegate::SubscriptionData {
public:
    explicit RemoteStringSubscription(std::shared_ptr<Connection> connection) {
        param->setConnection(std::move(connection));
    }

    Controller::KVCAny GetValue() override { return Controller::MakeKVCAny(param.get()); }

    void Disconnect() override { param->setConnection(nullptr); }

    void Reconnect(std::shared_ptr<Connection> connection, BytesView) override {
        param->setConnection(std::move(connection));
    }

    void OnEvent(BytesView eventData) override { param->OnRemoteChange(DecodeString(eventData)); }

private:
    // Made with make_shared because setting a value calls shared_from_this.
    const std::shared_ptr<RemoteStringParam> param = std::make_shared<RemoteStringParam>();
};

} // namespace

Controller::KVCAny StringParamSubscriber::DecodeValue(BytesView value) { return DecodeString(value); }

Bytes StringParamSubscriber::EncodeValue(const Controller::KVCAny& value) {
    const auto* const held = std::any_cast<const String*>(&value);
    return held && *held ? EncodeString(**held) : Bytes();
}

std::shared_ptr<SubscriberDelegate::SubscriptionData>
StringParamSubscriber::CreateSubscriptionData(std::shared_ptr<SubscriptionConnection> connection, BytesView) {
    return std::make_shared<RemoteStringSubscription>(std::move(connection));
}

} // namespace RemoteKVC
