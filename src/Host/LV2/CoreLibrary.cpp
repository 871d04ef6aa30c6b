/*
 * Finds the core's entry function with dlopen and dlsym. The result sits in a function-local
 * static, so one thread loads while others wait, a failure is final, and later calls ignore their
 * bundleFolder.
 */
#include "Host/LV2/CoreLibrary.h"

#include <dlfcn.h>

#include <cstdio>
#include <optional>

const CoreLibrary* CoreLibrary::Load(const std::string& bundleFolder) {
    static const std::optional<CoreLibrary> library = [&]() -> std::optional<CoreLibrary> {
        void* module = dlopen((bundleFolder + "Halvern.so").c_str(), RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE);
        void* function = module ? dlsym(module, "PluginCoreCallback") : nullptr;
        if (!function) {
            std::fprintf(stderr, "%s\n", dlerror());
            return {};
        }
        return CoreLibrary(reinterpret_cast<decltype(&PluginCoreCallback)>(function));
    }();
    return library ? &*library : nullptr;
}
