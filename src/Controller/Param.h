// A value that views, presets and the host side share: read, set, follow, and bracket into gestures.
#pragma once

#include "Controller/ParamStorage.h"
#include "Controller/ValueReporter.h"

#include <any>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace Controller {

template <typename T>
class GrabbedParamHandle;

// [main thread]
template <typename T>
class Param : public ValueReporter<T> {
public:
    using ValueType = T;

    // The storage may be empty only where a subclass overrides SetInStorage and GetFromStorage.
    explicit Param(std::unique_ptr<ParamStorage<T>> valueStorage)
        : ValueReporter<T>("Param"), storage(std::move(valueStorage)) {
        if (storage)
            storage->GetChangedSignal().Connect(*this, [this](const T& value) { valueSignal(value); });
    }

    // Runs the value modifiers, then stores. Outside a gesture, it makes one of its own. A receiver may
    // destroy the parameter.
    void Set(T value) {
        const bool opensGesture = !std::exchange(grabbed, true);
        const Util::ScopeGuard endGesture([this, opensGesture, alive = this->GetToken()] {
            if (!opensGesture || alive.expired())
                return;
            EndGrab();
            if (!alive.expired())
                grabbed = false;
        });
        if (opensGesture)
            BeginGrab();
        for (const auto& modify : valueModifiers)
            modify(value);
        SetInStorage(std::move(value));
    }

    // Announces the value again, for when something that it is computed from has changed.
    void EmitCurrentValue() { valueSignal(GetFromStorage()); }

    Connectable<const T&>& GetValueSignal() override { return valueSignal; }

    T GetValue() const override { return GetFromStorage(); }

    // Where the value lives; empty unless the parameter is bound to a processing element.
    virtual std::any GetSourceTag() const { return {}; }

    bool IsGrabbed() const { return grabbed; }

protected:
    friend GrabbedParamHandle<T>;

    // Takes a value that Set has modified.
    virtual void SetInStorage(T value) {
        if (storage)
            storage->Set(std::move(value));
    }

    virtual T GetFromStorage() const { return storage->Get(); }

    // The start and end of a gesture, for subclasses that pass them on.
    virtual void BeginGrab() {}

    virtual void EndGrab() {}

    void AddValueModifier(std::function<void(T&)> modify) { valueModifiers.push_back(std::move(modify)); }

    Signal<const T&> valueSignal;

private:
    bool grabbed = false;
    const std::unique_ptr<ParamStorage<T>> storage;
    std::vector<std::function<void(T&)>> valueModifiers;
};

} // namespace Controller
