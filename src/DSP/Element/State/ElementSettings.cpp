/*
 * Writes the parameters marked as Settings to the settings file and reads them back. Saving and
 * loading share ForEachSetting, which picks the parameters and makes their keys, so both address
 * the same entries. The values are those of the UI side.
 */
#include "DSP/Element/State/ElementSettings.h"

#include "DSP/Element/Element.h"
#include "DSP/Element/Params/ElementDispatcherParamEnum.h"
#include "VyxBase/Util/ConfigFile.h"

namespace DSP {

namespace {

// How each kind of value is kept.
const char* GetTypeName(float) { return "Float"; }

// The name is part of the key, so changing it makes stored values unreachable.
const char* GetTypeName(bool) { return "Bool"; }

const char* GetTypeName(unsigned) { return "Enum"; }

// Read and Write are overloaded by value type, so that one generic lambda serves each kind of
// parameter.
float Read(const Util::ConfigFile& file, const String& key, float fallback) {
    return file.GetFloat(key, fallback);
}

bool Read(const Util::ConfigFile& file, const String& key, bool fallback) {
    return file.GetBool(key, fallback);
}

unsigned Read(const Util::ConfigFile& file, const String& key, unsigned fallback) {
    return file.GetUInt(key, fallback);
}

void Write(Util::ConfigFile& file, const String& key, float value) { file.SetFloat(key, value); }

void Write(Util::ConfigFile& file, const String& key, bool value) { file.SetBool(key, value); }

void Write(Util::ConfigFile& file, const String& key, unsigned value) { file.SetUInt(key, value); }

template <typename Action>
void ForEachSetting(const String& prefix, const Element& element, Action action) {
    for (const auto& [id, variant] : element.GetParamTable())
        std::visit(
            [&, &name = id](const auto& param) {
                if (param->GetInfo().persistence != ParamPersistence::Settings)
                    return;
                // The type of the default selects the type name, just as it selects the Read
                // overload when loading.
                action(*param, MakeElementSettingsKey(prefix, name, GetTypeName(param->GetDefault())));
            },
            variant);
}

} // namespace

String MakeElementSettingsKey(const String& prefix, const String& id, const String& typeName) {
    // A slash would open a group of its own.
    return String("%1.%2.%3.%4")
        .Arg("Params")
        .Arg(prefix)
        .Arg(typeName)
        .Arg(id)
        .Replace('/', '-')
        .Replace('\\', '-');
}

void SaveElementSettings(const String& prefix, const Element& element, Util::ConfigFile& settings) {
    ForEachSetting(prefix, element, [&settings](const auto& param, const String& key) {
        Write(settings, key, param.Get(ElementThreadID::UI));
    });
}

void LoadElementSettings(const String& prefix, const Element& element, const Util::ConfigFile& settings) {
    ForEachSetting(prefix, element, [&settings](const auto& param, const String& key) {
        // As the key holds the type name, a value stored under another type is not found and the
        // default is set.
        param.Set(ElementThreadID::UI, Read(settings, key, param.GetDefault()),
                  {ParamOrigin::Ordinary, ElementThreadID::UI});
    });
}

} // namespace DSP
