// What a host is told of a parameter, with copies of all texts, so that it outlives the element.
#pragma once

#include "DSP/Element/Params/ElementParam.h"
#include "DSP/Element/Params/ParamInfo.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <map>
#include <string>
#include <variant>

namespace DSP {

struct ParamDescriptorBase {
    std::string name;
    ParamPersistence persistence = ParamPersistence::State;
    std::string label;
    bool isMinusInfinityAtMinimum = false;
    std::uint32_t hostNumber = 25;
};

struct FloatParamDescriptor : ParamDescriptorBase {
    float defaultValue = 0;
    value_range<float> range{1, 0};
};

struct BoolParamDescriptor : ParamDescriptorBase {
    bool defaultValue = false;
};

struct EnumParamDescriptor : ParamDescriptorBase {
    unsigned defaultValue = 0;
    value_range<unsigned> range{1, 0};
    std::map<unsigned, std::string> valueNames; // one for each value of the range
};

using ParamDescriptorVariant = std::variant<FloatParamDescriptor, BoolParamDescriptor, EnumParamDescriptor>;

// An empty handle gives the defaults above.
ParamDescriptorVariant MakeParamDescriptor(std::string name, const ElementParamVariant& param);

} // namespace DSP
