// Stands in for a live parameter that comes and goes, and keeps the value while it is away.
#pragma once

#include "Controller/GrabbedParamHandle.h"

#include <array>
#include <memory>

namespace Controller {

// Kind is BoolParam, EnumParam or FloatParam, Memory its in-memory form. The live parameter may be destroyed
// at any time, but its value is kept only if setParam(nullptr) comes first. [main thread]
template <typename Kind, typename Memory>
class PersistentParam : public Kind {
public:
    ~PersistentParam() override;

    // Binds a live parameter, whose value wins, or with null takes over its value and lets it go.
    void setParam(Kind* live);

    std::any GetSourceTag() const override { return target->GetSourceTag(); }

    typename Kind::ValueType GetDefault() const override { return target->GetDefault(); }

protected:
    using T = typename Kind::ValueType;

    explicit PersistentParam(std::unique_ptr<Memory> stored);
    explicit PersistentParam(Kind* live);

    const Kind& GetTarget() const { return *target; }

    void SetInStorage(T value) override { target->Set(value); }

    T GetFromStorage() const override { return target->GetValue(); }

    void BeginGrab() override;
    void EndGrab() override;

private:
    void Follow(Kind& newTarget);
    void OnTargetDestroyed();

    std::unique_ptr<Memory> storedParam;
    Kind* target = nullptr; // the live or the stored parameter; null only while its destruction is handled
    SharedGrabbedParamHandle<T> grabHandle;
    std::array<Connection, 3> connections;
};

} // namespace Controller
