/*
 * Carries messages and audio from sources to sinks, both in this process and in the others. What
 * is posted here goes out through the channel first, then to the local receivers, and the caller
 * finally waits for the other processes. What they send comes back through the listener's
 * callbacks, where OnFrame picks the registry by source and peer and uses the same delivery
 * functions. The map of registries is the shared state, and it only grows.
 */
#include "SharedData/Hub.h"

#include <algorithm>
#include <cstring>
#include <string>

namespace SharedData {

namespace {

constexpr std::uint32_t everybody = 0;

// Not 0, so that the message is handled in its turn, though nobody waits for it.
constexpr std::uint32_t unawaited = 0xFFFFFFFF;

void DeliverMessage(const Registry& registry, std::uint32_t source, const char* name,
                    std::span<const std::uint8_t> bytes) {
    const Payload payload{bytes.data(), bytes.size()};
    registry.ForEachReceiver(source, [&](const Registry::Receiver& receiver) {
        receiver.messageEntry(source, name, &payload, receiver.context);
    });
}

void DeliverAudio(const Registry& registry, std::uint32_t source, const Hub::AudioBlock& block) {
    registry.ForEachReceiver(source, [&](const Registry::Receiver& receiver) {
        receiver.audioEntry(source, block.time, block.hasTime, block.channelCount, block.frames,
                            block.samples, receiver.context);
    });
}

// Copies the block as it lies in memory, followed by its samples. The pointer in it means nothing
// to another process, so the receiver replaces it. With 2 channels of 512 frames, 1024 floats or
// 4096 bytes follow the block.
std::vector<std::uint8_t> Pack(const Hub::AudioBlock& block) {
    const auto* const header = reinterpret_cast<const std::uint8_t*>(&block);
    const auto* const samples = reinterpret_cast<const std::uint8_t*>(block.samples);
    std::vector<std::uint8_t> bytes(header, header + sizeof block);
    bytes.insert(bytes.end(), samples, samples + block.GetSampleCount() * sizeof(float));
    return bytes;
}

// Drops a block whose sample count doesn't match the bytes that came with it, so that sinks never
// read past the end. The samples are copied because bytes inside a frame needn't be aligned for
// floats.
void DeliverPackedAudio(const Registry& registry, std::uint32_t source, std::span<const std::uint8_t> bytes) {
    Hub::AudioBlock block;
    if (bytes.size() < sizeof block)
        return;
    std::memcpy(&block, bytes.data(), sizeof block);
    const auto packed = bytes.subspan(sizeof block);
    std::vector<float> samples(packed.size() / sizeof(float));
    if (block.GetSampleCount() != samples.size())
        return;
    std::memcpy(samples.data(), packed.data(), samples.size() * sizeof(float));
    block.samples = samples.data();
    DeliverAudio(registry, source, block);
}

} // namespace

Hub& Hub::Get() {
    static Hub& hub = []() -> Hub& {
        auto* const made = new Hub;
        // Opened only when the hub is complete, as the channel reports to it.
        made->channel.Open();
        return *made;
    }();
    return hub;
}

// Returns the existing registry or makes one. Map entries don't move, so the reference stays valid
// when others are added.
Registry& Hub::GetRegistry(std::string_view name) {
    const std::string key(name);
    return registries.try_emplace(key, key).first->second;
}

void Hub::AddSource(Registry& registry, std::uint32_t source) {
    // Peers must hear of the source before anything it sends, and a local sink may cause a message
    // as soon as it is told of the source. OnFrame drops frames of unknown sources.
    channel.SendToAll({.kind = FrameKind::SourceAdded, .source = source}, registry.GetName());
    registry.AddSource(source);
}

void Hub::RemoveSource(Registry& registry, std::uint32_t source) {
    // Only a source of this process can be removed here; unknown ones and those of peers are
    // ignored.
    if (!registry.HasSource(source))
        return;
    channel.SendToAll({.kind = FrameKind::SourceRemoved, .source = source}, {});
    registry.RemoveSource(source);
}

void Hub::PostMessage(const Registry& registry, std::uint32_t source, const char* name,
                      std::span<const std::uint8_t> payload) {
    // Sent before the local delivery, so that other processes can work on it while the local sinks
    // are called.
    const auto number = channel.SendNumbered({.kind = FrameKind::Message, .source = source}, name, payload);
    DeliverMessage(registry, source, name, payload);
    channel.WaitUntilHandled(number);
}

bool Hub::SendMessage(const Registry& registry, std::uint32_t source, std::uint32_t recipient,
                      const char* name, std::span<const std::uint8_t> payload) {
    if (recipient == everybody) {
        channel.SendToAll({.kind = FrameKind::Message, .source = source, .number = unawaited}, name, payload);
        DeliverMessage(registry, source, name, payload);
        return false;
    }
    // Empty for an unknown recipient, which isn't the same as ownProcess, although that is 0. Then
    // nothing is sent and the result is true, since nobody is left to handle it.
    const auto peer = registry.FindPeerOf(recipient);
    if (peer == Registry::ownProcess)
        DeliverMessage(registry, source, name, payload);
    else if (peer)
        channel.Send(*peer, {.kind = FrameKind::Message, .source = source}, name, payload);
    return !peer || peer == Registry::ownProcess;
}

void Hub::PostAudio(const Registry& registry, std::uint32_t source, const AudioBlock& block) {
    const auto number = channel.SendNumbered({.kind = FrameKind::Audio, .source = source}, {}, Pack(block));
    DeliverAudio(registry, source, block);
    channel.WaitUntilHandled(number);
}

void Hub::OnConnected(Channel::PeerID peer) {
    // Each process announces just its own sources; the name tells the peer which registry they
    // belong to.
    for (const auto& [name, registry] : registries)
        for (const std::uint32_t source : registry.GetOwnSources())
            channel.Send(peer, {.kind = FrameKind::SourceFound, .source = source}, name);
}

void Hub::OnFrame(Channel::PeerID peer, const Frame& frame) {
    const std::uint32_t source = frame.header.source;
    const bool isFound = frame.header.kind == FrameKind::SourceFound;
    if (isFound || frame.header.kind == FrameKind::SourceAdded) {
        // Makes the registry if nobody here has asked for it yet, so that it already knows the
        // source when somebody does.
        Registry& registry = GetRegistry(frame.GetName());
        registry.AddSource(source, peer);
        // Reported after the addition, so that for a new source the sinks hear SourceAdded first.
        // For a known one they hear only this.
        if (isFound)
            registry.Report(source, SourceAnswersAgain);
        return;
    }
    // In other frames the name isn't that of a registry. Searching by peer too means that a peer
    // can speak only for its own sources.
    Registry* const registry = FindRegistryOf(source, peer);
    if (!registry)
        return;
    switch (frame.header.kind) {
    case FrameKind::SourceRemoved: registry->RemoveSource(source); break;
    case FrameKind::Message:
        // The name in a frame has no terminating zero and the payload follows it directly, hence
        // the copy.
        DeliverMessage(*registry, source, std::string(frame.GetName()).c_str(), frame.GetPayload());
        break;
    case FrameKind::Audio: DeliverPackedAudio(*registry, source, frame.GetPayload()); break;
    default: break;
    }
}

void Hub::OnDisconnected(Channel::PeerID peer) {
    // Sinks are called during this loop and may create registries, which doesn't disturb the
    // iteration over a map.
    for (auto& [name, registry] : registries)
        registry.RemoveSourcesOf(peer);
}

void Hub::OnAnswersAgain(Channel::PeerID peer) {
    for (auto& [name, registry] : registries)
        registry.ReportSourcesOf(peer, SourceAnswersAgain);
}

Registry* Hub::FindRegistryOf(std::uint32_t source, Channel::PeerID peer) {
    const auto found = std::ranges::find_if(
        registries, [&](const auto& entry) { return entry.second.HasSource(source, peer); });
    return found == registries.end() ? nullptr : &found->second;
}

} // namespace SharedData
