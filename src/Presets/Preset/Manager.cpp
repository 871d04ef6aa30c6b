/*
 * Keeps, for each parameter, the preset value it is measured against and whether it differs, and
 * derives the published state from these flags. Applying, restoring and saving a preset all set
 * the entries first and the state last. A parameter's changed signal then updates its own flag and
 * the state. Values are present in the entries just while the state has a path, which
 * OnParamChanged relies on.
 */
#include "Presets/Preset/Manager.h"

#include "Controller/Param.h"
#include "Controller/ParamMemoryStorage.h"

#include <algorithm>

namespace Scrivane::Preset {

namespace {

using Util::TypedDictionary;
using Util::TypedValue;

struct Entry {
    std::shared_ptr<ParamDelegate> param;
    std::optional<TypedValue> presetValue = {}; // present while a preset is current
    bool modified = false;                      // the parameter has another value than the preset

    void Follow(TypedValue value) {
        presetValue = std::move(value);
        modified = false;
    }

    void Forget() {
        presetValue.reset();
        modified = false;
    }

    // An unmodified parameter gives back the preset's own value, not a newly encoded one. The two
    // can differ where the encoding has its own equals, so saving doesn't alter values nobody
    // changed.
    TypedValue GetValueToSave() const { return presetValue && !modified ? *presetValue : param->GetValue(); }
};

} // namespace

struct Manager::Implementation : Trackable {
    explicit Implementation(ParamDelegateMap params) {
        for (auto& [key, param] : params) {
            Entry& entry = entries.try_emplace(key, Entry{param}).first->second;
            // The handler may keep a reference to the entry because an unordered_map doesn't move
            // its elements when it grows, and none is erased later.
            param->GetChangedSignal().Connect(*this, [this, &entry] { OnParamChanged(entry); });
        }
    }

    void OnParamChanged(Entry& entry) {
        // While a preset is being applied, values change one by one and would be compared with the
        // previous preset. Without a preset value there is nothing to compare with, and no path to
        // read below.
        if (applying || !entry.presetValue)
            return;
        entry.modified = !entry.param->IsEqual(*entry.presetValue);
        UpdateState(*state.GetValue().GetPath());
    }

    // The path may belong to the current state; it is copied into the new one before Set replaces
    // that.
    void UpdateState(const LeafPath& path) {
        const bool modified = std::ranges::any_of(entries, [](auto& entry) { return entry.second.modified; });
        state.Set(modified ? State(State::Modified{path}) : State(State::Loaded{path}));
    }

    // Refers to the entries and to the preset passed to Match, so it must not outlive either.
    struct Assignment {
        Entry& entry;
        const TypedValue& presetValue;
        std::any converted;
    };

    // Nothing unless the preset has one usable value for each parameter, and no other.
    std::optional<std::vector<Assignment>> Match(const TypedDictionary& preset) {
        // With equal sizes, finding every key also shows that no parameter lacks a value. Given 3
        // parameters, a preset of 2 values fails here, and one of 3 with an unknown key fails in
        // the loop.
        const TypedDictionary* data = preset.GetDictionary("data");
        if (preset.GetInt("version") != 0 || !data || data->size() != entries.size())
            return {};
        std::vector<Assignment> assignments;
        for (const auto& [key, value] : *data) {
            const auto entry = entries.find(key.GetBytes());
            if (entry == entries.end())
                return {};
            auto converted = entry->second.param->ConvertValue(value);
            if (!converted.has_value())
                return {};
            assignments.push_back({entry->second, value, std::move(converted)});
        }
        return assignments;
    }

    bool applying = false;
    std::unordered_map<std::string, Entry> entries;
    Controller::Param<State> state{Controller::MakeParamMemoryStorage(State(State::CustomData()))};
    Signal<> willRead;
    Signal<> willApply;
    Signal<> didApply;
};

Manager::Manager(ParamDelegateMap params)
    : implementation(std::make_unique<Implementation>(std::move(params))) {}

// Moving hands over the pointer and leaves the Implementation at its address, so the signal
// handlers that hold it stay valid. The manager moved from has none left and can only be destroyed
// or assigned to.
Manager::Manager(Manager&&) noexcept = default;
Manager& Manager::operator=(Manager&&) noexcept = default;
Manager::~Manager() = default;

bool Manager::ApplyPreset(const std::optional<LeafPath>& path, const TypedDictionary& preset) {
    auto& self = *implementation;
    // All values are converted before the first is set, which is what makes applying all or
    // nothing.
    const auto assignments = self.Match(preset);
    if (!assignments)
        return false;

    self.applying = true;
    const Util::ScopeGuard finish([&self] { self.applying = false; });
    self.willApply();
    for (const auto& [entry, presetValue, converted] : *assignments)
        entry.param->ApplyValue(converted);
    if (!path) {
        ResetToCustom();
    } else {
        // Only now, since parameters may clamp their values and move each other.
        for (auto& [key, entry] : self.entries)
            entry.Follow(entry.param->GetValue());
        self.UpdateState(*path);
    }
    self.didApply();
    return true;
}

void Manager::RestorePresetState(const std::optional<LeafPath>& path, const TypedDictionary& preset) {
    auto& self = *implementation;
    const auto assignments = path ? self.Match(preset) : std::nullopt;
    if (!assignments)
        return ResetToCustom();
    // Comes before the comparison, so that values its handlers bring up to date are the ones
    // compared.
    self.willRead();
    for (const auto& [entry, presetValue, converted] : *assignments) {
        entry.Follow(presetValue);
        // Follow has cleared the flag, so it is set anew: a preset value of 5 with the parameter
        // at 7 gives Modified, and the parameter stays at 7.
        entry.modified = !entry.param->IsEqual(presetValue);
    }
    self.UpdateState(*path);
}

void Manager::ResetToCustom() {
    for (auto& [key, entry] : implementation->entries)
        entry.Forget();
    implementation->state.Set(State::CustomData());
}

TypedDictionary Manager::CapturePreset() const {
    implementation->willRead();
    TypedDictionary data;
    for (const auto& [key, entry] : implementation->entries)
        data.emplace(String(key), entry.GetValueToSave());
    return {{"version", 0}, {"data", std::move(data)}};
}

// Works out the saved values again instead of remembering them, so no parameter may change between
// CapturePreset and this call. Every flag is cleared, which makes the state Loaded.
void Manager::MarkSaved(const LeafPath& path) {
    for (auto& [key, entry] : implementation->entries)
        entry.Follow(entry.GetValueToSave());
    implementation->UpdateState(path);
}

Controller::ValueReporter<State>& Manager::GetState() { return implementation->state; }

Connectable<>& Manager::GetWillReadSignal() { return implementation->willRead; }

Connectable<>& Manager::GetWillApplySignal() { return implementation->willApply; }

Connectable<>& Manager::GetDidApplySignal() { return implementation->didApply; }

} // namespace Scrivane::Preset
