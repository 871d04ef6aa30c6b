// Keeps a parameter's value in memory and under a key of the settings.
#pragma once

#include "Controller/ParamMemoryStorage.h"

namespace Util {
class ConfigFile;
} // namespace Util

namespace Controller {

enum class SavePolicy {
    OnChange,      // before the change is announced
    OnDestruction, // once, with the last value
    Never,
};

// For bool, float and String. The settings must outlive the storage.
template <typename T>
class ParamConfigFileStorage final : public ParamMemoryStorage<T> {
public:
    // Starts with the stored value, unclamped, or with the initial one where there is none.
    ParamConfigFileStorage(T initial, Util::ConfigFile* configFile, String settingsKey, SavePolicy policy);
    ~ParamConfigFileStorage() override;

    void Set(T newValue) override;

private:
    Util::ConfigFile* const settings;
    const String key;
    const SavePolicy savePolicy;
};

extern template class ParamConfigFileStorage<bool>;
extern template class ParamConfigFileStorage<float>;
extern template class ParamConfigFileStorage<String>;

} // namespace Controller
