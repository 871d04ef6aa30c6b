#include "Plugin/NetworkModule.h"

Network::HttpClient* PluginOpenHttpClient(const std::string& address, std::chrono::seconds timeout) {
    return Network::HttpClient::Open(address, timeout).release();
}
