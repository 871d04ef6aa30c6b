// The plug-in's LV2 identity and the order of its ports.
#pragma once

#include <cstdint>

namespace LV2Ports {

inline constexpr const char* uri = "urn:quellmark:halvern";

// After these come the host parameters, each a control port.
enum Port : std::uint32_t { InputLeft, InputRight, OutputLeft, OutputRight, Events, Latency, FirstParameter };

} // namespace LV2Ports
