// A small element with parameters of each kind, for tests that need a real one.
#pragma once

#include "DSP/Element/ElementDispatcher.h"

#include <utility>
#include <vector>

namespace TestSupport {

// Multiplies by Level. While Active is off it is bypassed.
class GainElement : public DSP::ElementDispatcher {
public:
    // The order is that of the list in GetParamList(), and ParamCount must stay last to give their
    // number.
    enum Param : std::uint32_t { Level, Active, Mode, ParamCount };

    explicit GainElement(DSP::ElementHost* host, String name = "Gain",
                         DSP::ChannelConfig config = DSP::ChannelConfig::Stereo, float sampleRate = 48000,
                         const Options& options = {})
        : ElementDispatcher(host, std::move(name), config, options, sampleRate) {
        // This happens in the body because the list refers to members, which are initialized by
        // then. The commit comes after the registration.
        RegisterParams(*this, GetParamList());
        CommitParamRegistrations();
    }

    // Takes the same arguments in another order, for code that creates elements with the name
    // after the configuration.
    GainElement(DSP::ElementHost* host, DSP::ChannelConfig config, String name, float sampleRate)
        : GainElement(host, std::move(name), config, sampleRate) {}

    // Reads the parameter for the thread that asks, since Active has no member of its own.
    bool IsActive(DSP::ElementThreadID side) const override { return GetParam<bool>(side, Active); }

    using ElementDispatcher::SetFixedBlockSize;

    // What the test sets or looks at.
    std::uint32_t latency = 0;
    std::vector<std::uint32_t> blocks; // frames of each call; room for 4096 without allocation
    std::vector<float> appliedLevels;
    unsigned resets = 0;
    bool writesOutput = true;

protected:
    void ProcessImpl(std::uint32_t frames, float* const* channels) override {
        // Nothing is recorded beyond the reserved room, so push_back() never allocates during
        // processing. Before the first OnLevel() the capacity is 0 and calls go unrecorded.
        if (blocks.size() < blocks.capacity())
            blocks.push_back(frames);
        for (std::uint32_t c = 0; c < GetChannelCount(); ++c)
            for (std::uint32_t i = 0; i < frames; ++i)
                channels[c][i] *= level;
    }

    void Reset() override { ++resets; }

    bool WritesOutput() const override { return writesOutput; }

    std::uint32_t GetLatencyImpl(DSP::ElementThreadID) const override { return latency; }

    // An upper bound for latency, so a test should set no more than 1000 there.
    std::uint32_t GetMaxLatencyImpl() const override { return 1000; }

private:
    // The list is built on the first call and shared by all instances, which is why it holds a
    // pointer to member and a function that is given the element. Active and Mode name no member
    // and are read through GetParam().
    static const DSP::ElementParamRegistrationData::List<GainElement>& GetParamList() {
        using namespace DSP::ElementParamRegistrationData;
        static const List<GainElement> params{
            FloatParamData<GainElement>{.id = "Level",
                                        .value = &GainElement::level,
                                        .apply = [](GainElement& gain, float value) { gain.OnLevel(value); },
                                        .defaultValue = 1,
                                        .info = {.label = "x"},
                                        .range = {0, 2}},
            BoolParamData<GainElement>{.id = "Active", .defaultValue = true},
            EnumParamData<GainElement>{.id = "Mode", .valueNames = {"Plain", "Rich", "Vast"}},
        };
        return params;
    }

    void OnLevel(float value) {
        // Only the first call allocates; later ones find the room already there. Levels after the
        // 4096th are dropped so that the vector never grows.
        blocks.reserve(4096);
        appliedLevels.reserve(4096);
        if (appliedLevels.size() < 4096)
            appliedLevels.push_back(value);
    }

    // Starts at 0, not at the parameter's default of 1, so the output is silent until the
    // parameter's value arrives here.
    float level = 0;
};

// Samples for a call, with the pointers to them.
class Block {
public:
    Block(std::uint32_t channelCount, std::uint32_t frameCount, float value = 0)
        : samples(channelCount, std::vector<float>(frameCount, value)), frames(frameCount) {
        // The pointers are taken once, when the channels have their final size. Resizing one
        // through operator[] would leave its pointer dangling.
        for (auto& channel : samples)
            pointers.push_back(channel.data());
    }

    // The element works in place, so the results replace the samples and are read through
    // operator[].
    void Process(DSP::Element& element) { element.Process(frames, pointers.data()); }

    std::vector<float>& operator[](std::size_t channel) { return samples[channel]; }

    float* const* GetChannels() { return pointers.data(); }

private:
    std::vector<std::vector<float>> samples;
    std::vector<float*> pointers;
    const std::uint32_t frames;
};

} // namespace TestSupport
