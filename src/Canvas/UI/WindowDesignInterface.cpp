/*
 * Lets design tools walk and change the window tree through interfaces alone: parent and children
 * are returned as the interfaces of those windows, and AddChild gets the window back out of an
 * interface.
 */
#include "Canvas/UI/WindowDesignInterface.h"

namespace UI {

Fennick::DesignInterface* WindowDesignInterface::GetParent() {
    return window->GetParent() ? window->GetParent()->GetDesignInterface() : nullptr;
}

std::vector<Fennick::DesignInterface*> WindowDesignInterface::GetChildren() {
    std::vector<Fennick::DesignInterface*> interfaces;
    for (const Window* child : window->GetChildren())
        interfaces.push_back(child->GetDesignInterface());
    return interfaces;
}

std::optional<String> WindowDesignInterface::GetLayoutKey() {
    return window->layoutKey.IsEmpty() ? std::nullopt : std::optional(window->layoutKey);
}

void WindowDesignInterface::SetLayoutKey(const String& key) { window->layoutKey = String(key.GetBytes()); }

LayoutSaveFlags WindowDesignInterface::ReadSaveFlags() const {
    // Without a window each flag reads as false instead of dereferencing null.
    const auto read = [this](const char* name) { return window && window->GetProperty<bool>(name); };
    return {.x = read("SaveXPosition"),
            .y = read("SaveYPosition"),
            .width = read("SaveWidth"),
            .height = read("SaveHeight"),
            .properties = read("SaveProperties")};
}

void Window::DesignInterface::AddChild(Fennick::DesignInterface* child) {
    // A null child or an interface of another kind fails the cast and is ignored.
    if (const auto* added = dynamic_cast<WindowDesignInterface*>(child))
        added->GetWindow()->SetParent(window);
}

} // namespace UI
