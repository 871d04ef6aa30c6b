/*
 * Runs sound through a row of bands, one after another, whose filters are designed ahead on the UI
 * side where possible. A change there that affects a design makes a ChangeCommand, which carries
 * the new value and the finished designs to the audio side. Before a block is filtered,
 * UpdateBands designs what didn't arrive or no longer fits, and UpdateFilters hands new designs to
 * the filters. BandDesignKey ties this together: equal keys mean that a design can be used as it
 * is. Each side has its own values, designs and designer.
 */
#include "DSP/Shared/EqualizerIIR/EqualizerIIR.h"

#include "Controller/ControllerSet.h"
#include "DSP/Element/DSPCommand.h"
#include "DSP/Primitives/BadSamples.h"
#include "DSP/Primitives/Filter/SVFIIRFilter.h"
#include "DSP/Primitives/Filter/SmoothIIRFilter.h"
#include "DSP/Primitives/FilterDesign/IIRDesignSet.h"

#include <algorithm>
#include <array>
#include <functional>
#include <optional>

namespace DSP::Shared::EqualizerIIR {

namespace {

// Bounds the stack buffers in Process: 128 doubles take 1 KiB per channel.
constexpr std::uint32_t chunkFrames = 128;

EqualizerIIR::ControllerSetFactory controllerSetFactory = nullptr;

struct BandDesign {
    std::optional<BandDesignKey> key;
    SectionCoefficients coefficients;
};

struct Band {
    // Room for the shape with the most sections, six, lets a band change shape later without new
    // filters.
    Band(std::uint32_t channels, float sampleRate)
        : filter(channels, SectionCoefficients::maxSections, sampleRate),
          saturator(channels, SectionCoefficients::maxSections, sampleRate) {}

    void Reset() {
        filter.Reset();
        saturator.Reset();
    }

    // Has the filters glide to the design, or to nothing while the band is off.
    void UpdateFilters() {
        // A band that is off wants no design but keeps its latest, so turning it on again needs no
        // new one if the settings are the same.
        const auto wanted = settings.enabled ? design.key : std::nullopt;
        if (installed == wanted)
            return;
        installed = wanted;
        // A named object, because GetSections is deleted for temporaries; its count of 0 makes the
        // span empty.
        const SectionCoefficients off;
        const auto sections = (wanted ? design.coefficients : off).GetSections();
        // Both get each new design, though only one of them runs, so that switching saturation
        // finds the other up to date.
        filter.SetCoefficients(sections);
        saturator.SetCoefficients(sections);
    }

    bool IsTransparent() const { return !settings.saturationEnabled && filter.IsTransparent(); }

    void Process(std::uint32_t frames, double* const* channels) {
        if (!settings.saturationEnabled) {
            if (!filter.IsTransparent())
                filter.Process(frames, channels);
            return;
        }
        // An amount of 2 with asymmetry 0.25 passes 1.5 and 2; asymmetry 0 makes both equal, and 1
        // makes the first 0. The clamps keep both from going negative.
        const float amount = std::max(settings.saturationAmount, 0.0f);
        saturator.SetSaturation(std::max((1 - settings.saturationAsymmetry) * amount, 0.0f), amount);
        saturator.Process(frames, channels);
    }

    BandSettings settings;
    BandDesign design;                      // the latest
    std::optional<BandDesignKey> installed; // what the filters glide to
    SmoothIIRFilter filter;
    SVFIIRFilter saturator; // stands in for the filter while the band saturates
};

std::vector<String> getShapeNames() {
    std::vector<String> names;
    for (const auto& shape : bandShapes)
        names.emplace_back(shape.name);
    return names;
}

} // namespace

// The members from bypass to audioDesigner belong to the audio side, the last two to the UI side.
// The initialisers of the designers read options, so it has to be declared before them.
struct EqualizerIIR::Impl : Platform::InLargePages {
    Impl(EqualizerIIR& element, const Options& elementOptions);

    void RegisterParams();
    template <ParamValue T>
    std::function<void(T)> PostsDesigns(std::uint32_t paramIndex, T& audioSideValue, std::uint32_t firstBand,
                                        std::uint32_t bandCount);

    value_range<float> GetQualityRange(std::uint32_t band) const;
    void Design(std::uint32_t band, const BandDesignKey& key, IIRDesign& designer, BandDesign& design) const;

    // On the UI side: the design that belongs to the values there.
    const BandDesign& GetUIDesign(std::uint32_t band);

