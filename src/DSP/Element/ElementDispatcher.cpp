/*
 * Keeps an element's parameters in two phases. Registration collects records by index, and
 * CommitParamRegistrations turns them once into entries of the dispatch table and parameter
 * objects found by ID. From then on, access by index goes straight to the table, while access by
 * ID first looks up the parameter object. Lookups by ID find nothing before the commit, except
 * GetParamInfo, which then reads the records. SyncParamsFromDSP brings audio side values over, for
 * the children first.
 */
#include "DSP/Element/ElementDispatcher.h"

#include "DSP/Element/Binding/ElementDispatcherControllerSet.h"
#include "DSP/Element/ElementHost.h"
#include "DSP/Element/Params/DispatchTable.h"
#include "DSP/Element/Params/ElementDispatcherParamEnum.h"
#include "DSP/Element/Params/ParamRegistration.h"

#include <deque>
#include <limits>
#include <map>
#include <stdexcept>

namespace DSP {

namespace {

// Moves the value names out of the registration, so it can be called once per record. Only the
// unsigned type has such names.
template <ParamValue T>
std::shared_ptr<ElementDispatcherParamOf<T>> MakeParam(ElementDispatcher* element, std::uint32_t index,
                                                       ParamRegistration::Param<T>& param,
                                                       const ParamInfo& info) {
    if constexpr (std::same_as<T, unsigned>)
        return std::make_shared<ElementDispatcherParamOf<T>>(
            param.id, element, index, param.range, param.defaultValue, std::move(param.valueNames), info);
    else
        return std::make_shared<ElementDispatcherParamOf<T>>(param.id, element, index, param.range,
                                                             param.defaultValue, info);
}

// The base class starts with notification off; the commit turns it on at its end if the caller's
// options asked for it.
ElementImpl::Options WithoutHostNotification(ElementImpl::Options options) {
    options.notifiesHost = false;
    return options;
}

} // namespace

// The table's callback captures this object's address, so the object must stay where it is; the
// element holds it by pointer. The callback translates an entry's index into the ID that the host
// is told.
struct ElementDispatcher::Impl : Platform::InLargePages {
    explicit Impl(ElementDispatcher& owner)
        : element(owner), table(&owner, [this](std::uint32_t index) {
              element.GetElementHost()->NotifyParamChanged(&element, idByIndex[index]);
          }) {}

    template <ParamValue T>
    RegisterParamHandle<T> Register(std::uint32_t index, ParamRegistration::Param<T> param);
    template <ParamValue T>
    T* StoreValue();
    template <ParamValue T>
    void Commit(std::uint32_t index, ParamRegistration::Param<T>& param, const ParamRegistration& record);

    ElementDispatcher& element;
    bool committed = false;
    bool notifiesHostOnCommit = true;

    // Until the commit.
    std::deque<ParamRegistration> registrations; // large ones, which a growing vector would keep moving
    // Serves GetParamInfo until the commit. Of two registrations with the same ID, it points to
    // the later one.
    std::map<String, std::uint32_t> indexByID;

    // From the commit on.
    ElementParamTable params;
    // Position n belongs to entry n of the table, so both must grow together.
    std::vector<String> idByIndex;
    ParamInfo noInfo; // of parameters that don't exist
    DispatchTable table;

    // Values of parameters for which the element has no variable.
    std::tuple<std::deque<float>, std::deque<bool>, std::deque<unsigned>> values;

