// A unit of audio processing as the rest of the program sees it.
#pragma once

#include "DSP/Element/ChannelConfig.h"
#include "DSP/Element/DSPCommandMailbox.h"
#include "DSP/Element/ElementThreadID.h"
#include "DSP/Element/Params/ElementParam.h"
#include "DSP/Element/Params/ParamValue.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Types.h"

#include <any>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace Controller {
class ControllerSet;
class KVCObject;
} // namespace Controller

namespace DSP {

class ElementHost;
class ElementParamData;
class Region;
class RenderJob;
struct ParamInfo;

// Made, configured and destroyed by any thread that holds the UI side's locks; processed on the audio thread.
class Element : public DSPCommandMailbox, public noncopyable {
public:
    class ParamVisitor {
    public:
        virtual ~ParamVisitor() = default;
        virtual void VisitFloat(const String& id, const ElementParam<float>& param) = 0;
        virtual void VisitBool(const String& id, const ElementParam<bool>& param) = 0;
        virtual void VisitEnum(const String& id, const ElementParamEnum& param) = 0;
    };

    using NameMap = std::map<String, Controller::KVCObject*>;

    ~Element() override;

    // Emitted while the element is being destroyed.
    Connectable<>& GetDestroyedSignal() { return destroyed; }

    virtual const String& GetName() const = 0;
    virtual ElementHost* GetElementHost() const = 0;
    virtual Element* GetParent() const = 0; // null for a top-level element
    virtual std::uint32_t GetChildCount() const = 0;
    virtual Element* GetChild(std::uint32_t index) const = 0; // null beyond the last

    // Audio configuration. Changing it takes no lock, so the element mustn't be processed meanwhile.
    virtual float GetSampleRate() const = 0;
    virtual ChannelConfig GetChannelConfig() const = 0;
    virtual std::uint32_t GetChannelCount() const = 0;
    virtual std::uint32_t GetPathCount() const = 0;

    virtual bool CanChangeAudioConfiguration() const { return false; }

    virtual void SetAudioConfiguration(float sampleRate, ChannelConfig config) = 0;

    // In samples.
    virtual std::uint32_t GetLatency(ElementThreadID side) const = 0;
    virtual std::uint32_t GetMaxLatency() const = 0;
    virtual std::uint32_t GetTailSamples(ElementThreadID side) const = 0;

    // What an element may report about itself. Nothing in this program asks for it.
    virtual bool IsReady() const { return true; }

    virtual bool IsAvailable() const { return true; }

    virtual std::optional<String> GetStatusText() const { return {}; }

    virtual std::optional<String> GetSecondaryStatusText() const { return {}; }

    virtual void Trigger() = 0;

    // False while the element is bypassed: its meters then deliver nothing, and any dry path is faded in.
    virtual bool IsActive(ElementThreadID) const { return true; }

    // Processes in place; each channel has an array of its own. Without frames or channels it only runs the
    // queued commands.
    virtual void Process(std::uint32_t frames, float* const* channels) = 0;
    virtual void ProcessPath(std::uint32_t path, std::uint32_t frames, float* const* channels) = 0;
    // These wait for a block that is running.
    virtual void ResetProcessingState() = 0;
    virtual void ResetStreams() = 0;
    virtual void ForceReset() = 0; // even if nothing has been processed since the last reset
    // Processes regions of stored audio on the calling thread, while blocks wait. False when the job has
    // failed or has been cancelled.
    virtual bool RenderOffline(RenderJob& job) = 0;
    // What RenderOffline will change for each region, transitions included: first and last frame of the
    // source. The minimum is above the maximum for a region that the source doesn't reach.
    virtual std::vector<value_range<std::uint64_t>>
    GetRegionCrossovers(const std::shared_ptr<const Region>& regions, std::uint64_t sourceLength) const = 0;

    // The dry signal, aligned to the element's latency, that a bypassed element gives out. Top-level
    // elements only.
    virtual void EnableDryPath(bool enable) = 0;
    // The scratch memory that one block of the maximum size takes, in bytes.
    virtual std::uint32_t GetProcessingMemorySize() const = 0;

    // Runs commands that have come back, and, while no audio runs, those that wait. [main thread, idle pass]
    virtual void ProcessReturnedCommands() = 0;

    // Parameters. [main thread]
    virtual void SyncParamsFromDSP() = 0; // brings over what has changed on the audio side
    virtual std::uint32_t GetParamCount() const = 0;
    virtual const ElementParamTable& GetParamTable() const = 0;
    virtual ParamValueVariant GetParamByName(ElementThreadID side, const String& id) const = 0;
    virtual void SetParamByName(ElementThreadID side, const String& id, const ParamValueVariant& value) = 0;
    // Sends the UI side's value although it hasn't changed: the audio side may be changing it right now.
    virtual void ResendParam(const String& id) = 0;
    virtual ParamInfo& GetParamInfo(const String& id) = 0;
    virtual Controller::ControllerSet* GetControllerSet() = 0;
    void VisitParams(ParamVisitor& visitor) const; // in the order of their IDs

    // Call these around bulk changes; they nest.
    virtual void BeginParamChanges() = 0;
    virtual void EndParamChanges() = 0;
    virtual std::uint32_t GetParamChangeDepth() const = 0;

    // The values of the saved parameters that are not at their default; choices by name.
    void CollectChangedParams(std::map<String, float>& floats, std::map<String, bool>& bools,
                              std::map<String, String>& enumTexts) const;

    // Saved state beside the parameters, and the upgrade of what an older version has saved.
    virtual std::uint32_t GetParamVersion() const { return 0; }

    virtual void UpgradeParamData(ElementParamData&) {}

    virtual bool HasExtraState() const { return false; }

    virtual std::uint32_t GetExtraStateSize() const { return 0; }

    virtual void WriteExtraState(std::span<std::uint8_t>) const {}

    virtual std::uint32_t GetDefaultExtraStateSize() const { return GetExtraStateSize(); }

    virtual void WriteDefaultExtraState(std::span<std::uint8_t>) const {}

    virtual void ApplyExtraState(std::span<const std::uint8_t>) {}

    // Objects that the element offers by name to the rest of the program.
    virtual const NameMap& GetNameMap() const { return nameMap; }

    // A number of frames that meters add to their time stamps.
    void SetTimeStampOffset(std::uint32_t value) { timeStampOffset = value; }

    std::uint32_t GetTimeStampOffset() const { return timeStampOffset; }

protected:
    Element() = default;

    std::map<String, std::any> ownedEntries; // whatever has to live as long as the element
    NameMap nameMap;

private:
    Signal<> destroyed;
    std::uint32_t timeStampOffset = 0;
};

} // namespace DSP
