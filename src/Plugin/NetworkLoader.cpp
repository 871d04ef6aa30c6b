// Loads the network module for the first request: its libraries take as long to load as an instance to make.
#include "Plugin/NetworkModule.h"

#include <dlfcn.h>

#include <filesystem>
#include <stdexcept>

namespace {

std::filesystem::path FindBundle() {
    Dl_info plugin{};
    dladdr(reinterpret_cast<void*>(&FindBundle), &plugin);
    std::error_code ignored;
    return std::filesystem::absolute(plugin.dli_fname, ignored).parent_path();
}

// Found while the plug-in is being loaded: the host may have named it relative to a working folder that it
// leaves later.
const std::filesystem::path modulePath = FindBundle() / NETWORK_MODULE;

// The module stays loaded, since its threads go on.
auto* LoadModule() {
    void* const module = dlopen(modulePath.c_str(), RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE);
    void* const function = module ? dlsym(module, "PluginOpenHttpClient") : nullptr;
    if (!function)
        throw std::runtime_error(dlerror());
    return reinterpret_cast<decltype(&PluginOpenHttpClient)>(function);
}

} // namespace

std::unique_ptr<Network::HttpClient> Network::HttpClient::Open(const std::string& address,
                                                               std::chrono::seconds timeout) {
    static auto* const open = LoadModule();
    return std::unique_ptr<HttpClient>(open(address, timeout));
}
