#include "DSP/Element/State/ElementSettings.h"

#include "DSP/Element/Element.h"
#include "DSP/Element/Params/ElementDispatcherParamEnum.h"
#include "VyxBase/Util/ConfigFile.h"

namespace DSP {

namespace {

// How each kind of value is kept.
template <typename T>
struct Setting;

template <>
struct Setting<float> {
    static constexpr const char* typeName = "Float";

    static float Read(const Util::ConfigFile& file, const String& key, float fallback) {
        return file.GetFloat(key, fallback);
    }

    static void Write(Util::ConfigFile& file, const String& key, float value) { file.SetFloat(key, value); }
};

template <>
struct Setting<bool> {
    static constexpr const char* typeName = "Bool";

    static bool Read(const Util::ConfigFile& file, const String& key, bool fallback) {
        return file.GetBool(key, fallback);
    }

    static void Write(Util::ConfigFile& file, const String& key, bool value) { file.SetBool(key, value); }
};

template <>
struct Setting<unsigned> {
    static constexpr const char* typeName = "Enum";

    static unsigned Read(const Util::ConfigFile& file, const String& key, unsigned fallback) {
        return static_cast<unsigned>(file.GetInt(key, static_cast<int>(fallback)));
    }

    static void Write(Util::ConfigFile& file, const String& key, unsigned value) {
        file.SetInt(key, static_cast<int>(value));
    }
};

template <typename Action>
void ForEachSetting(const String& prefix, const Element& element, Action action) {
    for (const auto& [id, variant] : element.GetParamTable())
        std::visit(
            [&, &name = id](const auto& param) {
                if (param->GetInfo().persistence != ParamPersistence::Settings)
                    return;
                using Kept = Setting<decltype(param->GetDefault())>;
                action(*param, Kept(), MakeElementSettingsKey(prefix, name, Kept::typeName));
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
    ForEachSetting(prefix, element, [&settings](const auto& param, auto kept, const String& key) {
        kept.Write(settings, key, param.Get(ElementThreadID::UI));
    });
}

void LoadElementSettings(const String& prefix, const Element& element, const Util::ConfigFile& settings) {
    ForEachSetting(prefix, element, [&settings](const auto& param, auto kept, const String& key) {
        param.Set(ElementThreadID::UI, kept.Read(settings, key, param.GetDefault()),
                  {ParamOrigin::Ordinary, ElementThreadID::UI});
    });
}

} // namespace DSP
