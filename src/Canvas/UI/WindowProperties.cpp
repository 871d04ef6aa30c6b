// The properties that every window has, and what follows from their changes.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/CursorShape.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Palette.h"
#include "Canvas/UI/Window.h"
#include "Canvas/UI/WindowReference.h"
#include "Controller/BoolParam.h"
#include "Controller/ReporterFunctions.h"

namespace UI {

void Window::AddBaseProperties() {
    // Ties a property's change signal to one of the reactions below; a null property is passed
    // over.
    const auto follow = [this](Util::PropertyValue* property, void (Window::*reaction)()) {
        if (property)
            property->GetChangedSignal().Connect(reaction, this);
    };
    const String none("");
    AddProperty<String>("ToolTip", "String", none);
    follow(AddProperty<unsigned>("Color", "Color", color), &Window::OnColorPropertyChanged);
    follow(AddProperty<unsigned>("Alpha", "UInt", 255), &Window::OnAlphaPropertyChanged);
    AddProperty<String>("UndoPrefix", "String", none);
    AddProperty<String>("UndoUnits", "String", none);
    follow(AddProperty<String>("HelpLayoutKey", "String", none), &Window::FollowHelpLayoutKey);
    for (const char* saveFlag :
         {"SaveXPosition", "SaveYPosition", "SaveWidth", "SaveHeight", "SaveProperties"})
        AddProperty<bool>(saveFlag, "Bool", true);
    follow(AddProperty<String>("Enable/Disable Controller", "KeyPath", none),
           &Window::FollowEnableDisableController);
    AddProperty<bool>("Invert Enable/Disable Controller", "Bool", false);
    // A window without a frame or canvas has no serializer to register with, but it still gets the
    // Cursor property.
    if (frame && frame->GetCanvas())
        RegisterCursorShape(frame->GetCanvas()->GetPropertySerializer());
    follow(AddProperty<CursorShape>("Cursor", "Cursor", CursorShape::Arrow), &Window::FollowCursor);
    AddProperty<checked_value<Rect>>("Focus Rect Override", "Checked Rect", {});
}

void Window::OnColorPropertyChanged() {
    const unsigned newColor = GetColor();
    // The member holds the color last acted on, so a signal that brings the same one ends here. It
    // is updated before the hook, so setting that color again from the hook ends here too.
    if (newColor == color)
        return;
    color = newColor;
    // The hook may delete this window. The reference lives on the stack, so it can be asked before
    // a member is touched again.
    const WindowReference self(this);
    OnColorChanged();
    if (self.Get())
        Invalidate();
}

void Window::OnAlphaPropertyChanged() {
    // Only the low eight bits of the property count: 300 becomes 44.
    const auto newAlpha = static_cast<std::uint8_t>(GetProperty<unsigned>("Alpha"));
    if (newAlpha == alpha)
        return;
    alpha = newAlpha;
    // Combined before the hook runs, so that the hook finds the new effective value.
    effectiveAlpha = CombineAlpha(inheritedAlpha, alpha);
    const WindowReference self(this);
    OnAlphaChanged();
    if (self.Get())
        Invalidate();
}

void Window::FollowHelpLayoutKey() {
    // The optional tells a property that yields no string, which gives nullopt, from one that
    // holds an empty string.
    const auto* property = GetProperties().find("HelpLayoutKey");
    const String* key = property ? property->Get<String>() : nullptr;
    helpLayoutKey = key ? std::optional(*key) : std::nullopt;
}

void Window::FollowCursor() {
    ownsCursor = true;
    SetCursor(Cursor(GetProperty<CursorShape>("Cursor")), true);
}

void Window::FollowEnableDisableController() {
    const String path = GetProperty<String>("Enable/Disable Controller");
    if (path.IsEmpty() || !frame)
        return;
    if (auto* param = frame->GetBoolParam(path.GetView()))
        SetEnableDisableController(param);
}

void Window::SetEnableDisableController(Controller::BoolParam* param) {
    enableController.reset(); // the window follows one parameter at a time
    if (!param)
        return;
    // Both connections below belong to this tracker, so replacing it ends them together.
    enableController = std::make_unique<Tracker>();
    const auto apply = [this](bool value) {
        // The inequality works as an exclusive or: with the invert property on, a parameter value
        // of true disables the window.
        SetEnabled(value != GetProperty<bool>("Invert Enable/Disable Controller"));
    };
    // A change of the invert property doesn't alter the parameter, so it needs a connection of its
    // own to apply the value anew. The parameter may be gone by then, which its token tells before
    // the pointer is used.
    GetPropertyChangedSignal("Invert Enable/Disable Controller")
        .Connect(*enableController, [apply, param, paramToken = param->GetToken()] {
            if (!paramToken.expired())
                apply(param->GetValue());
        });
    Controller::Follow(*enableController, param, apply);
}

// The new state is stored first, so EndPress and the hook already see it. Each step may delete the
// window, hence the test of the reference before every later one.
void Window::SetEnabled(bool enable) {
    if (enable == enabled)
        return;
    enabled = enable;
    const WindowReference self(this);
    if (!enabled)
        EndPress();
    if (self.Get())
        OnEnableChanged();
    // The state is read again because the hook may have enabled the window in the meantime; then
    // the focus stays.
    if (self.Get() && !enabled && frame && (hasFocus || containsFocus))
        frame->SetFocus(nullptr);
    if (self.Get())
        Invalidate();
}

unsigned Window::GetColor() const { return GetProperty<unsigned>("Color"); }

void Window::SetColor(unsigned argb) { SetProperty<unsigned>("Color", argb); }

void Window::SetAlpha(unsigned newAlpha) { SetProperty<unsigned>("Alpha", newAlpha); }

void Window::SetToolTip(const String& text) { SetProperty<String>("ToolTip", text); }

String Window::GetToolTip() const {
    const Window* source = toolTipSource.Get();
    // Without a source window the text is the window's own.
    return (source ? source : this)->GetProperty<String>("ToolTip");
}

std::optional<String> Window::GetTextProperty() const {
    // AddBaseProperties adds no Text property, so a window may lack it; the result is then
    // nullopt.
    const auto* property = GetProperties().find("Text");
    const String* text = property ? property->Get<String>() : nullptr;
    return text ? std::optional(*text) : std::nullopt;
}

void Window::SetTextProperty(const String& text) { SetProperty<String>("Text", text); }

bool Window::SetBoolProperty(const String& propertyName, bool value) {
    auto* property = GetProperties().find(propertyName);
    // The change is announced by hand, and only when the result is Live. A missing property and
    // every other result give false and no signal.
    if (!property || property->SetStyleValue(value) != Util::PropertyValue::StyleChange::Live)
        return false;
    property->EmitChanged();
    return true;
}

void Window::SetSaveSize(bool save) {
    // Receivers of the first property's signal may delete the window before the second is set.
    const WindowReference self(this);
    SetBoolProperty("SaveWidth", save);
    if (self.Get())
        SetBoolProperty("SaveHeight", save);
}

std::optional<unsigned> Window::ResolvePaletteColor(const std::optional<String>& entry) const {
    // No entry, no frame and no canvas all give an empty result, as does a name that the palette
    // doesn't find.
    if (!entry || !frame || !frame->GetCanvas())
        return {};
    const auto found = frame->GetCanvas()->GetPalette().GetColor(*entry);
    return found ? std::optional<unsigned>(found.Get()) : std::nullopt;
}

} // namespace UI
