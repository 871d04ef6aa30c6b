// The state that a host keeps in its project: elements, context and identity of one instance.
#pragma once

#include "PluginCore/Context/HistoryDelegate.h"
#include "PluginCore/State/StateWatch.h"
#include "VyxBase/Util/TypedDictionary.h"
#include "VyxBase/Util/VyxUUID.h"

#include <optional>
#include <vector>

class Plugin;

// [main thread]
class PluginState final : public Util::HistoryDelegate {
public:
    using Chunk = std::vector<std::uint8_t>;

    explicit PluginState(Plugin& owner) : plugin(owner) {}

    // For the host, and whoever keeps a history.
    std::uint32_t GetStateChunkSize() override;
    std::uint32_t GetAltStateChunkSize() override;
    std::uint32_t GetStateVersion() const override;
    bool GetStateChunk(std::uint32_t size, std::uint8_t* buffer) override;
    bool GetAltStateChunk(std::uint32_t size, std::uint8_t* buffer) override;
    bool SetStateChunk(std::uint32_t size, const std::uint8_t* chunk, std::uint32_t version) override;
    void RefreshEditor() override;
    // Nothing for a chunk that can't be read.
    std::optional<bool> CompareStateChunk(std::uint32_t size, const std::uint8_t* chunk, float tolerance);

    // Around a change that rebuilds elements. The host isn't concerned.
    Chunk Capture();
    void Reapply(const Chunk& chunk);

    void OnHiddenParamChanged() { watch.OnHiddenParamChanged(); }

    // Whether the host should hear that there is something new to save. Asked in each idle pass.
    bool TakeChange();

private:
    Util::TypedDictionary Build(bool isAlternative) const;
    bool TryToApply(const Util::TypedDictionary& state); // all of it or nothing
    void Apply(const Util::TypedDictionary& state);
    void ApplyVersioned(const Util::TypedDictionary& state);

    Plugin& plugin;
    Util::VyxUUID instanceID = Util::VyxUUID::MakeRandom();
    Chunk sizedChunk; // the one whose size the host was last told
    StateWatch watch;
};
