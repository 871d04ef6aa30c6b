#include "PluginCore/Audio/MusicalTime.h"

#include <cmath>

namespace {

template <typename T>
std::optional<T> If(bool valid, T value) {
    return valid ? std::optional<T>(value) : std::nullopt;
}

} // namespace

MusicalTime::Block::Block(MusicalTime& owner, const HookMusicalContext* context) : time(owner) {
    if (context)
        time.context = *context;
    time.advanced = 0;
}

void MusicalTime::Advance(std::uint32_t frames) { advanced += frames; }

std::optional<std::int64_t> MusicalTime::GetSamplePosition() const {
    if (!context || !context->samplePositionValid)
        return {};
    return std::llround(context->samplePosition + advanced);
}

std::uint32_t MusicalTime::GetTransportCode() const {
    return context && context->transportCode < 5 ? context->transportCode : 0;
}

DSP::PlaybackInfo MusicalTime::GetPlaybackInfo() const {
    const auto code = GetTransportCode();
    return {If(code != 0, code == 2 || code == 3), GetSamplePosition()};
}

std::optional<double> MusicalTime::GetTempo() const {
    return context ? If(context->tempo > 0 && std::isfinite(context->tempo), context->tempo) : std::nullopt;
}

std::optional<DSP::TimeSignature> MusicalTime::GetTimeSignature() const {
    if (!context || context->signatureNumerator == 0 || context->signatureDenominator == 0)
        return {};
    return DSP::TimeSignature{context->signatureNumerator, context->signatureDenominator};
}

std::optional<double> MusicalTime::GetSamplesToNextBeat(float sampleRate) const {
    if (!context)
        return {};
    if (context->samplesToNextBeatValid)
        return context->samplesToNextBeat;
    const auto tempo = GetTempo();
    if (!context->samplePositionValid || !tempo)
        return {};
    const double beat = sampleRate * 60.0 / *tempo;
    const double sinceBeat = std::fmod(context->samplePosition, beat);
    // The position is negative while the host counts in.
    return sinceBeat > 0 ? beat - sinceBeat : -sinceBeat;
}

DSP::HostTimeValues MusicalTime::GetValues() const {
    if (!context)
        return {};
    const auto& from = *context;
    return {If(from.value40Valid, from.value40),      If(from.value56Valid, from.value56),
            If(from.value64Valid, from.value64),      If(from.value80Valid, from.value80),
            If(from.flag104Valid, from.flag104 != 0), If(from.value112Valid, from.value112),
            If(from.value120Valid, from.value120)};
}
