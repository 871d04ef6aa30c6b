// An instance whose editor shows the masking.
#pragma once

#include "DSP/Meter/Listener.h"
#include "DSP/Meter/LoudnessResult.h"
#include "Platform/Base/MainLock.h"
#include "Product/Context/MaskingSource.h"
#include "Product/Context/ProductHost.h"

#include <mutex>
#include <optional>

namespace OrvelReverb {

// Opens the editor for its whole life and listens to the masking meter, whose results tests count.
// The methods that reach into the context take the main lock themselves.
class ShownInstance {
public:
    ShownInstance() {
        const std::lock_guard lock(Platform::MainLock::Get());
        host.GetContext().OnEditorOpened();
        Listen();
    }

    ~ShownInstance() {
        const std::lock_guard lock(Platform::MainLock::Get());
        // The listener goes first, while the editor is still open and the host that provides its
        // stream exists.
        listener.reset();
        host.GetContext().OnEditorClosed();
    }

    void Reopen() {
        const std::lock_guard lock(Platform::MainLock::Get());
        host.GetContext().OnEditorClosed();
        host.GetContext().OnEditorOpened();
    }

    void SetSampleRate(float rate) {
        // Lets go of the meter before the rate changes and looks it up again afterwards, so that
        // the listener never holds on to a provider from before the change.
        listener.reset();
        host.SetSampleRate(rate);
        Listen();
    }

    void Select(const String& source) {
        const std::lock_guard lock(Platform::MainLock::Get());
        host.GetContext().GetMaskingSource().GetSelection().Set(source);
    }

    // Needs the identity to be in the state, as the result is dereferenced unchecked.
    String GetIdentity() { return *GetState().GetString("PluginUUID"); }

    Util::TypedDictionary GetState() {
        const std::lock_guard lock(Platform::MainLock::Get());
        return host.GetContext().GetState();
    }

    std::vector<std::string> GetChoices() {
        const std::lock_guard lock(Platform::MainLock::Get());
        std::vector<std::string> names;
        for (const auto& choice : host.GetContext().GetMaskingSource().GetChoices().GetValue())
            names.push_back(choice.name.GetBytes());
        return names;
    }

    // Counts the results since the last call.
    std::size_t CountResults() {
        const auto count = listener->results.size();
        listener->results.clear();
        return count;
    }

    ProductHost host;

private:
    using Loudness = Listener<DSP::Meter::LoudnessResult>;

    void Listen() {
        const auto stream = host.GetValues().ValueForKeyPath("meter.MaskingMeter.Masking Amount");
        listener.emplace(*Controller::GetKVCObject<Loudness::Provider>(stream));
    }

    // Optional, so that it can be dropped and made again. Declared after the host, so it is also
    // destroyed before it.
    std::optional<Loudness> listener;
};

} // namespace OrvelReverb
