// The properties that several windows share, as the property editor shows and changes them.
#pragma once

#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/String.h"

#include <functional>
#include <optional>
#include <vector>

namespace Fennick {
class DesignInterface;
}

namespace Util {
class PropertyHolder;
class PropertyValue;
} // namespace Util

namespace UI {

class Canvas;

struct PropertyRow {
    String name;
    String typeName;
    String value;
    std::optional<String> variable{}; // of the style sheet, that the value comes from
    bool hasOwnValue = false;         // one that a layout or an editor has set
};

// [main thread]
class PropertyTable {
public:
    using Targets = std::vector<Fennick::DesignInterface*>;

    enum class Column {
        Serialized, // as it is saved
        Live        // as the window has it now
    };

    // Stands for values that differ between the windows. As a new value it changes nothing.
    static constexpr const char* mixed = "[…]";

    explicit PropertyTable(Canvas& itsCanvas) : canvas(itsCanvas) {}

    // Sorted by name; only properties that have the same type in all targets.
    std::vector<PropertyRow> CollectRows(const Targets& targets, Column column) const;
    // The row as one target has saved it, for Restore.
    PropertyRow GetRow(Fennick::DesignInterface& target, const String& name) const;
    // The names of an enumeration; empty for other types.
    std::vector<String> GetChoices(const String& typeName) const;

    // Texts that can't be read change nothing.
    void SetText(const Targets& targets, const PropertyRow& row, const String& text, Column column);
    // The style sheet's value takes its place, if there is one.
    void ClearOwnValue(const Targets& targets, const PropertyRow& row);
    // Null for none.
    void SetVariable(const Targets& targets, const PropertyRow& row, const std::optional<String>& variable);
    void Restore(Fennick::DesignInterface& target, const PropertyRow& row);

    // Whether a window is still there and wanted: those who hear of a change may delete others.
    std::function<bool(Fennick::DesignInterface*)> isTarget;
    Signal<Fennick::DesignInterface*> WillChange, DidChange;

private:
    PropertyRow MakeRow(const Util::PropertyHolder& holder, const Util::PropertyValue& property,
                        Column column) const;
    // The function may delete the window.
    void Change(const Targets& targets, const String& name,
                const std::function<void(Util::PropertyHolder&, Util::PropertyValue&)>& change);

    Canvas& canvas;
};

} // namespace UI
