// The values of a plug-in instance, for whoever follows what happens to it.
#pragma once

namespace Controller {
class KeyValueCoding;
}

namespace VyxPluginCore {

// The values are found by key path.
struct State {
    Controller::KeyValueCoding* values;
};

} // namespace VyxPluginCore
