// What the windows of the developers' tools have in common: a frame of their own, and simple controls.
#pragma once

#include "Canvas/UI/Orientation.h"
#include "Canvas/UI/Window.h"

#include <vector>

namespace Controller {
class BoolParam;
class FloatParam;
} // namespace Controller

namespace UI {

class CheckBox;
class SimpleEdit;
class SimplePushButton;
class SimpleSliderGroup;
class Text;

namespace Native {
class HostWindow;
}

// Fills the frame of a host window. When the user closes it, it is only hidden. [main thread]
class ToolWindow : public Window {
public:
    // Design mode keeps out of the frame, whose background is light grey.
    ToolWindow(Frame& toolFrame, String windowName);

    struct Place {
        const char* title;
        Rect first; // until the host window remembers another one
        Size minimum;
    };

    // Shows the host window, which gets its native part the first time.
    void ShowTool(const Place& place, bool activate = true);
    void HideTool();
    bool IsToolShown() const;

    Signal<> closedByUser; // and hidden

protected:
    // In that order; null entries are left out. A focus that can't be seen is dropped.
    void SetTabOrder(const std::vector<Window*>& windows);

private:
    Native::HostWindow& GetHost() const;

    bool isOpened = false;
};

// Children of the parent, which owns them. Texts are black.
namespace ToolControls {

Text* MakeLabel(Window& parent, const char* name, const String& text = "");
SimpleEdit* MakeEdit(Window& parent, const char* name);
CheckBox* MakeCheckBox(Window& parent, const char* name, const char* label,
                       Controller::BoolParam* param = nullptr);
SimplePushButton* MakeButton(Window& parent, const char* name, const char* caption);
SimpleSliderGroup* MakeSliderGroup(Window& parent, const char* name, const char* label,
                                   Orientation orientation, Controller::FloatParam* param);

// These keep the window's place. With a fixed size, layouts and others don't change it any more.
void SetWidth(Window& window, int width);
void FixWidth(Window& window, int width);
void FixSize(Window& window, Size size);

// These keep the window's size.
void PlaceAt(Window& window, Point place);
void PlaceBelow(Window& window, const Window& reference, int gap);
void PlaceRightOf(Window& window, const Window& reference, int gap);
void CentreVertically(Window& window, const Window& reference);

} // namespace ToolControls

} // namespace UI
