/*
 * Wraps an inner equaliser of 13 bands and controls it through this element's own parameters.
 * Values that need no change are bound straight to the inner bands, while shapes, learned gains
 * and enables pass through callbacks that work out the inner value. LearnState is both a command
 * and a report: WaitingForAudio starts the learner, and Learn writes the learner's state back
 * after each block. On DidLearn the proposed bands are copied into the parameters, from where they
 * reach the inner equaliser like any other setting.
 */
#include "Product/DSP/Equalizer/OrvelReverbEqualizer.h"

#include "DSP/Element/ElementHost.h"
#include "DSP/Shared/EqualizerIIR/BandShape.h"
#include "Product/DSP/Equalizer/AutoCutLearner.h"
#include "Product/DSP/Equalizer/UnmaskLearner.h"

#include <fmt/format.h>

#include <utility>

namespace OrvelReverb {

namespace {

using DSP::ElementParamRegistrationData::BoolParamData;
using DSP::ElementParamRegistrationData::EnumParamData;
using DSP::ElementParamRegistrationData::FloatParamData;
using DSP::ElementParamRegistrationData::ParamBinding;
using DSP::Shared::EqualizerIIR::BandShape;
using Equalizer = OrvelReverbEqualizer;
using enum DSP::ParamPersistence;

// Room for userBandCount + maxLearnedBands, 3 + 10. It must grow with them, since the learned
// parameters are bound to inner bands up to number 13.
constexpr std::uint32_t innerBandCount = 13;

struct UserBand {
    float frequency;
    std::vector<Equalizer::NamedShape> shapes;
};

// Presets hold the shapes' texts, and projects their numbers: none may change, and new ones go to the end.
const UserBand& GetUserBand(std::uint32_t band) {
    // Static, so that the spans given out by GetUserBandShapes stay valid. A shape's place in its
    // list is the value of the band's shape parameter.
    static const UserBand bands[] = {
        {100, {{"Low Shelf", BandShape::LowShelf}, {"High Pass", BandShape::FlatHighPass}}},
        {11000, {{"High Shelf", BandShape::HighShelf}, {"Low Pass", BandShape::FlatLowPass}}},
        {2000, {{"Bell", BandShape::ProportionalBell}}},
    };
    return bands[band];
}

std::vector<String> GetShapeNames(std::uint32_t band) {
    std::vector<String> names;
    for (const auto& shape : GetUserBand(band).shapes)
        names.emplace_back(shape.name);
    return names;
}

// The format comes in as a variable, so it can't be checked at compile time: its one placeholder
// must suit an integer. "Band {} Gain" and 4 give "Band 4 Gain".
String GetBandID(const char* format, std::uint32_t band) {
    return String(fmt::format(fmt::runtime(format), band));
}

std::unique_ptr<LearnerProcessor> MakeLearner(Equalizer::Type type, DSP::ChannelConfig config,
                                              float sampleRate) {
    if (type == Equalizer::Type::Pre)
        return std::make_unique<AutoCutLearner>(DSP::GetChannelCount(config), sampleRate);
    return std::make_unique<UnmaskLearner>(sampleRate);
}

} // namespace

// The type is settled here for good: it selects the learner and the size of learnedBands, 4 before
// the reverb and 10 after it. The loops over learned bands go by that size.
OrvelReverbEqualizer::OrvelReverbEqualizer(DSP::ElementHost* host, DSP::ChannelConfig config, String name,
                                           const Options& options, float sampleRate)
    : ElementDispatcher(host, std::move(name), config, ElementImpl::Options{}, sampleRate),
      equalizer(host, sampleRate, config, {.bandCount = innerBandCount}),
      learner(MakeLearner(options.type, config, sampleRate)),
      learnedBands(options.type == Type::Pre ? preLearnedBandCount : maxLearnedBands) {
    AddChild(equalizer);
    RegisterParams(*this, GetParamList());
    CommitParamRegistrations();
    // The user's bands have no enable parameter, so they are switched on once here. Those of the
    // learned bands are left to UpdateLearnedEnable.
    for (std::uint32_t band = 0; band < userBandCount; ++band)
        SetInner(InnerParam::Enable, band, true);
    using Inner = DSP::Shared::EqualizerIIR::EqualizerIIR;
    // The inner bypass stays off, because IsActive decides from the two bypass parameters of this
    // element.
    equalizer.SetParam(DSP::ElementThreadID::Audio, Inner::GetIndex(Inner::Param::Bypass), false);
    EnableDryPath(true);
}

std::span<const Equalizer::NamedShape> OrvelReverbEqualizer::GetUserBandShapes(std::uint32_t band) {
    return GetUserBand(band).shapes;
}

// Only the choice is checked, so the band must be below userBandCount. Band 2 has a single shape:
// choice 0 gives the bell, and 1 the fallback.
BandShape OrvelReverbEqualizer::GetUserBandShape(std::uint32_t band, unsigned choice) {
    const auto& shapes = GetUserBand(band).shapes;
    return choice < shapes.size() ? shapes[choice].shape : DSP::Shared::EqualizerIIR::fallbackShape;
}

// Built once and shared by all instances of both types, so callbacks get their equaliser as an
// argument and capture at most a band number. The order of the list must match GetIndex: 6 global
// parameters, then 4 for each user band, then 4 for each learned one. The gain of learned band 2
// is thus at 6 + 4 * 3 + 4 * 2 + 1 = 27.
const OrvelReverbEqualizer::ParamList& OrvelReverbEqualizer::GetParamList() {
    static const ParamList params = [] {
        ParamList list;
        AddGlobalParams(list);
        for (std::uint32_t band = 0; band < userBandCount; ++band)
            AddUserBandParams(list, band);
        for (std::uint32_t band = 0; band < maxLearnedBands; ++band)
            AddLearnedBandParams(list, band);
        return list;
    }();
    return params;
}

// The order here must be that of the enum Param, whose values serve as indices.
void OrvelReverbEqualizer::AddGlobalParams(ParamList& list) {
    const auto onBypass = [](Equalizer& self, bool bypassed) { self.OnBypassChanged(bypassed); };
    list.push_back(BoolParamData<Equalizer>{.id = "Bypass", .apply = onBypass});
    list.push_back(
        BoolParamData<Equalizer>{.id = "GlobalBypass", .apply = onBypass, .info = {.persistence = None}});
    // The names must follow the order of LearnState, since the number is cast to it. The state
    // isn't kept: applying a stored DidLearn would copy the bands of a learner that has heard
    // nothing over the stored ones.
    list.push_back(EnumParamData<Equalizer>{
        .id = "LearnState",
        .apply = [](Equalizer& self, unsigned state) { self.OnLearnStateChanged(LearnState{state}); },
        .info = {.persistence = None},
        .valueNames = {"NotLearned", "WaitingForAudio", "Learning", "DidLearn", "CouldNotLearn"}});
    list.push_back(
        BoolParamData<Equalizer>{.id = "LearnedBandsEnabled", .apply = [](Equalizer& self, bool enabled) {
                                     self.OnLearnedBandsEnabledChanged(enabled);
                                 }});
    // The new amount is read back by UpdateLearnedGain, so the callback ignores its argument and
    // just recalculates each band in use.
    list.push_back(FloatParamData<Equalizer>{.id = "LearnedBandsAmount",
                                             .apply =
                                                 [](Equalizer& self, float) {
                                                     for (std::uint32_t i = 0; i < self.learnedBands.size();
                                                          ++i)
                                                         self.UpdateLearnedGain(i);
                                                 },
                                             .defaultValue = 100,
                                             .info = {.label = "%"},
                                             .range = {0, 200}});
    list.push_back(
        FloatParamData<Equalizer>{.id = "LearningProgress", .info = {.persistence = None}, .range = {0, 1}});
}

// The bands of the inner equaliser are counted from 1: first the user's, then the learned ones.
void OrvelReverbEqualizer::AddUserBandParams(ParamList& list, std::uint32_t band) {
    // The ids of the inner bands count from 1, while SetInner counts from 0: user band 0 is bound
    // to "Band 1 Gain" here but is band 0 there.
    const auto bind = [band](const char* inner) -> std::vector<ParamBinding<Equalizer, float>> {
        return {{[](Equalizer& self) { return &self.equalizer; }, GetBandID(inner, band + 1)}};
    };
    list.push_back(FloatParamData<Equalizer>{.id = GetBandID("User Band {} Gain", band),
                                             .bindings = bind("Band {} Gain"),
                                             .info = {.label = "dB"},
                                             .range = bandRanges.gain});
    list.push_back(FloatParamData<Equalizer>{.id = GetBandID("User Band {} Frequency", band),
                                             .bindings = bind("Band {} Frequency"),
                                             .defaultValue = GetUserBand(band).frequency,
                                             .info = {.label = "Hz"},
                                             .range = bandRanges.frequency});
    list.push_back(FloatParamData<Equalizer>{.id = GetBandID("User Band {} Q", band),
                                             .bindings = bind("Band {} Q"),
                                             .defaultValue = 0.707f,
                                             .range = bandRanges.quality});
    // Needs a callback instead of a binding, because the choice is a place in this band's own list
    // and not the inner equaliser's number for the shape.
    list.push_back(EnumParamData<Equalizer>{
        .id = GetBandID("User Band {} Shape", band),
        .apply = [band](Equalizer& self, unsigned shape) { self.OnUserBandShapeChanged(band, shape); },
        .valueNames = GetShapeNames(band)});
}

void OrvelReverbEqualizer::AddLearnedBandParams(ParamList& list, std::uint32_t band) {
    // Learned band 0 is bound to inner "Band 4", and learned band 9 to "Band 13".
    const auto bind = [band](const char* inner) -> std::vector<ParamBinding<Equalizer, float>> {
        return {
            {[](Equalizer& self) { return &self.equalizer; }, GetBandID(inner, userBandCount + band + 1)}};
    };
    // Enable and gain aren't bound directly, since each depends on a second parameter:
    // LearnedBandsEnabled for the one and LearnedBandsAmount for the other.
    list.push_back(
        BoolParamData<Equalizer>{.id = GetBandID("Learned Band {} Enable", band),
                                 .apply = [band](Equalizer& self, bool) { self.UpdateLearnedEnable(band); }});
    list.push_back(
        FloatParamData<Equalizer>{.id = GetBandID("Learned Band {} Gain", band),
                                  .apply = [band](Equalizer& self, float) { self.UpdateLearnedGain(band); },
                                  .info = {.label = "dB"},
                                  .range = bandRanges.gain});
    list.push_back(FloatParamData<Equalizer>{.id = GetBandID("Learned Band {} Frequency", band),
                                             .bindings = bind("Band {} Frequency"),
                                             .defaultValue = 1000,
                                             .info = {.label = "Hz"},
                                             .range = bandRanges.frequency});
    list.push_back(FloatParamData<Equalizer>{.id = GetBandID("Learned Band {} Q", band),
                                             .bindings = bind("Band {} Q"),
                                             .defaultValue = 0.707f,
                                             .range = bandRanges.quality});
}

void OrvelReverbEqualizer::Notify() { GetElementHost()->RequestHostParameterRefresh(); }

// Asks the parameter and not the learner. Setting it to NotLearned therefore stops the learning,
// though the learner keeps its own state until the next start clears it.
bool OrvelReverbEqualizer::IsLearning() const {
    const LearnState state{Get<unsigned>(LearnStateParam)};
    return state == LearnState::WaitingForAudio || state == LearnState::Learning;
}

// Serves both bypass parameters. The reset is only noted here and done in ProcessImpl when the
// output is fully dry, as the equaliser can still be heard during the fade. A bypass also breaks
// off learning.
void OrvelReverbEqualizer::OnBypassChanged(bool bypassed) {
    if (!bypassed)
        return;
    resetPending = true;
    if (IsLearning()) {
        Set(LearnStateParam, unsigned(LearnState::NotLearned));
        Notify();
    }
}

void OrvelReverbEqualizer::OnLearnStateChanged(LearnState state) {
    switch (state) {
    case LearnState::WaitingForAudio:
        // Must come before StartLearning: clearing puts the learner back to NotLearned, so in the
        // other order it would ignore the audio.
        learner->ClearLearnState();
        // The new bands are to be heard as they were learned, not scaled by an amount chosen for
        // earlier ones.
        Set(LearnedBandsAmount, 100.0f);
        Notify();
        learner->StartLearning();
        break;
    case LearnState::Learning:
        Set(LearningProgress, 0.0f);
        Notify();
        break;
    case LearnState::DidLearn:
        // The values are taken over before the bands are switched on, so that enabling them
        // doesn't bring back the former ones.
        TakeOverLearnedBands();
        Set(LearnedBandsEnabled, true);
        Notify();
        break;
    // Nothing is undone for NotLearned and CouldNotLearn: the learned bands keep their parameters.
    default: break;
    }
}

void OrvelReverbEqualizer::TakeOverLearnedBands() {
    for (std::uint32_t i = 0; i < learnedBands.size(); ++i) {
        Set(GetIndex(LearnedEnable, i), learnedBands[i].enabled);
        Set(GetIndex(LearnedGain, i), learnedBands[i].gain);
        Set(GetIndex(LearnedFrequency, i), learnedBands[i].frequency);
        Set(GetIndex(LearnedQ, i), learnedBands[i].q);
    }
}

// Switching off leaves each band's own parameters alone, so switching on again restores them. It
// also ends a learning that is under way, which would otherwise enable the bands again on
// finishing.
void OrvelReverbEqualizer::OnLearnedBandsEnabledChanged(bool enabled) {
    for (std::uint32_t i = 0; i < learnedBands.size(); ++i)
        UpdateLearnedEnable(i);
    if (!enabled)
        Set(LearnStateParam, unsigned(LearnState::NotLearned));
    Notify();
}

void OrvelReverbEqualizer::OnUserBandShapeChanged(std::uint32_t band, unsigned shape) {
    SetInner(InnerParam::Shape, band, unsigned(GetUserBandShape(band, shape)));
    Notify();
}

void OrvelReverbEqualizer::UpdateLearnedEnable(std::uint32_t band) {
    // There are parameters for ten bands in both types, but the equaliser before the reverb uses
    // four. For the others a value is kept without any effect.
    if (band >= learnedBands.size())
        return;
    SetInner(InnerParam::Enable, userBandCount + band,
             Get<bool>(LearnedBandsEnabled) && Get<bool>(GetIndex(LearnedEnable, band)));
    Notify();
}

// The amount scales the decibels.
void OrvelReverbEqualizer::UpdateLearnedGain(std::uint32_t band) {
    if (band >= learnedBands.size())
        return;
    // A learned gain of -2 dB becomes -3 dB at 150 %, and 0 dB at 0 %.
    SetInner(InnerParam::Gain, userBandCount + band,
             Get<float>(GetIndex(LearnedGain, band)) * (Get<float>(LearnedBandsAmount) * 0.01f));
    Notify();
}

// Clears the filters' state, and what a listening learner has gathered, so that sound from before
// the gap doesn't mix with what follows. The time already learned still counts in AutoCutLearner.
void OrvelReverbEqualizer::Reset() {
    equalizer.ResetProcessingState();
    if (learner->IsListening())
        learner->ResetAnalysis();
    Notify();
}

void OrvelReverbEqualizer::ProcessImpl(std::uint32_t frames, float* const* channels) {
    // The inner equaliser is skipped while its output can't be heard. The exchange lets the reset
    // run once for each request instead of in every block.
    if (IsFullyDry()) {
        if (std::exchange(resetPending, false))
            Reset();
        return;
    }
    // Must come first: the equaliser works in place, and the learner has to hear its input.
    if (IsLearning())
        Learn(frames, channels);
    equalizer.Process(frames, channels);
}

void OrvelReverbEqualizer::Learn(std::uint32_t frames, float* const* channels) {
    using View = DSP::MultichannelBufferView<float>;
    // Without channels the view is empty, in which AutoCutLearner finds nothing audible, so it
    // goes on waiting.
    const auto channelCount = channels ? GetChannelCount() : 0;
    learner->Process({View(channelCount, frames, channels), dryInput});
    const auto state = learner->GetLearnState();
    // The bands must be copied before LearnState is set below, because its callback reads them
    // from learnedBands.
    if (state == LearnState::DidLearn)
        learner->CopyLearnedBands(learnedBands);
    // The block that finishes the pass is left out, as AutoCutLearner has by then put its count
    // back to zero.
    if (state == LearnState::Learning)
        Set(LearningProgress, learner->GetLearningProgress());
    Set(LearnStateParam, unsigned(state));
    Notify();
}

} // namespace OrvelReverb
