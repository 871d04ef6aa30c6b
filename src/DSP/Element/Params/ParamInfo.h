// What is known of an element's parameter beyond its value.
#pragma once

#include "VyxBase/Util/String.h"

#include <cstdint>
#include <memory>

namespace DSP {

// Where the value is kept between sessions.
enum class ParamPersistence : std::uint32_t { State = 0, Settings = 1, None = 2 };

struct ParamInfo {
    ParamPersistence persistence = ParamPersistence::State;
    String label{}; // the unit
    bool isMinusInfinityAtMinimum = false;
    std::uint32_t hostNumber = 25;
    std::shared_ptr<void> attachment{}; // whatever the element wants to keep with it
};

} // namespace DSP