    // On the audio side.
    BandDesignKey GetKey(const Band& band) const;
    void UpdateBands();
    void Process(std::uint32_t frames, float* const* channels);

    EqualizerIIR& self;
    const Options options;

    bool bypass = true;
    float boostFlattenGain = 100;
    float narrowWidenQ = 100;
    std::vector<Band> bands;
    const std::shared_ptr<IIRDesign> audioDesigner;

    std::vector<BandDesign> uiDesigns;
    const std::shared_ptr<IIRDesign> uiDesigner;
};

namespace {

BandDesignKey makeKey(float boostFlattenGain, float narrowWidenQ, const BandSettings& settings) {
    // Unknown shape numbers become the fallback on both sides alike, so 25 and 18 give the same
    // key.
    return {boostFlattenGain,   narrowWidenQ,  ToBandShape(settings.shape),
            settings.frequency, settings.gain, settings.quality};
}

} // namespace

// Carries a value to the audio side together with the designs of the bands that it changes.
template <ParamValue T>
class EqualizerIIR::ChangeCommand final : public DSPCommand {
public:
    ChangeCommand(Impl& equalizer, std::uint32_t paramIndex, T& audioSideValue, T newValue,
                  std::uint32_t firstChangedBand, std::uint32_t changedBandCount)
        : impl(equalizer),
          pending(equalizer.self.GetPendingCount(paramIndex)),
          target(audioSideValue),
          value(newValue),
          firstBand(firstChangedBand) {
        // The slow work happens here, on the UI side. GetUIDesign reads the values there, so they
        // must already include the new one for the keys to match in Execute.
        designs.reserve(changedBandCount);
        for (std::uint32_t i = 0; i < changedBandCount; ++i)
            designs.push_back(impl.GetUIDesign(firstBand + i));
        pending.Raise();
    }

