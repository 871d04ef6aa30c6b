// The plug-in's LV2 identity and the order of its ports.
#pragma once

#include "PluginCore/HostRecords.h"

#include <cstdint>

namespace LV2Ports {

inline constexpr const char* uri = "urn:quellmark:halvern";
inline constexpr const char* editorUri = "urn:quellmark:halvern#editor";

// After these come the host parameters that have a control port, in their order, and then the events for the
// host. Projects keep automation by a port's index: none may move.
enum Port : std::uint32_t { InputLeft, InputRight, OutputLeft, OutputRight, Events, Latency, FirstParameter };

// A parameter with a single value has none: hosts divide by the range.
inline bool HasPort(const HostParameterInfo& parameter) { return parameter.minimum < parameter.maximum; }

} // namespace LV2Ports
