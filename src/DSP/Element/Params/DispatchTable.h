// Holds both sides of an element's parameters, and carries changes between them.
#pragma once

#include "DSP/Element/Params/ParamValue.h"
#include "DSP/Element/Params/PendingCount.h"
#include "Platform/Base/LargePages.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/Types.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <utility>
#include <variant>
#include <vector>

namespace DSP {

class DSPCommandMailbox;

// The audio side's value is a variable of the element, the UI side's a copy of it. A change on the UI side
// travels as a command; one on the audio side is fetched by the next sync. The place of a parameter in the
// table is its index; accesses with a wrong index or type read 0 and write nothing.
class DispatchTable : public noncopyable {
public:
    template <ParamValue T>
    struct Setters {
        std::function<void(T)> apply{};   // on the audio side, after the value has changed
        std::function<void(T)> uiApply{}; // on the UI side, in place of the command
    };

    // Gets the index of a parameter whose value on the UI side has changed, unless the host has set it.
    using NotifyFunction = std::function<void(std::uint32_t index)>;

    DispatchTable(DSPCommandMailbox* mailbox, NotifyFunction notify);
    ~DispatchTable();

    // Setting up. Commands point into the table, so its capacity is fixed before the first entry.
    void Reserve(std::uint32_t capacity);
    template <ParamValue T>
    std::uint32_t AddEntry(T* value, value_range<T> range, Setters<T> setters);
    // Every value set on the entry is set on the target's too, on the side where the change started.
    template <ParamValue T>
    void AddForwarding(std::uint32_t index, DispatchTable* target, std::uint32_t targetIndex,
                       std::function<T(T)> translation);

    std::uint32_t GetCount() const { return static_cast<std::uint32_t>(infos.size()); }

    // [the thread of the side]
    template <ParamValue T>
    T Get(ElementThreadID side, std::uint32_t index) const;
    template <ParamValue T>
    void Set(ElementThreadID side, std::uint32_t index, T value, ParamValueSource source);

    // While a setter runs, the origin of the change that it belongs to; what it sets on its own element with
    // SetParam inherits it.
    ParamOrigin GetCurrentOrigin(ElementThreadID side) const { return currentOrigins[unsigned(side)]; }

    // [main thread]
    template <ParamValue T>
    void SetUIValueAndNotify(std::uint32_t index, T value);
    template <ParamValue T>
    Connectable<T>* GetSignal(std::uint32_t index); // of the UI side's value; null for another type
    PendingCount* GetPendingCount(std::uint32_t index);
    // Sends the UI side's value although it hasn't changed: the audio side may be changing it right now.
    void Resend(std::uint32_t index);

    // A sync: all values first, and only then the notifications, which may sync themselves.
    bool PullFromDSP();
    void NotifyChanged();

    // Sends all audio-side values through the setters and the forwardings.
    void ReapplyOnDSP();

private:
    template <ParamValue T>
    class Command;

    // What a sync looks at, apart from the rest and close together.
    template <ParamValue T>
    struct Value {
        T* dsp = nullptr;
        T ui{};
        bool changed = false;                                    // since the last notification
        std::atomic<ParamOrigin> origin = ParamOrigin::Ordinary; // of the last change on the audio side
        PendingCount pending;
    };

    template <ParamValue T>
    struct Forwarding {
        DispatchTable* target;
        std::uint32_t index;
        std::function<T(T)> translation;
    };

    template <ParamValue T>
    struct Info : Platform::InLargePages {
        value_range<T> range;
        Setters<T> setters;
        std::vector<Forwarding<T>> forwardings;
        Signal<T> signal;
    };

    template <ParamValue T>
    Value<T>* FindValue(std::uint32_t index);
    template <ParamValue T>
    static void Forward(const Info<T>& info, ElementThreadID side, T value, ParamValueSource source);
    template <ParamValue T>
    void Apply(const std::function<void(T)>& setter, ElementThreadID side, T value, ParamOrigin origin);

    DSPCommandMailbox* const mailbox;
    const NotifyFunction notify;
    Platform::LargePageVector<std::variant<Value<float>, Value<bool>, Value<unsigned>>> values;
    Platform::LargePageVector<std::variant<std::unique_ptr<Info<float>>, std::unique_ptr<Info<bool>>,
                                           std::unique_ptr<Info<unsigned>>>>
        infos;
    ParamOrigin currentOrigins[2]{}; // by side
};

} // namespace DSP
