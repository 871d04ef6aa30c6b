// A fixed list of element slots whose elements are made once the audio configuration is known.
#pragma once

#include "DSP/Element/ElementDispatcher.h"
#include "DSP/Set/DSPSetBase.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace Controller {
class DeepKeyValueCodingMap;
}

namespace DSP {

// Elements are made and destroyed on the UI thread, and swapped in and out on the audio side.
class LazyLoadingDSPSet : public DSPSetBase {
public:
    static constexpr std::uint32_t TableSize = 40;

    // Stands in for an object of an element's name map while the slot holds its alternate element.
    class ElementObjectProxy {
    public:
        virtual ~ElementObjectProxy() = default;
        virtual String GetName() const = 0;
        virtual Controller::KVCObject* GetObject() = 0; // what others see in place of the element's own
        virtual void AttachTo(Controller::KVCObject* object) = 0;
        virtual void Detach(float sampleRate, ChannelConfig config) = 0; // goes on alone
    };

    using Factory = std::function<std::shared_ptr<ElementDispatcher>(float sampleRate, ChannelConfig config,
                                                                     LazyLoadingDSPSet& set)>;
    using LoadCondition = std::function<bool(LazyLoadingDSPSet& set)>;
    using ProxyFactory =
        std::function<std::unique_ptr<ElementObjectProxy>(float sampleRate, ChannelConfig config)>;

    struct ElementSlot {
        String name{};
        Factory factory{};
        std::optional<std::uint32_t> index{}; // in the table of GetElementAt
        // While it answers false, the slot holds the alternate factory's element.
        LoadCondition loadCondition{};
        Factory alternateFactory{};
        std::vector<ProxyFactory> proxyFactories{}; // only with a load condition
    };

    struct Description {
        std::vector<ElementSlot> elements{};
        std::function<std::unique_ptr<Preset::PresetFilter>(LazyLoadingDSPSet& set)> presetFilterFactory{};
        std::function<void(const String& name)> onElementSwapped{}; // [audio side]
        std::function<void(const String& name)> onElementLoaded{};  // [UI thread]
    };

    LazyLoadingDSPSet(ElementHost* host, Description description);
    ~LazyLoadingDSPSet() override;

    // A factory of T, whose constructor takes the host, the channel configuration, the arguments given here
    // (the name first) and the sample rate.
    template <typename T, typename... Args>
    static Factory makeElementFactoryFunction(const Args&... args) {
        return [... captured = args](float sampleRate, ChannelConfig config, LazyLoadingDSPSet& set) {
            return std::make_shared<T>(set.GetElementHost(), config, captured..., sampleRate);
        };
    }

    ElementHost* GetElementHost() const;

    void Initialize(float sampleRate, ChannelConfig config) override;
    void OnIdle() override;
    void SyncParamsFromDSP() override;

    std::shared_ptr<Element> GetElement(std::string_view name) const override;
    const ElementMap& GetElements() const override;
    Element* GetDSPElement(std::string_view name) const override;
    const ElementMap& GetDSPElements() const override;
    // The element of the slot with this index, null while there is none. [audio side]
    const std::shared_ptr<Element>& GetElementAt(std::uint32_t index) const;

    void RunAudioChannel() override;
    void SetSwapCompanionFactory(CompanionFactory factory) override;

    Controller::KVCAny ValueForKey(std::string_view key) override;
    std::set<String> GetKeys() const override;
    // The objects of the elements' name maps, as "element.object". [UI thread]
    Controller::DeepKeyValueCodingMap& GetElementObjects();

    Preset::PresetFilter* GetPresetFilter() const override;
    Preset::PresetDSPInterfaceBase* GetPresetInterface() const override;

    // Reloads the slots whose load condition has changed its mind, and swaps the elements in when no audio
    // runs. [UI thread]
    void ReevaluateLoadConditions();

private:
    struct Impl;
    const std::unique_ptr<Impl> impl;
};

} // namespace DSP
