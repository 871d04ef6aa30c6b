// The functions of the library through which the instances of several products exchange data, by their names.
#pragma once

#include <cstddef>
#include <cstdint>

// Handles are opaque; only what the caller's own function has allocated needs to be released. Every source
// and sink has a number of its own, which no other gets in the user's session. [main thread]
namespace SharedData {

struct Payload {
    const std::uint8_t* data;
    std::uint64_t size;
};

// SourceAnswersAgain: the source didn't for a while, so that something may have been missed.
enum SinkEvent : std::int32_t { SourceAdded, SourceRemoved, SourceAnswersAgain };

// Callbacks for events and data. Pointers are valid only during the call.
using SinkEventEntry = void(std::uint32_t source, std::int32_t event, void* context);
using AudioEntry = void(std::uint32_t source, std::uint64_t time, std::int32_t hasTime,
                        std::uint32_t channelCount, std::uint32_t frames, const float* samples,
                        void* context);
using SubscriptionEventEntry = void(std::uint32_t source, std::int32_t event, void* context);
using MessageEntry = void(std::uint32_t source, const char* name, const Payload* payload, void* context);

using AllocateFunction = void*(std::size_t size);

extern "C" {

// Null on failure; the same registry for the same name.
using CreateRegistry = void*(const char* name, std::uint32_t mode);

// Not 0 on success. A sink is told of the sources that come and go from then on.
using RegisterSource = std::int32_t(void* registry, std::uint32_t* source, std::uint32_t channelCount,
                                    float sampleRate);
using RegisterSink = std::int32_t(void* registry, SinkEventEntry* entry, void* context, std::uint32_t* sink);
using UnregisterSink = void(void* registry, std::uint32_t sink);
using UnregisterSource = void(void* registry, std::uint32_t source);

using GetSources = std::uint32_t*(void* registry, AllocateFunction* allocate, std::uint32_t* count);

// Subscribing again changes nothing.
using Subscribe = void(void* registry, std::uint32_t source, std::uint32_t sink, AudioEntry* audioEntry,
                       SubscriptionEventEntry* eventEntry, MessageEntry* messageEntry, void* context);

// Null for a source that isn't registered here.
using GetDataInput = void*(void* registry, std::uint32_t source);

// Return when all subscribed sinks have been called, in every process that responds.
using PostMessageData = void(void* registry, void* input, std::uint32_t source, const char* name,
                             const Payload* payload);
using PostAudioData = void(void* registry, void* input, std::uint32_t source, std::uint64_t time,
                           std::int32_t hasTime, std::uint32_t channelCount, std::uint32_t frames,
                           const float* samples);

// Sends to the sinks of the recipient's process only, or to all for 0, and returns at once: 0 when any of
// them might not have been called yet. Other processes handle it before whatever is sent to them later. Meant
// for answers, which thus reach whoever has asked before the question counts as handled.
using SendMessageData = std::int32_t(void* registry, void* input, std::uint32_t source,
                                     std::uint32_t recipient, const char* name, const Payload* payload);
// Returns when every process that responds has handled what was sent to it.
using WaitForMessages = void(void* registry);
// Calls the sinks with what other processes have sent so far, and waits for nobody.
using ReceiveMessages = void(void* registry);

// The lock that stands for the main thread, one for all that share the library. Recursive.
using EnterMainThread = void();
using LeaveMainThread = void();
}

} // namespace SharedData
