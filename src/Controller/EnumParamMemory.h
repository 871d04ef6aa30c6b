// A choice that lives as long as its object, with the names of its values.
#pragma once

#include "Controller/EnumParam.h"

#include <span>
#include <vector>

namespace Controller {

class EnumParamMemory : public EnumParam {
public:
    // The initial index is the default too and isn't clamped. The names are dropped unless there is
    // exactly one for each value of the range.
    EnumParamMemory(unsigned initial, value_range<unsigned> allowed, std::vector<String> names = {});
    // The range follows from the names.
    EnumParamMemory(unsigned initial, std::vector<String> names);

    // Null where there is no name.
    String GetValueName(unsigned index) const override;

private:
    std::vector<String> valueNames; // from the minimum of the range on
};

std::vector<String> MakeStringList(std::span<const char* const> texts);

} // namespace Controller
