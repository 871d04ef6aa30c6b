// Shared handles on an element's parameters, as its parameter table holds them.
#pragma once

#include "VyxBase/Util/String.h"

#include <map>
#include <memory>
#include <type_traits>
#include <variant>

namespace DSP {

template <typename T>
class ElementDispatcherParam;
class ElementDispatcherParamEnum;

// The class that describes parameters of a value type.
template <typename T>
using ElementDispatcherParamOf =
    std::conditional_t<std::is_same_v<T, unsigned>, ElementDispatcherParamEnum, ElementDispatcherParam<T>>;

// Null where a look-up found nothing.
template <typename T>
using ElementParam = std::shared_ptr<ElementDispatcherParam<T>>;
using ElementParamEnum = std::shared_ptr<ElementDispatcherParamEnum>;
using ElementParamVariant = std::variant<ElementParam<float>, ElementParam<bool>, ElementParamEnum>;

using ElementParamTable = std::map<String, ElementParamVariant, std::less<>>; // by ID

} // namespace DSP
