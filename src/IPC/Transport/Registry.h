// One registry of the shared-data library, in which sources and sinks meet.
#pragma once

#include "IPC/Transport/DataSink.h"
#include "IPC/Transport/Library.h"
#include "VyxBase/Util/Types.h"

namespace SharedDataMux {

// What the library doesn't have, or refuses, is left out. [main thread]
class Registry : public noncopyable {
public:
    // Loads the library if nothing has tried to yet; otherwise the path doesn't count.
    Registry(const String& name, std::uint32_t mode, const std::optional<String>& bundlePath = {});

    std::optional<std::uint32_t> RegisterSource(std::uint32_t channelCount, float sampleRate) const;
    void UnregisterSource(std::uint32_t source) const;

    std::optional<std::uint32_t> RegisterSink(DataSink& sink) const;
    void UnregisterSink(std::uint32_t sink) const;

    std::vector<std::uint32_t> GetSources() const;
    void Subscribe(std::uint32_t source, std::uint32_t sink, DataSinkSubscriber& subscriber) const;

    // The library's input for what one of our own sources sends; null when there is none.
    void* GetDataInput(std::uint32_t source) const;
    void PostMessage(void* input, std::uint32_t source, const String& name, IPC::BytesView payload) const;
    // Sends to the recipient's process without waiting, and returns whether it has been handled there. Older
    // libraries send to all, and wait.
    bool SendMessage(void* input, std::uint32_t source, std::uint32_t recipient, const String& name,
                     IPC::BytesView payload) const;
    void WaitForMessages() const;
    void ReceiveMessages() const;
    void PostAudio(void* input, std::uint32_t source, std::uint32_t channelCount,
                   const AudioData& audio) const;

private:
    const Functions& functions;
    void* const handle; // null when there is no registry
};

} // namespace SharedDataMux
