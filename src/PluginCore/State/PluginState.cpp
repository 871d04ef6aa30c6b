/*
 * Turns an instance into the bytes a host stores, and back. Saving gathers elements, context,
 * version and, where the product wants it, the session identity into one dictionary, which becomes
 * JSON and then a compressed chunk. Restoring decodes, parses and checks the version before it
 * touches anything, then applies the state and puts the former one back if that throws. A host
 * asks for the size first and for the bytes later, so sizedChunk bridges the two calls. Saves of
 * the fresh state and successful restores are reported to the watch, on which TakeChange relies.
 */
#include "PluginCore/State/PluginState.h"

#include "DSP/Set/DSPSetBase.h"
#include "DSP/Set/Transform/TransformBase.h"
#include "PluginCore/Context/ContextBase.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/HostApplication.h"
#include "PluginCore/Plugin.h"
#include "PluginCore/State/DSPSetState.h"
#include "PluginCore/State/StateChunk.h"
#include "VyxBase/Util/TypedJSON.h"

#include <algorithm>
#include <cstdio>
#include <exception>
#include <span>
#include <utility>

namespace {

// These names are stored in projects. With a part's key renamed, ApplyVersioned would no longer
// find that part in older states and would pass over it silently.
constexpr const char* dspStateKey = "DSP State";
constexpr const char* contextStateKey = "Context State";
constexpr const char* majorVersionKey = "Major Version";
constexpr const char* minorVersionKey = "Minor Version";
constexpr const char* sessionKey = "Session UUID";
constexpr const char* defaultStateKey = "PT Default State";
constexpr unsigned majorVersion = 1;
constexpr unsigned minorVersion = 1;
// Only in this host does Build write the flag under defaultStateKey, but ApplyVersioned heeds the
// flag in any host.
constexpr VyxPluginCore::HostApplicationID hostWithDefaultStates = 2;

// A buffer that is too large gets the chunk as well, but only an exact one succeeds.
bool WriteChunk(const std::vector<std::uint8_t>& chunk, std::uint32_t size, std::uint8_t* buffer) {
    // For a chunk of 120 bytes, a size of 100 writes nothing, 120 writes it and succeeds, and 200
    // writes it but returns false.
    if (chunk.empty() || chunk.size() > size || !buffer)
        return false;
    std::copy(chunk.begin(), chunk.end(), buffer);
    return chunk.size() == size;
}

std::span<const std::uint8_t> View(const std::uint8_t* chunk, std::uint32_t size) {
    // A null chunk becomes an empty view whatever its size says, and DecodeStateChunk refuses that
    // as too short.
    return {chunk, chunk ? size : 0};
}

// Nothing for a text that can't be read, whatever is wrong with it.
std::optional<Util::TypedDictionary> ParseState(const std::string& text) {
    try {
        return Util::TypedDictionaryFromJSON(std::string_view(text));
    } catch (const std::exception&) {
        return {};
    }
}

// What another version stores is unknown. A state without a version is an old one, and is still read.
bool IsOfAnotherVersion(const Util::TypedDictionary& state) {
    // Only the major number counts: 2 is refused, while 1 or none passes, whatever the minor
    // number is.
    return state.GetUInt(majorVersionKey).value_or(majorVersion) != majorVersion;
}

} // namespace

std::uint32_t PluginState::GetStateChunkSize() {
    // Kept for GetStateChunk: if the host is told 900 bytes and a moved parameter makes the next
    // chunk 904, it still gets these 900.
    sizedChunk = Capture();
    return static_cast<std::uint32_t>(sizedChunk.size());
}

std::uint32_t PluginState::GetAltStateChunkSize() {
    // Parameters are at their defaults here, so no sync goes first. The chunk isn't kept;
    // GetAltStateChunk builds it anew and succeeds only if the size still matches.
    return static_cast<std::uint32_t>(EncodeStateChunk(Util::TypedDictionaryToJSON(Build(true))).size());
}

bool PluginState::GetStateChunk(std::uint32_t size, std::uint8_t* buffer) {
    // Has to precede the capture, so that whatever the transform changes here still gets into the
    // chunk.
    plugin.GetTransform().OnBeforeStateSave();
    const auto chunk = Capture();
    // A parameter may have moved since the host asked for the size.
    if (chunk.size() != size && sizedChunk.size() == size)
        return WriteChunk(sizedChunk, size, buffer);
    // The watch hears only of a fresh chunk. If the older one was handed out above, a pending
    // change stays pending.
    const bool isSaved = WriteChunk(chunk, size, buffer);
    if (isSaved)
        watch.OnStateSaved(plugin.GetContext().GetState());
    return isSaved;
}

bool PluginState::GetAltStateChunk(std::uint32_t size, std::uint8_t* buffer) {
    return WriteChunk(EncodeStateChunk(Util::TypedDictionaryToJSON(Build(true))), size, buffer);
}

PluginState::Chunk PluginState::Capture() {
    // Includes the last automation.
    plugin.GetTransform().GetDSPSet().SyncParamsFromDSP();
    return EncodeStateChunk(Util::TypedDictionaryToJSON(Build(false)));
}

void PluginState::Reapply(const Chunk& chunk) {
    if (chunk.empty())
        return;
    // SetStateChunk clears sizedChunk, so it is set aside and put back. A host that has already
    // asked for the size can then still fetch those bytes.
    auto sized = std::move(sizedChunk); // still right, as the state stays the same
    SetStateChunk(static_cast<std::uint32_t>(chunk.size()), chunk.data(),
                  plugin.GetDefinition().versionNumber);
    sizedChunk = std::move(sized);
}

