/*
 * Gathers parameters of four kinds in one table per kind, and exchanges their values with a
 * dictionary under the same keys. The functions that create a parameter pass it to Add, which
 * stores it and enters it in the key map as well. Reading and writing both walk the tables through
 * ForEachParam, so a dictionary key that no parameter has is ignored.
 */
#include "Controller/SerializedParamsHolder.h"

#include "Controller/ParamMemoryStorage.h"
#include "VyxBase/Util/TypedValue.h"

namespace Controller {

namespace {

// The second argument only selects the overload by the parameter's value type. An empty result
// makes SetValues skip the parameter.
std::optional<bool> Read(const Util::TypedValue& value, const Param<bool>&) { return value.GetBool(); }

std::optional<float> Read(const Util::TypedValue& value, const Param<float>&) { return value.GetFloat(); }

std::optional<unsigned> Read(const Util::TypedValue& value, const Param<unsigned>&) {
    return value.GetUInt();
}

std::optional<String> Read(const Util::TypedValue& value, const Param<String>&) { return value.GetString(); }

} // namespace

SerializedParamsHolder::SerializedParamsHolder(String groupName) : name(std::move(groupName)) {}

SerializedParamsHolder::~SerializedParamsHolder() = default;

PersistentBoolParam& SerializedParamsHolder::AddBoolParam(const String& key, bool initial) {
    return Add(boolParams, key, std::make_unique<PersistentBoolParam>(initial));
}

PersistentFloatParam& SerializedParamsHolder::AddFloatParam(const String& key, float initial,
                                                            value_range<float> range) {
    return Add(floatParams, key, std::make_unique<PersistentFloatParam>("", initial, range));
}

PersistentEnumParam& SerializedParamsHolder::AddEnumParam(const String& key, unsigned initial,
                                                          std::vector<String> valueNames) {
    return Add(enumParams, key, std::make_unique<PersistentEnumParam>(initial, std::move(valueNames)));
}

StringParam& SerializedParamsHolder::AddStringParam(const String& key, const String& initial) {
    auto param = std::make_unique<StringParam>(MakeParamMemoryStorage(initial));
    param->SetDefault(initial);
    return Add(stringParams, key, std::move(param));
}

Util::TypedDictionary SerializedParamsHolder::GetValues() {
    // Has to come before the tables are read, or changes that listeners make would be left out.
    saveSignal();
    Util::TypedDictionary values;
    ForEachParam([&](const String& key, const auto& param) { values[key] = param.GetValue(); });
    return values;
}

Util::TypedDictionary SerializedParamsHolder::GetDefaults() const {
    Util::TypedDictionary values;
    ForEachParam([&](const String& key, const auto& param) { values[key] = param.GetDefault(); });
    return values;
}

void SerializedParamsHolder::SetValues(const Util::TypedDictionary& values) {
    ForEachParam([&](const String& key, auto& param) {
        const auto found = values.find(key);
        if (found == values.end())
            return;
        if (auto value = Read(found->second, param))
            param.Set(*std::move(value));
    });
}

template <typename Kind>
Kind& SerializedParamsHolder::Add(Table<Kind>& table, const String& key, std::unique_ptr<Kind> param) {
    // With a key already in the table, emplace keeps the earlier parameter, which is returned, and
    // the new one is destroyed.
    Kind& added = *table.emplace(key, std::move(param)).first->second;
    keys.Add(key, &added);
    return added;
}

// The tables are const in here, but a unique_ptr doesn't pass that on to what it holds, so
// SetValues can change the parameters it is handed.
template <typename Function>
void SerializedParamsHolder::ForEachParam(Function function) const {
    const auto visit = [&](const auto& table) {
        for (const auto& [key, param] : table)
            function(key, *param);
    };
    visit(boolParams);
    visit(floatParams);
    visit(enumParams);
    visit(stringParams);
}

} // namespace Controller
