// Which file of a hierarchy the application's data belongs to.
#pragma once

#include "VyxBase/Util/Hierarchy.h"

#include <variant>

namespace Scrivane {

class LoadedFileState {
public:
    using LeafPath = VyxBase::Hierarchy::LeafPath;

    // Nothing is known yet.
    struct Empty {
        friend bool operator==(const Empty&, const Empty&) = default;
    };

    // No file of the hierarchy holds the data.
    struct CustomData {
        friend bool operator==(const CustomData&, const CustomData&) = default;
    };

    struct Loaded {
        LeafPath path;

        friend bool operator==(const Loaded&, const Loaded&) = default;
    };

    // The data came from the file, or was last saved to it, and has changed since.
    struct Modified {
        LeafPath path;

        friend bool operator==(const Modified&, const Modified&) = default;
    };

    LoadedFileState() = default; // Empty

    LoadedFileState(Empty) {}

    LoadedFileState(CustomData state) : content(state) {}

    LoadedFileState(Loaded state) : content(std::move(state)) {}

    LoadedFileState(Modified state) : content(std::move(state)) {}

    template <typename Alternative>
    bool Is() const {
        return std::holds_alternative<Alternative>(content);
    }

    // The file of Loaded and Modified, else null.
    const LeafPath* GetPath() const {
        if (const auto* loaded = std::get_if<Loaded>(&content))
            return &loaded->path;
        const auto* modified = std::get_if<Modified>(&content);
        return modified ? &modified->path : nullptr;
    }

    friend bool operator==(const LoadedFileState&, const LoadedFileState&) = default;

private:
    std::variant<Empty, CustomData, Loaded, Modified> content;
};

} // namespace Scrivane
