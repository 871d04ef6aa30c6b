// The functions that the library exports.
#include "SharedData/Hub.h"
#include "SharedData/MainThreadLock.h"

#include <algorithm>
#include <mutex>

using namespace SharedData;

// C linkage keeps the plain names, by which a host can look the functions up. The visibility
// exports them even if the library hides its symbols by default.
#define SHARED_DATA_EXPORT extern "C" __attribute__((visibility("default")))

namespace {

// Holds the main thread's lock while a function uses its registry.
class Access {
public:
    // The handle must come from CreateRegistry, as it is cast back to a Registry without a check.
    explicit Access(void* registryHandle) : registry(*static_cast<Registry*>(registryHandle)) {}

    Registry* operator->() const { return &registry; }

    Registry& operator*() const { return registry; }

private:
    // Declared first, so the lock is held before the registry is bound, and until the exported
    // function has computed its result.
    const std::lock_guard<Platform::OrderedLock> lock{GetMainThreadLock()};
    Registry& registry;
};

} // namespace

SHARED_DATA_EXPORT void* CreateRegistry(const char* name, std::uint32_t) {
    // Locks by itself, since there is no registry yet for Access. The caller gets the address of
    // the hub's own registry and must not free it.
    const std::lock_guard lock(GetMainThreadLock());
    return &Hub::Get().GetRegistry(name);
}

SHARED_DATA_EXPORT std::int32_t RegisterSource(void* handle, std::uint32_t* source, std::uint32_t, float) {
    const Access registry(handle);
    *source = Hub::Get().TakeNumber();
    Hub::Get().AddSource(*registry, *source);
    return 1;
}

SHARED_DATA_EXPORT std::int32_t RegisterSink(void* handle, SinkEventEntry* entry, void* context,
                                             std::uint32_t* sink) {
    const Access registry(handle);
    *sink = Hub::Get().TakeNumber();
    registry->AddSink(*sink, entry, context);
    return 1;
}

SHARED_DATA_EXPORT void UnregisterSource(void* handle, std::uint32_t source) {
    const Access registry(handle);
    Hub::Get().RemoveSource(*registry, source);
}

SHARED_DATA_EXPORT void UnregisterSink(void* handle, std::uint32_t sink) {
    const Access registry(handle);
    registry->RemoveSink(sink);
}

SHARED_DATA_EXPORT std::uint32_t* GetSources(void* handle, AllocateFunction* allocate, std::uint32_t* count) {
    const Access registry(handle);
    const auto sources = registry->GetSources();
    // The memory comes from the caller's function: three sources ask for 12 bytes. If it returns
    // null, the count is 0 and the result null.
    auto* const result = static_cast<std::uint32_t*>(allocate(sources.size() * sizeof(std::uint32_t)));
    *count = result ? static_cast<std::uint32_t>(sources.size()) : 0;
    if (result)
        std::ranges::copy(sources, result);
    return result;
}

SHARED_DATA_EXPORT void Subscribe(void* handle, std::uint32_t source, std::uint32_t sink,
                                  AudioEntry* audioEntry, SubscriptionEventEntry* eventEntry,
                                  MessageEntry* messageEntry, void* context) {
    const Access registry(handle);
    registry->Subscribe(source, sink, {audioEntry, eventEntry, messageEntry, context});
}

// The other functions only use the source's number, so any address will do.
SHARED_DATA_EXPORT void* GetDataInput(void* handle, std::uint32_t source) {
    const Access registry(handle);
    return registry->HasSource(source) ? handle : nullptr;
}

SHARED_DATA_EXPORT void PostMessageData(void* handle, void*, std::uint32_t source, const char* name,
                                        const Payload* payload) {
    const Access registry(handle);
    if (registry->HasSource(source))
        Hub::Get().PostMessage(*registry, source, name, {payload->data, payload->size});
}

SHARED_DATA_EXPORT std::int32_t SendMessageData(void* handle, void*, std::uint32_t source,
                                                std::uint32_t recipient, const char* name,
                                                const Payload* payload) {
    const Access registry(handle);
    // An unregistered source gives 1 and sends nothing. Otherwise the result of SendMessage is
    // reduced to 0 or 1.
    return !registry->HasSource(source) ||
           Hub::Get().SendMessage(*registry, source, recipient, name, {payload->data, payload->size});
}

SHARED_DATA_EXPORT void WaitForMessages(void* handle) {
    // The handle serves for the lock alone; the hub isn't told which registry asked.
    const Access registry(handle);
    Hub::Get().WaitForMessages();
}

SHARED_DATA_EXPORT void ReceiveMessages(void* handle) {
    const Access registry(handle);
    Hub::Get().ReceiveMessages();
}

SHARED_DATA_EXPORT void PostAudioData(void* handle, void*, std::uint32_t source, std::uint64_t time,
                                      std::int32_t hasTime, std::uint32_t channelCount, std::uint32_t frames,
                                      const float* samples) {
    // Shares the lock with the other functions, so this can block while one of them waits for
    // another process. The samples are passed on as the caller's pointer.
    const Access registry(handle);
    if (registry->HasSource(source))
        Hub::Get().PostAudio(*registry, source, {time, hasTime, channelCount, frames, samples});
}

// Unlike Access, this keeps the lock after returning, until the same thread calls LeaveMainThread.
// Meanwhile the serving thread can't handle frames from other processes.
SHARED_DATA_EXPORT void EnterMainThread() { GetMainThreadLock().lock(); }

SHARED_DATA_EXPORT void LeaveMainThread() { GetMainThreadLock().unlock(); }
