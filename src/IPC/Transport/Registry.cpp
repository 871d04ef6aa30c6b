/*
 * Wraps the library's C functions for one registry and turns its callbacks into virtual calls.
 * Outgoing calls check the handle, or the input obtained through it, and the function they need,
 * so a missing library makes them do nothing or return an empty result. Incoming calls arrive at
 * the entry functions below with the context pointer given at registration, and Deliver casts it
 * back to the receiver. RegisterSink and Subscribe therefore decide which type each entry may cast
 * to.
 */
#include "IPC/Transport/Registry.h"

#include "IPC/Reactions.h"

#include <cstdlib>

namespace SharedDataMux {

namespace {

// An exception would go on through the library, into the instance that has sent the data.
template <typename Receiver, typename Function>
void Deliver(void* context, const Function& function) {
    // The cast must name the very type whose address was registered. One object can be both a
    // DataSink and a DataSinkSubscriber, and these two bases have different addresses in it.
    if (auto* const receiver = static_cast<Receiver*>(context))
        IPC::Contain([&] { function(*receiver); });
}

void SinkEventEntry(std::uint32_t source, std::int32_t event, void* context) {
    Deliver<DataSink>(context, [=](DataSink& sink) {
        switch (event) {
        case SharedData::SourceAdded: sink.OnSourceAdded(source); break;
        case SharedData::SourceRemoved: sink.OnSourceRemoved(source); break;
        case SharedData::SourceAnswersAgain: sink.OnSourceAnswersAgain(source); break;
        // Events that a newer library might add are ignored.
        default: break;
        }
    });
}

void AudioEntry(std::uint32_t source, std::uint64_t time, std::int32_t hasTime, std::uint32_t,
                std::uint32_t frames, const float* samples, void* context) {
    Deliver<DataSinkSubscriber>(context, [=](DataSinkSubscriber& subscriber) {
        // The flag decides, not the time: a time of 0 with the flag set is passed on as a time.
        subscriber.OnAudioData(source, {hasTime != 0 ? std::optional(time) : std::nullopt, frames, samples});
    });
}

void SubscriptionEventEntry(std::uint32_t source, std::int32_t event, void* context) {
    Deliver<DataSinkSubscriber>(context, [=](DataSinkSubscriber& subscriber) {
        switch (event) {
        case 0: subscriber.OnSubscriptionEventKind0(source); break;
        case 1: subscriber.OnSubscriptionEventKind1(source); break;
        case 2: subscriber.OnSubscriptionEventKind2(source); break;
        // Other kinds are still reported, though without their number.
        default: subscriber.OnSubscriptionEvent(source); break;
        }
    });
}

void MessageEntry(std::uint32_t source, const char* name, const SharedData::Payload* payload, void* context) {
    Deliver<DataSinkSubscriber>(context, [=](DataSinkSubscriber& subscriber) {
        subscriber.OnMessageData(source, name, {payload->data, payload->size});
    });
}

} // namespace

// The table of functions is initialised before the handle, which needs it. The handle is null if
// the function is missing or gives none.
Registry::Registry(const String& name, std::uint32_t mode, const std::optional<String>& bundlePath)
    : functions(LoadBundle(bundlePath)),
      handle(functions.createRegistry ? functions.createRegistry(name.GetCString(), mode) : nullptr) {}

std::optional<std::uint32_t> Registry::RegisterSource(std::uint32_t channelCount, float sampleRate) const {
    std::uint32_t source = 0;
    // The library returns 0 for a refusal and writes the number through the pointer. The optional
    // keeps a refusal apart from a source numbered 0.
    if (!handle || !functions.registerSource ||
        functions.registerSource(handle, &source, channelCount, sampleRate) == 0)
        return {};
    return source;
}

void Registry::UnregisterSource(std::uint32_t source) const {
    if (handle && functions.unregisterSource)
        functions.unregisterSource(handle, source);
}

std::optional<std::uint32_t> Registry::RegisterSink(DataSink& sink) const {
    std::uint32_t number = 0;
    // The library keeps the sink's address as context, so the sink has to live until it is
    // unregistered.
    if (!handle || !functions.registerSink ||
        functions.registerSink(handle, &SinkEventEntry, &sink, &number) == 0)
        return {};
    return number;
}

void Registry::UnregisterSink(std::uint32_t sink) const {
    if (handle && functions.unregisterSink)
        functions.unregisterSink(handle, sink);
}

std::vector<std::uint32_t> Registry::GetSources() const {
    if (!handle || !functions.getSources)
        return {};
    std::uint32_t count = 0;
    // The library allocates the list with the malloc passed in, so that the free below belongs to
    // the same runtime.
    std::uint32_t* const sources = functions.getSources(handle, &std::malloc, &count);
    // A null list gives an empty range whatever the count says, and freeing null does nothing.
    const std::vector<std::uint32_t> copy(sources, sources + (sources ? count : 0));
    std::free(sources);
    return copy;
}

void Registry::Subscribe(std::uint32_t source, std::uint32_t sink, DataSinkSubscriber& subscriber) const {
    // All three entries share one context, so each must cast it to DataSinkSubscriber. The
    // subscriber must outlive the subscription.
    if (handle && functions.subscribe)
        functions.subscribe(handle, source, sink, &AudioEntry, &SubscriptionEventEntry, &MessageEntry,
                            &subscriber);
}

void* Registry::GetDataInput(std::uint32_t source) const {
    return handle && functions.getDataInput ? functions.getDataInput(handle, source) : nullptr;
}

void Registry::PostMessage(void* input, std::uint32_t source, const String& name,
                           IPC::BytesView payload) const {
    const SharedData::Payload bytes{payload.data(), payload.size()};
    // The handle needs no check of its own: GetDataInput gives an input only when there is a
    // handle.
    if (input && functions.postMessageData)
        functions.postMessageData(handle, input, source, name.GetCString(), &bytes);
}

bool Registry::SendMessage(void* input, std::uint32_t source, std::uint32_t recipient, const String& name,
                           IPC::BytesView payload) const {
    // waitForMessages isn't called here, but sending without waiting is of use only if the caller
    // can wait later. A library with just one of the two is therefore treated as an older one.
    if (!input || !functions.sendMessageData || !functions.waitForMessages) {
        PostMessage(input, source, name, payload);
        // Not an answer from the library: posting reports nothing, so this is true even if there
        // was no input.
        return true;
    }
    const SharedData::Payload bytes{payload.data(), payload.size()};
    return functions.sendMessageData(handle, input, source, recipient, name.GetCString(), &bytes) != 0;
}

void Registry::WaitForMessages() const {
    if (handle && functions.waitForMessages)
        functions.waitForMessages(handle);
}

void Registry::ReceiveMessages() const {
    if (handle && functions.receiveMessages)
        functions.receiveMessages(handle);
}

void Registry::PostAudio(void* input, std::uint32_t source, std::uint32_t channelCount,
                         const AudioData& audio) const {
    // A missing time goes out as 0 with a false flag, the reverse of what AudioEntry does.
    if (input && functions.postAudioData)
        functions.postAudioData(handle, input, source, audio.time.value_or(0), audio.time.has_value(),
                                channelCount, audio.frames, audio.samples);
}

} // namespace SharedDataMux
