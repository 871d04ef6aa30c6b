// What an instance knows of its host, and its only way to call it.
#pragma once

#include "PluginCore/HostRecords.h"
#include "PluginCore/PluginDefinition.h"
#include "PluginCore/ThreadController.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/Types.h"

#include <optional>

class PluginCore : public Trackable, public noncopyable {
public:
    PluginCore(HostHook hostHook, PluginHookInstance* instance, String bundle,
               const CoreStaticInfoParams& staticInfo);
    virtual ~PluginCore() = default;

    const PluginDefinition& GetDefinition() const { return definition; }

    const ThreadController& GetThreadController() const { return threadController; }

    const String& GetBundlePath() const { return bundlePath; }

    std::uint32_t GetHostFormat() const { return hostFormat; }

    // The language that the host asks for.
    std::optional<Language::LanguageIndex> GetUILanguage() const { return uiLanguage; }

    // A name as the host is to show it, in that language.
    String Localize(const String& name) const;

    // Emitted when the host has something new to say, such as another name of the track.
    Signal<>& GetHostSignal() { return hostSignal; }

    // Whether the host has neither taken nor given a state yet.
    bool IsInDefaultState() const { return isInDefaultState; }

    void LeaveDefaultState() { isInDefaultState = false; }

    // Returns the host's status, 0 for success. The index names the side that is concerned. The host may
    // delete the instance meanwhile. [any thread]
    int CallHost(HostCall call, unsigned index, void* record);

    // Within the limits of the product's editor.
    int RequestEditorResize(HostRecords::EditorSize size, unsigned index = 1);
    std::optional<String> GetHostTrackName();
    int NotifyStateChanged();
    // Only hosts know what it means.
    int SendRequest17(unsigned index, std::uint8_t value);

    // Asks the host again; if it doesn't answer, nothing changes.
    void QueryHostApplicationInfo();

    const String& GetHostApplicationName() const { return hostName; }

    std::optional<float> GetHostApplicationVersion() const { return hostVersion; }

protected:
    // Around each call to the host, which may call back. [the thread of the call]
    virtual void BeginHostCall() {}

    virtual void EndHostCall() {}

private:
    const HostHook hook;
    PluginHookInstance* const hostInstance;
    const String bundlePath;
    const std::uint32_t hostFormat;
    const std::optional<Language::LanguageIndex> uiLanguage;
    const PluginDefinition& definition;
    const ThreadController threadController;
    Signal<> hostSignal;
    bool isInDefaultState = true;
    String hostName;
    std::optional<float> hostVersion;
};
