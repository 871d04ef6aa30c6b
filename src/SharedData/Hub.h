// A process's registries, joined with those of the other processes.
#pragma once

#include "SharedData/Registry.h"

namespace SharedData {

// Everything happens under the main thread's lock.
class Hub final : private Channel::Listener {
public:
    // The process's only hub, which is never destroyed.
    static Hub& Get();

    Registry& GetRegistry(std::string_view name);

    std::uint32_t TakeNumber() { return channel.TakeNumber(); }

    void AddSource(Registry& registry, std::uint32_t source);
    void RemoveSource(Registry& registry, std::uint32_t source);

    void PostMessage(const Registry& registry, std::uint32_t source, const char* name,
                     std::span<const std::uint8_t> payload);
    // Sends to the recipient's process, or to all for 0, without waiting. False when other processes might
    // not have handled it yet.
    bool SendMessage(const Registry& registry, std::uint32_t source, std::uint32_t recipient,
                     const char* name, std::span<const std::uint8_t> payload);

    void WaitForMessages() { channel.WaitForAll(); }

    void ReceiveMessages() { channel.Receive(); }

    struct AudioBlock {
        std::uint64_t time;
        std::int32_t hasTime;
        std::uint32_t channelCount;
        std::uint32_t frames;
        const float* samples; // of one channel after the other

        std::size_t GetSampleCount() const { return std::size_t(channelCount) * frames; }
    };

    void PostAudio(const Registry& registry, std::uint32_t source, const AudioBlock& block);

private:
    Hub() : channel(*this) {}

    void OnConnected(Channel::PeerID peer) override;
    void OnFrame(Channel::PeerID peer, const Frame& frame) override;
    void OnDisconnected(Channel::PeerID peer) override;
    void OnAnswersAgain(Channel::PeerID peer) override;

    Registry* FindRegistryOf(std::uint32_t source, Channel::PeerID peer);

    std::map<std::string, Registry, std::less<>> registries;
    Channel channel;
};

} // namespace SharedData
