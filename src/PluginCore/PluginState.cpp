// The state that a host keeps in its project.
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

namespace {

// These keys are part of the saved format: after renaming one, its entry in existing projects
// would no longer be found.
constexpr const char* dspStateKey = "DSP State";
constexpr const char* contextStateKey = "Context State";
constexpr const char* majorVersionKey = "Major Version";
constexpr const char* minorVersionKey = "Minor Version";
constexpr const char* sessionKey = "Session UUID";
constexpr const char* defaultStateKey = "PT Default State";
// Decides how a state is read, so raising it makes ApplyState pass over states saved with 1. The
// minor version is only written.
constexpr unsigned majorVersion = 1;
constexpr unsigned minorVersion = 1;
constexpr VyxPluginCore::HostApplicationID hostWithDefaultStates = 2;

// A buffer that is too large gets the chunk as well, but only an exact one succeeds.
bool WriteChunk(const std::vector<std::uint8_t>& chunk, std::uint32_t size, std::uint8_t* buffer) {
    // In these cases the buffer isn't touched.
    if (chunk.empty() || chunk.size() > size || !buffer)
        return false;
    std::copy(chunk.begin(), chunk.end(), buffer);
    // A chunk of 100 bytes in a buffer of 120 is copied whole, yet the result is false.
    return chunk.size() == size;
}

std::span<const std::uint8_t> View(const std::uint8_t* chunk, std::uint32_t size) {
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

} // namespace

std::uint32_t Plugin::GetStateChunkSize() {
    // Kept so that GetStateChunk can still deliver a chunk of exactly this size.
    sizedChunk = BuildStateChunk();
    return static_cast<std::uint32_t>(sizedChunk.size());
}

std::uint32_t Plugin::GetAltStateChunkSize() {
    // Built afresh here and again when the chunk is fetched; nothing is kept in between.
    return static_cast<std::uint32_t>(EncodeStateChunk(Util::TypedDictionaryToJSON(BuildState(true))).size());
}

bool Plugin::GetStateChunk(std::uint32_t size, std::uint8_t* buffer) {
    // Comes before the chunk is built, so that what the transform does here gets into it.
    transform->OnBeforeStateSave();
    const auto chunk = BuildStateChunk();
    // A parameter may have moved since the host asked for the size.
    const bool hasMoved = chunk.size() != size && sizedChunk.size() == size;
    // If the host was told 500 bytes and the state now takes 503, the kept chunk of 500 is
    // written. Without a kept chunk of the right size, the new one goes to WriteChunk, which turns
    // down the mismatch.
    return WriteChunk(hasMoved ? sizedChunk : chunk, size, buffer);
}

bool Plugin::GetAltStateChunk(std::uint32_t size, std::uint8_t* buffer) {
    return WriteChunk(EncodeStateChunk(Util::TypedDictionaryToJSON(BuildState(true))), size, buffer);
}

Plugin::Chunk Plugin::BuildStateChunk() {
    // The last automation, too.
    transform->GetDSPSet().SyncParamsFromDSP();
    return EncodeStateChunk(Util::TypedDictionaryToJSON(BuildState(false)));
}

Util::TypedDictionary Plugin::BuildState(bool isAlternative) const {
    // Reads the UI side's values as they are: callers that want the latest automation bring it
    // over first.
    const auto& set = transform->GetDSPSet();
    Util::TypedDictionary state;
    state[dspStateKey].AssignDictionary(isAlternative ? DSP::CaptureDSPSetAltState(set)
                                                      : DSP::CaptureDSPSetState(set));
    state[contextStateKey].AssignDictionary(isAlternative ? context->GetAltState() : context->GetState());
    if (GetDefinition().savesSessionIdentity)
        state[sessionKey].AssignString(instanceID.ToString());
    state[majorVersionKey].AssignUInt(majorVersion);
    state[minorVersionKey].AssignUInt(minorVersion);
    // Only the normal state carries this mark. When it is read back as true, the context takes its
    // part as an alternative state.
    if (!isAlternative && VyxPluginCore::DetectHostApplication() == hostWithDefaultStates)
        state[defaultStateKey].AssignBool(IsInDefaultState());
    return state;
}

bool Plugin::SetStateChunk(std::uint32_t size, const std::uint8_t* chunk, std::uint32_t version) {
    const auto text = DecodeStateChunk(View(chunk, size));
    if (!text)
        return false;
    // An older chunk isn't parsed as JSON: its decoded bytes go to the transform's legacy reader.
    // If the current version is 10, a chunk of version 9 takes that way and one of version 10
    // doesn't.
    const bool isLegacy = version < GetStateVersion();
    const auto state = isLegacy ? std::nullopt : ParseState(*text);
    // Checked before anything is changed, so an unreadable chunk leaves the state and the editor
    // as they were.
    if (!isLegacy && !state)
        return false;

    sizedChunk.clear(); // holds what is replaced now
    if (editor->IsOpen())
        editor->GetWindow()->WillRestoreState();
    // Both guards also run when restoring fails, so each announcement gets its counterpart. They
    // run in reverse order: the context hears of the change first, then the window.
    const Util::ScopeGuard restored([this] {
        if (editor->IsOpen())
            editor->GetWindow()->DidRestoreState();
    });
    // The snapshot that TryToApplyState goes back to needs the audio side's latest values.
    transform->GetDSPSet().SyncParamsFromDSP();
    context->OnStateWillChange();
    const Util::ScopeGuard changed([this] { context->OnStateChanged(); });
    if (isLegacy) {
        if (!transform->LoadLegacyState({reinterpret_cast<const std::uint8_t*>(text->data()), text->size()},
                                        version))
            return false;
    } else if (!TryToApplyState(*state)) {
        return false;
    }
    // Reached only on success; a failed restore has returned above.
    stateWatch.OnStateRestored();
    transform->OnStateChanged();
    RefreshEditor();
    return true;
}

bool Plugin::TryToApplyState(const Util::TypedDictionary& state) {
    // Taken before the first change, since applying may throw halfway. It carries the current
    // major version, so going back to it uses the same path as any versioned state.
    const auto former = BuildState(false);
    try {
        ApplyState(state);
        return true;
    } catch (const std::exception& exception) {
        std::fprintf(stderr, "The state can't be restored: %s\n", exception.what());
        ApplyState(former);
        return false;
    }
}

void Plugin::ApplyState(const Util::TypedDictionary& state) {
    // Without a version, the whole dictionary is the DSP state, with no context part. With version
    // 1 the parts lie under their own keys.
    const auto version = state.GetUInt(majorVersionKey);
    if (!version)
        DSP::ApplyDSPSetState(transform->GetDSPSet(), state);
    else if (*version == majorVersion)
        ApplyVersionedState(state);
}

void Plugin::ApplyVersionedState(const Util::TypedDictionary& state) {
    // A part that is missing leaves its side unchanged.
    if (const auto* dspState = state.GetDictionary(dspStateKey))
        DSP::ApplyDSPSetState(transform->GetDSPSet(), *dspState);
    if (const auto* contextState = state.GetDictionary(contextStateKey)) {
        if (state.GetBool(defaultStateKey).value_or(false))
            context->SetAltState(*contextState);
        else
            context->SetState(*contextState);
    }
    // The same condition as for writing: a product that doesn't save the identity ignores one
    // found in the state.
    if (const auto session = state.GetString(sessionKey); session && GetDefinition().savesSessionIdentity)
        instanceID = Util::VyxUUID::FromText(*session);
}

std::optional<bool> Plugin::CompareStateChunk(std::uint32_t size, const std::uint8_t* chunk,
                                              float tolerance) {
    const auto text = DecodeStateChunk(View(chunk, size));
    const auto state = text ? ParseState(*text) : std::nullopt;
    // Nothing means that the chunk couldn't be read, as opposed to false for a comparison that was
    // made.
    if (!state)
        return {};
    // Takes the nested part from a state of version 1; otherwise the dictionary itself is compared
    // as the DSP state. The context's part plays no role.
    const auto* dspState =
        state->GetUInt(majorVersionKey) == majorVersion ? state->GetDictionary(dspStateKey) : nullptr;
    // Otherwise automation that hasn't reached the UI side yet would be missing from the
    // comparison.
    transform->GetDSPSet().SyncParamsFromDSP();
    return DSP::CompareDSPSetState(transform->GetDSPSet(), dspState ? *dspState : *state, tolerance);
}
