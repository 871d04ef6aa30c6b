// An element's registration of a parameter, kept until the commit.
#pragma once

#include "DSP/Element/Params/DispatchTable.h"
#include "DSP/Element/Params/ParamInfo.h"

#include <functional>
#include <variant>
#include <vector>

namespace DSP {

struct ParamRegistration {
    template <ParamValue T>
    struct Param {
        String id;
        value_range<T> range;
        T defaultValue;
        T* value;
        DispatchTable::Setters<T> setters;
        std::vector<String> valueNames; // of choices
    };

    std::variant<std::monostate, Param<float>, Param<bool>, Param<unsigned>> param;
    std::vector<std::function<void(DispatchTable&)>> bindings;
    ParamInfo info;
};

} // namespace DSP
