// What the bundle's network module offers the plug-in.
#pragma once

#include "VyxBase/Network/HttpClient.h"

// Calls HttpClient::Open. Both sides are built together, so C++ objects and exceptions may pass.
extern "C" [[gnu::visibility("default")]] Network::HttpClient*
PluginOpenHttpClient(const std::string& address, std::chrono::seconds timeout);
