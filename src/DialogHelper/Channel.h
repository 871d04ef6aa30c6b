// The socket to the plug-in: one JSON message per line, the question first.
#pragma once

#include <nlohmann/json.hpp>

#include <string>

namespace DialogHelper {

class Channel {
public:
    // Waits for the question; null when the plug-in has gone.
    static nlohmann::json ReadQuestion();
    static void Write(const char* kind, nlohmann::json value);
    // Exits when the plug-in goes, since nobody is left to answer.
    static void QuitWithPlugin();
};

} // namespace DialogHelper
