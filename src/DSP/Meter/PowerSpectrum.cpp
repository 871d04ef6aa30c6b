// Parameters, mixing and delivery of the power spectrum meter.
#include "DSP/Meter/PowerSpectrum.h"

#include "DSP/Element/ElementHost.h"
#include "DSP/Primitives/MonoMix.h"
#include "Platform/Math/VectorMath.h"
#include "VyxBase/Util/Decibels.h"

#include <algorithm>

namespace DSP::Meter {

// Turns each block into one power spectrum: the channels are mixed into a mono buffer, scaled by
// the input gain and analysed, and the outcome is copied into a result on the stream. The
// constructor ties the block size to the hop of the analysis, on which both the buffer and the
// timing of the results rest. While nobody subscribes and the mode does not force it, no block
// gets as far as the analysis.
PowerSpectrum::PowerSpectrum(ElementHost* host, ChannelConfig config, String name, float sampleRate)
    : ElementDispatcher(host, std::move(name), config, {}, sampleRate),
      analysis(sampleRate),
      mono(analysis.GetHopSize()),
      stream(*this, "Power Spectrum Stream") {
    nameMap[stream.GetName()] = &stream;
    // The mono buffer has room for one hop only, and the analysis is given no length, so a block
    // has to be one hop.
    SetFixedBlockSize(analysis.GetHopSize());
    RegisterParams(*this, GetParams());
    CommitParamRegistrations();
}

const ElementParamRegistrationData::List<PowerSpectrum>& PowerSpectrum::GetParams() {
    using namespace ElementParamRegistrationData;
    // One table serves all instances, hence the self argument. Its order has to match Param.
    static const List<PowerSpectrum> params{
        FloatParamData<PowerSpectrum>{.id = "Input Gain",
                                      .apply =
                                          [](PowerSpectrum& self, float decibels) {
                                              self.inputGain =
                                                  static_cast<float>(Util::FromDecibels(decibels));
                                          },
                                      .range = {-100, 12}},
        // Whoever needs the spectrum switches it on each time, so no state keeps it.
        EnumParamData<PowerSpectrum>{.id = "Compute power spectrum mode",
                                     .value = &PowerSpectrum::computeMode,
                                     .info = {.persistence = ParamPersistence::None},
                                     .valueNames = {"Only compute power spectrum when meters are active",
                                                    "Always compute power spectrum"}},
    };
    return params;
}

void PowerSpectrum::ProcessImpl(std::uint32_t frames, float* const* channels) {
    if (computeMode == whileSubscribed && !stream.HasSubscribers()) {
        // Only the first idle block clears the analysis; those after it do nothing. Without this,
        // the first spectrum after a pause could mix audio from both sides of the gap.
        if (hasHistory)
            analysis.Reset();
        hasHistory = false;
        return;
    }
    hasHistory = true;
    MixToMono({GetChannelCount(), frames, channels}, mono.data());
    VectorMath::Scale(mono.data(), inputGain, mono.data(), frames);
    analysis.Process(mono.data());
    // A result has room for 8193 bins. A larger spectrum is still computed and can be read through
    // GetPower, but is not sent.
    if (GetPower().size() <= PowerSpectrumResult::maxBins)
        Publish();
}

void PowerSpectrum::Publish() {
    stream.Produce([this](PowerSpectrumResult& result) {
        const auto power = GetPower();
        std::copy(power.begin(), power.end(), result.fPower.begin());
        // Entries from here on are not written, so readers have to stop at uBins.
        result.uBins = static_cast<std::uint32_t>(power.size());
        result.uNumSamples = analysis.GetHopSize();
        const auto position = GetElementHost()->GetSamplePosition();
        // Only the low 32 bits survive: 4294967301 becomes 5.
        result.nSampleIdx =
            position ? static_cast<std::int32_t>(*position + GetElementHost()->GetBlockOffset()) : -1;
    });
}

void PowerSpectrum::Reset() { analysis.Reset(); }

} // namespace DSP::Meter
