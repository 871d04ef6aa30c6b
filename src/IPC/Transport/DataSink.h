// The callbacks of the shared-data library.
#pragma once

#include "IPC/MessageClientInterface.h"

#include <optional>

namespace SharedDataMux {

// Told of the sources that come and go.
class DataSink {
public:
    virtual void OnSourceAdded(std::uint32_t source) = 0;
    virtual void OnSourceRemoved(std::uint32_t source) = 0;
    // The source's process was given up for a while, or connected late.
    virtual void OnSourceAnswersAgain(std::uint32_t source) = 0;

protected:
    ~DataSink() = default;
};

struct AudioData {
    std::optional<std::uint64_t> time;
    std::uint32_t frames;
    const float* samples;
};

// Receives what the sources send that it has subscribed to.
class DataSinkSubscriber {
public:
    virtual void OnMessageData(std::uint32_t source, const String& name, IPC::BytesView payload) = 0;
    virtual void OnAudioData(std::uint32_t source, const AudioData& audio) = 0;

    // What the library reports about a subscription. Only it knows the meaning of the kinds.
    virtual void OnSubscriptionEventKind0(std::uint32_t) {}

    virtual void OnSubscriptionEventKind1(std::uint32_t) {}

    virtual void OnSubscriptionEventKind2(std::uint32_t) {}

    virtual void OnSubscriptionEvent(std::uint32_t) {} // of any other kind

protected:
    ~DataSinkSubscriber() = default;
};

} // namespace SharedDataMux
