// Keeps a copy of another instance's value, and passes changes on to it.
#pragma once

#include "Controller/ParamStorage.h"
#include "IPC/Params/ParamInfo.h"
#include "IPC/RemoteKVC/Delegates.h"

namespace RemoteKVC::RemoteParams_details {

template <typename T>
class RemoteConnectionStorage final : public Controller::ParamStorage<T> {
public:
    using Connection = SubscriberDelegate::SubscriptionConnection;

    // Reads the value as it is now.
    explicit RemoteConnectionStorage(std::shared_ptr<Connection> remote) : state(std::make_shared<State>()) {
        state->connection = std::move(remote);
        if (const auto bytes = state->connection->GetRemoteValue())
            state->value = DecodeValueBytes<T>(*bytes);
    }

    // The change is announced when the other instance reports it, which it does during the call.
    void Set(T newValue) override {
        if (newValue == state->value)
            return;
        const auto current = state; // the other instance may leave, and this object with it
        const auto eventsBefore = current->eventCount;
        if (current->connection->SetRemoteValue(EncodeValueBytes(newValue)) &&
            current->eventCount == eventsBefore)
            current->value = newValue;
    }

    T Get() const override { return state->value; }

    void OnRemoteChange(T newValue) {
        state->value = newValue;
        ++state->eventCount;
        this->changed(newValue);
    }

private:
    struct State {
        std::shared_ptr<Connection> connection;
        T value{};
        unsigned eventCount = 0;
    };

    const std::shared_ptr<State> state;
};

} // namespace RemoteKVC::RemoteParams_details
