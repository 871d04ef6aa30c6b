/*
 * Resolves names and points of the editor to parameters. Key paths go to the inherited lookup, and
 * names of an element and its parameter go to that element's controller set. For the host it works
 * the other way round: the window under the mouse lists its controllers, their source tags give
 * the names, and PreTranslateMouseMessage passes these on with the mouse message, once it has
 * ruled out the console shortcut.
 */
#include "PluginCore/Window/DSPFrame.h"

#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Window.h"
#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "DSP/Element/Binding/ElementDispatcherController.h"
#include "DSP/Element/Element.h"
#include "DSP/Set/DSPSetBase.h"
#include "DSP/Set/Transform/TransformBase.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/Plugin.h"

namespace UI {

namespace {

constexpr int consoleCornerSize = 20;

// Finds the parameters at a point, in the frontmost window that shows any there.
class ControllersVisitor final : public Frame::WindowVisitor {
public:
    explicit ControllersVisitor(Point framePoint) : point(framePoint) {}

    // Each visit starts from an empty list, so nothing from a window visited earlier is left in
    // it. The window gets the point relative to its own position: for one at (100, 50), the point
    // (120, 80) becomes (20, 30).
    bool VisitAfter(Window& window) override {
        controllers.clear();
        if (window.controllersAtPoint)
            controllers = window.controllersAtPoint(point - window.GetPosition());
        return !controllers.empty();
    }

    std::vector<Object*> controllers;

private:
    const Point point;
};

// A controller of another type gets an empty tag, which GetControllersAtPoint then skips.
std::any GetSourceTag(Object* controller) {
    if (const auto* param = dynamic_cast<Controller::FloatParam*>(controller))
        return param->GetSourceTag();
    if (const auto* param = dynamic_cast<Controller::EnumParam*>(controller))
        return param->GetSourceTag();
    if (const auto* param = dynamic_cast<Controller::BoolParam*>(controller))
        return param->GetSourceTag();
    return {};
}

// The element is held while its parameter is looked up.
template <typename Result>
Result FindElementParam(const DSP::DSPSetBase& dspSet, const String& element, const String& parameter,
                        Result (Controller::ControllerSet::*find)(const String&)) {
    // A missing element and an element without a controller set both give null, so callers must
    // check.
    const auto found = dspSet.GetElement(element);
    auto* const controllers = found ? found->GetControllerSet() : nullptr;
    return controllers ? (controllers->*find)(parameter) : nullptr;
}

} // namespace

// The DSP set is taken from the transform once, here; the plug-in and the set must outlive the
// frame.
DSPFrame::DSPFrame(Canvas* frameCanvas, const Rect& rectangle, Plugin& framePlugin)
    : Frame(frameCanvas, {}, rectangle), plugin(framePlugin), dspSet(framePlugin.GetTransform().GetDSPSet()) {
    SetName("MainPluginWindow Frame");
}

Controller::FloatParam* DSPFrame::GetFloatParam(const String& keyPath) {
    // The call is qualified because the bare name would find this class's own override, which
    // hides the inherited function.
    return KeyValueCoding::GetFloatParam(keyPath.GetView());
}

Controller::BoolParam* DSPFrame::GetBoolParam(const String& keyPath) {
    return KeyValueCoding::GetBoolParam(keyPath.GetView());
}

Controller::EnumParam* DSPFrame::GetEnumParam(const String& keyPath) {
    return KeyValueCoding::GetEnumParam(keyPath.GetView());
}

Controller::FloatParam* DSPFrame::GetElementFloatParam(const String& element, const String& parameter) {
    return FindElementParam(dspSet, element, parameter, &ControllerSet::GetFloatParam);
}

Controller::BoolParam* DSPFrame::GetElementBoolParam(const String& element, const String& parameter) {
    return FindElementParam(dspSet, element, parameter, &ControllerSet::GetBoolParam);
}

Controller::EnumParam* DSPFrame::GetElementEnumParam(const String& element, const String& parameter) {
    return FindElementParam(dspSet, element, parameter, &ControllerSet::GetEnumParam);
}

std::vector<EditorWindow::Control> DSPFrame::GetControllersAtPoint(Frame& frame, Point point) {
    ControllersVisitor visitor(point);
    std::vector<EditorWindow::Control> controls;
    if (!frame.IsPointInVisibleWindow(point, visitor))
        return controls;
    for (Object* const controller : visitor.controllers) {
        const std::any tag = GetSourceTag(controller);
        // Only a tag that holds exactly an ElementParamTag counts; other parameters at the point
        // are left out.
        if (const auto* param = std::any_cast<Controller::ElementParamTag>(&tag))
            controls.push_back({param->first, param->second});
    }
    return controls;
}

bool DSPFrame::PreTranslateMouseMessage(MouseMessage message, Point point, unsigned flags, float, float) {
    const bool isDoubleClick =
        message == MouseMessage::LeftDoubleClick || message == MouseMessage::RightDoubleClick;
    constexpr unsigned consoleKeys = InputFlag::Command | InputFlag::Shift;
    const bool isInCorner = Rect::At(0, 0, consoleCornerSize, consoleCornerSize).Contains(point);
    // Both keys must be down, so Command alone fails the comparison, while further flags don't
    // matter. An empty showConsolePrompt is ruled out first, as calling it would throw.
    if (isDoubleClick && (flags & consoleKeys) == consoleKeys && isInCorner && showConsolePrompt &&
        Native::GetPlatformSupportFactory().IsOptionKeyDown()) {
        showConsolePrompt();
        return true;
    }
    const auto controls = GetControllersAtPoint(*this, point);
    // Without an element parameter at the point, the host isn't asked and the result is false.
    return !controls.empty() && plugin.GetEditor().SendParameterMouseEventToHost(
                                    static_cast<std::uint32_t>(message), flags, controls);
}

} // namespace UI
