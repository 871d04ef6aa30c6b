// How much of a window and its children a saved layout carries.
#pragma once

#include <cstdint>

namespace UI {

enum class LayoutSaveMode : std::uint32_t {
    Save,
    SaveWithRootGeometry,
    SaveChildrenSeparately, // in a layout file of the window's own
    SaveChildrenOnly,
    NoSave,
};

// What is written of one window.
struct LayoutSaveFlags {
    bool x = false, y = false, width = false, height = false, properties = false;
};

} // namespace UI
