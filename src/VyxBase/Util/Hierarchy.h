// Trees of named directories and leaves, whatever they stand for.
#pragma once

#include "VyxBase/Util/Signal.h"

#include <string>
#include <variant>

// Names are compared as bytes.
namespace VyxBase::Hierarchy {

using DirectoryPath = std::vector<std::string>; // from the root

struct LeafPath {
    DirectoryPath directories;
    std::string name; // without extension

    friend bool operator==(const LeafPath&, const LeafPath&) = default;
};

struct Leaf {
    std::string name;

    friend bool operator==(const Leaf&, const Leaf&) = default;
};

struct Directory {
    std::string name;

    friend bool operator==(const Directory&, const Directory&) = default;
};

using Entry = std::variant<Leaf, Directory>;
using EntryList = std::vector<Entry>;

// [main thread]
class Provider {
public:
    virtual ~Provider() = default;

    // Nothing when there is no such directory, but an empty list for a missing root.
    virtual std::optional<EntryList> GetEntries(const DirectoryPath& directory) = 0;
    virtual Connectable<>& GetChangedSignal() = 0;
};

} // namespace VyxBase::Hierarchy
