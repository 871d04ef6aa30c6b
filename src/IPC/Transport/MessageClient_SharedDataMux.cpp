/*
 * Connects an instance to the others through one registry, as a source that sends and a sink that
 * listens. The constructor registers both and subscribes to the sources already there; later ones
 * are subscribed to as OnSourceAdded reports them. Outgoing data goes through the registry's
 * input, with audio split off by its name. Incoming messages and audio meet in Dispatch, which
 * looks up the handler by name.
 */
#include "IPC/Transport/MessageClient_SharedDataMux.h"

#include "VyxBase/Util/DestructorObserver.h"

#include <cstring>

namespace IPC {

namespace {

constexpr const char* registryName = "QuellmarkDataMux";
constexpr const char* audioName = "Audio Data";
constexpr std::uint32_t maxAudioFrames = 8192;

// Time lies at 0, the flag at 8, the frames at 16 and an 8-byte pointer at 24. Sender and receiver
// copy these bytes as they are, so the layout must not shift.
static_assert(sizeof(MessageClient_SharedDataMux::AudioPacket) == 32);

} // namespace

MessageClient_SharedDataMux::MessageClient_SharedDataMux(std::uint32_t audioChannelCount,
                                                         const std::optional<String>& bundlePath,
                                                         float sampleRate)
    : registry(registryName, 1, bundlePath),
      channelCount(audioChannelCount),
      source(registry.RegisterSource(channelCount, sampleRate)),
      sink(registry.RegisterSink(*this)) {
    // The list may include our own source, which SubscribeTo skips.
    for (const std::uint32_t other : registry.GetSources())
        SubscribeTo(other);
    input = registry.GetDataInput(GetID());
}

MessageClient_SharedDataMux::~MessageClient_SharedDataMux() {
    registry.UnregisterSink(sink.value_or(0));
    registry.UnregisterSource(GetID());
}

bool MessageClient_SharedDataMux::Send(const String& name, BytesView payload) {
    if (!SharedDataMux::IsBundleLoaded())
        return false;
    if (name == audioName)
        return SendAudio(payload);
    // The true that follows means handed on, not received: without an input, PostMessage drops the
    // message.
    registry.PostMessage(input, GetID(), name, payload);
    return true;
}

bool MessageClient_SharedDataMux::Send(const String& name, const String& text) {
    // The length travels with the bytes, so no closing zero is sent.
    const std::string& bytes = text.GetBytes();
    return Send(name, BytesView(reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()));
}

// Audio gets no special treatment here: a payload under its name goes out as an ordinary message.
bool MessageClient_SharedDataMux::SendTo(ClientID receiver, const String& name, BytesView payload) {
    return registry.SendMessage(input, GetID(), receiver, name, payload);
}

bool MessageClient_SharedDataMux::SendAudio(BytesView payload) {
    AudioPacket packet;
    // Exactly 32 bytes are accepted. Audio as it arrives has 40, so it can't be passed on without
    // cutting off the last 8.
    if (payload.size() != sizeof packet)
        return false;
    // Copied because the payload's bytes need not be aligned for an AudioPacket.
    std::memcpy(&packet, payload.data(), sizeof packet);
    // A longer block is dropped, yet counts as sent: 8192 frames are posted, 8193 are not, and
    // both return true.
    if (packet.frames <= maxAudioFrames)
        registry.PostAudio(
            input, GetID(), channelCount,
            {packet.hasTime ? std::optional(packet.time) : std::nullopt, packet.frames, packet.samples});
    return true;
}

void MessageClient_SharedDataMux::RegisterMessageHandler(String name, DestructorObserver* owner,
                                                         MessageHandler handler) {
    // The first handler of a name stays until it is unregistered; a second one is ignored.
    if (!owner || handlers.contains(name))
        return;
    handlers.emplace(name, std::make_shared<const MessageHandler>(std::move(handler)));
    // The handler may use its owner, so it must go when the owner does.
    owner->GetDestroyedSignal().Connect(*this, [this, name] { UnregisterMessageHandler(name); });
}

void MessageClient_SharedDataMux::UnregisterMessageHandler(const String& name) { handlers.erase(name); }

// Leaves out its own source, whose messages are for the others.
void MessageClient_SharedDataMux::SubscribeTo(std::uint32_t otherSource) {
    // Without a source of our own the optional is empty and differs from every number, so nothing
    // is skipped.
    if (otherSource != source)
        registry.Subscribe(otherSource, sink.value_or(0), *this);
}

void MessageClient_SharedDataMux::Dispatch(const String& name, BytesView payload, std::uint32_t sender) {
    const auto found = handlers.find(name);
    if (found == handlers.end())
        return;
    const auto handler = found->second; // it may be unregistered during the call
    (*handler)(payload, sender);
}

void MessageClient_SharedDataMux::OnSourceAdded(std::uint32_t added) {
    // Subscribed first, so that whoever reacts to the signal finds the subscription already
    // requested.
    SubscribeTo(added);
    clientJoined(added);
}

void MessageClient_SharedDataMux::OnSourceRemoved(std::uint32_t removed) { clientLeft(removed); }

void MessageClient_SharedDataMux::OnSourceAnswersAgain(std::uint32_t answering) {
    clientAnswersAgain(answering);
}

void MessageClient_SharedDataMux::OnMessageData(std::uint32_t sender, const String& name, BytesView payload) {
    Dispatch(name, payload, sender);
}

void MessageClient_SharedDataMux::OnAudioData(std::uint32_t sender, const SharedDataMux::AudioData& audio) {
    struct Delivery {
        AudioPacket packet;
        std::uint64_t isRunning;
    };

    // A missing time becomes 0 with hasTime 0, which tells it from a real time of 0. The structure
    // lives on the stack, so handlers must copy what they want to keep.
    const Delivery delivery{{audio.time.value_or(0), audio.time.has_value(), audio.frames, audio.samples}, 1};
    Dispatch(audioName, {reinterpret_cast<const std::uint8_t*>(&delivery), sizeof delivery}, sender);
}

} // namespace IPC
