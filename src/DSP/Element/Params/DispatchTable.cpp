/*
 * Keeps each parameter as a pair, the element's own variable for the audio side and a copy for the
 * UI side, and moves changes between them. Set on the UI side updates the copy, then runs uiApply
 * or posts a Command that repeats the Set on the audio side. The other way, PullFromDSP copies
 * changed variables and NotifyChanged then reports them. The pending count joins the two ways: a
 * pull skips an entry whose command is still under way. Reserve has to precede AddEntry.
 */
#include "DSP/Element/Params/DispatchTable.h"

#include "DSP/Element/DSPCommand.h"
#include "DSP/Element/DSPCommandMailbox.h"

#include <memory>
#include <stdexcept>

namespace DSP {

namespace {

// The UI side reads the audio side's variable while that may write it.
template <ParamValue T>
T Load(T* value) {
    // Pairs with the release in Store: a sync that sees a new value also sees the origin that Set
    // wrote just before it.
    return std::atomic_ref<T>(*value).load(std::memory_order_acquire);
}

template <ParamValue T>
void Store(T* value, T newValue) {
    std::atomic_ref<T>(*value).store(newValue, std::memory_order_release);
}

} // namespace

template <ParamValue T>
class DispatchTable::Command final : public DSPCommand {
public:
    Command(DispatchTable& owner, std::uint32_t paramIndex, T newValue, ParamValueSource changeSource)
        : table(owner), index(paramIndex), value(newValue), source(changeSource) {}