Util::TypedDictionary PluginState::Build(bool isAlternative) const {
    const auto& set = plugin.GetTransform().GetDSPSet();
    Util::TypedDictionary state;
    state[dspStateKey].AssignDictionary(isAlternative ? DSP::CaptureDSPSetAltState(set)
                                                      : DSP::CaptureDSPSetState(set));
    state[contextStateKey].AssignDictionary(isAlternative ? plugin.GetContext().GetAltState()
                                                          : plugin.GetContext().GetState());
    if (plugin.GetDefinition().savesSessionIdentity)
        state[sessionKey].AssignString(instanceID.ToString());
    state[majorVersionKey].AssignUInt(majorVersion);
    state[minorVersionKey].AssignUInt(minorVersion);
    if (!isAlternative && VyxPluginCore::DetectHostApplication() == hostWithDefaultStates)
        state[defaultStateKey].AssignBool(plugin.IsInDefaultState());
    return state;
}

std::uint32_t PluginState::GetStateVersion() const { return plugin.GetDefinition().minimumStateVersion; }

void PluginState::RefreshEditor() { plugin.RefreshEditor(); }

bool PluginState::SetStateChunk(std::uint32_t size, const std::uint8_t* chunk, std::uint32_t version) {
    const auto text = DecodeStateChunk(View(chunk, size));
    if (!text)
        return false;
    // With a minimum version of 3, a chunk of version 2 is legacy: its decoded text goes to the
    // transform unparsed. From 3 on it must be JSON, or the call fails before anything is changed.
    const bool isLegacy = version < GetStateVersion();
    const auto state = isLegacy ? std::nullopt : ParseState(*text);
    if (!isLegacy && !state)
        return false;
    if (state && IsOfAnotherVersion(*state)) {
        std::fputs("The state can't be restored: it is of another version\n", stderr);
        return false;
    }

    sizedChunk.clear(); // holds what is replaced now
    auto& editor = plugin.GetEditor();
    if (editor.IsOpen())
        editor.GetWindow()->WillRestoreState();
    // Guards run in reverse order on every way out, exceptions included: first the context learns
    // the result, then the editor that the restore is over. The second guard refers to isRestored,
    // so it reports the final value.
    const Util::ScopeGuard restored([&editor] {
        if (editor.IsOpen())
            editor.GetWindow()->DidRestoreState();
    });
    auto& transform = plugin.GetTransform();
    auto& context = plugin.GetContext();
    // Brings in the last automation before the context is told of the change and TryToApply
    // records the state to go back to.
    transform.GetDSPSet().SyncParamsFromDSP();
    context.OnStateWillChange();
    bool isRestored = false;
    const Util::ScopeGuard changed([&] { context.OnStateChanged(isRestored); });
    isRestored = isLegacy ? transform.LoadLegacyState(
                                {reinterpret_cast<const std::uint8_t*>(text->data()), text->size()}, version)
                          : TryToApply(*state);
    if (!isRestored)
        return false;
    watch.OnStateRestored();
    transform.OnStateChanged();
    RefreshEditor();
    return true;
}

bool PluginState::TryToApply(const Util::TypedDictionary& state) {
    // Apply may throw after some elements have already changed, so the whole former state is
    // recorded first and applied again on failure.
    const auto former = Build(false);
    try {
        Apply(state);
        return true;
    } catch (const std::exception& exception) {
        std::fprintf(stderr, "The state can't be restored: %s\n", exception.what());
        Apply(former);
        return false;
    }
}

void PluginState::Apply(const Util::TypedDictionary& state) {
    // Without a major version, the elements' records lie at the top level of the state; with one,
    // they lie a level deeper, under dspStateKey. CompareStateChunk makes the same distinction.
    if (state.GetUInt(majorVersionKey))
        ApplyVersioned(state);
    else
        DSP::ApplyDSPSetState(plugin.GetTransform().GetDSPSet(), state);
}

void PluginState::ApplyVersioned(const Util::TypedDictionary& state) {
    // A part that is absent is skipped, and the instance keeps what it has.
    if (const auto* dspState = state.GetDictionary(dspStateKey))
        DSP::ApplyDSPSetState(plugin.GetTransform().GetDSPSet(), *dspState);
    if (const auto* contextState = state.GetDictionary(contextStateKey)) {
        if (state.GetBool(defaultStateKey).value_or(false))
            plugin.GetContext().SetAltState(*contextState);
        else
            plugin.GetContext().SetState(*contextState);
    }
    // Comes last, so an exception from the parts above leaves the identity untouched.
    if (const auto session = state.GetString(sessionKey);
        session && plugin.GetDefinition().savesSessionIdentity)
        instanceID = Util::VyxUUID::FromText(*session);
}

std::optional<bool> PluginState::CompareStateChunk(std::uint32_t size, const std::uint8_t* chunk,
                                                   float tolerance) {
    // Only the elements' parameters are compared; a different context or session doesn't count.
    const auto text = DecodeStateChunk(View(chunk, size));
    const auto state = text ? ParseState(*text) : std::nullopt;
    if (!state || IsOfAnotherVersion(*state))
        return {};
    const auto* dspState =
        state->GetUInt(majorVersionKey) == majorVersion ? state->GetDictionary(dspStateKey) : nullptr;
    plugin.GetTransform().GetDSPSet().SyncParamsFromDSP();
    return DSP::CompareDSPSetState(plugin.GetTransform().GetDSPSet(), dspState ? *dspState : *state,
                                   tolerance);
}

bool PluginState::TakeChange() {
    // The context's state is passed as a function because building it is only needed in the passes
    // in which the watch really looks.
    return watch.TakeChange([this] { return plugin.GetContext().GetState(); }, plugin.GetEditor().IsOpen());
}
