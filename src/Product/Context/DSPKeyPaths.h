// Key paths of the processing elements' parameters, and which of them presets store.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Controller {
class KeyValueCoding;
}

namespace OrvelReverb {

std::string GetDSPKeyPath(std::string_view element);
std::string GetDSPKeyPath(std::string_view element, std::string_view param);

// The paths of the parameters that a preset stores, element by element. The mix, the output gain, global
// bypasses, the seed and what the equalisers have learned stay out.
std::vector<std::string> GetPresetKeyPaths(Controller::KeyValueCoding& values);

} // namespace OrvelReverb
