// The socket to the plug-in: one JSON message a line, the question first.
#pragma once

#include <nlohmann/json.hpp>

#include <string>

namespace DialogHelper {

class Channel {
public:
    // Waits for it; null when the plug-in has gone.
    static nlohmann::json ReadQuestion();
    static void Write(const char* kind, nlohmann::json value);
    // Nobody is left to answer then.
    static void QuitWithPlugin();
};

} // namespace DialogHelper
