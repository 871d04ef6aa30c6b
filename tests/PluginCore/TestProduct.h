// The smallest product: two gains in a row and a context that keeps one text.
#pragma once

#include "DSP/Set/LazyLoadingDSPSet.h"
#include "DSP/Set/Transform/StudioTransformBase.h"
#include "PluginCore/Context/ContextBase.h"
#include "support/GainElement.h"

#include <stdexcept>

namespace TestSupport {

class TestContext final : public Context::ContextBase {
public:
    using ContextBase::ContextBase;

    void OnPostInit(DSP::DSPSetBase&, Util::ConfigFile&) override { ++initialisations; }

    Util::TypedDictionary GetState() override { return {{"Text", text}}; }

    void SetState(const Util::TypedDictionary& state) override {
        text = state.GetString("Text").value_or("none");
        if (text == "unbearable")
            throw std::runtime_error("Unbearable");
    }

    int initialisations = 0;
    String text = "fresh";
};

class TestTransform final : public DSP::StudioTransformBase {
public:
    explicit TestTransform(DSP::ElementHost* host);

    DSP::DSPSetBase& GetDSPSet() const override { return set; }

    GainElement& GetGain(std::size_t index) { return static_cast<GainElement&>(*set.GetFixedElement(index)); }

    // As the elements see it in each chunk.
    std::vector<std::optional<std::int64_t>> positions;

private:
    void ProcessAudio(std::uint32_t frames, float* const* channels) override;

    mutable DSP::LazyLoadingDSPSet set;
};

} // namespace TestSupport
