// The rows of an element's table of parameters, for ElementDispatcher::RegisterParams.
#pragma once

#include "DSP/Element/Params/ParamInfo.h"
#include "DSP/Element/Params/ParamValue.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <functional>
#include <variant>
#include <vector>

namespace DSP {

class ElementDispatcher;

namespace ElementParamRegistrationData {

// Passes every change on to a parameter of an inner element.
template <typename Element, ParamValue T>
struct ParamBinding {
    std::function<ElementDispatcher*(Element&)> target;
    std::variant<std::uint32_t, String> param; // by index or by ID
    std::function<T(T)> translation{};
};

// The fields that the three kinds have in common. Made for designated initialisers:
//   FloatParamData<Shaper>{.id = "Attack", .value = &Shaper::attack, .range = {-1, 1}}
// value: the element's member for the audio side; without it the framework keeps the value.
// apply: on the audio side, after the value has changed, and once for the default at the commit.
// uiApply: on the UI side, in place of the command that carries the value to the audio side.
template <typename Element>
struct EnumParamData {
    String id{};
    std::function<unsigned&(Element&)> value{};
    std::function<void(Element&, unsigned)> apply{};
    std::function<void(Element&, unsigned)> uiApply{};
    std::vector<ParamBinding<Element, unsigned>> bindings{};
    unsigned defaultValue = 0;
    ParamInfo info{};
    std::vector<String> valueNames{}; // of the choices from 0 on
};

template <typename Element>
struct BoolParamData {
    String id{};
    std::function<bool&(Element&)> value{};
    std::function<void(Element&, bool)> apply{};
    std::function<void(Element&, bool)> uiApply{};
    std::vector<ParamBinding<Element, bool>> bindings{};
    bool defaultValue = false;
    ParamInfo info{};
};

template <typename Element>
struct FloatParamData {
    String id{};
    std::function<float&(Element&)> value{};
    std::function<void(Element&, float)> apply{};
    std::function<void(Element&, float)> uiApply{};
    std::vector<ParamBinding<Element, float>> bindings{};
    float defaultValue = 0;
    ParamInfo info{};
    value_range<float> range{0, 1};
};

// A row's place in the list is the parameter's index.
template <typename Element>
using List =
    std::vector<std::variant<EnumParamData<Element>, BoolParamData<Element>, FloatParamData<Element>>>;

} // namespace ElementParamRegistrationData
} // namespace DSP
