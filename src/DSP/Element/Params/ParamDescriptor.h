// A parameter's description for the host, independent of the life of its element.
#pragma once

#include "DSP/Element/Params/ElementParam.h"
#include "DSP/Element/Params/ParamInfo.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <map>
#include <variant>

namespace DSP {

struct ParamDescriptorBase {
    String name{};
    ParamPersistence flags = ParamPersistence::State;
    String label{};
    bool hostFlag = false;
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
    std::map<unsigned, String> valueNames{}; // one for each value of the range, empty where it has none
};

using ParamDescriptorVariant = std::variant<FloatParamDescriptor, BoolParamDescriptor, EnumParamDescriptor>;

// The name is the one that the host shows. An empty handle gives an empty range.
ParamDescriptorVariant MakeParamDescriptor(String name, const ElementParamVariant& param);

} // namespace DSP