    // Made on first request. Declared after the table and the parameters, so it is destroyed while
    // they still exist.
    std::unique_ptr<Controller::ControllerSet> controllerSet;
    bool creatingControllerSet = false;
};

template <ParamValue T>
T* ElementDispatcher::Impl::StoreValue() {
    // A deque that grows at its end leaves its elements where they are, so the pointers handed out
    // earlier stay valid.
    return &std::get<std::deque<T>>(values).emplace_back();
}

// Without a variable of the element's, the value gets a place in this object. The default is
// written at once, so the variable is usable before the commit. Registering an index again
// replaces the parameter, but leaves the record's info and bindings.
template <ParamValue T>
RegisterParamHandle<T> ElementDispatcher::Impl::Register(std::uint32_t index,
                                                         ParamRegistration::Param<T> param) {
    if (!param.value)
        param.value = StoreValue<T>();
    *param.value = param.defaultValue;
    // Indices may come in any order: registering 5 first makes six records, and the commit passes
    // over those that stay empty.
    if (index >= registrations.size())
        registrations.resize(index + 1);
    indexByID[param.id] = index;
    registrations[index].param = std::move(param);
    return {&element, index};
}

// If an ID was registered under several indices, the lowest one counts and the others are dropped.
// The default is written once more, which undoes what the element has stored in the variable since
// registration.
template <ParamValue T>
void ElementDispatcher::Impl::Commit(std::uint32_t index, ParamRegistration::Param<T>& param,
                                     const ParamRegistration& record) {
    if (params.contains(param.id))
        return;
    *param.value = param.defaultValue;
    // Entries are numbered without gaps, as idByIndex relies on: parameters registered as 0 and 2
    // become entries 0 and 1. The entry number is what the parameter object reports as its index
    // from here on.
    const std::uint32_t entry = table.AddEntry(param.value, param.range, std::move(param.setters));
    idByIndex.push_back(param.id);
    params.emplace(param.id, MakeParam(&element, entry, param, record.info));
    // After a gap in the indices, bindings would be those of another parameter.
    if (entry == index)
        for (const auto& bind : record.bindings)
            bind(table);
}

ElementDispatcher::ElementDispatcher(ElementHost* host, String name, ChannelConfig config,
                                     const Options& options, float sampleRate)
    : ElementImpl(host, std::move(name), config, WithoutHostNotification(options), sampleRate),
      dispatcher(std::make_unique<Impl>(*this)) {
    // Remembers what the caller wanted, since the base class was given the opposite.
    dispatcher->notifiesHostOnCommit = options.notifiesHost;
}

// Defined here because the unique_ptr needs the complete Impl to delete it. The parameters are
// gone before the base class emits its destroyed signal.
ElementDispatcher::~ElementDispatcher() = default;

// Registration.

RegisterParamHandle<float> ElementDispatcher::RegisterParam(std::uint32_t index, const String& id,
                                                            value_range<float> range, float defaultValue,
                                                            float* value, Setter<float> apply,
                                                            Setter<float> uiApply) {
    // The setters go in as a pair, the general one first and the UI side's second. The empty last
    // member stands for the value names, which a float doesn't have.
    return dispatcher->Register<float>(
        index, {id, range, defaultValue, value, {std::move(apply), std::move(uiApply)}, {}});
}

RegisterParamHandle<bool> ElementDispatcher::RegisterParam(std::uint32_t index, const String& id,
                                                           bool defaultValue, bool* value, Setter<bool> apply,
                                                           Setter<bool> uiApply) {
    return dispatcher->Register<bool>(
        index, {id, {false, true}, defaultValue, value, {std::move(apply), std::move(uiApply)}, {}});
}

RegisterParamHandle<unsigned>
ElementDispatcher::RegisterParam(std::uint32_t index, const String& id, value_range<unsigned> range,
                                 unsigned defaultValue, std::vector<String> valueNames, unsigned* value,
                                 Setter<unsigned> apply, Setter<unsigned> uiApply) {
    return dispatcher->Register<unsigned>(
        index,
        {id, range, defaultValue, value, {std::move(apply), std::move(uiApply)}, std::move(valueNames)});
}

// Registers a parameter with the range, default, names and info of one that belongs to the inner
// element, and binds it to that one. The inner element must have committed its registrations, or
// the lookup finds nothing and this throws. The value lives in this element's own storage, as no
// variable is passed.
void ElementDispatcher::RegisterForwardedParam(std::uint32_t index, const String& id,
                                               ElementDispatcher* inner, const String& innerID) {
    const auto forward = [&](const auto& param) {
        if (!param)
            throw std::invalid_argument("No parameter to forward: " + innerID.GetBytes());
        // Only enum parameters have value names, so their presence selects that overload. Bool is
        // what remains after float and takes no range.
        const auto handle = [&] {
            if constexpr (requires { param->GetValueNames(); })
                return RegisterParam(index, id, param->GetRange(), param->GetDefault(),
                                     param->GetValueNames(), nullptr);
            else if constexpr (std::same_as<decltype(param->GetDefault()), float>)
                return RegisterParam(index, id, param->GetRange(), param->GetDefault(), nullptr);
            else
                return RegisterParam(index, id, param->GetDefault(), nullptr);
        }();
        handle.Bind(inner, param->GetIndex());
        handle.GetInfo() = param->GetInfo();
    };
    std::visit(forward, inner->FindParamByName(innerID));
}

// Like RegisterForwardedParam, but with a range and default of its own. It also throws if the
// inner parameter exists with another type than float.
RegisterParamHandle<float>
ElementDispatcher::RegisterForwardedFloatParam(std::uint32_t index, const String& id,
                                               ElementDispatcher* inner, const String& innerID,
                                               value_range<float> range, checked_value<float>& defaultValue) {
    const auto* const param = inner->FindDispatcherParam<float>(innerID);
    if (!param)
        throw std::invalid_argument("No parameter to forward: " + innerID.GetBytes());
    // A maximum below the minimum, such as 0 below 1, asks for the inner parameter's range.
    if (range.maximum < range.minimum)
        range = param->GetRange();
    // The default goes both ways: an empty one is filled with the inner parameter's default, so
    // the caller learns which value was used.
    const float initial = defaultValue ? *defaultValue : param->GetDefault();
    defaultValue = initial;
    const auto handle = RegisterParam(index, id, range, initial, nullptr);
    handle.Bind(inner, param->GetIndex());
    handle.GetInfo() = param->GetInfo();
    // The inner element may have another default, so it is given the initial value here. It is set
    // on the audio side and then brought over, so that both sides of the inner element agree.
    inner->SetParam(ElementThreadID::Audio, param->GetIndex(), initial);
    inner->SyncParamsFromDSP();
    return handle;
}

// Takes effect once; further calls return at once. Parameters registered after it don't get into
// the table.
void ElementDispatcher::CommitParamRegistrations() {
    auto& impl = *dispatcher;
    if (std::exchange(impl.committed, true))
        return;
    impl.table.Reserve(static_cast<std::uint32_t>(impl.registrations.size()));
    for (std::uint32_t i = 0; i < impl.registrations.size(); ++i) {
        auto& record = impl.registrations[i];
        std::visit(
            [&]<typename Param>(Param& param) {
                if constexpr (!std::same_as<Param, std::monostate>)
                    impl.Commit(i, param, record);
            },
            record.param);
    }
    // Has to wait until the loop is done, so that the entries and bindings of all parameters
    // exist. The children are synced afterwards, because bindings may have changed their values on
    // the audio side.
    BeginParamChanges();
    impl.table.ReapplyOnDSP();
    EndParamChanges();
    for (std::uint32_t i = 0; i < GetChildCount(); ++i)
        GetChild(i)->SyncParamsFromDSP();
    GetElementHost()->ReserveProcessingMemory(GetProcessingMemorySize());
    // Ends the life of the records: pointers and references to them, from FindRegistration or
    // GetParamInfo, are invalid from here on.
    impl.registrations.clear();
    if (impl.notifiesHostOnCommit)
        SetNotifiesHost(true);
}

// Null beyond the highest registered index, and for every index once the commit has cleared the
// records. Until then the pointer survives further registrations.
ParamRegistration* ElementDispatcher::FindRegistration(std::uint32_t index) {
    auto& registrations = dispatcher->registrations;
    return index < registrations.size() ? &registrations[index] : nullptr;
}

// Access.

template <ParamValue T>
T ElementDispatcher::GetParam(ElementThreadID side, std::uint32_t index) const {
    return dispatcher->table.Get<T>(side, index);
}

// The change takes over the origin that is current on this side, whereas SetParamByName marks its
// changes as Ordinary.
template <ParamValue T>
void ElementDispatcher::SetParam(ElementThreadID side, std::uint32_t index, T value) {
    dispatcher->table.Set(side, index, value, {dispatcher->table.GetCurrentOrigin(side), side});
}

template <ParamValue T>
void ElementDispatcher::SetUIValueAndNotify(std::uint32_t index, T value) {
    dispatcher->table.SetUIValueAndNotify(index, value);
}

// Returns a reference, so an unknown index can't be reported as null and throws instead.
PendingCount& ElementDispatcher::GetPendingCount(std::uint32_t index) {
    auto* const count = dispatcher->table.GetPendingCount(index);
    if (!count)
        throw std::out_of_range("No parameter with this index");
    return *count;
}

// An unknown ID gives the largest 32-bit number, which no real index reaches.
std::uint32_t ElementDispatcher::GetParamIndexForID(const String& id) const {
    return std::visit(
        [](const auto& param) {
            return param ? param->GetIndex() : std::numeric_limits<std::uint32_t>::max();
        },
        FindParamByName(id));
}

// The result shares ownership of the parameter. For an unknown ID, and before the commit, it holds
// a null pointer that callers must test for.
ElementParamVariant ElementDispatcher::FindParamByName(const String& id) const {
    const auto found = dispatcher->params.find(id);
    return found != dispatcher->params.end() ? found->second : ElementParamVariant();
}

// Null for an unknown ID and also for a parameter of another type. The element keeps ownership of
// the result.
template <ParamValue T>
ElementDispatcherParamOf<T>* ElementDispatcher::FindDispatcherParam(const String& id) const {
    const auto found = dispatcher->params.find(id);
    if (found == dispatcher->params.end())
        return nullptr;
    const auto* const param = std::get_if<std::shared_ptr<ElementDispatcherParamOf<T>>>(&found->second);
    return param ? param->get() : nullptr;
}

// An unknown ID reads as the float 0, so the result alone doesn't tell whether the parameter
// exists.
ParamValueVariant ElementDispatcher::GetParamByName(ElementThreadID side, const String& id) const {
    return std::visit(
        [side](const auto& param) -> ParamValueVariant {
            return param ? ParamValueVariant(param->Get(side)) : ParamValueVariant(0.0f);
        },
        FindParamByName(id));
}

// The type held by the value, not the parameter's own type, decides which form of Set is called.
void ElementDispatcher::SetParamByName(ElementThreadID side, const String& id,
                                       const ParamValueVariant& value) {
    const std::uint32_t index = GetParamIndexForID(id);
    std::visit([&](auto typed) { dispatcher->table.Set(side, index, typed, {ParamOrigin::Ordinary, side}); },
               value);
}

void ElementDispatcher::ResendParam(const String& id) { dispatcher->table.Resend(GetParamIndexForID(id)); }

std::uint32_t ElementDispatcher::GetParamCount() const {
    return static_cast<std::uint32_t>(dispatcher->params.size());
}

const ElementParamTable& ElementDispatcher::GetParamTable() const { return dispatcher->params; }

// Finds the info in the record before the commit and in the parameter object after it. A reference
// from before the commit must not be kept beyond it. For an unknown ID, it stays meaningful until
// the next such call.
ParamInfo& ElementDispatcher::GetParamInfo(const String& id) {
    auto& impl = *dispatcher;
    if (!impl.committed) {
        const auto found = impl.indexByID.find(id);
        if (found != impl.indexByID.end())
            return impl.registrations[found->second].info;
    } else if (const auto found = impl.params.find(id); found != impl.params.end()) {
        return std::visit([](const auto& param) -> ParamInfo& { return param->GetInfo(); }, found->second);
    }
    // Cleared each time, as the last caller may have written to it. Not shared, since hosts load several
    // instances at once.
    return impl.noInfo = ParamInfo();
}

// The children go first, so that this element's own sync already finds their new values. Listeners
// are notified last, after OnParamsSyncedFromDSP has had its turn.
void ElementDispatcher::SyncParamsFromDSP() {
    for (std::uint32_t i = 0; i < GetChildCount(); ++i)
        GetChild(i)->SyncParamsFromDSP();
    const bool anyChanged = dispatcher->table.PullFromDSP();
    OnParamsSyncedFromDSP(anyChanged);
    dispatcher->table.NotifyChanged();
}

DispatchTable& ElementDispatcher::GetDispatchTable() { return dispatcher->table; }

Controller::ControllerSet* ElementDispatcher::GetControllerSet() {
    auto& impl = *dispatcher;
    if (impl.creatingControllerSet)
        throw std::logic_error(
            "Calling ElementDispatcher::GetControllerSet() recursively. Make sure your custom "
            "controller set's constructor does not call through to GetControllerSet()!");
    if (!impl.controllerSet) {
        impl.creatingControllerSet = true;
        // Clears the mark even if the creation throws, so that a later call can try again instead
        // of being taken for a recursive one.
        const Util::ScopeGuard created([&impl] { impl.creatingControllerSet = false; });
        impl.controllerSet = CreateControllerSet();
    }
    return impl.controllerSet.get();
}

std::unique_ptr<Controller::ControllerSet> ElementDispatcher::CreateControllerSet() {
    return std::make_unique<Controller::ElementDispatcherControllerSet>(this);
}

// The template bodies are in this source file, so other sources can link only against the types
// instantiated here. A new parameter type needs a line of its own below.
#define INSTANTIATE(T)                                                                                       \
    template T ElementDispatcher::GetParam(ElementThreadID, std::uint32_t) const;                            \
    template void ElementDispatcher::SetParam(ElementThreadID, std::uint32_t, T);                            \
    template void ElementDispatcher::SetUIValueAndNotify(std::uint32_t, T);                                  \
    template ElementDispatcherParamOf<T>* ElementDispatcher::FindDispatcherParam<T>(const String&) const;

INSTANTIATE(float)
INSTANTIATE(bool)
INSTANTIATE(unsigned)
#undef INSTANTIATE

} // namespace DSP
