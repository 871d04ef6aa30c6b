// A parameter with named choices.
#pragma once

#include "DSP/Element/Params/ElementDispatcherParam.h"

#include <utility>
#include <vector>

namespace DSP {

class ElementDispatcherParamEnum final : public ElementDispatcherParam<unsigned> {
public:
    // One name for each value, from the range's minimum on; may be fewer, or none.
    ElementDispatcherParamEnum(String paramID, ElementDispatcher* owner, std::uint32_t paramIndex,
                               value_range<unsigned> paramRange, unsigned paramDefault,
                               std::vector<String> names, ParamInfo paramInfo)
        : ElementDispatcherParam(std::move(paramID), owner, paramIndex, paramRange, paramDefault,
                                 std::move(paramInfo)),
          valueNames(std::move(names)) {}

    // Null for a value without a name.
    String GetValueName(unsigned value) const;

    const std::vector<String>& GetValueNames() const { return valueNames; }

private:
    const std::vector<String> valueNames;
};

} // namespace DSP
