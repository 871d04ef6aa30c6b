// Something that a user did, with what is of interest about it.
#pragma once

#include "Analytics/PropertyValue.h"

namespace Analytics::v2 {

struct Event {
    std::string name;
    PropertyMap properties{};
};

} // namespace Analytics::v2
