/*
 * Runs the platform's text field over a control and writes the result back only if the user
 * accepts and the control still exists.
 */
#include "Canvas/UI/Widgets/Common/InlineEdit.h"

#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Window.h"

namespace UI {

InlineEditResult EditInline(Window& control, String& text, const InlineEditOptions& options) {
    if (!control.GetFrame())
        return InlineEditResult::Cancelled;
    const auto alive = control.GetToken();
    String edited = text; // the caller's text may be destroyed with the control
    const bool accepted = Native::GetPlatformSupportFactory().EditTextInline(
        *control.GetFrame(), options.centre + control.GetPosition(), edited, options.width,
        options.refusedCharacters, options.alignment);
    // The token expires with the control, so this check must come before any access to control or
    // text.
    if (alive.expired())
        return InlineEditResult::ControlIsGone;
    if (!accepted)
        return InlineEditResult::Cancelled;
    text = edited;
    return InlineEditResult::Accepted;
}

} // namespace UI
