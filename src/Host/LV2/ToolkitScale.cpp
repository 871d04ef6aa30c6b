#include "Host/LV2/ToolkitScale.h"

#include <dlfcn.h>

namespace {

// From what the host has loaded itself: we link no toolkit.
template <typename T>
T* Find(const char* name) {
    return reinterpret_cast<T*>(dlsym(RTLD_DEFAULT, name));
}

// Versions 5 and 6.
std::optional<double> AskQt() {
    auto* const application = Find<const void*>("_ZN16QCoreApplication4selfE");
    auto* const getRatio = Find<double(const void*)>("_ZNK15QGuiApplication16devicePixelRatioEv");
    if (!application || !*application || !getRatio)
        return {};
    return getRatio(*application);
}

// Version 3; the one before doesn't scale.
std::optional<double> AskGTK() {
    auto* const getScreen = Find<void*()>("gdk_screen_get_default");
    auto* const getScale = Find<int(void*, int)>("gdk_screen_get_monitor_scale_factor");
    void* const screen = getScreen && getScale ? getScreen() : nullptr;
    return screen ? std::optional(double(getScale(screen, 0))) : std::nullopt;
}

} // namespace

std::optional<double> GetToolkitScale() {
    const auto scale = AskQt();
    return scale ? scale : AskGTK();
}
