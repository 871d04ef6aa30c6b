#include "VyxBase/Property/PropertyValue.h"

namespace Util {

PropertyValue::PropertyValue(const String& propertyName, const String& propertyType, std::any initial,
                             std::any binding, unsigned order)
    : name(propertyName),
      typeName(propertyType),
      value(std::move(initial)),
      styleValue(value),
      bindingData(std::move(binding)),
      creationIndex(order) {}

bool PropertyValue::SetAnyValue(std::any newValue, std::any newData) {
    if (value.type() != newValue.type())
        return false;
    value = std::move(newValue);
    std::swap(valueData, newData); // the old data is destroyed last, when all observers know the new value
    EmitChanged();
    return true;
}

void PropertyValue::StopFollowingStyle() {
    if (std::exchange(followsStyle, false))
        valueData = bindingData; // the style may replace its own before there is a new value
}

PropertyValue::StyleChange PropertyValue::SetStyleValue(std::any newValue, std::any newBinding) {
    if (styleValue.type() != newValue.type())
        return StyleChange::Refused;
    storedText.reset();
    const bool fits = followsStyle && value.type() == newValue.type();
    if (fits)
        value = newValue;
    styleValue = std::move(newValue);
    // Last, since the old data may own a binding to this property. It is destroyed with the parameter.
    std::swap(bindingData, newBinding);
    return followsStyle ? StyleChange::Live : StyleChange::StyleOnly;
}

void PropertyValue::EmitChanged() const {
    // Kept here, as the observers may destroy the property.
    if (const auto signal = changed)
        signal->Emit();
}

const std::shared_ptr<Signal<>>& PropertyValue::GetSharedSignal() const {
    if (!changed)
        changed = std::make_shared<Signal<>>();
    return changed;
}

} // namespace Util
