// Mirrors other instances' parameters of one kind.
#pragma once

#include "IPC/Params/RemoteConnectionStorage.h"

namespace RemoteKVC {

namespace RemoteParams_details {

// The mirror stays while the other instance is away, and takes over its value when it returns. The
// description is that of the first connection.
template <typename Info>
class RemoteParameterSubscription final : public SubscriberDelegate::SubscriptionData {
public:
    using Connection = SubscriberDelegate::SubscriptionConnection;

    // The members are built in the order of their declaration, and MakeParam relies on it: it
    // reads info and writes storage.
    RemoteParameterSubscription(std::shared_ptr<Connection> connection, BytesView metaData)
        : info(Info::Decode(metaData)), param(MakeParam(std::move(connection))), mirror(param.get()) {}

    // Points to the mirror and not to the parameter behind it, which is replaced at each
    // reconnection. So the pointer stays good as long as the subscription.
    Controller::KVCAny GetValue() override { return Controller::MakeKVCAny(&mirror); }

    void Disconnect() override {
        // The mirror lets go of the parameter before that is destroyed, and storage is cleared
        // because the parameter owns what it points to.
        mirror.setParam(nullptr);
        storage = nullptr;
        param.reset();
    }

    void Reconnect(std::shared_ptr<Connection> connection, BytesView) override {
        // The assignment destroys any former parameter, so Disconnect must have detached the
        // mirror from it first.
        param = MakeParam(std::move(connection));
        // Taken over while no parameter is attached to the mirror; attaching comes last.
        mirror.Set(param->GetValue());
        mirror.setParam(param.get());
    }

    void OnEvent(BytesView eventData) override {
        // Null after Disconnect, so a late event is dropped.
        if (storage)
            storage->OnRemoteChange(DecodeValueBytes<Value>(eventData));
    }

private:
    using Param = typename Info::Param;
    using Value = typename Param::ValueType;

    std::unique_ptr<Param> MakeParam(std::shared_ptr<Connection> connection) {
        auto made = std::make_unique<RemoteConnectionStorage<Value>>(std::move(connection));
        // The plain pointer is kept before ownership moves into the parameter, since OnEvent needs
        // the storage itself.
        storage = made.get();
        return info.MakeParam(std::move(made));
    }

    const Info info;
    // Must stay declared before param: its null initializer would otherwise run after MakeParam
    // and wipe the pointer.
    RemoteConnectionStorage<Value>* storage = nullptr; // of the parameter
    std::unique_ptr<Param> param;                      // while connected
    typename Info::Mirror mirror;
};

template <typename Info>
class RemoteParamSubscriber final : public SubscriberDelegate {
public:
    Controller::KVCAny DecodeValue(BytesView value) override { return DecodeValueBytes<Value>(value); }

    Bytes EncodeValue(const Controller::KVCAny& value) override {
        // The pointer form of any_cast gives null for another type instead of throwing. The match
        // is exact, so a Value* without const isn't accepted. A null pointer inside gives empty
        // bytes too.
        const auto* const held = std::any_cast<const Value*>(&value);
        return held && *held ? EncodeValueBytes(**held) : Bytes();
    }

    std::shared_ptr<SubscriptionData>
    CreateSubscriptionData(std::shared_ptr<SubscriptionConnection> connection, BytesView metaData) override {
        return std::make_shared<RemoteParameterSubscription<Info>>(std::move(connection), metaData);
    }

private:
    using Value = typename Info::Param::ValueType;
};

} // namespace RemoteParams_details

using BoolParamSubscriber = RemoteParams_details::RemoteParamSubscriber<RemoteParams_details::BoolParamInfo>;
using FloatParamSubscriber =
    RemoteParams_details::RemoteParamSubscriber<RemoteParams_details::FloatParamInfo>;
using EnumParamSubscriber = RemoteParams_details::RemoteParamSubscriber<RemoteParams_details::EnumParamInfo>;

} // namespace RemoteKVC
