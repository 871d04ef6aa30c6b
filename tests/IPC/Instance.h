// A plug-in instance as far as the channel goes, for tests that have several in one process.
#pragma once

#include "Controller/KeyValueCodingMap.h"
#include "IPC/RemoteKVC/Messages.h"
#include "IPC/Transport/MessageClient_SharedDataMux.h"
#include "Platform/Base/MainLock.h"
#include "VyxBase/Util/DestructorObserver.h"

#include <gmock/gmock.h>

#include <memory>
#include <mutex>

struct Instance {
    std::shared_ptr<Controller::KeyValueCodingMap> items = std::make_shared<Controller::KeyValueCodingMap>();
    std::shared_ptr<IPC::MessageClientInterface> client =
        std::make_shared<IPC::MessageClient_SharedDataMux>(2, std::nullopt, 44100.0f);
};

// An instance that keeps the messages of one name.
template <typename Message>
class MessageListener {
public:
    explicit MessageListener(const char* name) {
        RemoteKVC::HandleMessage<Message>(
            *client, name, owner,
            [this](const Message& message, IPC::ClientID) { messages.push_back(message); });
    }

    // The messages since the last call.
    std::vector<Message> Take() { return std::exchange(messages, {}); }

    IPC::MessageClientInterface& GetClient() { return *client; }

private:
    const std::shared_ptr<IPC::MessageClientInterface> client = Instance().client;
    DestructorObserver owner;
    std::vector<Message> messages;
};

// Tests stand for the main thread.
class ChannelTest : public testing::Test {
private:
    const std::lock_guard<Platform::MainLock> lock{Platform::MainLock::Get()};
};
