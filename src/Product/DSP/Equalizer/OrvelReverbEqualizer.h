// One of the two equalisers around the reverb: three bands for the user, and those it has learned.
#pragma once

#include "DSP/Element/ElementDispatcher.h"
#include "DSP/Shared/EqualizerIIR/EqualizerIIR.h"
#include "Product/DSP/Equalizer/LearnerProcessor.h"

#include <memory>
#include <span>
#include <vector>

namespace OrvelReverb {

class OrvelReverbEqualizer final : public DSP::ElementDispatcher {
public:
    enum class Type { Pre, Post };

    struct Options {
        Type type;
    };

    // Parameters, by index. Then come those of each band.
    enum Param : std::uint32_t {
        Bypass,
        GlobalBypass,
        LearnStateParam,
        LearnedBandsEnabled,
        LearnedBandsAmount,
        LearningProgress,
        GlobalParamCount
    };

    enum UserBandParam : std::uint32_t { UserGain, UserFrequency, UserQ, UserShape, UserParamCount };

    enum LearnedBandParam : std::uint32_t {
        LearnedEnable,
        LearnedGain,
        LearnedFrequency,
        LearnedQ,
        LearnedParamCount
    };

    static constexpr DSP::Shared::EqualizerIIR::BandRanges bandRanges{}; // of the bands' parameters
    static constexpr std::uint32_t userBandCount = 3;
    static constexpr std::uint32_t maxLearnedBands = 10;    // have parameters
    static constexpr std::uint32_t preLearnedBandCount = 4; // used by the equaliser before the reverb

    static constexpr std::uint32_t GetIndex(UserBandParam param, std::uint32_t band) {
        return GlobalParamCount + UserParamCount * band + param;
    }

    static constexpr std::uint32_t GetIndex(LearnedBandParam param, std::uint32_t band) {
        return GlobalParamCount + UserParamCount * userBandCount + LearnedParamCount * band + param;
    }

    struct NamedShape {
        const char* name;
        DSP::Shared::EqualizerIIR::BandShape shape;
    };

    // The shapes that a user's band can have, by the value of its UserShape.
    static std::span<const NamedShape> GetUserBandShapes(std::uint32_t band);

    // An unknown choice gives the fallbackShape.
    static DSP::Shared::EqualizerIIR::BandShape GetUserBandShape(std::uint32_t band, unsigned choice);

    OrvelReverbEqualizer(DSP::ElementHost* host, DSP::ChannelConfig config, String name,
                         const Options& options, float sampleRate);

    // The dry signal of the block that is processed next, for the learner. [audio thread]
    void SetDryInput(const DSP::MultichannelBufferView<const float>& block) { dryInput = block; }

    bool IsActive(DSP::ElementThreadID side) const override {
        return !GetParam<bool>(side, Bypass) && !GetParam<bool>(side, GlobalBypass);
    }

protected:
    void Reset() override;
    void ProcessImpl(std::uint32_t frames, float* const* channels) override;

private:
    using ParamList = DSP::ElementParamRegistrationData::List<OrvelReverbEqualizer>;
    using InnerParam = DSP::Shared::EqualizerIIR::EqualizerIIR::BandParam;

    static const ParamList& GetParamList();
    static void AddGlobalParams(ParamList& list);
    static void AddUserBandParams(ParamList& list, std::uint32_t band);
    static void AddLearnedBandParams(ParamList& list, std::uint32_t band);

    bool IsLearning() const;
    void Learn(std::uint32_t frames, float* const* channels);

    void OnBypassChanged(bool bypassed);
    void OnLearnStateChanged(LearnState state);
    void OnLearnedBandsEnabledChanged(bool enabled);
    void OnUserBandShapeChanged(std::uint32_t band, unsigned shape);
    void UpdateLearnedEnable(std::uint32_t band);
    void UpdateLearnedGain(std::uint32_t band);
    void TakeOverLearnedBands();

    // On the audio side.
    template <DSP::ParamValue T>
    T Get(std::uint32_t index) const {
        return GetParam<T>(DSP::ElementThreadID::Audio, index);
    }

    template <DSP::ParamValue T>
    void Set(std::uint32_t index, T value) {
        SetParam(DSP::ElementThreadID::Audio, index, value);
    }

    template <DSP::ParamValue T>
    void SetInner(InnerParam param, std::uint32_t band, T value) {
        equalizer.SetParam(DSP::ElementThreadID::Audio, equalizer.GetIndex(param, band), value);
    }

    // Has the UI side look at what has changed here.
    void Notify();

    DSP::Shared::EqualizerIIR::EqualizerIIR equalizer;
    std::unique_ptr<LearnerProcessor> learner;
    std::vector<LearnedBand> learnedBands; // as many as this equaliser learns
    DSP::MultichannelBufferView<const float> dryInput;
    bool resetPending = false; // once a bypass has faded in
};

} // namespace OrvelReverb
