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

bool WindowDesignInterface::GetFlag(const char* propertyName) {
    return window && window->GetProperty<bool>(propertyName);
}

void Window::DesignInterface::AddChild(Fennick::DesignInterface* child) {
    if (const auto* added = dynamic_cast<WindowDesignInterface*>(child))
        added->GetWindow()->SetParent(window);
}

} // namespace UI