    bool Execute() override {
        // Runs on leaving the scope, after Set has stored the value, so a sync that reads a count
        // of zero can't load the value from before.
        const Util::ScopeGuard lower([this] { table.GetPendingCount(index)->Lower(); });
        table.Set(ElementThreadID::Audio, index, value, source);
        return false;
    }

private:
    DispatchTable& table;
    const std::uint32_t index;
    const T value;
    const ParamValueSource source;
};

DispatchTable::DispatchTable(DSPCommandMailbox* commandMailbox, NotifyFunction notifyFunction)
    : mailbox(commandMailbox), notify(std::move(notifyFunction)) {}

DispatchTable::~DispatchTable() = default;

void DispatchTable::Reserve(std::uint32_t capacity) {
    // Makes all places at once, since values with atomics can't be moved to a larger block later.
    // Unused places hold a float Value with a null pointer, so look-ups check the index against
    // infos.size().
    values = decltype(values)(capacity);
    infos.reserve(capacity);
}

template <ParamValue T>
std::uint32_t DispatchTable::AddEntry(T* value, value_range<T> range, Setters<T> setters) {
    const std::uint32_t index = GetCount();
    auto& entry = values.at(index).emplace<Value<T>>();
    entry.dsp = value;
    entry.ui = *value;
    auto info = std::make_unique<Info<T>>();
    info->range = range;
    info->setters = std::move(setters);
    infos.push_back(std::move(info));
    return index;
}

template <ParamValue T>
void DispatchTable::AddForwarding(std::uint32_t index, DispatchTable* target, std::uint32_t targetIndex,
                                  std::function<T(T)> translation) {
    if (FindValue<T>(index))
        std::get<std::unique_ptr<Info<T>>>(infos[index])
            ->forwardings.push_back({target, targetIndex, std::move(translation)});
}

template <ParamValue T>
DispatchTable::Value<T>* DispatchTable::FindValue(std::uint32_t index) {
    // AddEntry gives both lists the same type at an index, so after a match here the callers'
    // std::get on infos can't throw.
    return index < infos.size() ? std::get_if<Value<T>>(&values[index]) : nullptr;
}

template <ParamValue T>
T DispatchTable::Get(ElementThreadID side, std::uint32_t index) const {
    const auto* value = index < infos.size() ? std::get_if<Value<T>>(&values[index]) : nullptr;
    if (!value)
        return T();
    return side == ElementThreadID::Audio ? Load(value->dsp) : value->ui;
}

template <ParamValue T>
void DispatchTable::Set(ElementThreadID side, std::uint32_t index, T value, ParamValueSource source) {
    auto* const entry = FindValue<T>(index);
    if (!entry)
        return;
    auto& info = *std::get<std::unique_ptr<Info<T>>>(infos[index]);
    // Clamped before anything else, so comparing, forwarding and storing agree: with a range of 0
    // to 1, setting 1.5 on an entry at 1 posts no command.
    value = info.range.Clamp(value);
    // Repeated values too. But while a newer one is on its way from the UI side, the targets get only that.
    if (side == ElementThreadID::UI || entry->pending.IsZero())
        Forward(info, side, value, source);
    if (side == ElementThreadID::Audio) {
        if (*entry->dsp == value)
            return;
        entry->origin.store(source.origin, std::memory_order_relaxed);
        Store(entry->dsp, value);
        if (info.setters.apply)
            Apply(info.setters.apply, side, value, source.origin);
        return;
    }
    if (entry->ui == value)
        return;
    entry->ui = value;
    if (info.setters.uiApply) {
        Apply(info.setters.uiApply, side, value, source.origin);
    } else {
        // Raised before the post, as the audio side may run the command at once. After quick
        // changes to 0.2 and 0.4 the count is 2; the first command stores 0.2 and leaves 1, so a
        // pull keeps the UI side's 0.4 until the second has run.
        entry->pending.Raise();
        mailbox->PostCommand(new Command<T>(*this, index, value, source));
    }
    info.signal(entry->ui);
    if (source.origin != ParamOrigin::Host)
        notify(index);
}

// A change from the UI side is forwarded there only. When its command reaches the audio side,
// source.side is still UI, so the target isn't set a second time.
template <ParamValue T>
void DispatchTable::Forward(const Info<T>& info, ElementThreadID side, T value, ParamValueSource source) {
    // The target has a way of its own to the other side.
    if (source.side != side)
        return;
    for (const auto& forwarding : info.forwardings)
        forwarding.target->Set(side, forwarding.index,
                               forwarding.translation ? forwarding.translation(value) : value, source);
}

template <ParamValue T>
void DispatchTable::Apply(const std::function<void(T)>& setter, ElementThreadID side, T value,
                          ParamOrigin origin) {
    auto& current = currentOrigins[static_cast<unsigned>(side)];
    // Setters can nest: if one run for a Host change sets another parameter as Ordinary, the slot
    // goes from Host to Ordinary and back to Host.
    const auto outer = std::exchange(current, origin);
    const Util::ScopeGuard restore([&] { current = outer; });
    setter(value);
}

// Changes the UI side's copy alone, without clamping, forwarding or a command. If the audio side
// still differs at the next pull with nothing pending, its value replaces this one.
template <ParamValue T>
void DispatchTable::SetUIValueAndNotify(std::uint32_t index, T value) {
    auto* const entry = FindValue<T>(index);
    if (!entry || entry->ui == value)
        return;
    entry->ui = value;
    std::get<std::unique_ptr<Info<T>>>(infos[index])->signal(value);
    notify(index);
}

template <ParamValue T>
Connectable<T>* DispatchTable::GetSignal(std::uint32_t index) {
    return FindValue<T>(index) ? &std::get<std::unique_ptr<Info<T>>>(infos[index])->signal : nullptr;
}

PendingCount* DispatchTable::GetPendingCount(std::uint32_t index) {
    if (index >= infos.size())
        return nullptr;
    return std::visit([](auto& value) { return &value.pending; }, values[index]);
}

void DispatchTable::Resend(std::uint32_t index) {
    if (index >= infos.size())
        return;
    std::visit(
        [&]<typename T>(Value<T>& value) {
            // Keeps a pull from replacing the UI side's value before the command has delivered it.
            value.pending.Raise();
            mailbox->PostCommand(
                new Command<T>(*this, index, value.ui, {ParamOrigin::Ordinary, ElementThreadID::UI}));
        },
        values[index]);
}

bool DispatchTable::PullFromDSP() {
    const auto pull = [](auto& value) {
        if (!value.pending.IsZero())
            return false;
        const auto current = Load(value.dsp);
        if (value.ui == current)
            return false;
        value.ui = current;
        return value.changed = true;
    };
    bool anyChanged = false;
    for (std::uint32_t i = 0; i < GetCount(); ++i)
        anyChanged |= std::visit(pull, values[i]);
    return anyChanged;
}

void DispatchTable::NotifyChanged() {
    for (std::uint32_t i = 0; i < GetCount(); ++i) {
        std::visit(
            [&]<typename T>(Value<T>& value) {
                // Cleared before the signal, so a sync started by a listener doesn't report this
                // change twice, yet can mark a newer one.
                if (!std::exchange(value.changed, false))
                    return;
                std::get<std::unique_ptr<Info<T>>>(infos[i])->signal(value.ui);
                if (value.origin.load(std::memory_order_relaxed) != ParamOrigin::Host)
                    notify(i);
            },
            values[i]);
    }
}

// Calls Apply and Forward directly, because Set would return at the equal value before reaching
// the setter. The variable is read again for Forward, so targets get whatever the setter has left
// in it.
void DispatchTable::ReapplyOnDSP() {
    constexpr ParamValueSource source{ParamOrigin::Ordinary, ElementThreadID::Audio};
    for (std::uint32_t i = 0; i < GetCount(); ++i) {
        std::visit(
            [&]<typename T>(Value<T>& value) {
                const auto& info = *std::get<std::unique_ptr<Info<T>>>(infos[i]);
                if (info.setters.apply)
                    Apply(info.setters.apply, source.side, *value.dsp, source.origin);
                Forward(info, source.side, *value.dsp, source);
            },
            values[i]);
    }
}

// The templates are defined here, so other sources can link only against the types listed below.
#define INSTANTIATE(T)                                                                                       \
    template std::uint32_t DispatchTable::AddEntry(T*, value_range<T>, Setters<T>);                          \
    template void DispatchTable::AddForwarding(std::uint32_t, DispatchTable*, std::uint32_t,                 \
                                               std::function<T(T)>);                                         \
    template T DispatchTable::Get(ElementThreadID, std::uint32_t) const;                                     \
    template void DispatchTable::Set(ElementThreadID, std::uint32_t, T, ParamValueSource);                   \
    template void DispatchTable::SetUIValueAndNotify(std::uint32_t, T);                                      \
    template Connectable<T>* DispatchTable::GetSignal(std::uint32_t);

INSTANTIATE(float)
INSTANTIATE(bool)
INSTANTIATE(unsigned)
#undef INSTANTIATE

} // namespace DSP
