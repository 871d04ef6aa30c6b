// Stored audio that an element is to process, as the host boundary offers it.
#pragma once

#include "DSP/Primitives/MultichannelBufferView.h"

#include <cstdint>
#include <memory>

class String;

namespace DSP {

class Region;

// Positions and lengths are in frames of the source. [the rendering thread]
class RenderJob {
public:
    struct Selection {
        std::uint64_t start;
        std::uint64_t length; // 0: nothing to render
    };

    virtual ~RenderJob() = default;

    virtual std::uint64_t GetLength() const = 0;
    virtual Selection GetSelection() const = 0;
    // What to process. If it is null or empty, the rendering fails.
    virtual std::shared_ptr<const Region> GetRegions() const = 0;

    // Called once, before any audio is read.
    virtual void SetSampleFormat(std::uint32_t bits, bool isFloat) = 0;
    // Both transfer all frames of every channel, or return false.
    virtual bool ReadAudio(std::uint64_t start, std::uint32_t frames, float* const* channels) = 0;
    virtual bool WriteAudio(std::uint64_t start, std::uint32_t frames, const float* const* channels) = 0;

    // Further channels for a stretch of the source.
    virtual bool HasAuxData() const { return false; }

    virtual MultichannelBufferView<const float> GetAuxData([[maybe_unused]] std::uint64_t start,
                                                           [[maybe_unused]] std::uint32_t frames) {
        return {};
    }

    virtual bool IsCancelled() const = 0;
    virtual void SetProgress(float fraction) = 0;
    virtual void SetStatus(const String& text) = 0;
};

} // namespace DSP
