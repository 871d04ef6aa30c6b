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

String ReadHostText(const char* text, std::uint32_t length) { return String(text, length); }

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

int PluginCore::CallHost(HostCall call, unsigned index, void* record) const {
    if (!hook)
        throw std::bad_function_call();
    return hook(PluginCoreMagic, static_cast<unsigned>(call), index, hostInstance, record);
}

void PluginCore::RequestEditorResize(HostRecords::EditorSize size) const {
    const auto& smallest = definition.minEditorSize;
    const auto& largest = definition.maxEditorSize;
    size.width = std::max(std::min(size.width, largest.width), smallest.width);
    size.height = std::max(std::min(size.height, largest.height), smallest.height);
    CallHost(HostCall::ResizeEditor, 1, &size);
}

std::optional<String> PluginCore::GetHostTrackName() const {
    HostRecords::TrackName track{};
    if (CallHost(HostCall::QueryTrackName, 1, &track) != 0 || !track.present)
        return {};
    return ReadHostText(track.name, track.length);
}

void PluginCore::QueryHostApplicationInfo() {
    HostRecords::HostApplication application{};
    if (CallHost(HostCall::QueryApplication, 1, &application) != 0)
        return;
    if (application.version != 0)
        hostVersion = application.version;
    hostName = ReadHostText(application.name, application.nameLength);
}
