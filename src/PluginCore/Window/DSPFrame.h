// The frame of the plug-in's editor: finds the parameters behind its controls, for them and for the host.
#pragma once

#include "Canvas/UI/Frame.h"
#include "Controller/ControllerSet.h"
#include "PluginCore/Editor/EditorWindow.h"

#include <functional>
#include <vector>

class Plugin;

namespace DSP {
class DSPSetBase;
}

namespace UI {

// Parameters are found by key path, or by the names of an element and its parameter. [main thread]
class DSPFrame final : public Frame, public Controller::ControllerSet {
public:
    DSPFrame(Canvas* frameCanvas, const Rect& rectangle, Plugin& framePlugin);

    Controller::FloatParam* GetFloatParam(const String& keyPath) override;
    Controller::BoolParam* GetBoolParam(const String& keyPath) override;
    Controller::EnumParam* GetEnumParam(const String& keyPath) override;

    Controller::FloatParam* GetElementFloatParam(const String& element, const String& parameter);
    Controller::BoolParam* GetElementBoolParam(const String& element, const String& parameter);
    Controller::EnumParam* GetElementEnumParam(const String& element, const String& parameter);

    // The element parameters behind the control at that point.
    static std::vector<EditorWindow::Control> GetControllersAtPoint(Frame& frame, Point point);

    // Offers messages over controls to the host.
    bool PreTranslateMouseMessage(MouseMessage message, Point point, unsigned flags, float deltaX,
                                  float deltaY) override;

    // Runs at a double click in the upper left corner with Command, Shift and Option held.
    std::function<void()> showConsolePrompt;

private:
    Plugin& plugin;
    DSP::DSPSetBase& dspSet;
};

} // namespace UI
