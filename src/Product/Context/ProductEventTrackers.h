// Turns the product's own actions into usage events.
#pragma once

#include "PluginCore/Trackers/EventTrackers.h"

namespace OrvelReverb {

Analytics::EventTrackers MakeProductEventTrackers();

} // namespace OrvelReverb
