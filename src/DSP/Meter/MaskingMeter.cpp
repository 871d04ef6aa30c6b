// Parameters, streams and collision statistics of the masking meter.
#include "DSP/Meter/MaskingMeter.h"

#include "DSP/Meter/MaskingThresholds.h"
#include "DSP/Primitives/Filter/SmoothingCoefficient.h"

#include <algorithm>
#include <numeric>

namespace DSP::Meter {

namespace {

// Runs the masking analysis in small steps between two pairs of spectra and publishes the outcome.
// SetSpectra stores a pair, the next ProcessImpl starts its analysis, and Advance takes one of
// three steps for each quarter of a hop that has passed. The last step hands the levels, the
// averages and the collision counts to their streams, all with the time at which the analysis
// began. Parameters act directly on the core, the counters and the smoothers, or are read when the
// next results are published.
constexpr float longestHoldTime = 10000; // ms

// Rounds down: 2000 ms at 48000 Hz with a hop of 512 are 187.5 frames and give 187. Times shorter
// than a hop give 0. The result has to fit into 16 bits.
std::uint16_t ToFrames(float milliseconds, float sampleRate, std::uint32_t hopSize) {
    return static_cast<std::uint16_t>(milliseconds * sampleRate * 0.001f / float(hopSize));
}

// Speech counts more than what lies below and above it.
float WeightOf(float frequency) {
    // The weight is 1.5 from 300 to 4500 Hz and 1 below 250 and above 5000 Hz, with straight
    // slopes in between; 275 Hz gets 1.25.
    const float rise = std::clamp((frequency - 250) / 50, 0.0f, 1.0f);
    const float fall = std::clamp((frequency - 4500) / 500, 0.0f, 1.0f);
    return 1 + 0.5f * (rise - fall);
}

} // namespace

// MakeRoom asks the core for its number of bands, so the core must be initialised before the
// streams.
MaskingMeter::MaskingMeter(ElementHost* host, ChannelConfig config, String name, std::uint32_t fftSize,
                           std::uint32_t analysisHop, float sampleRate,
                           const std::function<void()>& onFirstUse)
    : ElementDispatcher(host, std::move(name), config, {}, sampleRate),
      hopSize(analysisHop),
      core(sampleRate, fftSize, hopSize),
      sourceSpectrum(fftSize / 2 + 1),
      maskerSpectrum(fftSize / 2 + 1),
      aboveThreshold(std::min<std::size_t>(core.GetBandCount(), maskingThresholds.size())),
      collisions(core.GetBandCount()),
      sourceStream(*this, "Source Loudness", MakeRoom<LoudnessResult>()),
      partialStream(*this, "Source Partial Loudness", MakeRoom<LoudnessResult>()),
      maskingStream(*this, "Masking Amount", MakeRoom<LoudnessResult>()),
      collisionStream(*this, "Masking Collisions", MakeRoom<CollisionResult>()),
      partialAverage{.delegate{*this, "Source Partial Loudness Average"}},
      sourceAverage{.delegate{*this, "Source Specific Loudness Average"}},
      maskerAverage{.delegate{*this, "Masker Specific Loudness Average"}} {
    collisionCounters.reserve(core.GetBandCount());
    // Each counter gets room for the longest hold time now, so a later change of the time needs no
    // memory.
    for (std::uint32_t b = 0; b < core.GetBandCount(); ++b)
        collisionCounters.emplace_back(ToFrames(longestHoldTime, sampleRate, hopSize));

    // The map keeps the addresses of the streams, which therefore must not move while the meter
    // lives.
    const auto offer = [&](auto&... streams) {
        ((nameMap[streams.GetName()] = &streams), ...);
        (streams.OnFirstUse(onFirstUse), ...);
    };
    offer(sourceStream, partialStream, maskingStream, collisionStream, partialAverage.delegate,
          sourceAverage.delegate, maskerAverage.delegate);
    RegisterParams(*this, GetParams());
    CommitParamRegistrations();
}

const ElementParamRegistrationData::List<MaskingMeter>& MaskingMeter::GetParams() {
    using namespace ElementParamRegistrationData;
    using Enum = EnumParamData<MaskingMeter>;
    using Bool = BoolParamData<MaskingMeter>;
    using Float = FloatParamData<MaskingMeter>;
    using Times = MaskingAnalysisCore::SmoothingTimes;

    // Each of these parameters writes one field of the shared times and then passes on all four.
    // The value must be stored before it is applied, as the argument itself is ignored.
    const auto smoothingTime = [](const char* id, float Times::* time, float maximum) {
        return Float{
            .id = id,
            .value = [time](MaskingMeter& self) -> float& { return self.smoothingTimes.*time; },
            .apply = [](MaskingMeter& self, float) { self.core.SetSmoothingTimes(self.smoothingTimes); },
            .defaultValue = Times().*time,
            .range = {0.001f, maximum}};
    };
    // Needs nothing to apply it, as ScalePartialLevel reads the range afresh for each result.
    const auto scaleEnd = [](const char* id, float value_range<float>::* end, float defaultValue) {
        return Float{.id = id,
                     .value = [end](MaskingMeter& self) -> float& { return self.partialScale.*end; },
                     .defaultValue = defaultValue,
                     .range = {0, 60}};
    };
    // In the order of Param.
    static const List<MaskingMeter> params{
        Enum{.id = "Masking Mode",
             .apply = [](MaskingMeter& self,
                         unsigned mode) { self.core.SetOutput(MaskingAnalysisCore::Output{mode}); },
             .defaultValue = 2,
             .valueNames = {"Transient", "Sustained", "Hybrid"}},
        smoothingTime("Fast Smoothing Speed Attack", &Times::fastAttack, 0.5f),
        smoothingTime("Fast Smoothing Speed Release", &Times::fastRelease, 3),
        smoothingTime("Slow Smoothing Speed Attack", &Times::slowAttack, 1),
        smoothingTime("Slow Smoothing Speed Release", &Times::slowRelease, 3),
        Float{.id = "Collision Sensitivity", .value = &MaskingMeter::sensitivity, .range = {-1, 1}},
        Float{.id = "Collision Peak Hold Time [ms]",
              .apply = [](MaskingMeter& self, float time) { self.SetHoldTime(time); },
              .defaultValue = 2000,
              .range = {-1, longestHoldTime}},
        Bool{.id = "Clear Collisions On Toggle",
             .apply = [](MaskingMeter& self, bool) { self.ClearCollisions(); }},
        Float{.id = "Clear Collisions For Single Band On Toggle",
              .apply =
                  [](MaskingMeter& self, float band) {
                      // The band arrives as a float and is checked before the conversion, since
                      // the range goes far beyond the number of bands. Numbers without a band are
                      // ignored, and 2.7 means band 2.
                      if (band >= 0 && band < float(self.collisionCounters.size()))
                          self.collisionCounters[std::size_t(band)].Clear();
                  },
              .range = {0, 10000}},
        Enum{.id = "Partial Loudness Averaging Mode",
             .value = &MaskingMeter::partialAveragingMode,
             .valueNames = {"Max", "Average", "Weighted Average"}},
        Float{.id = "Loudness Averaging Smoothing Time",
              .apply =
                  [](MaskingMeter& self, float time) {
                      // At 48000 Hz with a hop of 480, half a second is 50 frames. All three
                      // averages share the result.
                      const float frames = time * self.GetSampleRate() / float(self.hopSize);
                      for (auto* stream : {&self.partialAverage, &self.sourceAverage, &self.maskerAverage})
                          stream->smoother.coefficient = ToSmoothingCoefficient(frames);
                  },
              .defaultValue = 0.5f,
              .range = {0.1f, 10}},
        Bool{.id = "Scale Partial Loudness Average", .value = &MaskingMeter::scalesPartialLoudness},
        scaleEnd("Minimum for Partial Loudness Average Scale", &value_range<float>::minimum, 11),
        scaleEnd("Maximum for Partial Loudness Average Scale", &value_range<float>::maximum, 25),
    };
    return params;
}

template <typename Result>
std::function<void(Result&)> MaskingMeter::MakeRoom() const {
    // Publish copies into the results without resizing them, and relies on this for their size.
    // The count is captured by value, so the function does not refer to the meter.
    return [count = core.GetBandCount()](Result& result) { result.values.resize(count); };
}

// First lets a whole hop pass, which is enough for all three steps, so an analysis under way is
// finished before its spectra are overwritten. Both inputs need at least fftSize / 2 + 1 values.
void MaskingMeter::SetSpectra(std::span<const float> source, std::span<const float> masker) {
    Advance(hopSize);
    std::copy_n(source.begin(), sourceSpectrum.size(), sourceSpectrum.begin());
    std::copy_n(masker.begin(), maskerSpectrum.size(), maskerSpectrum.begin());
    hasNewSpectra = true;
}

bool MaskingMeter::HasSubscribers() const {
    return sourceStream.HasSubscribers() || partialStream.HasSubscribers() ||
           maskingStream.HasSubscribers() || collisionStream.HasSubscribers() ||
           partialAverage.delegate.HasSubscribers() || sourceAverage.delegate.HasSubscribers() ||
           maskerAverage.delegate.HasSubscribers();
}

// Only starts an analysis, and does nothing in blocks without new spectra. The time is taken here
// because the results are published some steps later but belong to this block.
void MaskingMeter::ProcessImpl(std::uint32_t, float* const*) {
    if (!std::exchange(hasNewSpectra, false))
        return;
    nextStep = Step::HearSource;
    unusedFrames = 0;
    analysisTime = ResultBase::GetTimeOfBlock(*this);
}

void MaskingMeter::Advance(std::uint32_t frames) {
    const auto stepFrames = hopSize / 4;
    // With a hop of 512, a step is due every 128 frames, so 300 frames take two steps and leave 44
    // for the next call. The third is done after 384, before the next hop. For a hop below 4 the
    // step length is 0 and all steps follow at once; the check for None ends the loop.
    for (unusedFrames += frames; nextStep != Step::None && unusedFrames >= stepFrames;
         unusedFrames -= stepFrames)
        TakeStep();
}

void MaskingMeter::TakeStep() {
    // Clears the next step beforehand, so that the analysis ends after Compare, which sets no
    // other.
    switch (std::exchange(nextStep, Step::None)) {
    case Step::HearSource:
        core.HearSource(sourceSpectrum);
        nextStep = Step::HearMasker;
        break;
    case Step::HearMasker:
        core.HearMasker(maskerSpectrum);
        nextStep = Step::Compare;
        break;
    case Step::Compare:
        core.Compare();
        Publish();
        break;
    case Step::None: break;
    }
}

void MaskingMeter::Publish() {
    PublishAverages();
    const auto publish = [this](auto& stream, std::span<const float> values) {
        stream.Produce([&](auto& result) {
            result.time = analysisTime;
            std::copy(values.begin(), values.end(), result.values.begin());
        });
    };
    publish(maskingStream, core.GetMasking());
    publish(partialStream, core.GetPartialLevel());
    publish(sourceStream, core.GetSourceLevel());
    // Has to come before its stream is published, as it fills the values. It runs for every
    // analysis, so the counters miss no frame.
    CountCollisions();
    publish(collisionStream, collisions);
}

template <typename GetLoudness, typename Scale>
void MaskingMeter::AverageStream::Publish(std::int64_t time, GetLoudness getLoudness, Scale scale) {
    // Averaging and smoothing happen within the callback, so they cost nothing if the delegate
    // does not call it. The smoothing works on sone, and only the smoothed value is turned into
    // phon and scaled.
    delegate.Produce([&](SingleValueResult& result) {
        result.time = time;
        smoother.Update(getLoudness());
        result.value = scale(MaskingAnalysisCore::ToPhon(smoother.value));
    });
}

void MaskingMeter::PublishAverages() {
    const auto asItIs = [](float phon) { return phon; };
    // Only this average obeys the averaging mode and the scale; the other two are plain means in
    // phon.
    partialAverage.Publish(
        analysisTime, [this] { return AverageBands(core.GetPartialLoudness(), partialAveragingMode); },
        [this](float phon) { return ScalePartialLevel(phon); });
    sourceAverage.Publish(
        analysisTime, [this] { return AverageBands(core.GetSourceLoudness(), average); }, asItIs);
    // The masker's loudness is computed inside the function passed on, and so only when the
    // average asks for it.
    maskerAverage.Publish(
        analysisTime, [this] { return AverageBands(core.ComputeMaskerLoudness(), average); }, asItIs);
}

float MaskingMeter::AverageBands(std::span<const float> loudness, unsigned mode) const {
    const auto count = float(loudness.size());
    // Needs at least one band, as the largest element of an empty range cannot be read.
    if (mode == highest)
        return *std::max_element(loudness.begin(), loudness.end());
    if (mode == average)
        return std::accumulate(loudness.begin(), loudness.end(), 0.0f) / count;
    float sum = 0;
    for (std::size_t b = 0; b < loudness.size(); ++b)
        sum += loudness[b] * WeightOf(float(b) / (count - 1) * GetSampleRate() / 2);
    return sum / count;
}

float MaskingMeter::ScalePartialLevel(float phon) const {
    const auto [minimum, maximum] = partialScale;
    if (!scalesPartialLoudness)
        return phon;
    // Maps the range to 0 to 100: from 11 to 25 phon, a level of 18 gives 50. Equal ends would
    // divide by zero and give 0 instead. With the minimum above the maximum, the scale runs
    // backwards.
    return minimum == maximum ? 0 : std::clamp((phon - minimum) / (maximum - minimum) * 100, 0.0f, 100.0f);
}

// Bands collide where the masking has a local peak above its threshold.
void MaskingMeter::CountCollisions() {
    const auto masking = core.GetMasking();
    for (std::size_t b = 0; b < aboveThreshold.size(); ++b) {
        // A sensitivity of 0 leaves the threshold as it is, -1 doubles it, and 1 brings it down to
        // the tiny lower limit.
        const float threshold = std::max(maskingThresholds[b] * (1 - sensitivity), 1e-10f);
        // Everything below its threshold gets the same small value, so that differences down there
        // cannot form a peak. With a threshold of 5, a masking of 3 gives 0.0001 and one of 8
        // gives 3.
        aboveThreshold[b] = std::max(masking[b] - threshold, 0.0001f);
    }
    for (std::size_t b = 0; b < collisions.size(); ++b) {
        // The first and last band lack a neighbour and never collide, nor do two equal bands side
        // by side. Bands without a threshold do not collide either.
        const bool collides = b > 0 && b + 1 < aboveThreshold.size() &&
                              aboveThreshold[b] > aboveThreshold[b - 1] &&
                              aboveThreshold[b] > aboveThreshold[b + 1];
        // Bands without a collision are pushed as well, because their older collisions have to
        // leave the window.
        collisions[b] = float(collisionCounters[b].Push(collides));
    }
}

// Any negative time means no window, so collisions add up until they are cleared. Setting a window
// clears the counters too, so each change of the time starts the counts afresh.
void MaskingMeter::SetHoldTime(float milliseconds) {
    const bool forEver = milliseconds < 0;
    for (auto& counter : collisionCounters)
        counter.SetWindow(forEver ? std::optional<std::uint16_t>()
                                  : ToFrames(milliseconds, GetSampleRate(), hopSize));
    if (forEver)
        core.ResetSmoothers();
}

// Keeps the hold time. Unlike clearing a single band, it also sets the smoothed masking back to
// zero, which all bands share in one pair of smoothers.
void MaskingMeter::ClearCollisions() {
    for (auto& counter : collisionCounters)
        counter.Clear();
    core.ResetSmoothers();
}

// Drops the remaining steps of an analysis under way, so nothing of it is published. The collision
// counters keep their counts.
void MaskingMeter::Reset() {
    nextStep = Step::None;
    core.Reset();
    for (auto* stream : {&partialAverage, &sourceAverage, &maskerAverage})
        stream->smoother.Reset();
}

} // namespace DSP::Meter
