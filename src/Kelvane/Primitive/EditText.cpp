#include "Kelvane/Primitive/EditText.h"

#include "Kelvane/Window.h"

#include <algorithm>
#include <utility>

namespace Kelvane::Primitive {

namespace {

constexpr float fieldMargin = 20; // on both sides of a text field's text together

} // namespace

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
    // Called as copies, since a call may replace the handlers.
    auto current = handlers;
    const auto start = current && current->onEditStarted ? current->onEditStarted() : std::nullopt;
    std::string edited = start ? *start : GetText();
    if (const auto around = LockParent()) // the handler may have shown this view only now
        around->LayoutIfNeeded();
    const auto box = editedBox.lock();
    const View& covered = box ? *box : *this;
    const Rect& area = covered.GetBounds();
    const float width =
        box ? area.width
            : std::max(1.5f * area.width, std::max(roomForText, MeasureText(edited)) + fieldMargin);
    // The handler may have taken the view away. The window is held for this call only.
    const bool isCommitted = !GetWindow().expired() &&
                             GetWindow().lock()->RunTextEditor(
                                 covered.GetOriginInWindow() + Point{area.width / 2, area.height / 2}, edited,
                                 {}, static_cast<int>(GetTextAlignment()), static_cast<int>(width));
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
