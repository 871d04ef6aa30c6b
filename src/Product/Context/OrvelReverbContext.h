// The product's side of a plug-in instance: all of its values by key path, and what is saved of them.
#pragma once

#include "Controller/StringParam.h"
#include "DSP/Element/State/ElementSnapshot.h"
#include "PluginCore/Trackers/TrackedContext.h"
#include "Product/Context/EditorFunctions.h"
#include "Product/Context/PluginNameOrigin.h"

#include <map>
#include <optional>
#include <utility>

namespace Controller {
class EnumParam;
class SerializedParamsHolder;
} // namespace Controller

namespace RemoteKVC {
class IPCInterface;
}

namespace OrvelReverb {

class AudioConfigurationParams;
class DSPSet;
class MaskingSource;
class PresetLibrary;
class PublishedInfo;
class ReverbAssistant;
class SizeMacros;
class UserOptions;

// Empty until OnPostInit. [main thread]
class OrvelReverbContext final : public VyxPluginCore::TrackedContext, public Trackable {
public:
    explicit OrvelReverbContext(std::shared_ptr<UI::CanvasUICodeToken> uiToken,
                                EditorFunctions functions = {});
    ~OrvelReverbContext() override;

    Controller::KeyValueCodingMap& GetValues() { return *values; }

    MaskingSource& GetMaskingSource() { return *maskingSource; }

    // The name that others see this instance by. A number tells it apart from equal ones.
    void SetPluginName(const String& name, PluginNameOrigin origin);
    // Takes over the track's name from the host.
    void UpdatePluginName();

    // The assistant exists once an editor has been opened. It starts from the elements' defaults. Its close
    // button brings back their former values, unless another project has been restored since; Escape doesn't.
    ReverbAssistant& GetAssistant() { return *assistant; }

    void BackupAssistantElements();
    void ResetAssistantElements();
    void RestoreAssistantElements();

    // True once: each instance warns only the first time that the library for meeting others is missing.
    bool MayWarnOfMissingBundle() { return !std::exchange(hasWarnedOfMissingBundle, true); }

    void OnPostInit(DSP::DSPSetBase& elements, Util::ConfigFile& settings) override;
    void OnIdle() override;
    void OnAudioConfigurationWillChange() override;
    void OnAudioConfigurationChanged() override;
    void RegisterViews(UI::Canvas& editorCanvas) override;
    void OnEditorOpened() override;
    void OnEditorClosed() override;

    void OnStateWillChange() override;
    void OnStateChanged(bool isRestored) override;
    Util::TypedDictionary GetState() override;
    Util::TypedDictionary GetAltState() override;
    void SetState(const Util::TypedDictionary& state) override;
    void SetAltState(const Util::TypedDictionary& state) override;

    Analytics::EventTrackers GetEventTrackers() const override;

private:
    OrvelReverbContext(std::shared_ptr<UI::CanvasUICodeToken> uiToken,
                       std::shared_ptr<Controller::KeyValueCodingMap> valueMap, EditorFunctions functions);

    void SetupOptions();
    void createMainIPCInterface();
    std::vector<String> GetOtherPluginNames();
    void ApplyState(const Util::TypedDictionary& state);
    // Returns the former states, except NotLearned.
    using LearnStates = std::vector<std::pair<Controller::EnumParam*, unsigned>>;
    LearnStates StopLearners();

    // The canvas finds the values by the same keys, while there is an editor.
    void ShowKeys();
    void HideKeys();
    void OpenDebugEditor();

    const std::shared_ptr<Controller::KeyValueCodingMap> values;
    Controller::Param<String> trackName;

    // Set by OnPostInit; without a plug-in, only the first three.
    DSPSet* set = nullptr;
    std::unique_ptr<Controller::SerializedParamsHolder> globalUI;
    std::unique_ptr<AudioConfigurationParams> audioConfiguration;
    std::unique_ptr<UserOptions> options;
    std::unique_ptr<SizeMacros> macros;
    std::unique_ptr<PresetLibrary> presets;
    std::unique_ptr<Controller::SerializedParamsHolder> features;
    std::unique_ptr<Controller::SerializedParamsHolder> assistantParams;
    std::unique_ptr<PublishedInfo> publishedInfo;
    std::shared_ptr<RemoteKVC::IPCInterface> ipcInterface; // publishes all of the above
    std::unique_ptr<MaskingSource> maskingSource;
    bool isRepublishingPending = false;

    std::unique_ptr<ReverbAssistant> assistant;                  // since the first editor
    std::map<String, DSP::ElementParamSnapshot> assistantBackup; // by element
    LearnStates stoppedLearners;                                 // while a state is being applied

    const EditorFunctions editorFunctions;
    const std::function<void()> debugEditorOpener = [this] { OpenDebugEditor(); };
    UI::Canvas* canvas = nullptr; // since the first editor
    bool isEditorOpen = false;
    bool hasWarnedOfMissingBundle = false;
};

} // namespace OrvelReverb
