#include "PluginCore/PluginCore.h"

#include "PluginCore/PluginFactory.h"

#include <algorithm>
#include <functional>

namespace {

// Only the first entry that names a language counts.
std::optional<Language::LanguageIndex> FindLanguage(const CoreStaticInfoParams& staticInfo) {
    const String prefix = "Lang:";
    std::vector<String> entries;
    String(staticInfo.options, sizeof(staticInfo.options)).Split('|', entries);
    for (const auto& entry : entries)
        if (entry.StartsWith(prefix, false)) {
            const auto language = Language::GetLanguageIndex(entry.Mid(prefix.GetLength()));
            return language != Language::LanguageIndex::None ? std::optional(language) : std::nullopt;
        }
    return {};
}

} // namespace

PluginCore::PluginCore(HostHook hostHook, PluginHookInstance* instance, String bundle,
                       const CoreStaticInfoParams& staticInfo)
    : hook(hostHook),
      hostInstance(instance),
      bundlePath(std::move(bundle)),
      hostFormat(staticInfo.hostFormat),
      uiLanguage(FindLanguage(staticInfo)),
      definition(PluginFactory::Instance().GetDefinition()),
      threadController("PluginCore") {}

String PluginCore::Localize(const String& name) const {
    constexpr auto english = Language::LanguageIndex::English;
    const auto language = uiLanguage.value_or(english);
    return language == english ? name : definition.translator->Translate(name, {}, language);
}

int PluginCore::CallHost(HostCall call, unsigned index, void* record) {
    if (!hook)
        throw std::bad_function_call();
    const auto alive = GetToken();
    BeginHostCall();
    const int status = hook(PluginCoreMagic, static_cast<unsigned>(call), index, hostInstance, record);
    if (!alive.expired())
        EndHostCall();
    return status;
}

int PluginCore::RequestEditorResize(HostRecords::EditorSize size, unsigned index) {
    const auto [width, height] =
        definition.GetMinEditorSize().Raise(definition.GetMaxEditorSize().Lower({size.width, size.height}));
    size = {width, height};
    return CallHost(HostCall::ResizeEditor, index, &size);
}

int PluginCore::NotifyStateChanged() { return CallHost(HostCall::StateChanged, 1, nullptr); }

int PluginCore::SendRequest17(unsigned index, std::uint8_t value) {
    return CallHost(HostCall::Request17, index, &value);
}

std::optional<String> PluginCore::GetHostTrackName() {
    HostRecords::TrackName track{};
    if (CallHost(HostCall::QueryTrackName, 1, &track) != 0 || !track.present)
        return {};
    return String(track.name, track.length);
}

void PluginCore::QueryHostApplicationInfo() {
    HostRecords::HostApplication application{};
    if (CallHost(HostCall::QueryApplication, 1, &application) != 0)
        return;
    if (application.version != 0)
        hostVersion = application.version;
    hostName = String(application.name, application.nameLength);
}
