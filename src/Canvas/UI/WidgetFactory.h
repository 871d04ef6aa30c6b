// The creators of widgets that a product can replace with its own.
#pragma once

#include "Canvas/UI/Orientation.h"
#include "VyxBase/Util/String.h"

#include <functional>

namespace Controller {
class EnumParam;
class FloatParam;
} // namespace Controller

namespace UI {

class CheckBox;
class ComboBox;
class ComboBoxPopup;
class FocusIndicatorBase;
class Frame;
class PushButton;
class ScrollBar;
class SliderGroupBase;
class Splitter;
class ToolTip;
class Window;

namespace Native {
class HostWindow;
}

// An empty creator means that there is no such widget.
struct WidgetFactory {
    // The set that every new canvas copies. A widget's own file puts its default creator in.
    static WidgetFactory& GetDefault();

    std::function<FocusIndicatorBase*(Frame*, Window* parent)> createFocusIndicator;
    std::function<ToolTip*(Frame*, Window* parent)> createToolTip;
    std::function<PushButton*(Frame*, Window* parent, const String& name, const String&, const String&)>
        createPushButton;
    std::function<ScrollBar*(Frame*, Window* parent, const String& name, Orientation)> createScrollBar;
    std::function<ComboBox*(Frame*, Window* parent, const String&, const String&, Controller::EnumParam*)>
        createComboBox;
    std::function<ComboBoxPopup*(Native::HostWindow*, ComboBox*)> createComboBoxPopup;
    std::function<CheckBox*(Frame*, Window* parent, const String&, const String&)> createCheckBox;
    std::function<Splitter*(Frame*, Window* parent, const String& name, Orientation, bool)> createSplitter;
    std::function<SliderGroupBase*(Frame*, Window* parent, String, String, Orientation,
                                   Controller::FloatParam*)>
        createSliderGroup;
};

} // namespace UI
