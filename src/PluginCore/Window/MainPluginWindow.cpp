/*
 * Builds the editor's frame, puts it into a new or inherited native window, and passes calls
 * between the host, the frame, the plug-in and the console. The constructor installs callbacks
 * that point back to this object, and the destructor takes them out again before the native window
 * can pass to the next editor. In between, the canvas's tick hook drives OnIdle, which serves the
 * DSP set and calls Tick at a limited rate. Calls that may end the window's life are followed by a
 * check of a lifetime token before members are used again.
 */
#include "PluginCore/Window/MainPluginWindow.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Console/Manager.h"
#include "Canvas/UI/Native/Desktop/FrameView.h"
#include "Canvas/UI/Native/DisplayGeometry.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Widgets/Buttons/PulseOverlayTimer.h"
#include "DSP/Set/DSPSetBase.h"
#include "DSP/Set/Transform/TransformBase.h"
#include "Platform/Base/Clock.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/Plugin.h"
#include "PluginCore/StaticInfo.h"
#include "PluginCore/Window/DSPFrame.h"
#include "VyxBase/Util/SystemInfo.h"

#include <algorithm>
#include <utility>

namespace UI {

namespace {

// In milliseconds: 1000 / 33 allows about 30 ticks a second.
constexpr std::int64_t tickInterval = 33;

// Just the size counts here; the position stays at 0, 0 until MoveToMiddleOfScreen shifts it for a
// window without a parent.
Rect GetInitialRect(const Plugin& plugin) {
    const auto size = GetInitialEditorSize(plugin.GetDefinition(), plugin.GetHostFormat(),
                                           VyxPluginCore::DetectHostApplication());
    return Rect::At(0, 0, static_cast<int>(size.width), static_cast<int>(size.height));
}

// Where a window of its own opens.
Rect MoveToMiddleOfScreen(const Rect& rect) {
    // Adding the display's own origin keeps the window on that display. On one that starts at 1920
    // and is 1920 wide, a window of 800 opens at 1920 + (1920 - 800) / 2 = 2480.
    const Rect screen = Native::GetDisplayBoundsForRect(rect);
    return Rect::At(screen.left + (screen.GetWidth() - rect.GetWidth()) / 2,
                    screen.top + (screen.GetHeight() - rect.GetHeight()) / 2, rect.GetWidth(),
                    rect.GetHeight());
}

} // namespace

// The order matters: GetHostWindow and GetFrame work only once nativeState holds a host window
// with a DSPFrame in it, and everything after the first branch relies on them.
MainPluginWindow::MainPluginWindow(std::shared_ptr<Canvas> windowCanvas,
                                   const EditorPlacement& editorPlacement, Plugin& windowPlugin,
                                   Native::SmoothAnimationMode animationMode)
    : Object("Main Window"),
      canvas(std::move(windowCanvas)),
      placement(editorPlacement),
      plugin(windowPlugin),
      nativeState(std::static_pointer_cast<MainPluginWindowNativeState>(editorPlacement.nativeState)) {
    const Rect rect = GetInitialRect(plugin);
    auto frame = std::make_unique<DSPFrame>(canvas.get(), rect, plugin);
    frame->showConsolePrompt = [this] { PromptConsoleCommand(); };
    // A window from an earlier editor just gets the new frame. It isn't created again, and
    // animationMode isn't applied to it.
    if (nativeState && nativeState->hostWindow) {
        GetHostWindow().SetFrame(std::move(frame));
    } else {
        nativeState = std::make_shared<MainPluginWindowNativeState>();
        nativeState->hostWindow = Native::GetPlatformSupportFactory().CreateHostWindow(
            canvas.get(), "Main Window HostWindow", std::move(frame));
        GetHostWindow().SetSmoothAnimationMode(animationMode);
        // Inside a parent view the editor sits at 0, 0; without one it is centred on the display.
        GetHostWindow().Create(placement.parentView, plugin.GetDefinition().productName,
                               placement.parentView ? rect : MoveToMiddleOfScreen(rect), false, true, {},
                               true);
    }
    // The hook captures this, so the destructor must clear it: the canvas is shared and may live
    // longer.
    canvas->SetTickHook([this] { OnIdle(); });

    auto& hostWindow = GetHostWindow();
    hostWindow.SetKeyboardHandlers(this, this);
    const auto smallest = plugin.GetDefinition().GetMinEditorSize(),
               largest = plugin.GetDefinition().GetMaxEditorSize();
    // A limit that the product leaves open is passed on as a default-constructed checked_value,
    // with no number made up for it.
    const auto toLimit = [](const std::optional<std::int32_t>& extent) {
        return extent ? checked_value<int>(*extent) : checked_value<int>();
    };
    hostWindow.SetMinimumHeight(toLimit(smallest.height));
    hostWindow.SetMinimumWidth(toLimit(smallest.width));
    hostWindow.SetMaximumHeight(toLimit(largest.height));
    hostWindow.SetMaximumWidth(toLimit(largest.width));

    canvas->SetMainFrame(&GetFrame());
    canvas->SetKeyForwardingFrame(&GetFrame());
    auto& dspSet = plugin.GetTransform().GetDSPSet();
    // The canvas comes from outside and may hold this key already; the existing entry then stays.
    if (!canvas->ValueForKey("dsp").has_value())
        canvas->AddKVCObject("dsp", Controller::MakeKVCAny(&dspSet));
    dspSet.OnIdle(); // loads what the editor is about to show
    // Owned by the frame, so the destructor here doesn't delete it.
    pulseTimer = new PulseOverlayTimer(&GetFrame(), nullptr, "MainPluginWindow Pulse Overlay Timer");
    // Made last, because it receives this object as its delegate, whose methods need the frame and
    // the DSP set.
    console = std::make_unique<ConsoleCommand::Manager>(*this);
}

// Cuts the ways back into this object first: the keyboard handlers, then the tick hook. Replacing
// the frame also drops the showConsolePrompt callback, which captures this.
MainPluginWindow::~MainPluginWindow() {
    GetHostWindow().SetKeyboardHandlers(nullptr, nullptr);
    canvas->SetTickHook({});
    // Whoever keeps the native window for the next editor gets it without this one's frame.
    GetHostWindow().SetFrame(std::make_unique<Frame>(canvas.get(), Point(), Rect()));
}

// The cast is unchecked. It holds from the constructor on, until the destructor puts a plain Frame
// in place of the DSPFrame.
DSPFrame& MainPluginWindow::GetFrame() const { return static_cast<DSPFrame&>(*GetHostWindow().GetFrame()); }

bool MainPluginWindow::CanResize() const {
    // Starting at 0 means that a host which reports success without writing an answer counts as a
    // no.
    std::uint8_t answer = 0;
    return plugin.CallHost(HostCall::CanResizeEditor, 1, &answer) == 0 && answer != 0;
}

void MainPluginWindow::OnIdle() {
    if (plugin.IsChangingAudioConfiguration())
        return;
    // The DSP set's idle work may lead to the end of this window. The token tells so without
    // touching a member.
    const auto lifetime = GetToken();
    plugin.GetTransform().GetDSPSet().OnIdle();
    if (lifetime.expired())
        return;
    const auto now = Platform::Clock::GetMilliseconds();
    // The first call ticks at once, as lastTick is still empty. After a tick at 1000, a call at
    // 1020 returns here and one at 1033 ticks.
    if (lastTick && now - *lastTick < tickInterval)
        return;
    // Set before Tick, so a nested OnIdle doesn't tick again at once. Taking the present time
    // rather than adding 33 means that missed ticks aren't made up for.
    lastTick = now;
    Tick();
}

// ---- For the plug-in core

EditorPlacement MainPluginWindow::GetPlacement() const {
    // The stored placement may still lack the native state that the constructor made, so the copy
    // gets the current one. Sharing it keeps the host window alive for the next editor, whose
    // constructor casts it back unchecked.
    EditorPlacement current = placement;
    current.nativeState = nativeState;
    return current;
}

// Null when no frame view is found for the host window, or when it has no view.
void* MainPluginWindow::GetNativeView() const {
    const auto frameView = Native::FrameView::Find(GetHostWindow().GetNativeView());
    const auto* const view = frameView ? frameView->GetView() : nullptr;
    return view ? reinterpret_cast<void*>(view->GetNativeHandle()) : nullptr;
}

void MainPluginWindow::AllowDrawing() {
    // The flag is set first, so that the repaint asked for next finds it.
    GetFrame().contentReady = true;
    GetFrame().InvalidateRect(nullptr, Rect::At({}, GetFrame().GetSize()), true);
}

void MainPluginWindow::RenderNow() { GetFrame().RenderNow(GetFrame().GetFrameRect()); }

// Keeps the present size.
void MainPluginWindow::SetOrigin(std::int32_t x, std::int32_t y) {
    GetHostWindow().SetViewRect(Rect::At({x, y}, GetHostWindow().GetWindowRect().GetSize()));
}

void MainPluginWindow::SetSize(std::int32_t width, std::int32_t height) {
    // Resizing may end this window, so OnSizeSet is called only if the token is still valid.
    const auto lifetime = GetToken();
    const Point position = GetHostWindow().GetWindowRect().GetPosition();
    // A top-level window is resized as a window, an embedded one as a view; both keep their
    // position.
    if (GetHostWindow().OwnsTopLevelWindow())
        GetHostWindow().SetWindowRect(position.m_x, position.m_y, width, height);
    else
        GetHostWindow().SetViewRect(Rect::At(position, {width, height}));
    if (!lifetime.expired())
        OnSizeSet({width, height});
}

bool MainPluginWindow::DeliverKey(const HostRecords::KeyEvent& event) {
    // value0 and value10 count as set when they aren't 0, and value8 is narrowed to a char.
    return GetFrame().deliverKeyMessage(event.value0 != 0, event.value4, static_cast<char>(event.value8),
                                        event.valueC, event.value10 != 0);
}

bool MainPluginWindow::DeliverMouse(const HostRecords::MouseEvent& event) {
    // With useCurrentPosition set, the event's own x and y aren't read.
    const Point point = event.useCurrentPosition
                            ? Native::GetPlatformSupportFactory().GetMousePosition(GetFrame())
                            : Point{event.x, event.y};
    return GetFrame().deliverMouseMessageToPoint(static_cast<MouseMessage>(event.kind), point,
                                                 event.modifiers, event.wheelX, event.wheelY);
}

std::vector<EditorWindow::Control> MainPluginWindow::GetControlsAt(std::int32_t x, std::int32_t y) const {
    return DSPFrame::GetControllersAtPoint(GetFrame(), {x, y});
}

// ---- For the user and the console

void MainPluginWindow::SetOpacity(float percent) {
    // 40 percent gives 102 of 255. Values out of range become fully opaque rather than the nearest
    // end: both -10 and 150 give 255.
    const int wanted = RoundToInt(percent / 100 * 255);
    const auto alpha = static_cast<std::uint8_t>(wanted < 0 || wanted > 255 ? 255 : wanted);
    // Stores the new value and compares it with the old one in one step. As opacity starts at 255,
    // a first call with 100 percent does nothing.
    if (alpha == std::exchange(opacity, alpha))
        return;
    auto& support = Native::GetPlatformSupportFactory();
    void* view = support.GetMainWindowView(); // maybe another instance's
    // The view is used only if it belongs to a frame of this canvas; otherwise the host window's
    // own view is taken.
    if (!view || std::ranges::count(canvas->GetFrames(), view, &Frame::GetNativeView) == 0)
        view = GetHostWindow().GetNativeView();
    support.SetWindowAlpha(view, alpha);
}

void MainPluginWindow::PromptConsoleCommand() {
    // The window may be gone by the time the text field closes, so the token is checked after the
    // edit and before the console is used.
    const auto lifetime = GetToken();
    String line;
    if (Native::GetPlatformSupportFactory().EditTextInline(GetFrame(), {100, 10}, line, 150) &&
        !lifetime.expired())
        OnHostText(line);
}

// Does nothing while there are no topics; OnHelpFailed is for a help file that couldn't be opened.
void MainPluginWindow::ShowHelp(std::uint32_t topic) {
    if (!helpTopics.empty() && !plugin.GetEditor().OpenHelpFile(topic, helpTopics))
        OnHelpFailed();
}

// Both the host's text and the prompt's line arrive here. Lines that the console doesn't know come
// back through HandleUnknownCommand.
void MainPluginWindow::OnHostText(const String& text) { console->ExecuteCommandLine(text); }

Frame& MainPluginWindow::GetConsoleFrame() const { return GetFrame(); }

DSP::DSPSetBase& MainPluginWindow::GetConsoleElements() const { return plugin.GetTransform().GetDSPSet(); }

String MainPluginWindow::GetVersionText() const {
    const bool isStandalone = plugin.GetHostFormat() == 0;
    // %3 and %4 stand without a space between them, so the suffix brings its own and leaves no gap
    // when it is empty.
    return String("%1 %2\n%3%4 %5\n%6\n")
        .Arg(plugin.GetDefinition().productCode)
        .Arg(plugin.GetEditor().GetVersionText(false))
        .Arg(Util::GetHostApplicationDisplayName())
        .Arg(isStandalone ? " Tellwick" : "")
        .Arg(Util::GetHostApplicationVersion())
        .Arg(Util::GetOSVersionString());
}

std::map<String, String> MainPluginWindow::GetBugReportFields() const {
    const auto& product = plugin.GetDefinition();
    return {{"build", String::FromUnsigned(product.buildNumber)},
            {"format", GetHostFormatName(plugin.GetHostFormat())},
            {"host", Util::GetHostApplicationDisplayName()},
            {"refcon", "0"},
            {"version", product.versionText}};
}

} // namespace UI
