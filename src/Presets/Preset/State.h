// How the current parameter values relate to a preset file.
#pragma once

#include "VyxBase/Util/Hierarchy.h"

#include <variant>

namespace Scrivane::Preset {

class State {
public:
    using LeafPath = VyxBase::Hierarchy::LeafPath;

    // No preset is current.
    struct Custom {
        friend bool operator==(const Custom&, const Custom&) = default;
    };

    // At least one parameter differs from the preset.
    struct Modified {
        LeafPath path;

        friend bool operator==(const Modified&, const Modified&) = default;
    };

    struct Loaded {
        LeafPath path;

        friend bool operator==(const Loaded&, const Loaded&) = default;
    };

    State() = default; // Custom

    State(Custom) {}

    State(Modified state) : content(std::move(state)) {}

    State(Loaded state) : content(std::move(state)) {}

    template <typename Alternative>
    bool Is() const {
        return std::holds_alternative<Alternative>(content);
    }

    // The current preset's file; null for Custom.
    const LeafPath* GetPath() const {
        if (const auto* loaded = std::get_if<Loaded>(&content))
            return &loaded->path;
        const auto* modified = std::get_if<Modified>(&content);
        return modified ? &modified->path : nullptr;
    }

    friend bool operator==(const State&, const State&) = default;

private:
    std::variant<Custom, Modified, Loaded> content;
};

} // namespace Scrivane::Preset
