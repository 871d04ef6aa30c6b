// Typed signals whose slots end with their trackers, and whose nested emissions are queued.
#pragma once

#include "VyxBase/Util/Connection.h"
#include "VyxBase/Util/SlotFunction.h"
#include "VyxBase/Util/Trackable.h"

#include <boost/container/small_vector.hpp>

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <stdexcept>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

namespace vyx_signal_detail {

template <typename... Args>
class SignalInternals final : public SignalInternalsInterface,
                              public std::enable_shared_from_this<SignalInternals<Args...>> {
public:
    using Callable = SlotFunction<Args...>;

    std::uint64_t Append(std::weak_ptr<const void> tracker, bool holdsTracker, Callable callable) {
        // The indices of slots mustn't change while a pass is running.
        if (!pending && slots.size() + 1 >= slots.capacity())
            RemoveExpiredSlots();
        const auto id = nextId++;
        slots.emplace_back(SlotBase{id, std::move(tracker), holdsTracker}, std::move(callable));
        return id;
    }

    void Emit(Args... args) {
        if (pending) {
            pending->emplace_back(args...);
            return;
        }
        // A slot may destroy the signal's owner.
        const auto self = this->shared_from_this();
        pending.emplace();

        struct Idle {
            SignalInternals& signal;

            ~Idle() { signal.pending.reset(); }
        } idle{*this};

        CallSlots(args...);
        for (std::size_t next = 0; next < pending->size(); ++next) {
            // Taken out, since the list may grow during the pass.
            auto queued = std::move((*pending)[next]);
            std::apply([this](auto&... values) { CallSlots(values...); }, queued);
        }
    }

    bool IsDelivering() const { return pending.has_value(); }

    SlotBase* FindSlot(std::uint64_t id) override {
        for (Slot& slot : slots)
            if (slot.id == id)
                return &slot;
        return nullptr;
    }

    // A token that lives as long as the signal.
    std::weak_ptr<const void> GetToken() { return this->weak_from_this(); }

private:
    struct Slot : SlotBase {
        Slot(SlotBase base, Callable code) : SlotBase(std::move(base)), callable(std::move(code)) {}

        Callable callable;
    };

    template <typename... Values>
    void CallSlots(Values&... values) {
        RemoveExpiredSlots();
        const std::size_t count = slots.size(); // slots connected from here on wait for the next pass
        for (std::size_t i = 0; i < count; ++i) {
            if (slots[i].tracker.expired() || slots[i].blocked)
                continue;
            // A lifetime token is never held: it has to expire with its object, even during the call.
            const auto held = slots[i].holdsTracker ? slots[i].tracker.lock() : nullptr;
            if (slots[i].holdsTracker && !held)
                continue;
            if (!slots[i].callable)
                throw std::runtime_error("call to empty boost::function");

            // Connecting from inside the slot may move the list, so the code runs from here.
            struct Running {
                SignalInternals& signal;
                std::size_t index;
                Callable callable;

                ~Running() { signal.slots[index].callable = std::move(callable); }
            } running{*this, i, std::move(slots[i].callable)};

            running.callable(values...);
        }
    }

    void RemoveExpiredSlots() {
        auto live = slots.begin();
        for (auto slot = live; slot != slots.end(); ++slot) {
            if (slot->tracker.expired())
                continue;
            if (slot != live)
                std::swap(*slot, *live);
            ++live;
        }
        while (!slots.empty() && slots.back().tracker.expired()) {
            // Destroyed once it is out of the list: what its code holds may use this signal as it goes.
            const Slot expired = std::move(slots.back());
            slots.pop_back();
        }
    }

    std::optional<std::vector<std::tuple<std::decay_t<Args>...>>> pending; // present while delivering
    boost::container::small_vector<Slot, 1> slots;
    std::uint64_t nextId = 0;
};

} // namespace vyx_signal_detail

template <typename... Args>
class Signal;

// The side of a signal that observers are given. [one thread]
template <typename... Args>
class Connectable {
public:
    using Callable = vyx_signal_detail::SlotFunction<Args...>;

    Connectable(const Connectable&) = delete;
    Connectable& operator=(const Connectable&) = delete;

    Connection Connect(const Trackable& tracker, Callable callable) {
        return Append(tracker.GetToken(), false, std::move(callable));
    }

    // The tracker may be any shared owner; it is kept alive while its slot runs.
    Connection ConnectTracked(std::weak_ptr<const void> owner, Callable callable) {
        return Append(std::move(owner), true, std::move(callable));
    }

    // A member function that takes the signal's arguments, none, or the values bound here.
    template <typename Class, std::derived_from<Class> Target, typename Result, typename... Parameters,
              typename... Bound>
    Connection Connect(Result (Class::*function)(Parameters...), Target* target, Bound... bound) {
        return Connect(*target, Bind<Parameters...>(
                                    [function, target](auto&&... values) {
                                        (target->*function)(std::forward<decltype(values)>(values)...);
                                    },
                                    std::move(bound)...));
    }

    // Emits the other signal, with this one's arguments, none, or the values bound here, as long as it lives.
    template <typename... Others, typename... Bound>
    Connection Connect(Signal<Others...>& other, Bound... bound) {
        auto* target = other.internals.get();
        return Append(
            target->GetToken(), false,
            Bind<Others...>(
                [target](auto&&... values) { target->Emit(std::forward<decltype(values)>(values)...); },
                std::move(bound)...));
    }

protected:
    Connectable() : internals(std::make_shared<vyx_signal_detail::SignalInternals<Args...>>()) {}

    ~Connectable() = default;

    const std::shared_ptr<vyx_signal_detail::SignalInternals<Args...>> internals;

private:
    template <typename...>
    friend class Connectable;

    Connection Append(std::weak_ptr<const void> tracker, bool holdsTracker, Callable callable) {
        const auto signal = internals;
        const auto id = signal->Append(std::move(tracker), holdsTracker, std::move(callable));
        return Connection(signal, id);
    }

    template <typename... Parameters, typename Function, typename... Bound>
    static Callable Bind(Function function, Bound... bound) {
        if constexpr (sizeof...(Bound) > 0) {
            return [function, values = std::tuple<std::decay_t<Parameters>...>(std::move(bound)...)](
                       Args...) { std::apply(function, values); };
        } else if constexpr (sizeof...(Parameters) == 0) {
            return [function](Args...) { function(); };
        } else {
            return function;
        }
    }
};

// The owner's side of a signal.
template <typename... Args>
class Signal : public Connectable<Args...> {
public:
    // Delivers to every live slot in the order of connection. While the signal is delivering, the call only
    // queues copies of its arguments, which the running emission delivers at its end, unless a slot throws.
    void Emit(Args... args) { this->internals->Emit(std::forward<Args>(args)...); }

    void operator()(Args... args) { Emit(std::forward<Args>(args)...); }

    bool IsDelivering() const { return this->internals->IsDelivering(); }
};
