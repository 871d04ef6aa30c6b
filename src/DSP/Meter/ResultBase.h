// What all meter results have in common.
#pragma once

#include "VyxBase/Util/TypedDictionary.h"

#include <cstdint>
#include <optional>

namespace DSP {

class Element;

namespace Meter {

// Filled on the audio thread, read on the main thread, never at the same time.
class ResultBase {
public:
    virtual ~ResultBase() = default;

    // The size of the result, which decides how many of its kind a stream keeps.
    virtual std::uint32_t GetDataSize() const = 0;

    // For those who store or show results without knowing their type.
    virtual Util::TypedValue GetValue() const;
    virtual Util::TypedDictionary ToDictionary() const;

    // Sets the time to frameOffset frames into the block that the source's host is processing. [audio thread]
    void SetTimeOfBlock(std::uint32_t frameOffset) { time = GetTimeOfBlock(*source) + frameOffset; }

    // For results that are made later than the block that they describe. [audio thread]
    static std::int64_t GetTimeOfBlock(const Element& element);

    std::optional<std::int64_t> time; // in samples; may lie before the start of the host's timeline
    std::optional<std::uint32_t> tag; // by which a subscriber of several streams may tell them apart
    const Element* source = nullptr;  // that measured it; null for results from elsewhere

protected:
    ResultBase() = default;
    ResultBase(const ResultBase&) = default;
    ResultBase& operator=(const ResultBase&) = default;
};

} // namespace Meter
} // namespace DSP
