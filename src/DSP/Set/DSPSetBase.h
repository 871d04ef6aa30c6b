// The processing elements of a plug-in as the transform and the plug-in core see them.
#pragma once

#include "Controller/KeyValueCoding.h"
#include "DSP/Element/ChannelConfig.h"
#include "VyxBase/Util/Signal.h"

#include <map>
#include <memory>

namespace Preset {
class PresetDSPInterfaceBase;
class PresetFilter;
} // namespace Preset

namespace DSP {

class Element;

using ElementMap = std::map<String, std::shared_ptr<Element>, std::less<>>; // by name

// Looks up parameters by the path "element name.parameter ID". [main thread, except where marked]
class DSPSetBase : public Controller::KeyValueCoding {
public:
    // Loads the elements or takes them over to the new audio configuration. Not while audio is processed.
    virtual void Initialize(float sampleRate, ChannelConfig config) = 0;
    virtual void OnIdle() = 0;
    // Brings over what has changed on the audio side. May replace elements, so keep no plain pointer to one
    // across it.
    virtual void SyncParamsFromDSP() = 0;

    // Emitted around each Initialize.
    Connectable<>& GetInitializeStartedSignal() { return initializeStarted; }

    Connectable<>& GetInitializeFinishedSignal() { return initializeFinished; }

    // The elements that the UI side works with. Null when there is no such element.
    virtual std::shared_ptr<Element> GetElement(const String& name) const = 0;
    virtual const ElementMap& GetElements() const = 0;

    // The elements that are processed. [audio thread]
    virtual Element* GetDSPElement(const String& name) const = 0;
    virtual const ElementMap& GetDSPElements() const = 0;

    // Takes over new elements. Called at the start of each block; never waits. [audio thread]
    virtual void RunAudioChannel() {}

    // Null for a set that leaves presets to others.
    virtual Preset::PresetFilter* GetPresetFilter() { return nullptr; }

    virtual Preset::PresetDSPInterfaceBase* GetPresetInterface() { return nullptr; }

protected:
    Signal<> initializeStarted;
    Signal<> initializeFinished;
};

} // namespace DSP
