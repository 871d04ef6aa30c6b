/*
 * Keeps one element loaded for each described slot, the primary or the alternate one as its load
 * condition says, and swaps them while audio runs. LoadElement builds and publishes an element on
 * the UI side and puts it into uiElements; HandOver then sends it through the audio channel into
 * dspElements, and the one it replaces returns over the UI channel. Both channels are polled: work
 * on them waits until OnIdle, SyncParamsFromDSP, RunAudioChannel or Initialize runs them.
 * Initialize has to come first, since building needs the sample rate.
 */
#include "DSP/Set/LazyLoadingDSPSet.h"

#include "DSP/Element/Element.h"
#include "DSP/Element/ElementHost.h"
#include "DSP/Element/State/ElementSnapshot.h"
#include "DSP/Set/Preset/LazyDSPSetPresetInterface.h"
#include "DSP/Set/Preset/PresetFilter.h"
#include "OperationChain/Chain.h"
#include "OperationChain/ContinueOn.h"
#include "VyxBase/Util/CriticalSection.h"

#include <fmt/format.h>

#include <mutex>
#include <stdexcept>

namespace DSP {

namespace {

constexpr int uiChannel = 0;
constexpr int audioChannel = 1;

// A slot "A" with an object "B" gives "A.B". Publishing and clearing both have to use this key, or
// an entry would outlive its object.
String MakeObjectKey(const String& slotName, const String& objectName) {
    return String(fmt::format("{}.{}", slotName.GetView(), objectName.GetView()));
}

} // namespace

// What a rebuilt element takes over from the one before.
struct LazyLoadingDSPSet::CarriedState {
    explicit CarriedState(Element& element)
        : values(CaptureElementSnapshot(element)), changeDepth(element.GetParamChangeDepth()) {}

    void ApplyTo(Element& element) const {
        // All values arrive inside one bracket, which stays as deep as it was.
        element.BeginParamChanges();
        ApplyElementSnapshot(element, values);
        // Reopens the carried brackets before the outer one ends. For a depth of 2 the count rises
        // by 1, then to 3, and falls back to 2; ending first would close the bracket in between.
        for (std::uint32_t i = 0; i < changeDepth; ++i)
            element.BeginParamChanges();
        element.EndParamChanges();
    }

