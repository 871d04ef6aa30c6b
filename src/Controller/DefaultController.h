// The parameters that a view makes for itself when it is given none.
#pragma once

#include "Controller/BoolParamMemory.h"
#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"

namespace Controller {

template <typename T>
class DefaultController;

template <>
class DefaultController<bool> final : public BoolParamMemory {
public:
    DefaultController() : BoolParamMemory(false) {}
};

template <>
class DefaultController<unsigned> final : public EnumParamMemory {
public:
    DefaultController() : EnumParamMemory(0, value_range<unsigned>{0, 0}) {}
};

template <>
class DefaultController<float> final : public FloatParamMemory {
public:
    DefaultController() : FloatParamMemory("", 0, {0, 1}) {}
};

} // namespace Controller
