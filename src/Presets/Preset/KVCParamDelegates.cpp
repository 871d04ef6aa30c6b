/*
 * Turns key paths into delegates by trying a list of factories on what each path leads to. The
 * first one to return a delegate wins, so their order decides between kinds that overlap. Native
 * types are stored as they are; an enumeration is stored as the name of its value, and reading it
 * searches the names for the index.
 */
#include "Presets/Preset/KVCParamDelegates.h"

#include "Controller/EnumParam.h"

#include <algorithm>
#include <cstring>

namespace Scrivane::Preset {

namespace {

// The stored type has to be exactly T: an int in the preset gives nothing for a float parameter,
// even where the number would fit.
template <typename T>
std::optional<T> GetAs(const Util::TypedValue& value) {
    return value.Visit([](const auto& content) -> std::optional<T> {
        if constexpr (std::is_same_v<decltype(content), const T&>)
            return content;
        return {};
    });
}

template <typename T>
KVCParamType nativeKVCParamType() {
    return MakeCustomKVCParamType<T>(
        {.toValue = [](const T& value) { return Util::TypedValue(value); }, .fromValue = GetAs<T>});
}

bool IsSameText(const String& a, const String& b) { return std::strcmp(a.GetCString(), b.GetCString()) == 0; }

std::optional<unsigned> FindIndexOfText(const Controller::EnumParam& param, const String& text) {
    const auto range = param.GetRange();
    // The index is wider than unsigned so that the loop also ends when the maximum is the largest
    // unsigned value, where a 32-bit index would wrap to 0. If two values share a name, the lower
    // index is found.
    for (std::uint64_t index = range.minimum; index <= range.maximum; ++index)
        if (IsSameText(param.GetValueName(static_cast<unsigned>(index)), text))
            return static_cast<unsigned>(index);
    return {};
}

std::unique_ptr<ParamDelegate> MakeEnumDelegate(const Controller::KVCAny& found) {
    auto* param = Controller::GetKVCObject<Controller::EnumParam>(found);
    if (!param)
        return {};
    // The encoding's functions keep the pointer too, so they rely on the parameter outliving the
    // delegate just as the delegate does.
    return std::make_unique<Preset_detail::ControllerParamDelegate<unsigned>>(
        *param,
        ParamEncoding<unsigned>{
            .toValue = [param](unsigned index) { return Util::TypedValue(param->GetValueName(index)); },
            .fromValue =
                [param](const Util::TypedValue& value) {
                    const auto text = value.GetString();
                    return text ? FindIndexOfText(*param, *text) : std::nullopt;
                },
        });
}

} // namespace

std::optional<ParamDelegateMap> MakeKVCParamDelegates(Controller::KeyValueCoding& map,
                                                      std::span<const std::string> keyPaths,
                                                      std::span<const KVCParamType> extraTypes) {
    // An enumeration is an unsigned parameter too, and has to be recognised first.
    std::vector<KVCParamType> types{nativeKVCParamType<float>(),
                                    MakeEnumDelegate,
                                    nativeKVCParamType<bool>(),
                                    nativeKVCParamType<String>(),
                                    nativeKVCParamType<int>(),
                                    nativeKVCParamType<unsigned>(),
                                    nativeKVCParamType<Util::TypedValue::Bytes>()};
    types.insert(types.end(), extraTypes.begin(), extraTypes.end());

    ParamDelegateMap delegates;
    delegates.reserve(keyPaths.size());
    for (const std::string& keyPath : keyPaths) {
        const Controller::KVCAny found = map.ValueForKeyPath(keyPath);
        std::unique_ptr<ParamDelegate> delegate;
        for (auto type = types.begin(); !delegate && type != types.end(); ++type)
            delegate = (*type)(found);
        // One path that no type accepts discards the delegates made so far.
        if (!delegate)
            return {};
        // A key path given twice keeps its first delegate, so the map can be smaller than the
        // list.
        delegates.try_emplace(keyPath, std::move(delegate));
    }
    return delegates;
}

} // namespace Scrivane::Preset
