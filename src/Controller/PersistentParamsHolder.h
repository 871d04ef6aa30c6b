// Keeps the parameters of one processing element reachable by name while the element is unloaded.
#pragma once

#include "Controller/KeyValueCoding.h"
#include "Controller/PersistentBoolParam.h"
#include "Controller/PersistentEnumParam.h"
#include "Controller/PersistentFloatParam.h"

#include <map>
#include <memory>
#include <variant>

namespace Controller {

class PersistentParamsHolder final : public KeyValueCoding {
public:
    // Binds the live parameter to the persistent one of that name, which is created if needed; null lets the
    // live one go. A name that stands for another kind is left alone.
    void BindBoolParam(const String& name, BoolParam* live);
    void BindFloatParam(const String& name, FloatParam* live);
    void BindEnumParam(const String& name, EnumParam* live);

    KVCAny ValueForKey(std::string_view key) override;
    // Names may hold dots, so the whole path is one name.
    KVCAny ValueForKeyPath(std::string_view path) override;
    std::set<String> GetKeys() const override;

private:
    template <typename Persistent, typename Live>
    void Bind(const String& name, Live* live);

    using Entry = std::variant<std::unique_ptr<PersistentBoolParam>, std::unique_ptr<PersistentEnumParam>,
                               std::unique_ptr<PersistentFloatParam>>;
    std::map<String, Entry, std::less<>> params;
};

} // namespace Controller
