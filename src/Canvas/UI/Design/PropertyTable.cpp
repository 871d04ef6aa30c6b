/*
 * Reads the properties of one or more windows into rows of text and writes edited text back.
 * Reading goes through MakeRow for a single window, and CollectRows merges the rows of several.
 * Writing goes through Change, which finds the property by name in each target, brackets the edit
 * with WillChange and DidChange, and checks around it that the target is still there, as listeners
 * may delete windows. A row that GetRow took before an edit can later be given to Restore, which
 * puts back the value or variable and the own-value flag.
 */
#include "Canvas/UI/Design/PropertyTable.h"

#include "Canvas/UI/Canvas.h"
#include "Fennick/DesignInterface.h"
#include "VyxBase/Property/PropertyHolder.h"
#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Property/StyleSheet.h"

#include <algorithm>

namespace UI {

namespace {

// ClassName is the property whose live text comes from the holder's class names, and whose change
// restyles the whole holder. Unreadable fills the value of a row when the serializer gives no
// text.
constexpr const char *ClassName = "Class", *Unreadable = "--";
const String VariablePrefix = "var(", VariableSuffix = ")";

// Takes the name out of a stored text that starts and ends like a reference. For "var(accent)", 11
// characters long, around is 4 + 1 = 5, so Mid(4, 6) gives "accent". Other texts, and a property
// without stored text, give null.
std::optional<String> GetVariable(const Util::PropertyValue& property) {
    const auto& text = property.storedText;
    if (!text || !text->StartsWith(VariablePrefix) || !text->EndsWith(VariableSuffix))
        return std::nullopt;
    const unsigned around = VariablePrefix.GetLength() + VariableSuffix.GetLength();
    return text->Mid(VariablePrefix.GetLength(), text->GetLength() - around);
}

// Folds another window's row into the first one's. A value that has become mixed stays so: after
// "1" and "2" the row holds the marker, which differs from a third window's "2" as well. A
// variable in one window and none in another count as different too.
void Merge(PropertyRow& row, const PropertyRow& other) {
    if (row.value != other.value)
        row.value = PropertyTable::mixed;
    if (row.variable != other.variable)
        row.variable = PropertyTable::mixed;
    row.hasOwnValue = other.hasOwnValue;
}

} // namespace

PropertyRow PropertyTable::MakeRow(const Util::PropertyHolder& holder, const Util::PropertyValue& property,
                                   Column column) const {
    const auto& serializer = canvas.GetPropertySerializer();
    PropertyRow row{.name = property.name, .typeName = property.typeName, .value = Unreadable};
    // Live rows end here with a null variable and hasOwnValue false, so they are not fit for
    // Restore.
    if (column == Column::Live) {
        const auto text = property.name == ClassName
                              ? std::optional(String::Join(" ", holder.ClassNames()))
                              : serializer.SerializeValue(property.typeName, property.value, {});
        row.value = text.value_or(Unreadable);
        return row;
    }
    row.hasOwnValue = property.setExplicitly;
    row.variable = GetVariable(property);
    if (const auto stored = serializer.SerializeProperty(property)) {
        // With a variable, the serialized text goes through the style sheet, so the row shows the
        // resulting value while row.variable keeps the name.
        const auto resolved =
            row.variable ? canvas.GetStyleSheet()->ResolveValue(stored->text) : checked_value(stored->text);
        row.value = resolved.Get();
    }
    return row;
}

std::vector<PropertyRow> PropertyTable::CollectRows(const Targets& targets, Column column) const {
    std::vector<PropertyRow> rows;
    const auto getHolder = [](Fennick::DesignInterface* target) { return target->GetPropertyHolder(); };
    // The first target decides which properties are considered, since one that it lacks can't be
    // shared. No targets, or a first target without a holder, give an empty list. Past this check,
    // targets.begin() + 1 is valid.
    const auto* const first = targets.empty() ? nullptr : getHolder(targets.front());
    if (!first)
        return rows;
    for (const auto& property : first->GetProperties()) {
        PropertyRow row = MakeRow(*first, property, column);
        // The predicate both tests for a property of the same name and type and merges it into the
        // row. At the first target that fails, all_of stops and the half-merged row is dropped.
        // With a single target the range is empty and the row is kept as it is.
        const bool isShared = std::all_of(targets.begin() + 1, targets.end(), [&](auto* target) {
            const auto* const holder = getHolder(target);
            const auto* const other = holder ? holder->GetProperties().find(property.name) : nullptr;
            if (!other || other->typeName != property.typeName)
                return false;
            Merge(row, MakeRow(*holder, *other, column));
            return true;
        });
        if (isShared)
            rows.push_back(std::move(row));
    }
    std::ranges::sort(rows, [](const PropertyRow& a, const PropertyRow& b) { return a.name < b.name; });
    return rows;
}

// Reads the Serialized column because that one carries the variable and the own-value flag. A
// missing holder or property gives an empty row.
PropertyRow PropertyTable::GetRow(Fennick::DesignInterface& target, const String& name) const {
    const auto* const holder = target.GetPropertyHolder();
    const auto* const property = holder ? holder->GetProperties().find(name) : nullptr;
    return property ? MakeRow(*holder, *property, Column::Serialized) : PropertyRow();
}

std::vector<String> PropertyTable::GetChoices(const String& typeName) const {
    using Enumeration = Util::PropertySerializer::DesignAidEnumInfo;
    const auto* const type = canvas.GetPropertySerializer().FindTypeRegistration(typeName);
    const auto* const enumeration = type ? std::get_if<Enumeration>(&type->designAidInfo) : nullptr;
    return enumeration ? std::vector<String>(enumeration->names.begin(), enumeration->names.end())
                       : std::vector<String>();
}

// Changes.
void PropertyTable::Change(const Targets& targets, const String& name,
                           const std::function<void(Util::PropertyHolder&, Util::PropertyValue&)>& change) {
    const auto isThere = [this](auto* target) { return !isTarget || isTarget(target); };
    for (auto* const target : targets) {
        if (!isThere(target))
            continue;
        WillChange(target);
        // Listeners of WillChange may have deleted this window, so the pointer is checked again
        // before it is dereferenced. Holder and property are looked up after that, not before, for
        // the same reason.
        if (!isThere(target))
            continue;
        auto* const holder = target->GetPropertyHolder();
        if (auto* const property = holder ? holder->GetProperties().find(name) : nullptr) {
            // The change may delete the holder. The token tells so without touching it, and new
            // class names restyle the holder only while it exists.
            const auto alive = holder->GetHolderToken();
            change(*holder, *property);
            if (name == ClassName && !alive.expired())
                holder->UpdatePropertiesFromStyleSheet();
        }
        if (isThere(target))
            DidChange(target);
    }
}

void PropertyTable::SetText(const Targets& targets, const PropertyRow& row, const String& text,
                            Column column) {
    if (text == mixed)
        return;
    const auto& serializer = canvas.GetPropertySerializer();
    // Live text is read into a value first, and if that fails the holder stays untouched.
    // WillChange and DidChange are emitted all the same, as Change doesn't learn of the failure.
    Change(targets, row.name, [&](Util::PropertyHolder& holder, Util::PropertyValue&) {
        if (column == Column::Serialized)
            serializer.DeserializeProperty(holder, row.name, row.typeName, text).Release();
        else if (auto read = serializer.DeserializeValue(row.typeName, text))
            holder.SetAnyProperty(row.name, std::move(*read));
    });
}

void PropertyTable::ClearOwnValue(const Targets& targets, const PropertyRow& row) {
    Change(targets, row.name, [](Util::PropertyHolder& holder, Util::PropertyValue& property) {
        // The flag is cleared for the attempt and put back if the update reports false, so the
        // property then still counts as set. The update may delete the window, hence the token
        // before the property is touched again.
        const bool hadOwnValue = std::exchange(property.setExplicitly, false);
        const auto alive = holder.GetHolderToken();
        if (!holder.UpdatePropertiesFromStyleSheet(property) && !alive.expired())
            property.setExplicitly = hadOwnValue;
    });
}

void PropertyTable::SetVariable(const Targets& targets, const PropertyRow& row,
                                const std::optional<String>& variable) {
    if (variable == String(mixed))
        return;
    Change(targets, row.name, [&](Util::PropertyHolder& holder, Util::PropertyValue& property) {
        property.storedText.reset();
        if (!variable) {
            holder.UpdatePropertiesFromStyleSheet(property);
            return;
        }
        const String reference = VariablePrefix + *variable + VariableSuffix;
        // The property is set from the resolved text, not from the reference. Once that has
        // worked, the reference becomes the stored text, from which GetVariable takes the name for
        // later rows.
        const auto text = canvas.GetStyleSheet()->ResolveValue(reference);
        if (!text)
            return;
        auto announced =
            canvas.GetPropertySerializer().DeserializeProperty(holder, row.name, row.typeName, text.Get());
        if (!announced)
            return;
        property.storedText = reference;
        announced.Release();
    });
}

// Expects a row of the Serialized column. The flag follows in a Change of its own after the value,
// so that the row's flag is what remains whatever the first step did to it. Listeners therefore
// hear of two changes.
void PropertyTable::Restore(Fennick::DesignInterface& target, const PropertyRow& row) {
    if (row.variable)
        SetVariable({&target}, row, row.variable);
    else
        SetText({&target}, row, row.value, Column::Serialized);
    Change({&target}, row.name, [&row](Util::PropertyHolder&, Util::PropertyValue& property) {
        property.setExplicitly = row.hasOwnValue;
    });
}

} // namespace UI
