// What is being dragged over a window, as its drop hooks see it.
#pragma once

#include "VyxBase/Util/String.h"

#include <cstdint>
#include <set>
#include <span>
#include <vector>

namespace UI::Native {

// Lives for one call. Data that isn't there leaves the outputs untouched.
class DragInfo {
public:
    virtual ~DragInfo() = default;

    // What the source allows, combined: 1 copy, 2 move, 4 link.
    virtual unsigned GetSourceOperations() const = 0;
    virtual const std::set<String>& GetTypes() const = 0;
    virtual bool GetString(const String& type, String& text) const = 0;
    virtual bool GetData(const String& type, std::vector<std::uint8_t>& data) const = 0;
    virtual std::uint64_t GetDataSize(const String& type) const = 0;
    // False also when the data doesn't fit.
    virtual bool CopyData(const String& type, std::span<std::uint8_t> destination) const = 0;
};

} // namespace UI::Native
