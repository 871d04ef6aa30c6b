// The plug-in's LV2 identity and the order of its ports.
#pragma once

#include "PluginCore/HostRecords.h"

#include <cstdint>

namespace LV2Ports {

inline constexpr const char* uri = "urn:quellmark:halvern";
inline constexpr const char* editorUri = "urn:quellmark:halvern#editor";

// Projects keep automation by a port's index: none may move.
enum Port : std::uint32_t {
    InputLeft,
    InputRight,
    OutputLeft,
    OutputRight,
    Events,
    Latency,
    FirstParameter,
    Notifications = 74, // events for the host
    Enabled,            // the host's power button
    FirstLaterParameter
};

// A parameter with a single value has none: hosts divide by the range.
inline bool HasPort(const HostParameterInfo& parameter) { return parameter.minimum < parameter.maximum; }

// Returns the port of the parameter at this position among those that have one.
constexpr std::uint32_t GetParameterPort(std::uint32_t position) {
    const auto port = FirstParameter + position;
    return port < Notifications ? port : port - Notifications + FirstLaterParameter;
}

} // namespace LV2Ports
