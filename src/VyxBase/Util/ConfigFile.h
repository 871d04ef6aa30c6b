// The program's persistent settings: typed values under key paths such as "Window/Width".
#pragma once

#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Types.h"

#include <memory>
#include <span>

namespace Platform {
class Preferences;
}

namespace Util {

// Nothing is cached here and nothing fails: a getter returns the default when the key is missing or holds
// another type. Runs of slashes in a key path count as one. [any thread]
class ConfigFile : public noncopyable {
public:
    explicit ConfigFile(String applicationID);
    ConfigFile(String applicationID, std::shared_ptr<Platform::Preferences> preferences);
    ~ConfigFile();

    static std::unique_ptr<ConfigFile> Create(const std::string& applicationID);

    const String& GetApplicationID() const { return applicationID; }

    // The groups one level below the path that hold any value, and the values directly under it. Upper and
    // lower case of the path don't matter.
    std::vector<String> GetChildKeys(const String& keyPath) const;
    std::vector<String> GetValueNames(const String& keyPath) const;

    // A stored empty text reads as null, not as the default.
    String GetString(const String& key, const String& defaultValue) const;
    float GetFloat(const String& key, float defaultValue) const;
    bool GetBool(const String& key, bool defaultValue) const;
    int GetInt(const String& key, int defaultValue) const;
    unsigned GetUInt(const String& key, unsigned defaultValue) const;
    std::int64_t GetInt64(const String& key, std::int64_t defaultValue) const;
    std::vector<std::uint8_t> GetData(const String& key) const; // empty when missing

    void SetString(const String& key, const String& value);
    void SetFloat(const String& key, float value);
    void SetBool(const String& key, bool value);
    void SetInt(const String& key, int value);
    void SetUInt(const String& key, unsigned value);
    void SetInt64(const String& key, std::int64_t value);
    void SetData(const String& key, std::span<const std::uint8_t> bytes);
    void Remove(const String& key);

    // Values of this machine alone; the getters prefer them.
    void SetIntForCurrentHost(const String& key, int value);
    void SetStringForCurrentHost(const String& key, const String& value);
    void RemoveForCurrentHost(const String& key);

    // Copies what the source holds under exactly this key, slashes and all.
    void CopyValue(const String& key, const ConfigFile& source);

    // Every change is written at once; this also waits until it would survive a power cut.
    void Synchronize();

private:
    const String applicationID;
    const std::string application; // as the preferences know it
    const std::shared_ptr<Platform::Preferences> preferences;
};

} // namespace Util