    bool Execute() override {
        // GetKey reads this value through the band or the equaliser, so it has to change before
        // the comparison.
        target = value;
        for (std::uint32_t i = 0; i < designs.size(); ++i) {
            // If the owner has changed the band on this side meanwhile, UpdateBands designs it.
            Band& band = impl.bands[firstBand + i];
            if (designs[i].key == impl.GetKey(band))
                band.design = designs[i];
        }
        pending.Lower();
        return false;
    }

private:
    // These refer into the equaliser, which must outlive any command that is still waiting.
    Impl& impl;
    PendingCount& pending;
    T& target;
    const T value;
    const std::uint32_t firstBand;
    std::vector<BandDesign> designs;
};

// Runs while the element's impl pointer is still null, so it may call the base class but nothing
// that goes through impl, such as GetBandCount.
EqualizerIIR::Impl::Impl(EqualizerIIR& element, const Options& elementOptions)
    : self(element),
      options(elementOptions),
      audioDesigner(options.designSet ? options.designSet->GetAudioDesign(element.GetSampleRate())
                                      : std::make_shared<IIRDesign>(element.GetSampleRate())),
      uiDesigns(elementOptions.bandCount),
      uiDesigner(options.designSet ? options.designSet->GetUIDesign(element.GetSampleRate())
                                   : std::make_shared<IIRDesign>(element.GetSampleRate())) {
    bands.reserve(options.bandCount); // the parameters point into them
    for (std::uint32_t b = 0; b < options.bandCount; ++b)
        bands.emplace_back(element.GetChannelCount(), element.GetSampleRate());
}

value_range<float> EqualizerIIR::Impl::GetQualityRange(std::uint32_t band) const {
    // A list that doesn't have one range per band is ignored, and all bands get the common range.
    const auto& ranges = options.bandQualityRanges;
    return ranges.size() == options.bandCount ? ranges[band] : options.qualityRange;
}

template <ParamValue T>
std::function<void(T)> EqualizerIIR::Impl::PostsDesigns(std::uint32_t paramIndex, T& audioSideValue,
                                                        std::uint32_t firstBand, std::uint32_t bandCount) {
    // Takes audioSideValue by reference, because the command has to write to the original. The
    // setter may not outlive this Impl.
    return [=, this, &audioSideValue](T value) {
        self.PostCommand(
            new ChangeCommand<T>(*this, paramIndex, audioSideValue, value, firstBand, bandCount));
    };
}

void EqualizerIIR::Impl::RegisterParams() {
    // Both percentages are part of each band's key, so one move designs all bands: with 8 bands,
    // up to 8 designs on the UI side.
    const auto registerGlobal = [this](Param param, const char* id, float& value) {
        const auto index = GetIndex(param);
        self.RegisterParam(index, id, {0, 200}, 100, &value, {},
                           PostsDesigns(index, value, 0, options.bandCount));
    };
    registerGlobal(Param::BoostFlattenGain, "Boost/Flatten Gain", boostFlattenGain);
    registerGlobal(Param::NarrowWidenQ, "Narrow/Widen Q", narrowWidenQ);
    // ProcessImpl skips the filters while bypassed. Without the reset, what they held at that
    // moment would sound when processing resumes.
    self.RegisterParam(GetIndex(Param::Bypass), "Bypass", true, &bypass, [this](bool bypassed) {
        if (bypassed)
            self.Reset();
    });

    const auto shapeNames = getShapeNames();
    const value_range<unsigned> shapeRange{0, static_cast<unsigned>(bandShapes.size()) - 1};
    const BandSettings initial;
    for (std::uint32_t b = 0; b < options.bandCount; ++b) {
        BandSettings& settings = bands[b].settings;
        // Bands count from 0 in the code and from 1 in the ids: band 0 has "Band 1 Gain".
        const auto id = [b](const char* format) { return String(format).Arg(String::FromUnsigned(b + 1)); };
        const auto registerFloat = [&](BandParam param, const char* format, float BandSettings::* field,
                                       value_range<float> range, bool changesDesign) {
            const auto index = self.GetIndex(param, b);
            Setter<float> uiApply;
            // Stays empty for fields outside the key, such as the saturation amounts, because they
            // need no design.
            if (changesDesign)
                uiApply = PostsDesigns(index, settings.*field, b, 1);
            self.RegisterParam(index, id(format), range, initial.*field, &(settings.*field), {}, uiApply);
        };
        registerFloat(BandParam::Frequency, "Band %1 Frequency", &BandSettings::frequency,
                      options.frequencyRange, true);
        registerFloat(BandParam::Gain, "Band %1 Gain", &BandSettings::gain, options.gainRange, true);
        registerFloat(BandParam::Quality, "Band %1 Q", &BandSettings::quality, GetQualityRange(b), true);
        // Posts no design either: the key leaves out enabled, and UpdateFilters looks at it
        // whenever the bands are updated.
        self.RegisterParam(self.GetIndex(BandParam::Enable, b), id("Band %1 Enable"), initial.enabled,
                           &settings.enabled);
        const auto shapeIndex = self.GetIndex(BandParam::Shape, b);
        Setter<unsigned> uiApplyShape;
        // Without this option the shape comes without a design, the keys differ, and UpdateBands
        // designs an enabled band on the audio side.
        if (options.designsShapesOnUISide)
            uiApplyShape = PostsDesigns(shapeIndex, settings.shape, b, 1);
        self.RegisterParam(shapeIndex, id("Band %1 Shape"), shapeRange, initial.shape, shapeNames,
                           &settings.shape, {}, uiApplyShape);
        self.RegisterParam(self.GetIndex(BandParam::SaturationEnable, b), id("Band %1 Saturation Enable"),
                           initial.saturationEnabled, &settings.saturationEnabled);
        registerFloat(BandParam::SaturationAmount, "Band %1 Saturation Amount",
                      &BandSettings::saturationAmount, {0, 1000}, false);
        registerFloat(BandParam::SaturationAsymmetry, "Band %1 Saturation Asymmetry",
                      &BandSettings::saturationAsymmetry, {0, 1}, false);
    }
}

void EqualizerIIR::Impl::Design(std::uint32_t band, const BandDesignKey& key, IIRDesign& designer,
                                BandDesign& design) const {
    design.coefficients =
        DesignBand(key, designer, {GetQualityRange(band), options.gainRange, options.frequencyRange});
    design.key = key;
}

const BandDesign& EqualizerIIR::Impl::GetUIDesign(std::uint32_t band) {
    const auto ui = ElementThreadID::UI;
    const auto key =
        makeKey(self.GetParam<float>(ui, GetIndex(Param::BoostFlattenGain)),
                self.GetParam<float>(ui, GetIndex(Param::NarrowWidenQ)), self.GetBandSettings(band));
    BandDesign& design = uiDesigns[band];
    // Reuses the design until a value changes. A later call may overwrite what the returned
    // reference shows, so ChangeCommand keeps a copy.
    if (design.key != key)
        Design(band, key, *uiDesigner, design);
    return design;
}

BandDesignKey EqualizerIIR::Impl::GetKey(const Band& band) const {
    return makeKey(boostFlattenGain, narrowWidenQ, band.settings);
}

void EqualizerIIR::Impl::UpdateBands() {
    for (std::uint32_t b = 0; b < bands.size(); ++b) {
        Band& band = bands[b];
        const auto key = GetKey(band);
        // Covers what no command has designed, such as the first block or a change made on the
        // audio side. Bands that are off wait until they're enabled.
        if (band.settings.enabled && band.design.key != key)
            Design(b, key, *audioDesigner, band.design);
        band.UpdateFilters();
    }
}

void EqualizerIIR::Impl::Process(std::uint32_t frames, float* const* channels) {
    // Leaves the samples exactly as they are, without a trip through double and DropBadSample.
    if (std::ranges::all_of(bands, &Band::IsTransparent))
        return;
    const std::uint32_t channelCount = self.GetChannelCount();
    std::array<std::array<double, chunkFrames>, maxChannels> samples;
    std::array<double*, maxChannels> pointers;
    for (std::uint32_t c = 0; c < channelCount; ++c)
        pointers[c] = samples[c].data();
    // 300 frames go as 128, 128 and 44. With 0 frames the loop never runs, so channels isn't read.
    for (std::uint32_t done = 0; done < frames; done += chunkFrames) {
        const std::uint32_t count = std::min(chunkFrames, frames - done);
        // DropBadSample comes before any filter, because a recursive filter would keep feeding a
        // NaN back into itself.
        for (std::uint32_t c = 0; c < channelCount; ++c)
            std::transform(channels[c] + done, channels[c] + done + count, pointers[c], DropBadSample);
        // Each band works on the output of the one before; with saturation, which isn't linear,
        // their order can matter.
        for (Band& band : bands)
            band.Process(count, pointers.data());
        for (std::uint32_t c = 0; c < channelCount; ++c)
            std::copy_n(pointers[c], count, channels[c] + done);
    }
}

EqualizerIIR::EqualizerIIR(ElementHost* host, float sampleRate, ChannelConfig config, const Options& options)
    : ElementDispatcher(host, "EqualizerIIR", config, {}, sampleRate),
      impl(std::make_unique<Impl>(*this, options)) {
    impl->RegisterParams();
    CommitParamRegistrations();
}

// Defined here because unique_ptr needs the complete Impl to delete it.
EqualizerIIR::~EqualizerIIR() = default;

std::uint32_t EqualizerIIR::GetBandCount() const { return impl->options.bandCount; }

BandSettings EqualizerIIR::GetBandSettings(std::uint32_t band) const {
    // A band that doesn't exist gives the defaults instead of reading a parameter past the last
    // band's.
    if (band >= GetBandCount())
        return {};
    const auto get = [&]<ParamValue T>(BandParam param, T& value) {
        value = GetParam<T>(ElementThreadID::UI, GetIndex(param, band));
    };
    BandSettings settings;
    get(BandParam::Enable, settings.enabled);
    get(BandParam::Shape, settings.shape);
    get(BandParam::Frequency, settings.frequency);
    get(BandParam::Gain, settings.gain);
    get(BandParam::Quality, settings.quality);
    get(BandParam::SaturationEnable, settings.saturationEnabled);
    get(BandParam::SaturationAmount, settings.saturationAmount);
    get(BandParam::SaturationAsymmetry, settings.saturationAsymmetry);
    return settings;
}

bool EqualizerIIR::IsActive(ElementThreadID side) const {
    return !GetParam<bool>(side, GetIndex(Param::Bypass));
}

void EqualizerIIR::Reset() {
    // Settings and designs stay; only what the filters hold is cleared.
    for (Band& band : impl->bands)
        band.Reset();
}

void EqualizerIIR::ProcessImpl(std::uint32_t frames, float* const* channels) {
    if (!IsActive(ElementThreadID::Audio))
        return;
    // Goes first, so that this block already runs with the values that the audio side now holds.
    // While bypassed, missing designs wait until processing resumes.
    impl->UpdateBands();
    impl->Process(frames, channels);
}

// Shared by all equalisers and read by each later CreateControllerSet; null brings back the base
// class's set.
void EqualizerIIR::SetControllerSetFactory(ControllerSetFactory factory) { controllerSetFactory = factory; }

std::unique_ptr<Controller::ControllerSet> EqualizerIIR::CreateControllerSet() {
    return controllerSetFactory ? controllerSetFactory(*this) : ElementDispatcher::CreateControllerSet();
}

} // namespace DSP::Shared::EqualizerIIR
