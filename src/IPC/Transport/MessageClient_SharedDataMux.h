// An instance's messages by way of the shared-data library.
#pragma once

#include "IPC/Transport/Registry.h"

#include <unordered_map>

namespace IPC {

// Does nothing when the library is missing. The name "Audio Data" is that of an AudioPacket.
class MessageClient_SharedDataMux final : public MessageClientInterface,
                                          public Trackable,
                                          public noncopyable,
                                          private SharedDataMux::DataSink,
                                          private SharedDataMux::DataSinkSubscriber {
public:
    // The payload of audio. What arrives is followed by 8 more bytes, of which the first is 1.
    struct AudioPacket {
        std::uint64_t time;
        alignas(8) std::uint8_t hasTime; // 0 or 1
        alignas(8) std::uint32_t frames;
        const float* samples; // valid only during the call
    };

    MessageClient_SharedDataMux(std::uint32_t audioChannelCount, const std::optional<String>& bundlePath,
                                float sampleRate);
    ~MessageClient_SharedDataMux() override;

    bool Send(const String& name, BytesView payload) override;
    bool Send(const String& name, const String& text) override;
    bool SendTo(ClientID receiver, const String& name, BytesView payload) override;

    void WaitForAll() override { registry.WaitForMessages(); }

    void Receive() override { registry.ReceiveMessages(); }

    void RegisterMessageHandler(String name, DestructorObserver* owner, MessageHandler handler) override;
    void UnregisterMessageHandler(const String& name) override;

    ClientID GetID() const override { return source.value_or(0); }

    // Emitted when another instance has been made, or connected late.
    Connectable<ClientID>& GetClientJoinedSignal() { return clientJoined; }

    Connectable<ClientID>& GetClientLeftSignal() override { return clientLeft; }

    Connectable<ClientID>& GetClientAnswersAgainSignal() override { return clientAnswersAgain; }

private:
    bool SendAudio(BytesView payload);
    void SubscribeTo(std::uint32_t otherSource);
    void Dispatch(const String& name, BytesView payload, std::uint32_t sender);

    void OnSourceAdded(std::uint32_t added) override;
    void OnSourceRemoved(std::uint32_t removed) override;
    void OnSourceAnswersAgain(std::uint32_t answering) override;
    void OnMessageData(std::uint32_t sender, const String& name, BytesView payload) override;
    void OnAudioData(std::uint32_t sender, const SharedDataMux::AudioData& audio) override;

    Signal<ClientID> clientJoined;
    Signal<ClientID> clientLeft;
    Signal<ClientID> clientAnswersAgain;
    const SharedDataMux::Registry registry;
    const std::uint32_t channelCount;
    std::optional<std::uint32_t> source;
    std::optional<std::uint32_t> sink;
    void* input = nullptr;
    std::unordered_map<String, std::shared_ptr<const MessageHandler>> handlers;
};

} // namespace IPC
