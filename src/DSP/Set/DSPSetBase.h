// The processing elements of a plug-in instance, as its core and its transform see them.
#pragma once

#include "Controller/KeyValueCoding.h"
#include "DSP/Element/ChannelConfig.h"
#include "VyxBase/Util/Types.h"

#include <functional>
#include <map>
#include <memory>
#include <string_view>

namespace Preset {
class PresetDSPInterfaceBase;
class PresetFilter;
} // namespace Preset

namespace DSP {

class Element;

using ElementMap = std::map<String, std::shared_ptr<Element>, std::less<>>; // by name

// Something on the audio side that points into an element and has to change together with it. Made and
// destroyed on the UI thread.
class ElementSwapCompanion {
public:
    virtual ~ElementSwapCompanion() = default;
    // Exchanges the old content for the new, right after the element itself. No allocation. [audio side]
    virtual void Swap() = 0;
};

// Key paths lead from an element's name and a parameter's ID to a parameter that outlives the element.
class DSPSetBase : public Controller::KeyValueCoding, public noncopyable {
public:
    // Makes or adapts the elements. [UI thread, while nothing is processed]
    virtual void Initialize(float sampleRate, ChannelConfig config) = 0;
    // [UI thread, idle pass]
    virtual void OnIdle() = 0;
    // Loads what is due, and brings over the values that have changed on the audio side. [UI thread]
    virtual void SyncParamsFromDSP() = 0;

    // The UI thread's view. A look-up gives null where there is no such element.
    virtual std::shared_ptr<Element> GetElement(std::string_view name) const = 0;
    virtual const ElementMap& GetElements() const = 0;

    // The audio side's view.
    virtual Element* GetDSPElement(std::string_view name) const = 0;
    virtual const ElementMap& GetDSPElements() const = 0;

    // Takes over the elements that wait to be swapped in. Never waits. [audio thread, before each block]
    virtual void RunAudioChannel() {}

    // Called for every element that is about to be handed to the audio side; may return null.
    using CompanionFactory =
        std::function<std::unique_ptr<ElementSwapCompanion>(const String& name, Element& element)>;

    virtual void SetSwapCompanionFactory(CompanionFactory) {}

    // Null without presets.
    virtual Preset::PresetFilter* GetPresetFilter() const { return nullptr; }

    virtual Preset::PresetDSPInterfaceBase* GetPresetInterface() const { return nullptr; }
};

} // namespace DSP
