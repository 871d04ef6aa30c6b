// The element set that builds its elements on the UI thread and hands them to the running audio thread.
#pragma once

#include "Controller/KeyValueCodingMap.h"
#include "DSP/Set/DSPSetBase.h"
#include "DSP/Set/DeepKeyValueCodingMap.h"
#include "DSP/Set/ElementObjectProxy.h"
#include "DSP/Set/SlotParams.h"
#include "Platform/Base/LargePages.h"
#include "VyxBase/Util/Types.h"

#include <array>
#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <vector>

namespace OperationChain {
class ExecutorMap;
}

namespace DSP {

class ElementHost;

// What is connected to an element's parameters by path stays connected when the element is rebuilt: the paths
// lead to persistent parameters that follow it. Elements are destroyed on the UI thread only.
class LazyLoadingDSPSet : public DSPSetBase, public noncopyable {
public:
    enum class LoadedState { NotLoaded, Primary, Alternate };

    using ElementFactory = std::function<std::shared_ptr<Element>(float sampleRate, ChannelConfig config,
                                                                  LazyLoadingDSPSet& set)>;
    using ProxyFactory =
        std::function<std::unique_ptr<ElementObjectProxy>(float sampleRate, ChannelConfig config)>;

    static constexpr std::size_t FixedElementCount = 40;

    struct ElementSlot {
        String name{}; // the element's, and the key of everything about it
        ElementFactory factory{};
        std::optional<std::uint32_t> index{}; // of the element for GetFixedElement
        // Whether the primary element is wanted or the alternate one. Without a condition the primary.
        std::function<bool(LazyLoadingDSPSet&)> loadCondition{};
        ElementFactory alternateFactory{};
        std::vector<ProxyFactory> proxyFactories{}; // only with a condition
    };

    struct Description {
        std::vector<ElementSlot> elements{}; // loaded in this order
        std::function<std::unique_ptr<Preset::PresetFilter>(LazyLoadingDSPSet&)> presetFilterFactory{};
        std::function<void(const String& name)> onElementSwapped{}; // [audio thread]
        std::function<void(const String& name)> onElementLoaded{};
    };

    // A factory for the class, which is made from (host, configuration, arguments..., sample rate).
    template <typename Class, typename... Arguments>
    static ElementFactory makeElementFactoryFunction(const Arguments&... arguments) {
        return [... copies = arguments](float rate, ChannelConfig config,
                                        LazyLoadingDSPSet& set) -> std::shared_ptr<Element> {
            return std::allocate_shared<Class>(Platform::LargePageAllocator<Class>(), set.GetHost(), config,
                                               copies..., rate);
        };
    }

    // Builds no elements: Initialize does.
    LazyLoadingDSPSet(ElementHost* elementHost, Description setDescription);
    ~LazyLoadingDSPSet() override;

    void Initialize(float sampleRate, ChannelConfig config) override;
    // Adds an element that has no slot. A new audio configuration drops it unless it can change to that. Not
    // while audio is processed.
    void AddElement(const std::shared_ptr<Element>& element);
    void OnIdle() override;
    void SyncParamsFromDSP() override;
    // Swaps in the elements that the load conditions now call for.
    void ReevaluateLoadConditions();

    std::shared_ptr<Element> GetElement(const String& name) const override;

    const ElementMap& GetElements() const override { return uiElements; }

    Element* GetDSPElement(const String& name) const override;

    const ElementMap& GetDSPElements() const override { return dspElements; }

    // The element of a slot's index without a search, or null. [audio thread]
    Element* GetFixedElement(std::size_t index) const { return fixedElements[index]; }

    void RunAudioChannel() override;

    // Does the work of RunAudioChannel on the UI thread, unless audio is processed.
    void RunAudioChannelWhileIdle();

    ElementHost* GetHost() const { return host; }

    // What the elements offer by name, under "element name.object name".
    Controller::DeepKeyValueCodingMap& GetElementObjects() { return elementObjects; }

    Controller::KVCAny ValueForKey(std::string_view key) override { return paramsByName.ValueForKey(key); }

    std::set<String> GetKeys() const override { return paramsByName.GetKeys(); }

    Preset::PresetFilter* GetPresetFilter() override;
    Preset::PresetDSPInterfaceBase* GetPresetInterface() override;

private:
    struct CarriedState;
    using ProxyMap = std::map<String, std::unique_ptr<ElementObjectProxy>>; // by the name they stand in for

    void ConfigureExtraElements();
    LoadedState GetWantedState(const ElementSlot& slot);
    void LoadElement(std::size_t slotIndex, LoadedState state, bool carriesState);
    std::shared_ptr<Element> Build(const ElementSlot& slot, LoadedState state);
    void Release(const ElementSlot& slot, Element& element);
    void PublishObjects(const ElementSlot& slot, LoadedState state, Element& element);
    void HandOver(const ElementSlot& slot, std::shared_ptr<Element> element);
    void FinishHandOvers();
    std::vector<std::shared_ptr<Element>> CopyElements() const;

    ElementHost* const host;
    const Description description;

    std::optional<float> sampleRate; // both unset before the first Initialize
    ChannelConfig channelConfig{};
    std::vector<LoadedState> loadedStates; // by slot
    bool reevaluating = false;
    bool syncing = false;
    std::size_t handOversUnderWay = 0; // until what they replace is destroyed

    ElementMap uiElements;
    ElementMap dspElements;
    std::array<Element*, FixedElementCount> fixedElements{}; // of dspElements

    std::set<String> extraElements; // names in both maps, without a slot

    std::map<String, SlotParams> params;        // by slot name
    Controller::KeyValueCodingMap paramsByName; // the same, as objects
    Controller::DeepKeyValueCodingMap elementObjects;
    std::map<String, ProxyMap> proxies; // by slot name

    std::unique_ptr<Preset::PresetFilter> presetFilter;
    std::unique_ptr<Preset::PresetDSPInterfaceBase> presetInterface;

    std::atomic_flag runsAudioChannel; // set by whoever runs the audio side's work
    std::shared_ptr<OperationChain::ExecutorMap> executorMap;
};

} // namespace DSP
