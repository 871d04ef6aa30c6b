/*
 * Adds loading and saving to the storage in memory. The constructor looks the key up with the
 * initial value as the fallback, Set saves under OnChange before the base class stores and
 * announces, and the destructor saves under OnDestruction. The Load and Save overloads choose the
 * settings call by the value's type.
 */
#include "Controller/ParamConfigFileStorage.h"

#include "VyxBase/Util/ConfigFile.h"

namespace Controller {

namespace {

bool Load(const Util::ConfigFile& settings, const String& key, bool fallback) {
    return settings.GetBool(key, fallback);
}

float Load(const Util::ConfigFile& settings, const String& key, float fallback) {
    return settings.GetFloat(key, fallback);
}

String Load(const Util::ConfigFile& settings, const String& key, const String& fallback) {
    return settings.GetString(key, fallback);
}

void Save(Util::ConfigFile& settings, const String& key, bool value) { settings.SetBool(key, value); }

void Save(Util::ConfigFile& settings, const String& key, float value) { settings.SetFloat(key, value); }

void Save(Util::ConfigFile& settings, const String& key, const String& value) {
    settings.SetString(key, value);
}

} // namespace

template <typename T>
ParamConfigFileStorage<T>::ParamConfigFileStorage(T initial, Util::ConfigFile* configFile, String settingsKey,
                                                  SavePolicy policy)
    : ParamMemoryStorage<T>(std::move(initial)),
      settings(configFile),
      key(std::move(settingsKey)),
      savePolicy(policy) {
    // The base class already holds the initial value, so Get supplies the fallback. Under
    // OnChange, a loaded value that differs from it is written back here.
    ParamConfigFileStorage::Set(Load(*settings, key, this->Get()));
}

template <typename T>
ParamConfigFileStorage<T>::~ParamConfigFileStorage() {
    if (savePolicy == SavePolicy::OnDestruction)
        Save(*settings, key, this->Get());
}

template <typename T>
void ParamConfigFileStorage<T>::Set(T newValue) {
    // Must run before the base class's Set, which replaces the value compared with here and may
    // run a receiver that destroys this storage.
    if (savePolicy == SavePolicy::OnChange && !IsSameValue(newValue, this->Get()))
        Save(*settings, key, newValue);
    ParamMemoryStorage<T>::Set(std::move(newValue));
}

// The members are defined in this source file, so a further type needs a line here and its own
// Load and Save.
template class ParamConfigFileStorage<bool>;
template class ParamConfigFileStorage<float>;
template class ParamConfigFileStorage<String>;

} // namespace Controller
