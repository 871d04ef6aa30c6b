// A named group of parameters that travels as one document, as in the plug-in's state.
#pragma once

#include "Controller/KeyValueCodingMap.h"
#include "Controller/PersistentBoolParam.h"
#include "Controller/PersistentEnumParam.h"
#include "Controller/PersistentFloatParam.h"
#include "Controller/StringParam.h"

#include <memory>

namespace Util {
class TypedDictionary;
} // namespace Util

namespace Controller {

// Filled right after construction, each name once; the parameters live as long as the group. [main thread]
class SerializedParamsHolder final : public KeyValueCoding, public Trackable {
public:
    explicit SerializedParamsHolder(String groupName);
    ~SerializedParamsHolder() override;

    // The key that the group's owner enters it under.
    const String& GetName() const { return name; }

    PersistentBoolParam& AddBoolParam(const String& key, bool initial);
    PersistentFloatParam& AddFloatParam(const String& key, float initial, value_range<float> range);
    PersistentEnumParam& AddEnumParam(const String& key, unsigned initial, std::vector<String> valueNames);
    StringParam& AddStringParam(const String& key, const String& initial);

    // Emitted before the values are read, to bring them up to date.
    Connectable<>& GetSaveSignal() { return saveSignal; }

    Util::TypedDictionary GetValues();
    Util::TypedDictionary GetDefaults() const;
    // A value that is missing or of another type leaves its parameter alone.
    void SetValues(const Util::TypedDictionary& values);

    KVCAny ValueForKey(std::string_view key) override { return keys.ValueForKey(key); }

    std::set<String> GetKeys() const override { return keys.GetKeys(); }

private:
    template <typename Kind>
    using Table = std::map<String, std::unique_ptr<Kind>, std::less<>>;

    template <typename Kind>
    Kind& Add(Table<Kind>& table, const String& key, std::unique_ptr<Kind> param);

    template <typename Function>
    void ForEachParam(Function function) const;

    Signal<> saveSignal;
    const String name;
    Table<PersistentBoolParam> boolParams;
    Table<PersistentFloatParam> floatParams;
    Table<PersistentEnumParam> enumParams;
    Table<StringParam> stringParams;
    KeyValueCodingMap keys;
};

} // namespace Controller
