/*
 * Reads the sampling rate and channel configuration from the set's first element and shows them as
 * two parameters, filled at construction and refreshed by Update. The configuration's numeric code
 * is used directly as the enum's value, so the list of names must follow the order of the codes.
 */
#include "Product/Context/AudioConfigurationParams.h"

#include "DSP/Element/Element.h"
#include "DSP/Set/DSPSetBase.h"

#include <fmt/format.h>

namespace OrvelReverb {

namespace {

constexpr unsigned lastConfig = 36;

// All elements share one configuration.
const DSP::Element& GetFirstElement(const DSP::DSPSetBase& set) { return *set.GetElements().begin()->second; }

// The set must hold at least one element.
unsigned GetConfigCode(const DSP::DSPSetBase& set) {
    return static_cast<unsigned>(GetFirstElement(set).GetChannelConfig());
}

std::vector<String> GetConfigNames() {
    std::vector<String> names{"Mono", "Stereo", "Mid-Side", "LRC",   "LRS", "LCRS",     "Quad", "5.0",
                              "5.1",  "7.0",    "7.0 SDDS", "7.0.2", "7.1", "7.1 SDDS", "7.1.2"};
    // The 15 names above cover codes 0 to 14, so this loop adds 22 more for 15 to 36. A
    // configuration with 4 channels reads "4->4".
    for (auto code = static_cast<unsigned>(names.size()); code <= lastConfig; ++code)
        names.emplace_back(fmt::format("{0}->{0}", DSP::GetChannelCount(DSP::ChannelConfig{code})));
    return names;
}

} // namespace

AudioConfigurationParams::AudioConfigurationParams(const DSP::DSPSetBase& set)
    : samplingRate("", GetFirstElement(set).GetSampleRate(), {1, 192000}),
      channelConfig(GetConfigCode(set), {0, lastConfig}, GetConfigNames()) {}

void AudioConfigurationParams::Update(const DSP::DSPSetBase& set) {
    samplingRate.Set(GetFirstElement(set).GetSampleRate());
    channelConfig.Set(GetConfigCode(set));
}

} // namespace OrvelReverb
