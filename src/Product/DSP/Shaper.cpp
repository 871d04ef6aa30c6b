/*
 * Drives a transient shaper whose settings are either fixed in a table or derived from one
 * percentage. The constructor applies the table and registers the parameters; a change of the
 * amount goes through its apply function to SetAmount, which spreads it over several settings of
 * the shaper. In each block the shaper either processes the audio or, once only the dry signal is
 * left, skips it. A global bypass requests a reset that waits for that moment.
 */
#include "Product/DSP/Shaper.h"

#include "DSP/Element/ElementHost.h"

#include <utility>
#include <variant>

namespace OrvelReverb {

namespace {

using DSP::ElementThreadID;
using DSP::Shared::TransientShaper::TransientShaper;

// What the product has decided once and for all.
struct FixedSetting {
    TransientShaper::Param param;
    DSP::ParamValueVariant value;
};

constexpr FixedSetting fixedSettings[] = {
    {TransientShaper::MinTransience, 1.0f},
    {TransientShaper::MaxTransience, 2.0f},
    {TransientShaper::MinSustain, 0.3f},
    {TransientShaper::MaxSustain, 1.0f},
    {TransientShaper::TransientFastAttack, 5.0f},
    {TransientShaper::TransientFastRelease, 30.0f},
    {TransientShaper::TransientSlowAttack, 100.0f},
    {TransientShaper::UseSustainOverlap, true},
    {TransientShaper::EnvelopeDetectionMode, 1u}, // peak hold
    {TransientShaper::PostGainShaping, true},
    {TransientShaper::TransientSlowRelease, 300.0f},
    {TransientShaper::PeakHoldTime, 0.05f},
    {TransientShaper::SustainOverlap, 3.2f},
    {TransientShaper::SustainSlowRelease, 100.0f},
};

} // namespace

Shaper::Shaper(DSP::ElementHost* host, DSP::ChannelConfig config, String name, float sampleRate)
    : ElementDispatcher(host, std::move(name), config, Options{}, sampleRate),
      shaper(host, sampleRate, config) {
    AddChild(shaper);
    // The values have different types, float, bool and unsigned, and visit passes each on as the
    // type it was stored with.
    for (const auto& [param, value] : fixedSettings)
        std::visit([&, index = param](auto typed) { shaper.SetParam(ElementThreadID::Audio, index, typed); },
                   value);
    host->RequestHostParameterRefresh();
    RegisterParams(*this, GetParamList());
    CommitParamRegistrations();
    EnableDryPath(true);
}

const DSP::ElementParamRegistrationData::List<Shaper>& Shaper::GetParamList() {
    using namespace DSP::ElementParamRegistrationData;
    using enum DSP::ParamPersistence;
    // The order is that of the enum Param, through which values are read by index. The global
    // bypass can only set the pending reset; releasing it doesn't take the request back.
    static const List<Shaper> params{
        BoolParamData<Shaper>{.id = "Bypass", .defaultValue = true},
        BoolParamData<Shaper>{
            .id = "GlobalBypass",
            .apply = [](Shaper& self, bool bypassed) { self.shaperResetPending |= bypassed; },
            .info = {.persistence = None}},
        FloatParamData<Shaper>{.id = "Amount",
                               .apply = [](Shaper& self, float percent) { self.SetAmount(percent); },
                               .defaultValue = 100,
                               .info = {.label = "%"},
                               .range = {0, 100}},
    };
    return params;
}

void Shaper::SetAmount(float percent) {
    const float part = percent / 100;
    // At 100 % the attack gain is 1.9, the release shape 140 * 1.9 / 15 = 17.7 and the sustain
    // gain -9.6; at 0 % all of them are 0.
    const float attack = 1.9f * part;
    const auto set = [this](TransientShaper::Param param, float value) {
        shaper.SetParam(ElementThreadID::Audio, param, value);
    };
    set(TransientShaper::AttackGain, attack);
    set(TransientShaper::PostShapeAttack, 0);
    set(TransientShaper::PostShapeRelease, 140 * attack / 15);
    set(TransientShaper::SustainGain, -9.6f * part);
    if (NotifiesHost())
        GetElementHost()->RequestHostParameterRefresh();
}

void Shaper::ProcessImpl(std::uint32_t frames, float* const* channels) {
    if (!IsFullyDry()) {
        shaper.Process(frames, channels);
        return;
    }
    // A reset while the shaper can still be heard fading out would cut it off, so it waits for the
    // first fully dry block. The exchange makes it happen once per request.
    if (std::exchange(shaperResetPending, false))
        shaper.ForceReset();
    shaper.Skip(frames, channels);
}

} // namespace OrvelReverb
