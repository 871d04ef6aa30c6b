// Computes the loss of loudness from two spectra.
#include "DSP/Meter/MaskingAnalysisCore.h"

#include "DSP/Primitives/Filter/SmoothingCoefficient.h"
#include "DSP/Primitives/Levels/PiecewiseLinearTable.h"

#include <algorithm>
#include <mutex>

namespace DSP::Meter {

namespace {

// Tells by how many phon a masker lowers each band of a source. The spectra become excitations,
// these become loudness in sone with and without the masker, and the table below turns both into
// levels. Their difference passes through a fast and a slow smoother, and the selected output ends
// up in the masking. The steps share their buffers, so each pair of spectra has to go through
// HearSource, HearMasker and Compare once.
const PiecewiseLinearTable soneToPhon({{0, 0},          {0.0011f, 0},    {0.0018f, 1},   {0.0028f, 2},
                                       {0.0044f, 3},    {0.0065f, 4},    {0.0088f, 5},   {0.017f, 7.5f},
                                       {0.029f, 10},    {0.07f, 15},     {0.142f, 20},   {0.255f, 25},
                                       {0.422f, 30},    {0.662f, 35},    {0.997f, 40},   {1.461f, 45},
                                       {2.098f, 50},    {2.97f, 55},     {4.166f, 60},   {5.813f, 65},
                                       {8.102f, 70},    {11.326f, 75},   {15.98f, 80},   {22.929f, 85},
                                       {33.216f, 90},   {48.242f, 95},   {70.362f, 100}, {103.274f, 105},
                                       {152.776f, 110}, {227.855f, 115}, {341.982f, 120}});

std::vector<float> CentresOf(const Psychoacoust& model) {
    std::vector<float> centres;
    for (const auto& band : model.MakeBarkBands())
        centres.push_back(band.centreHz);
    return centres;
}

// Makes a view with a single channel.
MultichannelBufferView<const float> View(std::span<const float> values) {
    const float* const channel = values.data();
    return {1, static_cast<std::uint32_t>(values.size()), &channel};
}

MultichannelBufferView<float> View(std::vector<float>& values) {
    float* const channel = values.data();
    return {1, static_cast<std::uint32_t>(values.size()), &channel};
}

} // namespace

// The masker starts as a copy of the source model, so the tables are needed only once. All buffers
// get their size here, which lets the frames run without allocating.
MaskingAnalysisCore::MaskingAnalysisCore(float sampleRate, std::uint32_t fftSize, std::uint32_t hopSize)
    : framesPerSecond(sampleRate / float(hopSize)),
      source(MakeModel(sampleRate, fftSize, hopSize)),
      masker(source),
      loudness(CentresOf(source)) {
    for (auto* values : {&fast.states, &slow.states, &maskerExcitation, &maskerLoudness, &sourceLoudness,
                         &partialLoudness, &sourceLevel, &partialLevel, &masking})
        values->resize(GetBandCount());
    SetSmoothingTimes({});
}

// Keeps the latest model, as its tables take long to compute and all instances need the same ones.
Psychoacoust MaskingAnalysisCore::MakeModel(float sampleRate, std::uint32_t fftSize, std::uint32_t hopSize) {
    static std::mutex mutex;
    static Psychoacoust latest;
    const Psychoacoust::Settings settings{
        .sampleRate = sampleRate, .blockSize = hopSize, .fftSize = fftSize, .lowFrequencySpreading = true};
    // Held until the returned copy is made, so another thread cannot set up the shared model for
    // other settings in the meantime.
    const std::lock_guard lock(mutex);
    if (latest.GetSettings() != settings)
        latest.Setup(settings);
    return latest;
}

// Converts seconds to frames first: at 48000 Hz with a hop of 480 there are 100 frames per second,
// and 0.022 s become 2.2 frames. The states stay, so a change does not make the masking jump.
void MaskingAnalysisCore::SetSmoothingTimes(const SmoothingTimes& times) {
    const auto coefficient = [this](float time) { return ToSmoothingCoefficient(time * framesPerSecond); };
    fast.attack = coefficient(times.fastAttack);
    fast.release = coefficient(times.fastRelease);
    slow.attack = coefficient(times.slowAttack);
    slow.release = coefficient(times.slowRelease);
}

void MaskingAnalysisCore::Analyze(std::span<const float> sourcePower, std::span<const float> maskerPower) {
    HearSource(sourcePower);
    HearMasker(maskerPower);
    Compare();
}

// Leaves the excitation in the buffer for the loudness, which holds no loudness until Compare has
// run.
void MaskingAnalysisCore::HearSource(std::span<const float> power) {
    source.Process(View(power), View(sourceLoudness));
}

void MaskingAnalysisCore::HearMasker(std::span<const float> power) {
    masker.Process(View(power), View(maskerExcitation));
}

void MaskingAnalysisCore::Compare() {
    // Has to come first, as it needs the source's excitation, which the next call overwrites with
    // the loudness. For the same reason Compare must not run twice on one spectrum.
    computePartialLoudness(loudness, View(sourceLoudness), View(maskerExcitation), View(partialLoudness));
    computeSpecificLoudness(loudness, View(sourceLoudness), View(sourceLoudness));

    std::transform(sourceLoudness.begin(), sourceLoudness.end(), sourceLevel.begin(), ToPhon);
    std::transform(partialLoudness.begin(), partialLoudness.end(), partialLevel.begin(), ToPhon);
    // A source of 60 phon that drops to 45 beside the masker gives 15. A gain in level counts as
    // 0.
    for (std::size_t b = 0; b < masking.size(); ++b)
        // What is hardly audible by itself cannot be masked.
        masking[b] = sourceLevel[b] > 2.125f ? std::max(0.0f, sourceLevel[b] - partialLevel[b]) : 0;
    // Both smoothers follow every frame, whichever is put out, so a switch of output finds them up
    // to date. They must read the raw difference before the output replaces it in the same buffer.
    fast.Follow(masking);
    slow.Follow(masking);
    if (output == Output::Larger)
        std::transform(fast.states.begin(), fast.states.end(), slow.states.begin(), masking.begin(),
                       [](float a, float b) { return std::max(a, b); });
    else
        std::ranges::copy((output == Output::Fast ? fast : slow).states, masking.begin());
}

// Computed on demand, as Compare does not need it. The excitation is kept, so repeated calls for
// one frame give the same result.
std::span<const float> MaskingAnalysisCore::ComputeMaskerLoudness() {
    computeSpecificLoudness(loudness, View(maskerExcitation), View(maskerLoudness));
    return maskerLoudness;
}

void MaskingAnalysisCore::Smoother::Follow(std::span<const float> input) {
    // With a state of 10, an input of 20 and an attack of 0.5, the new state is 15; a coefficient
    // of 1 jumps to the input.
    for (std::size_t b = 0; b < states.size(); ++b)
        states[b] += (input[b] - states[b]) * (input[b] > states[b] ? attack : release);
}

// The masking itself keeps its last values until the next Compare.
void MaskingAnalysisCore::ResetSmoothers() {
    std::fill(fast.states.begin(), fast.states.end(), 0.0f);
    std::fill(slow.states.begin(), slow.states.end(), 0.0f);
}

void MaskingAnalysisCore::Reset() {
    source.Reset();
    masker.Reset();
    ResetSmoothers();
}

// The table maps 2.098 sone to 50 phon, for example, and is read only for positive loudness.
float MaskingAnalysisCore::ToPhon(float sone) { return sone > 0 ? soneToPhon(sone) : 0; }

} // namespace DSP::Meter
