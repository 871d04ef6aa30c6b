// Gives a meter's streams and their subscribers access to the element that measures.
#pragma once

#include "DSP/Element/DSPCommand.h"
#include "DSP/Element/Element.h"

#include <any>
#include <cstdint>
#include <functional>
#include <utility>

namespace DSP::Meter {

class MeterDSPHolder : public noncopyable {
public:
    virtual ~MeterDSPHolder() = default;

    virtual String GetElementName() const = 0;
    virtual ElementHost* GetElementHost() const = 0;
    virtual bool IsElementActive(ElementThreadID side) const = 0;

    // Posts to the element, unless a function takes its place.
    virtual void PostCommand(DSPCommand* command) = 0;
    virtual void SetPostCommandFunction(std::function<void(DSPCommand*)> function) = 0;

    virtual std::uint32_t GetSampleRate() const = 0; // in whole Hz
    virtual std::uint32_t GetNumChannels() const = 0;
    virtual ChannelConfig GetChannelConfig() const = 0;
    virtual std::uint32_t GetTimeOffset() const = 0; // in frames, added to the times of results

    virtual std::any GetElement() const = 0; // a pointer to the element's own class
};

// The element must outlive this object.
template <typename MeterElement>
class MeterDSPHolderImpl final : public MeterDSPHolder {
public:
    explicit MeterDSPHolderImpl(MeterElement& meterElement) : element(meterElement) {}

    String GetElementName() const override { return element.GetName(); }

    ElementHost* GetElementHost() const override { return element.GetElementHost(); }

    bool IsElementActive(ElementThreadID side) const override { return element.IsActive(side); }

    void PostCommand(DSPCommand* command) override {
        postCommand ? postCommand(command) : element.PostCommand(command);
    }

    void SetPostCommandFunction(std::function<void(DSPCommand*)> function) override {
        postCommand = std::move(function);
    }

    std::uint32_t GetSampleRate() const override {
        return static_cast<std::uint32_t>(element.GetSampleRate());
    }

    std::uint32_t GetNumChannels() const override { return GetChannelCount(element.GetChannelConfig()); }

    ChannelConfig GetChannelConfig() const override { return element.GetChannelConfig(); }

    std::uint32_t GetTimeOffset() const override { return element.GetTimeStampOffset(); }

    std::any GetElement() const override { return &element; }

private:
    MeterElement& element;
    std::function<void(DSPCommand*)> postCommand;
};

} // namespace DSP::Meter
