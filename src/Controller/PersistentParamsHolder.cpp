/*
 * Routes a live parameter of one of three kinds to the persistent parameter entered under its
 * name, and hands these out by key. The first live parameter under a name creates the entry and
 * settles its kind. Entries are only rebound after that and stay in the map as long as the holder.
 */
#include "Controller/PersistentParamsHolder.h"

namespace Controller {

void PersistentParamsHolder::BindBoolParam(const String& name, BoolParam* live) {
    Bind<PersistentBoolParam>(name, live);
}

void PersistentParamsHolder::BindFloatParam(const String& name, FloatParam* live) {
    Bind<PersistentFloatParam>(name, live);
}

void PersistentParamsHolder::BindEnumParam(const String& name, EnumParam* live) {
    Bind<PersistentEnumParam>(name, live);
}

template <typename Persistent, typename Live>
void PersistentParamsHolder::Bind(const String& name, Live* live) {
    const auto found = params.find(name);
    if (found == params.end()) {
        // Null for an unknown name creates nothing, as there is no value to keep.
        if (live)
            params.emplace(name, std::make_unique<Persistent>(live));
    } else if (const auto* param = std::get_if<std::unique_ptr<Persistent>>(&found->second)) {
        (*param)->setParam(live);
    }
}

KVCAny PersistentParamsHolder::ValueForKey(std::string_view key) {
    const auto found = params.find(key);
    if (found == params.end())
        return {};
    return std::visit([](const auto& param) { return MakeKVCAny(param.get()); }, found->second);
}

KVCAny PersistentParamsHolder::ValueForKeyPath(std::string_view path) { return ValueForKey(path); }

std::set<String> PersistentParamsHolder::GetKeys() const {
    std::set<String> keys;
    // The map is already in order, so the end is the right hint for each insertion.
    for (const auto& entry : params)
        keys.insert(keys.end(), entry.first);
    return keys;
}

} // namespace Controller
