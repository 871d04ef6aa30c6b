// The stored forms of settings and the tree that their key paths form.
#include "VyxBase/Util/ConfigFile.h"

#include "Platform/Base/Preferences.h"
#include "Platform/Base/Text.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <set>

namespace Util {

namespace {

using Platform::Preferences;

constexpr std::size_t MaxDataBytes = 100000000;
constexpr std::size_t MaxTextUnits = 1000000;

// Gives the form in which the preferences hold keys and texts: cut at the first zero byte, and
// empty when the bytes aren't valid UTF-8.
std::string GetStoredText(const String& text) {
    std::string stored = text.GetCString();
    return Platform::IsValidUTF8(stored) ? stored : std::string();
}

// Collapses each run of slashes to one, so A//B///C becomes A/B/C. A run at either end still
// leaves one slash.
String NormalizeKey(const String& key) {
    std::string normalised = key.GetBytes();
    const auto bothSlashes = [](char a, char b) { return a == '/' && b == '/'; };
    normalised.erase(std::unique(normalised.begin(), normalised.end(), bothSlashes), normalised.end());
    return String(std::move(normalised));
}

std::string GetStoredKey(const String& key) { return GetStoredText(NormalizeKey(key)); }

String PrepareKeyPath(const String& keyPath) {
    String path = NormalizeKey(keyPath);
    // After normalising, at most one slash is left at the end, so removing one is enough: Window//
    // becomes Window/ and then Window. A lone slash becomes the empty path, which means the root.
    if (path.EndsWith("/"))
        path.Remove(path.GetLength() - 1);
    return path;
}

// The set merges stored keys that differ only in their runs of slashes, so that no value is listed
// twice for them.
std::set<String> CollectKeys(const Preferences& preferences, const std::string& application) {
    std::set<String> keys;
    for (const std::string& key : preferences.GetKeys(application))
        keys.insert(NormalizeKey(String(key)));
    return keys;
}

// What lies between the path and the key's own name, or nothing when the key isn't below the path.
std::optional<String> GetGroupBelow(const String& path, const String& key) {
    const auto slash = key.FindLastChar('/');
    if (!slash)
        return {};
    const String parent = key.Left(*slash);
    const unsigned length = path.GetLength();
    if (length == 0)
        return parent;
    // The slash test stops a path from matching a longer name: for path A, the parent AB/C starts
    // with A but has B at index 1. A parent equal to the path is refused too, since that key is a
    // value directly under it.
    if (!parent.StartsWith(path, false) || parent.GetLength() <= length || parent[length] != '/')
        return {};
    // For path A and key A/B/C/x the parent is A/B/C, and B/C remains.
    return parent.Mid(length + 1);
}

// Accepts a number of another stored type only when Int can hold it exactly; a missing value or
// one that isn't a number gives nothing.
template <typename Int>
std::optional<Int> ConvertWithoutLoss(const std::optional<Preferences::Value>& value) {
    if (!value)
        return {};
    if (const auto* number = std::get_if<std::int32_t>(&*value))
        return *number;
    if (const auto* number = std::get_if<std::int64_t>(&*value))
        return std::in_range<Int>(*number) ? std::optional(static_cast<Int>(*number)) : std::nullopt;
    if (const auto* number = std::get_if<double>(&*value)) {
        // For a 32-bit Int the limit is 2^31, one more than the largest value, hence the strict
        // upper comparison. NaN fails the range test, and 2.5 the test against trunc.
        const double limit = std::ldexp(1.0, std::numeric_limits<Int>::digits);
        if (*number >= -limit && *number < limit && *number == std::trunc(*number))
            return static_cast<Int>(*number);
    }
    return {};
}

} // namespace

ConfigFile::ConfigFile(String applicationID_)
    : ConfigFile(std::move(applicationID_), Preferences::GetShared()) {}

// The stored name is built from the member, because the parameter has been moved from by then.
// This needs applicationID to stay declared before application.
ConfigFile::ConfigFile(String applicationID_, std::shared_ptr<Preferences> preferences_)
    : applicationID(std::move(applicationID_)),
      application(GetStoredText(applicationID)),
      preferences(std::move(preferences_)) {}

ConfigFile::~ConfigFile() = default;

std::unique_ptr<ConfigFile> ConfigFile::Create(const std::string& applicationID) {
    return std::make_unique<ConfigFile>(String(applicationID));
}

std::vector<String> ConfigFile::GetChildKeys(const String& keyPath) const {
    const String path = PrepareKeyPath(keyPath);
    std::set<String> children;
    for (const String& key : CollectKeys(*preferences, application)) {
        const auto group = GetGroupBelow(path, key);
        // Only the first part of the group is a direct child, so B/C gives B. Keys outside the
        // path, or directly under it, give an empty name and are skipped.
        const String child =
            group ? group->Left(group->FindChar('/').value_or(group->GetLength())) : String();
        if (!child.IsEmpty())
            children.insert(child);
    }
    return {children.begin(), children.end()};
}

std::vector<String> ConfigFile::GetValueNames(const String& keyPath) const {
    const String path = PrepareKeyPath(keyPath).ToLower();
    std::vector<String> names;
    for (const String& key : CollectKeys(*preferences, application)) {
        const auto slash = key.FindLastChar('/');
        // A key without a slash has an empty parent and so belongs to the root. Lower case serves
        // the comparison alone; the names keep their stored spelling.
        if (key.Left(slash.value_or(0)).ToLower() == path)
            names.push_back(slash ? key.Mid(*slash + 1) : key);
    }
    return names;
}

String ConfigFile::GetString(const String& key, const String& defaultValue) const {
    const auto value = preferences->Get(application, GetStoredKey(key));
    const auto* text = value ? std::get_if<std::string>(&*value) : nullptr;
    if (!text)
        return defaultValue;
    const auto units = Platform::UTF16FromUTF8(*text);
    // Stored text that is too long or can't be converted also reads as null, not as the default.
    // The limit counts UTF-16 units, so a character beyond the basic plane counts twice.
    return units && !units->empty() && units->size() <= MaxTextUnits ? String(text->c_str()) : String();
}

// Reads two layouts: four bytes with the highest first, and the eight of SetFloat, which are four
// zeros and then the value with its lowest byte first. For 1.0, with the bits 0x3F800000, these
// are 3F 80 00 00 and 00 00 00 00 00 00 80 3F. Other data gives the default, as does a missing
// key, for which GetData is empty.
float ConfigFile::GetFloat(const String& key, float defaultValue) const {
    const std::vector<std::uint8_t> bytes = GetData(key);
    const auto assemble = [&bytes](std::array<std::size_t, 4> fromTheTop) {
        std::uint32_t bits = 0;
        for (const std::size_t i : fromTheTop)
            bits = bits << 8 | bytes[i];
        return std::bit_cast<float>(bits);
    };
    if (bytes.size() == 4)
        return assemble({0, 1, 2, 3});
    const auto isZero = [](std::uint8_t byte) { return byte == 0; };
    if (bytes.size() == 8 && std::all_of(bytes.begin(), bytes.begin() + 4, isZero))
        return assemble({7, 6, 5, 4});
    return defaultValue;
}

// A stored 2 counts as true; a stored 0.5 isn't a whole number, so the default applies.
bool ConfigFile::GetBool(const String& key, bool defaultValue) const {
    return GetInt(key, defaultValue) != 0;
}

int ConfigFile::GetInt(const String& key, int defaultValue) const {
    return ConvertWithoutLoss<std::int32_t>(preferences->Get(application, GetStoredKey(key)))
        .value_or(defaultValue);
}

// Shares the signed storage of SetUInt: 4294967295 is stored as -1 and converts back unchanged.
unsigned ConfigFile::GetUInt(const String& key, unsigned defaultValue) const {
    return static_cast<unsigned>(GetInt(key, static_cast<int>(defaultValue)));
}

std::int64_t ConfigFile::GetInt64(const String& key, std::int64_t defaultValue) const {
    return ConvertWithoutLoss<std::int64_t>(preferences->Get(application, GetStoredKey(key)))
        .value_or(defaultValue);
}

std::vector<std::uint8_t> ConfigFile::GetData(const String& key) const {
    auto value = preferences->Get(application, GetStoredKey(key));
    auto* data = value ? std::get_if<Preferences::Data>(&*value) : nullptr;
    return data && data->size() <= MaxDataBytes ? std::move(*data) : Preferences::Data();
}

void ConfigFile::SetString(const String& key, const String& value) {
    preferences->Set(application, GetStoredKey(key), GetStoredText(value));
}

void ConfigFile::SetFloat(const String& key, float value) {
    const auto bits = std::bit_cast<std::uint32_t>(value);
    std::array<std::uint8_t, 8> bytes{};
    for (unsigned i = 0; i < 4; ++i)
        bytes[4 + i] = static_cast<std::uint8_t>(bits >> (8 * i));
    SetData(key, bytes);
}

void ConfigFile::SetBool(const String& key, bool value) { SetInt(key, value); }

void ConfigFile::SetInt(const String& key, int value) {
    preferences->Set(application, GetStoredKey(key), std::int32_t{value});
}

void ConfigFile::SetUInt(const String& key, unsigned value) { SetInt(key, static_cast<int>(value)); }

void ConfigFile::SetInt64(const String& key, std::int64_t value) {
    preferences->Set(application, GetStoredKey(key), value);
}

void ConfigFile::SetData(const String& key, std::span<const std::uint8_t> bytes) {
    preferences->Set(application, GetStoredKey(key), Preferences::Data(bytes.begin(), bytes.end()));
}

void ConfigFile::Remove(const String& key) { preferences->Remove(application, GetStoredKey(key)); }

void ConfigFile::SetIntForCurrentHost(const String& key, int value) {
    preferences->Set(application, GetStoredKey(key), std::int32_t{value}, Preferences::Host::Current);
}

void ConfigFile::SetStringForCurrentHost(const String& key, const String& value) {
    preferences->Set(application, GetStoredKey(key), GetStoredText(value), Preferences::Host::Current);
}

void ConfigFile::RemoveForCurrentHost(const String& key) {
    preferences->Remove(application, GetStoredKey(key), Preferences::Host::Current);
}

// Uses GetStoredText, not GetStoredKey, so that runs of slashes survive. The value keeps its
// stored type, and a key that the source lacks leaves the value here as it was.
void ConfigFile::CopyValue(const String& key, const ConfigFile& source) {
    const std::string storedKey = GetStoredText(key);
    const auto value = source.preferences->Get(source.application, storedKey);
    if (value)
        preferences->Set(application, storedKey, *value);
}

void ConfigFile::Synchronize() { preferences->Synchronize(); }

} // namespace Util
