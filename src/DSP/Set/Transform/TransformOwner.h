// What a transform asks of the plug-in instance that owns it.
#pragma once

#include "DSP/Element/ChannelConfig.h"

#include <cstdint>

namespace DSP {

class TransformOwner {
public:
    virtual float GetSampleRate() const = 0;
    virtual ChannelConfig GetChannelConfig() const = 0;
    virtual std::uint32_t GetChannelCount() const = 0;
    virtual std::uint32_t GetMaxBlockSize() const = 0;

protected:
    ~TransformOwner() = default;
};

} // namespace DSP
