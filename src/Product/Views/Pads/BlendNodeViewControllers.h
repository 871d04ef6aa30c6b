// The parameters of the reverb's three sections, for the views that blend and set them.
#pragma once

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"

#include <array>

namespace OrvelReverb {

// By section: early reflections, medium tail, large tail. They belong to others and have to live longer.
struct BlendNodeViewControllers {
    std::array<Controller::FloatParam*, 3> levels{};
    std::array<Controller::EnumParam*, 2> tailTypes{}; // of the tails alone
    std::array<Controller::FloatParam*, 3> sizeMacros{};
    std::array<Controller::FloatParam*, 3> times{};
    std::array<Controller::EnumParam*, 3> hostSyncTimes{};   // the early reflections have none
    std::array<Controller::BoolParam*, 3> hostSyncEnabled{}; // nor this
    std::array<Controller::BoolParam*, 3> bypasses{};
};

} // namespace OrvelReverb
