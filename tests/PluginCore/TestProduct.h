// The smallest product: two gains in a row and a context that keeps one text.
#pragma once

#include "DSP/Set/LazyLoadingDSPSet.h"
#include "DSP/Set/Transform/StudioTransformBase.h"
#include "PluginCore/Context/ContextBase.h"
#include "PluginCore/Editor/EditorWindow.h"
#include "PluginCore/Plugin.h"
#include "support/GainElement.h"

#include <functional>
#include <stdexcept>
#include <utility>

namespace TestSupport {

// Stands in for a product's context and counts what is asked of it. The one text is the whole
// state, so a round trip through GetState and SetState shows in a single field.
class TestContext final : public Context::ContextBase {
public:
    using ContextBase::ContextBase;

    void OnPostInit(DSP::DSPSetBase&, Util::ConfigFile&) override { ++initialisations; }

    Util::TypedDictionary GetState() override {
        ++looks;
        return {{"Text", text}};
    }

    void SetState(const Util::TypedDictionary& state) override {
        // A state without "Text" gives "none", not the initial "fresh", so a restored empty state
        // differs from an untouched context. The assignment comes before the throw, so after a
        // refused state the field holds "unbearable".
        text = state.GetString("Text").value_or("none");
        if (text == "unbearable")
            throw std::runtime_error("Unbearable");
    }

    // Keeps bare pointers that it doesn't own, one for each call, so a canvas registered twice is
    // listed twice.
    void RegisterViews(UI::Canvas& editorCanvas) override { canvases.push_back(&editorCanvas); }

    int initialisations = 0;
    int looks = 0; // at the state
    std::vector<UI::Canvas*> canvases;
    String text = "fresh";
};

// Only made when the host gives a parent. At x there are x controls, up to 2.
class TestWindow final : public EditorWindow {
public:
    TestWindow(Plugin& owner, const EditorPlacement& wanted) : plugin(owner), placement(wanted) {}

    EditorPlacement GetPlacement() const override { return placement; }

    void* GetNativeView() const override { return placement.parentView; }

    void RenderNow() override {}

    void SetOrigin(std::int32_t, std::int32_t) override {}

    void SetSize(std::int32_t, std::int32_t) override {}

    bool DeliverKey(const HostRecords::KeyEvent& event) override { return event.value0 == 'a'; }

    bool DeliverMouse(const HostRecords::MouseEvent&) override { return false; }

    std::vector<Control> GetControlsAt(std::int32_t x, std::int32_t y) const override;

    void OnParametersRefreshed() override {
        ++refreshes;
        // The exchange empties onRefresh before the code runs. Code that causes another refresh is
        // therefore not entered again, and it may set a new onRefresh for the next time without
        // destroying itself while it runs.
        if (const auto code = std::exchange(onRefresh, nullptr))
            code();
    }

    void OnHostText(const String& newText) override { text = newText; }

    void OnProcessingActiveChangedImmediate(bool) override {
        // Unlike onRefresh this stays set, so it runs at each change.
        if (onProcessingChange)
            onProcessingChange();
    }

    int refreshes = 0;
    std::function<void()> onRefresh; // runs once
    std::function<void()> onProcessingChange;
    String text;

private:
    Plugin& plugin;
    EditorPlacement placement;
};

class TestTransform final : public DSP::StudioTransformBase {
public:
    explicit TestTransform(DSP::ElementHost* host);

    DSP::DSPSetBase& GetDSPSet() const override { return set; }

    // The cast is unchecked: the index must be that of a fixed element that really is a
    // GainElement.
    GainElement& GetGain(std::size_t index) { return static_cast<GainElement&>(*set.GetFixedElement(index)); }

    bool IncludesElement(DSP::ElementThreadID, const String& element) const override {
        return element != excluded;
    }

    using StudioTransformBase::SetLatency;

    // Together with OnAudioConfigurationChanged this records the first gain's sample rate twice,
    // once on each side of the change, so a test can see when the elements learn of it.
    void OnAudioConfigurationChanging() override { requests.push_back(GetGain(0).GetSampleRate()); }

    void OnAudioConfigurationChanged() override { requests.push_back(GetGain(0).GetSampleRate()); }

    void OnBlockBegin(std::uint32_t value, std::span<const std::uint8_t, 128> data) override {
        // Blocks with value 0 leave no entry. Otherwise value 5 with a first byte of 3 adds 8.
        if (value != 0)
            requests.push_back(value + data[0]);
    }

    std::uint32_t HandleRequest25(std::uint32_t value) override { return value + 1; }

    void HandleRequest26(float value) override { requests.push_back(value); }

    void HandleRequest27() override { requests.push_back(27); }

    bool HandleRequest28(Request28& request) override {
        request.answer = request.values[2];
        request.secondAnswer = static_cast<std::uint32_t>(request.value);
        // Returns the flag and clears it, so the same request handed in again gives false.
        return std::exchange(request.flag, false);
    }

    bool HandleRequest33(std::uint32_t value, std::uint64_t secondValue) override {
        // The shorter value is widened before the comparison, so 1 and 4294967297 differ although
        // their low 32 bits agree.
        return value == secondValue;
    }

    // The hooks above share this list, so its order is the order of their calls.
    std::vector<double> requests; // that have no answer
    String excluded;              // from latency and tail
    std::function<void()> onChunk;

    // The sample position that the elements see in each chunk.
    std::vector<std::optional<std::int64_t>> positions;

private:
    void ProcessAudio(std::uint32_t frames, float* const* channels) override;

    // Mutable because the const GetDSPSet hands out a reference through which the set can be
    // changed.
    mutable DSP::LazyLoadingDSPSet set;
};

} // namespace TestSupport
