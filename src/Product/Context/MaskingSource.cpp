/*
 * Turns the user's choice of a masking source into a flow of spectra to the audio elements. A new
 * selection sets the connection's target; when the connected instance changes, the old
 * subscription is dropped and a new one is attached to the set's receiver. Spectra are subscribed
 * to only while an editor is open, and choosing the dry signal instead turns on the switch for its
 * analysis. A change of audio configuration replaces the receiver and subscribes again.
 */
#include "Product/Context/MaskingSource.h"

#include "Controller/BoolParam.h"
#include "Controller/ParamMemoryStorage.h"
#include "DSP/Element/ElementHost.h"
#include "IPC/Meters/PowerSpectrumReceiver.h"
#include "Product/DSP/DSPSet.h"
#include "VyxBase/Util/CriticalSection.h"

#include <algorithm>
#include <mutex>

namespace OrvelReverb {

namespace {

// Where the maker's products publish their spectrum.
constexpr const char* spectrumPaths[] = {"meter.Masking Meter Wrapper.Power Spectrum Stream",
                                         "meter.Power Spectrum.Power Spectrum Stream",
                                         "maskingmeter.powerSpectrum"};

const RemotePluginSelection dryChoice{MaskingSource::dryVsWet, "Dry vs. Wet"};

} // namespace

MaskingSource::MaskingSource(const std::shared_ptr<RemoteKVC::IPCInterface>& usedInterface, DSPSet& elements,
                             Controller::BoolParam& analysisSwitch)
    : ipcInterface(usedInterface),
      set(elements),
      drySwitch(analysisSwitch),
      selection(Controller::MakeParamMemoryStorage(String(""))),
      choices(Controller::MakeParamMemoryStorage(std::vector{dryChoice})),
      connection(usedInterface) {
    // Comes before the signals are connected, because their handlers use the set's receiver.
    RenewReceiver();
    selection.GetValueSignal().Connect(&MaskingSource::OnSelected, this);
    connection.GetWillChangeSignal().Connect(&MaskingSource::Unsubscribe, this);
    connection.GetValueSignal().Connect(&MaskingSource::SubscribeToRemotePowerSpectrum, this);
    ipcInterface->GetPublishersChangedSignal().Connect(
        *this, [this] { UpdateChoices(ipcInterface->getConnectedPublishers()); });
}

// The receiver belongs to the set and may outlive this object, so it is detached here.
MaskingSource::~MaskingSource() { Unsubscribe(); }

std::optional<String> MaskingSource::GetRemoteText(const Util::VyxUUID& instance,
                                                   const String& keyPath) const {
    return ipcInterface->GetSubscriber().get<String>(instance, keyPath);
}

String MaskingSource::GetSavedSelection() const {
    if (selection.GetValue() == dryVsWet)
        return dryVsWet;
    // The target is what the user asked for, while the connection's value is empty when that
    // instance is absent. Saving the target keeps the choice until the instance returns. A null
    // identifier counts as no choice.
    const auto& target = connection.GetTarget();
    return target && !target->IsNull() ? target->ToString() : "";
}

void MaskingSource::OnSelected(const String& identifier) {
    // The dry signal needs no peer, so choosing it clears the target.
    connection.SetTarget(identifier == dryVsWet ? std::nullopt
                                                : std::optional(Util::VyxUUID::FromText(identifier)));
    connection.updateConnection();
    UpdateDrySwitch();
}

void MaskingSource::UpdateDrySwitch() { drySwitch.Set(selection.GetValue() == dryVsWet); }

void MaskingSource::UpdateChoices(const std::vector<RemoteKVC::IPCInterface::ConnectedPublisher>& partners) {
    std::vector<RemotePluginSelection> found;
    for (const auto& partner : partners)
        found.push_back({partner.uuid.ToString(), partner.name});
    // Compares names in lower case, so "alpha" comes before "Beta". The dry signal is inserted
    // after sorting to stay first.
    std::ranges::sort(found, std::less(), [](const auto& choice) { return choice.name.ToLower(); });
    found.insert(found.begin(), dryChoice);
    choices.Set(std::move(found));
}

void MaskingSource::OnEditorOpened() {
    // Must be set before subscribing, which otherwise returns early.
    isEditorOpen = true;
    ipcInterface->startObservingPublishers();
    SubscribeToRemotePowerSpectrum();
}

void MaskingSource::OnEditorClosed() {
    isEditorOpen = false;
    ipcInterface->stopObservingPublishers();
    Unsubscribe();
}

void MaskingSource::OnAudioConfigurationChanged() {
    // Detaches the former receiver while the set still has it; the subscription is then made anew
    // for its replacement.
    Unsubscribe();
    RenewReceiver();
    SubscribeToRemotePowerSpectrum();
    UpdateDrySwitch(); // the elements may be new ones
}

// The audio thread reads from the former receiver until it is replaced, and mustn't be the one to free it.
void MaskingSource::RenewReceiver() {
    // Holds the former receiver past the end of the lock. Locals are destroyed in reverse order,
    // so the lock is released first and any freeing happens afterwards on this thread. The new
    // receiver is likewise allocated before locking, which leaves just the exchange inside the
    // lock.
    const auto former = set.GetPowerSpectrumReceiver();
    auto receiver = std::make_shared<IPC::PowerSpectrumReceiver>();
    const std::lock_guard lock(*set.GetHost()->GetProcessingLock());
    set.SetPowerSpectrumReceiver(std::move(receiver));
}

void MaskingSource::SubscribeToRemotePowerSpectrum() {
    Unsubscribe();
    // A copy, to be compared with the connection's value after each attempt to subscribe.
    const auto peer = connection.GetValue();
    if (!isEditorOpen || !peer)
        return;
    // The order is a preference: the first path that yields a subscription is used and the rest
    // aren't tried.
    for (const char* path : spectrumPaths) {
        auto found = connection.Subscribe({RemoteKVC::IPCSubscription::Kind::PowerSpectrum, path});
        // Meanwhile the peer may have left, and this may have been called again.
        if (connection.GetValue() != peer)
            return;
        if (!found)
            continue;
        subscription = std::move(found);
        set.GetPowerSpectrumReceiver()->Attach(*peer,
                                               *subscription->Get<IPC::PowerSpectrumReceiver::Provider>());
        return;
    }
}

void MaskingSource::Unsubscribe() {
    // Detached first, so that the receiver has let go of the provider before its subscription is
    // released. This also runs when there is no subscription.
    set.GetPowerSpectrumReceiver()->Detach();
    subscription.reset();
}

} // namespace OrvelReverb
