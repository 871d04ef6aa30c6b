// The channel between plug-in instances: named messages that reach every other instance at once.
#pragma once

#include "IPC/Reactions.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/String.h"

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

class DestructorObserver;

namespace IPC {

using Bytes = std::vector<std::uint8_t>;
using BytesView = std::span<const std::uint8_t>;

// Tells instances apart as long as the user's session lasts; 0 is none.
using ClientID = std::uint32_t;

// Handlers may run inside any call that sends, waits or receives, and may send and register handlers
// themselves. [main thread]
class MessageClientInterface {
public:
    // The payload is valid only during the call.
    using MessageHandler = std::function<void(BytesView payload, ClientID sender)>;

    virtual ~MessageClientInterface() = default;

    // Returns when every instance that responds has handled the message, and all answers have been handled
    // here. False when there is no channel.
    virtual bool Send(const String& name, BytesView payload) = 0;
    virtual bool Send(const String& name, const String& text) = 0;

    // Sends to every instance, without waiting.
    void Announce(const String& name, BytesView payload) { SendTo(0, name, payload); }

    // Sends to one instance, without waiting for it: for answers, and for many questions at once. False when
    // it might not have been handled yet. Instances of the same process may hear it too.
    virtual bool SendTo(ClientID receiver, const String& name, BytesView payload) = 0;
    // Returns when every instance that responds has handled what was sent to it. Its answers are there too.
    virtual void WaitForAll() = 0;
    // Handles what others have sent so far. For whoever needs the latest announcements.
    virtual void Receive() = 0;

    // The registration ends with the owner. The first handler of a name stays, a later one is dropped.
    virtual void RegisterMessageHandler(String name, DestructorObserver* owner, MessageHandler handler) = 0;
    virtual void UnregisterMessageHandler(const String& name) = 0;

    virtual ClientID GetID() const = 0;

    // Spare values, for other kinds of channel.
    virtual std::uint32_t GetFirstSpareValue() const { return 0; }

    virtual std::uint32_t GetSecondSpareValue() const { return 0; }

    // Emitted when another instance has left, however it ended.
    virtual Connectable<ClientID>& GetClientLeftSignal() = 0;
    // Emitted when an instance that was silent responds again. It may have missed messages.
    virtual Connectable<ClientID>& GetClientAnswersAgainSignal() = 0;

    Reactions& GetReactions() { return reactions; }

private:
    Reactions reactions;
};

} // namespace IPC
