#include "Kelvane/Primitive/EditText.h"

#include "Kelvane/Window.h"

#include <utility>

namespace Kelvane::Primitive {

void EditText::MouseDown(const Event& event) {
    const auto* mouse = event.Get<MouseEvent>();
    isArmed = mouse && mouse->clickCount == (trigger == EditTrigger::DoubleClick ? 2 : 1);
}

void EditText::MouseUp(const Event& event) {
    if (std::exchange(isArmed, false) && event.Get<MouseEvent>())
        BeginEditing();
}

Platform::AccessibleControl EditText::Describe() {
    auto control = UIControl::Describe();
    control.role = Platform::AccessibleRole::Entry;
    control.valueText = GetText();
    control.press = [this] { BeginEditing(); };
    return control;
}

void EditText::BeginEditing() {
    if (GetWindow().expired())
        return;
    const auto self = shared_from_this();
    // Called as copies, since a call may replace the handlers.
    auto current = handlers;
    const auto start = current && current->onEditStarted ? current->onEditStarted() : std::nullopt;
    std::string edited = start ? *start : GetText();
    const Rect& area = GetBounds();
    // The handler may have taken the view away. The window is held for this call only.
    const bool isCommitted = !GetWindow().expired() &&
                             GetWindow().lock()->RunTextEditor(
                                 GetOriginInWindow() + Point{area.width / 2, area.height / 2}, edited, {},
                                 static_cast<int>(GetTextAlignment()), static_cast<int>(area.width * 1.5f));
    current = handlers;
    if (!isCommitted || GetWindow().expired()) {
        if (current && current->onCancelled)
            current->onCancelled();
    } else if (!current) {
        SetText(edited);
    } else if (current->onChanged) {
        current->onChanged(edited);
    }
}

} // namespace Kelvane::Primitive
