// A change of a property that its observers have yet to hear of.
#pragma once

#include "VyxBase/Util/Signal.h"

#include <memory>

namespace Util {

// Dropping it announces nothing. It may outlive the property. [main thread]
class PropertyChange {
public:
    static constexpr unsigned NoIndex = ~0u;

    // An empty change stands for a failure.
    PropertyChange() = default;

    PropertyChange(std::shared_ptr<Signal<>> propertyChanged, unsigned creationIndex)
        : changed(std::move(propertyChanged)), index(creationIndex) {}

    explicit operator bool() const { return changed != nullptr; }

    // The property's place in the order of creation, from 1; failures come last.
    unsigned GetCreationIndex() const { return index; }

    // Emits the property's change signal, once.
    void Release() {
        if (const auto signal = std::exchange(changed, nullptr))
            signal->Emit();
    }

private:
    std::shared_ptr<Signal<>> changed;
    unsigned index = NoIndex;
};

} // namespace Util
