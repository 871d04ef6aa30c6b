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
    const auto self = shared_from_this();
    // A copy, since the owner may replace them while the field is open.
    const auto current = handlers;
    const auto start = current && current->onEditStarted ? current->onEditStarted() : std::nullopt;
    const auto window = GetWindow().lock();
    if (!window)
        return;
    std::string edited = start ? *start : GetText();
    const Rect& area = GetBounds();
    const bool isCommitted =
        window->RunTextEditor(GetOriginInWindow() + Point{area.width / 2, area.height / 2}, edited, {},
                              static_cast<int>(GetTextAlignment()), static_cast<int>(area.width * 1.5f));
    if (GetWindow().expired())
        return;
    if (!isCommitted) {
        if (current && current->onCancelled)
            current->onCancelled();
    } else if (!current) {
        SetText(edited);
    } else if (current->onChanged) {
        current->onChanged(edited);
    }
}

} // namespace Kelvane::Primitive
