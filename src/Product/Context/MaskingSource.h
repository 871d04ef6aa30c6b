// What masking is measured against: the instance's own dry signal, or the signal of another one.
#pragma once

#include "Controller/Param.h"
#include "IPC/Interface/OneToOneConnection.h"

namespace Controller {
class BoolParam;
}

namespace OrvelReverb {

class DSPSet;

struct RemotePluginSelection {
    String identifier;
    String name;

    friend bool operator==(const RemotePluginSelection&, const RemotePluginSelection&) = default;
};

// Another instance's spectra are received only while an editor shows the result. [main thread]
class MaskingSource : public Trackable, public noncopyable {
public:
    // Selects the dry signal. Every other identifier is that of an instance.
    static constexpr char dryVsWet[] = "DryVsWetUUID";

    // The switch makes the set analyse the dry signal, and isn't saved.
    MaskingSource(const std::shared_ptr<RemoteKVC::IPCInterface>& usedInterface, DSPSet& elements,
                  Controller::BoolParam& analysisSwitch);
    ~MaskingSource();

    // The identifier of the user's choice; empty at first.
    Controller::Param<String>& GetSelection() { return selection; }

    // The dry signal, then the instances by name. The list is updated only while an editor is open: before
    // the first, it has just the dry signal.
    Controller::Param<std::vector<RemotePluginSelection>>& GetChoices() { return choices; }

    // The chosen instance, for as long as it is there.
    Controller::ValueReporter<std::optional<Util::VyxUUID>>& GetConnectedInstance() { return connection; }

    // One of the texts that an instance publishes.
    std::optional<String> GetRemoteText(const Util::VyxUUID& instance, const String& keyPath) const;

    // The choice to save, whether or not that instance is there. Empty without a choice.
    String GetSavedSelection() const;

    void OnEditorOpened();
    void OnEditorClosed();
    // Call while no audio is processed.
    void OnAudioConfigurationChanged();

private:
    void UpdateChoices(const std::vector<RemoteKVC::IPCInterface::ConnectedPublisher>& partners);
    void OnSelected(const String& identifier);
    void UpdateDrySwitch();
    void RenewReceiver();
    void SubscribeToRemotePowerSpectrum();
    void Unsubscribe();

    const std::shared_ptr<RemoteKVC::IPCInterface> ipcInterface;
    DSPSet& set;
    Controller::BoolParam& drySwitch;
    Controller::Param<String> selection;
    Controller::Param<std::vector<RemotePluginSelection>> choices;
    RemoteKVC::OneToOneConnection connection;
    std::shared_ptr<RemoteKVC::IPCSubscription> subscription; // to the spectra
    bool isEditorOpen = false;
};

} // namespace OrvelReverb
