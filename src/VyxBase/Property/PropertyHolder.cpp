/*
 * Settles which value a property has: the program's, a style class's or that of a style sheet
 * variable. AddProperty asks the classes once at creation, a new class goes through ApplyOneClass,
 * and a new style sheet passes every property through Update. Neither takes class values for a
 * property with setExplicitly. Since an emission can destroy the holder, Announce checks the
 * holder token afterwards, and its false travels up through the callers, which must then touch no
 * member.
 */
#include "VyxBase/Property/PropertyHolder.h"

#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Property/StyleSheet.h"

#include <algorithm>

namespace Util {

PropertyHolder::PropertyHolder() { AddProperty<ClassList>("Class", "Class", {}); }

PropertyHolder::~PropertyHolder() {
    token.reset(); // before anything that a binding could still reach
}

// With "a b" in the property "Class" and c, then d added by the program, the order is b, a, d, c.
// The function's result must be testable as a bool; without a style sheet or a match, an empty one
// is returned.
template <typename Function>
auto PropertyHolder::FindInClasses(Function function) const {
    decltype(function(PropertyName())) found;
    if (!styleSheet)
        return found;
    const auto own = GetOwnClassNames();
    for (const auto* names : {&own, &codeClassNames})
        for (auto name = names->rbegin(); name != names->rend(); ++name)
            if ((found = function(*name)))
                return found;
    return found;
}

PropertyValue* PropertyHolder::AddProperty(PropertyName name, PropertyName typeName, std::any initial,
                                           std::any bindingData) {
    if (properties.find(name))
        return nullptr;
    auto style =
        FindInClasses([&](PropertyName className) { return styleSheet->GetProperty(className, name); });
    // An initial value without a type accepts whatever the style has. Otherwise a style value of
    // another type is passed over and the initial one stays.
    if (style && (!initial.has_value() || initial.type() == style->value.type()))
        return properties.insert(name, typeName, std::move(style->value), std::move(style->scratch));
    return properties.insert(name, typeName, std::move(initial), std::move(bindingData));
}

PropertyValue* PropertyHolder::Detach(PropertyName name) {
    auto* property = properties.find(name);
    if (property)
        property->StopFollowingStyle();
    return property;
}

bool PropertyHolder::SetAnyProperty(PropertyName name, PropertyDeserializationResult read) {
    auto* property = Detach(name);
    return property && property->SetAnyValue(std::move(read.value), std::move(read.scratch));
}

bool PropertyHolder::SetClassList(PropertyName name, ClassList list) {
    const auto names = list.GetNames();
    // Taken before SetValue, whose announcement may destroy the holder. The names are copied out
    // earlier still, because the list is moved away.
    const auto alive = GetHolderToken();
    auto* property = Detach(name);
    if (!property || !property->SetValue<ClassList>(std::move(list)))
        return false;
    if (!alive.expired())
        ApplyClasses(names);
    return true;
}

Connectable<>& PropertyHolder::GetPropertyChangedSignal(PropertyName name) {
    if (const auto* property = properties.find(name))
        return property->GetChangedSignal();
    if (!inertSignal)
        inertSignal = std::make_unique<Signal<>>();
    return *inertSignal;
}

bool PropertyHolder::IsKeyPathValueAccepted(const Controller::KVCAny& value, PropertyName name) const {
    const auto* property = properties.find(name);
    return property && property->acceptsKeyPathValue && property->acceptsKeyPathValue(value);
}

// Ignores a name that contains a space, which a class list would read as two, and one that was
// added before.
void PropertyHolder::AddClass(PropertyName className) {
    if (className.find(' ') != PropertyName::npos ||
        std::find(codeClassNames.begin(), codeClassNames.end(), std::string_view(className)) !=
            codeClassNames.end())
        return;
    codeClassNames.emplace_back(std::string_view(className));
    // The classes of the property "Class" keep their priority.
    if (styleSheet && ApplyOneClass(className))
        ApplyClasses(GetOwnClassNames());
}

std::vector<String> PropertyHolder::GetOwnClassNames() const {
    const auto* property = properties.find("Class");
    const auto* list = property ? property->Get<ClassList>() : nullptr;
    return list ? list->GetNames() : std::vector<String>();
}

// Lowest priority first: the program's classes, then those of the property "Class".
std::vector<String> PropertyHolder::ClassNames() const {
    auto names = codeClassNames;
    for (auto& name : GetOwnClassNames())
        names.push_back(std::move(name));
    return names;
}

void PropertyHolder::ApplyClass(PropertyName className) { ApplyOneClass(className); }

// Stops at the first false, when the holder is gone. The names must therefore not belong to the
// holder; callers pass copies.
bool PropertyHolder::ApplyClasses(const std::vector<String>& names) {
    return std::all_of(names.begin(), names.end(),
                       [this](const String& name) { return ApplyOneClass(name); });
}

// True also if there is no style sheet or it lacks the class: the result tells only whether the
// holder still exists.
bool PropertyHolder::ApplyOneClass(PropertyName className) {
    const auto sheet = styleSheet; // observers may replace it
    if (!sheet || !sheet->HasClass(className))
        return true;
    // A copy, since an observer may free the text that className refers to.
    const std::string name(className);
    // The count is fixed at the start. Properties that observers add meanwhile are left out,
    // having asked the classes in AddProperty.
    for (std::size_t i = 0, count = properties.size(); i < count; ++i) {
        auto& property = properties[i];
        if (property.setExplicitly)
            continue;
        auto style = sheet->GetProperty(name, property.name);
        if (!style || style->value.type() != property.value.type())
            continue;
        const auto change = property.SetStyleValue(std::move(style->value), std::move(style->scratch));
        if (change == PropertyValue::StyleChange::Live && !Announce(property))
            return false;
    }
    return true;
}

void PropertyHolder::SetStyleSheet(std::shared_ptr<StyleSheet> newStyleSheet) {
    styleSheet = std::move(newStyleSheet);
    UpdatePropertiesFromStyleSheet();
}

void PropertyHolder::UpdatePropertiesFromStyleSheet() {
    bool found = false;
    for (std::size_t i = 0, count = properties.size(); i < count; ++i)
        if (!Update(properties[i], found))
            return;
}

bool PropertyHolder::UpdatePropertiesFromStyleSheet(PropertyValue& property) {
    // A local variable, so the answer can be returned even if the update destroyed the holder.
    bool found = false;
    Update(property, found);
    return found;
}

// Tries the variable behind storedText first and the classes only if there is none or it no longer
// resolves. A resolved text that can't be read leaves the property as it was. Found is written
// before anything is announced.
bool PropertyHolder::Update(PropertyValue& property, bool& found) {
    const auto sheet = styleSheet;
    found = false;
    if (!sheet)
        return true;
    if (property.storedText) {
        if (const auto text = sheet->ResolveValue(*property.storedText)) {
            auto style = sheet->GetSerializer()->DeserializeValue(property.typeName, text.Get());
            if (!style)
                return true;
            found = true;
            // Refreshed even if the property no longer follows the style; its current value and
            // the announcement depend on followsStyle.
            property.styleValue = style->value;
            std::swap(property.bindingData, style->scratch);
            if (!property.followsStyle)
                return true;
            property.value = std::move(style->value);
            return Announce(property);
        }
        // The variable is gone, so the property forgets it and may take a class value below.
        property.storedText.reset();
        found = true;
    }
    if (property.setExplicitly)
        return true;
    // The last class that has the property decides alone: if its type name differs, earlier
    // classes aren't asked and nothing is set.
    auto style = FindInClasses(
        [&](PropertyName className) { return sheet->GetPropertyWithType(className, property.name); });
    if (!style)
        return true;
    found = style->type == property.typeName;
    return !found ||
           property.SetStyleValue(std::move(style->value), std::move(style->scratch)) !=
               PropertyValue::StyleChange::Live ||
           Announce(property);
}

bool PropertyHolder::Announce(const PropertyValue& property) const {
    if (!property.IsObserved())
        return true;
    // Held outside the holder, so it can still be checked once the emission has destroyed this
    // object.
    const auto alive = GetHolderToken();
    property.EmitChanged();
    return !alive.expired();
}

std::weak_ptr<const void> PropertyHolder::GetHolderToken() const {
    if (!token)
        token = std::make_shared<char>();
    return token;
}

} // namespace Util