    ElementParamSnapshot values;
    std::uint32_t changeDepth;
};

LazyLoadingDSPSet::LazyLoadingDSPSet(ElementHost* elementHost, Description setDescription)
    : host(elementHost),
      description(std::move(setDescription)),
      loadedStates(description.elements.size(), LoadedState::NotLoaded),
      executorMap(std::make_shared<OperationChain::ExecutorMap>(
          std::vector<OperationChain::ChannelDescriptor>{{uiChannel, OperationChain::ChannelKind::Polled},
                                                         {audioChannel, OperationChain::ChannelKind::Polled}},
          description.elements.size())) {
    // HandOver writes to fixedElements at this index without a check of its own, so a bad index is
    // refused here.
    for (const auto& slot : description.elements)
        if (slot.index && *slot.index >= FixedElementCount)
            throw std::out_of_range("An element's index has to be below " +
                                    std::to_string(FixedElementCount));
}

LazyLoadingDSPSet::~LazyLoadingDSPSet() = default;

void LazyLoadingDSPSet::Initialize(float newSampleRate, ChannelConfig config) {
    initializeStarted();
    // A guard, so that the finished signal also follows when a factory throws.
    const Util::ScopeGuard finished([this] { initializeFinished(); });
    FinishHandOvers();
    sampleRate = newSampleRate;
    channelConfig = config;
    for (std::size_t i = 0; i < description.elements.size(); ++i) {
        const auto wanted = GetWantedState(description.elements[i]);
        // NotLoaded is never wanted, so the first call loads every slot. A match means that the
        // slot was loaded before and GetElement finds its element.
        if (wanted == loadedStates[i]) {
            const auto element = GetElement(description.elements[i].name);
            if (element->CanChangeAudioConfiguration()) {
                element->SetAudioConfiguration(newSampleRate, config);
                continue;
            }
        }
        // Without carried state: the new element keeps the values that its factory gave it.
        LoadElement(i, wanted, false);
        // Completes the swap before the next slot, whose condition and factory get this set and
        // may look up elements on the audio side too.
        FinishHandOvers();
    }
    ConfigureExtraElements();
    // Made once, after the elements, and kept through later calls, as is the interface that refers
    // to it.
    if (!presetFilter && description.presetFilterFactory)
        presetFilter = description.presetFilterFactory(*this);
    if (!presetInterface && presetFilter)
        presetInterface = std::make_unique<LazyDSPSetPresetInterface>(*presetFilter, *this);
    FinishHandOvers();
}

// Takes in an element that has no slot. It goes into both maps directly and not through the audio
// channel, so no audio may be processed meanwhile.
void LazyLoadingDSPSet::AddElement(const std::shared_ptr<Element>& element) {
    const String& name = element->GetName();
    extraElements.insert(name);
    uiElements[name] = dspElements[name] = element;
    for (const auto& [object, entry] : element->GetNameMap())
        elementObjects[MakeObjectKey(name, object)] = Controller::MakeKVCAny(entry);
}

void LazyLoadingDSPSet::ConfigureExtraElements() {
    // There is no factory to rebuild an extra element from, so one that can't change its
    // configuration is dropped from the set. Its object entries stay, but empty.
    std::erase_if(extraElements, [this](const String& name) {
        const auto element = uiElements.at(name);
        if (element->CanChangeAudioConfiguration()) {
            element->SetAudioConfiguration(*sampleRate, channelConfig);
            return false;
        }
        for (const auto& [object, entry] : element->GetNameMap())
            elementObjects[MakeObjectKey(name, object)] = {};
        uiElements.erase(name);
        dspElements.erase(name);
        return true;
    });
}

// Call only while no audio is processed.
void LazyLoadingDSPSet::FinishHandOvers() {
    // The order matters: the audio channel does the swaps and passes the replaced elements on to
    // the UI channel, which then lets go of them and counts the hand-overs down.
    executorMap->RunChannel(audioChannel);
    executorMap->RunChannel(uiChannel);
}

void LazyLoadingDSPSet::OnIdle() {
    for (const auto& element : CopyElements())
        element->ProcessReturnedCommands();
    // Runs before the conditions are looked at, since each finished hand-over makes room for
    // another.
    executorMap->RunChannel(uiChannel);
    ReevaluateLoadConditions();
    RunAudioChannelWhileIdle();
}

void LazyLoadingDSPSet::SyncParamsFromDSP() {
    // Syncing tells observers of changes, and they may well ask for values, which syncs again.
    if (reevaluating || syncing)
        return;
    syncing = true;
    const Util::ScopeGuard end([this] { syncing = false; });
    executorMap->RunChannel(uiChannel);
    ReevaluateLoadConditions();
    RunAudioChannelWhileIdle();
    // Copied only after the rebuilding above, so that the new elements are synced and not the ones
    // they replaced.
    for (const auto& element : CopyElements())
        element->SyncParamsFromDSP();
}

// Makes one pass in slot order. If loading a later slot changes the condition of an earlier one,
// the next call picks that up. The flag stops a condition or callback that syncs parameters from
// starting another pass inside this one.
void LazyLoadingDSPSet::ReevaluateLoadConditions() {
    if (!sampleRate || reevaluating)
        return;
    reevaluating = true;
    const Util::ScopeGuard end([this] { reevaluating = false; });
    for (std::size_t i = 0; i < description.elements.size(); ++i) {
        // With a full queue the audio thread would have to destroy an element: the rest waits.
        if (handOversUnderWay == description.elements.size())
            return;
        if (const auto wanted = GetWantedState(description.elements[i]); wanted != loadedStates[i])
            LoadElement(i, wanted, true);
    }
}

void LazyLoadingDSPSet::RunAudioChannel() {
    // If another thread is running the channel, this returns at once and the work stays queued.
    // Acquire and release let each runner see the map as the one before left it.
    if (runsAudioChannel.test_and_set(std::memory_order_acquire))
        return;
    const Util::ScopeGuard end([this] { runsAudioChannel.clear(std::memory_order_release); });
    executorMap->RunChannel(audioChannel);
}

void LazyLoadingDSPSet::RunAudioChannelWhileIdle() {
    // Active processing runs the channel itself at the start of each block. If the lock below is
    // taken, the swap waits for a later call.
    if (host->IsProcessingActive())
        return;
    // A block may start right after that check, and it walks the elements without a lock of their own.
    if (const std::unique_lock lock(*host->GetProcessingLock(), std::try_to_lock); lock)
        RunAudioChannel();
}

std::shared_ptr<Element> LazyLoadingDSPSet::GetElement(const String& name) const {
    const auto found = uiElements.find(name);
    return found != uiElements.end() ? found->second : nullptr;
}

// The pointer may go stale once the audio channel runs again, as the element can then be swapped
// out and destroyed on the UI side.
Element* LazyLoadingDSPSet::GetDSPElement(const String& name) const {
    const auto found = dspElements.find(name);
    return found != dspElements.end() ? found->second.get() : nullptr;
}

Preset::PresetFilter* LazyLoadingDSPSet::GetPresetFilter() { return presetFilter.get(); }

Preset::PresetDSPInterfaceBase* LazyLoadingDSPSet::GetPresetInterface() { return presetInterface.get(); }

// For loops over the elements: what is called for one of them may rebuild others.
std::vector<std::shared_ptr<Element>> LazyLoadingDSPSet::CopyElements() const {
    std::vector<std::shared_ptr<Element>> elements;
    elements.reserve(uiElements.size());
    for (const auto& [name, element] : uiElements)
        elements.push_back(element);
    return elements;
}

// A slot without a condition is always Primary, so the alternate factory is used only for slots
// that have one.
LazyLoadingDSPSet::LoadedState LazyLoadingDSPSet::GetWantedState(const ElementSlot& slot) {
    return !slot.loadCondition || slot.loadCondition(*this) ? LoadedState::Primary : LoadedState::Alternate;
}

// Replaces the element of a slot in a fixed order: the old values are captured and the new element
// built before anything is given up, the old objects are withdrawn before the new ones appear
// under the same keys, and the audio side comes last, when the element has its values.
void LazyLoadingDSPSet::LoadElement(std::size_t slotIndex, LoadedState state, bool carriesState) {
    const ElementSlot& slot = description.elements[slotIndex];
    const auto former = GetElement(slot.name);
    std::optional<CarriedState> carried;
    if (former && carriesState)
        carried.emplace(*former);
    const auto element = Build(slot, state); // if that throws, the former element stays
    if (former)
        Release(slot, *former);
    if (carried)
        carried->ApplyTo(*element);
    // From here until the audio channel runs, the two maps hold different elements for this slot.
    uiElements[slot.name] = element;
    loadedStates[slotIndex] = state;
    auto& slotParams = params[slot.name];
    paramsByName.Add(slot.name, &slotParams);
    slotParams.Attach(*element);
    PublishObjects(slot, state, *element);
    if (description.onElementLoaded)
        description.onElementLoaded(slot.name);
    HandOver(slot, element);
}

std::shared_ptr<Element> LazyLoadingDSPSet::Build(const ElementSlot& slot, LoadedState state) {
    const auto& factory = state == LoadedState::Alternate ? slot.alternateFactory : slot.factory;
    return factory(*sampleRate, channelConfig, *this);
}

void LazyLoadingDSPSet::Release(const ElementSlot& slot, Element& element) {
    params[slot.name].Detach();
    for (const auto& [name, object] : element.GetNameMap()) {
        if (slot.loadCondition) {
            auto& slotProxies = proxies[slot.name];
            const auto proxy = slotProxies.find(name);
            if (proxy == slotProxies.end())
                throw std::out_of_range("unordered_map::at: key not found");
            // Uses the element's own configuration, because Initialize has already stored the new
            // one in the set.
            proxy->second->Detach(element.GetSampleRate(), element.GetChannelConfig());
        } else {
            // Emptied, not erased. PublishObjects refills the entries whose names the new element
            // also has.
            elementObjects[MakeObjectKey(slot.name, name)] = {};
        }
    }
}

void LazyLoadingDSPSet::PublishObjects(const ElementSlot& slot, LoadedState state, Element& element) {
    if (!slot.loadCondition) {
        for (const auto& [name, object] : element.GetNameMap())
            elementObjects[MakeObjectKey(slot.name, name)] = Controller::MakeKVCAny(object);
        return;
    }
    // Proxies are made on the first load only and then outlive the elements. Their entries are
    // therefore published once, and later loads only attach or detach them.
    const auto [known, isFirstLoad] = proxies.try_emplace(slot.name);
    auto& slotProxies = known->second;
    if (isFirstLoad)
        for (const auto& makeProxy : slot.proxyFactories) {
            auto proxy = makeProxy(*sampleRate, channelConfig);
            const String name = proxy->GetName();
            elementObjects[MakeObjectKey(slot.name, name)] = Controller::MakeKVCAny(proxy->GetObject());
            slotProxies[name] = std::move(proxy);
        }
    // An alternate element's own objects are not published; the proxies run by themselves in the
    // set's current configuration.
    if (state == LoadedState::Alternate) {
        for (const auto& [name, proxy] : slotProxies)
            proxy->Detach(*sampleRate, channelConfig);
        return;
    }
    for (const auto& [name, object] : element.GetNameMap()) {
        const auto proxy = slotProxies.find(name);
        if (proxy == slotProxies.end())
            break;
        proxy->second->AttachTo(object);
    }
}

// The element travels inside a finished map node, so that the audio thread neither allocates nor copies text;
// what it replaces comes back in the node and is destroyed here.
void LazyLoadingDSPSet::HandOver(const ElementSlot& slot, std::shared_ptr<Element> element) {
    // Counted up and down on the UI side only, so a plain counter is enough.
    // ReevaluateLoadConditions stops loading when there are as many under way as slots.
    ++handOversUnderWay;
    ElementMap carrier;
    carrier.emplace(slot.name, std::move(element));
    const auto here =
        executorMap->GetSharedExecutor(uiChannel, uiChannel, OperationChain::TraversalStrategy::Immediate);
    OperationChain::Execute(here,
                            OperationChain::Chain()
                                .Then(OperationChain::ContinueOn(executorMap, audioChannel),
                                      [this, &slot, node = carrier.extract(carrier.begin())]() mutable {
                                          // For a new name the node itself joins the map and an
                                          // empty one goes back. For a known name the insertion
                                          // fails and leaves the node as it was, so the swap puts
                                          // the new element into the existing entry and the former
                                          // one into the node.
                                          auto inserted = dspElements.insert(std::move(node));
                                          if (!inserted.inserted)
                                              std::swap(inserted.position->second, inserted.node.mapped());
                                          // Has to follow the swap: the old pointer would dangle
                                          // as soon as the returned node is destroyed.
                                          if (slot.index)
                                              fixedElements[*slot.index] = inserted.position->second.get();
                                          if (description.onElementSwapped)
                                              description.onElementSwapped(slot.name);
                                          return std::move(inserted.node);
                                      })
                                .Then(OperationChain::ContinueOn(executorMap, uiChannel),
                                      [this](ElementMap::node_type) { --handOversUnderWay; }));
}

} // namespace DSP
