/*
 * Holds what the frames of one canvas share, such as factories, settings, palette, style sheet,
 * timers and named objects. The constructor fills the property serializer before it loads the
 * style sheet, which is read with it. Once the master timer is made, each tick runs the hook, then
 * the frames, the timers, the tool tips and the dynamic help. Frames are plain pointers, valid
 * only as long as AddFrame and RemoveFrame are called for them. The design tools get host windows
 * when they are first needed.
 */
#include "Canvas/UI/Canvas.h"

#include "Canvas/UI/BuiltInPropertyTypes.h"
#include "Canvas/UI/Command/CommandManager.h"
#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/DesignTools.h"
#include "Canvas/UI/FocusIndicatorBase.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Palette.h"
#include "Canvas/UI/SimpleTimer.h"
#include "Canvas/UI/WidgetFactory.h"
#include "Canvas/UI/Window.h"
#include "Canvas/UI/WindowFactory.h"
#include "Controller/ReporterFunctions.h"
#include "Controller/StringParamConfigFile.h"
#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Property/StyleSheet.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/ResourceReader.h"
#include "VyxBase/Util/ResourceRegistry.h"

#include <algorithm>
#include <ranges>

namespace UI {

namespace {

void ReadResourcesFrom(const String& overrideFolder) {
    Util::ResourceRegistry::Instance().SetOverrideFolder(overrideFolder);
}

std::span<const std::uint8_t> ReadResource(const String& name) {
    return Util::ResourceRegistry::Instance().GetResourceData(name);
}

// A refresh may delete windows, so each comes with its token.
using WindowList = std::vector<std::pair<std::weak_ptr<const void>, Window*>>;

// Puts a window before its children: A with the children B and C, followed by D, gives A, B, C, D.
void Collect(const std::vector<Window*>& windows, WindowList& list) {
    for (Window* window : windows) {
        if (!window)
            continue;
        list.emplace_back(window->GetToken(), window);
        Collect(window->GetChildren(), list);
    }
}

} // namespace

// Members are initialised in the order of their declaration. As resourceOverridePath reads
// settings and name, both must be declared before it.
Canvas::Canvas(const String& canvasName, unsigned first, unsigned second, const String& sourceFolder,
               const String& folder, bool isAccessible, const FontCacheOptions& fontCache)
    : accessibilityEnabled(isAccessible),
      name(canvasName),
      definitionValues{first, second},
      layoutSourceFolder(sourceFolder),
      layoutFolder(folder),
      propertySerializer(std::make_unique<Util::PropertySerializer>()),
      windowFactory(std::make_unique<WindowFactory>()),
      widgetFactory(std::make_unique<WidgetFactory>(WidgetFactory::GetDefault())),
      commandManager(std::make_unique<Command::CommandManager>()),
      fonts(*this, fontCache),
      settings(std::make_shared<Util::ConfigFile>("com.quellmark")),
      resourceOverridePath(std::make_unique<Controller::StringParamConfigFile>(
          settings.get(), "ResourceOverridePath." + name, Controller::SavePolicy::OnChange, "")),
      palette(std::make_unique<Palette>()),
      styleSheet(std::make_shared<Util::StyleSheet>()) {
    Controller::Follow(*this, resourceOverridePath.get(), ReadResourcesFrom);

    RegisterBuiltInPropertyTypes(*propertySerializer);
    // Readers find the context objects by exactly these types.
    propertySerializer->SetContextObject<Controller::KeyValueCoding*>(this);
    propertySerializer->SetContextObject<Util::ResourceReader>(ReadResource);
    LoadStyleSheet();
}

// Dying windows still ask for timers, tool tips and properties.
Canvas::~Canvas() {
    // Goes before designAidHostWindow, for whose frame it was made.
    designAid.reset();
    // Its callback holds a plain pointer to the canvas, so it must not outlive this point.
    masterTimer.reset();
    paletteEditorHostWindow.reset();
    designAidHostWindow.reset();
    toolTips.Close();
    offscreenFrame.reset();
}

// Key-value coding.
Controller::KVCAny Canvas::ValueForKey(std::string_view key) { return kvcObjects.ValueForKey(key); }

std::set<String> Canvas::GetKeys() const { return kvcObjects.GetKeys(); }

void Canvas::AddKVCObject(const String& objectName, Controller::KVCAny object) {
    // The first object of a name stays: adding another has no effect until RemoveKVCObjects has
    // removed it.
    kvcObjects.try_emplace(objectName, std::move(object));
}

void Canvas::RemoveKVCObjects(const String& objectName) { kvcObjects.erase(objectName); }

// Style sheet.
void Canvas::LoadStyleSheet() {
    // The first resource that has data is used and the other ignored. Without either, the sheet
    // stays as it is.
    for (const char* resource : {"UI/StyleSheet.json", "$UI/StyleSheet.json"}) {
        const auto data = ReadResource(resource);
        if (data.empty())
            continue;
        styleSheet->LoadFromJSON(String(std::string(data.begin(), data.end())), propertySerializer.get());
        return;
    }
}

// Refills the same sheet object, so whoever shares it sees the new content.
void Canvas::ReloadStyleSheet() {
    styleSheet->Clear();
    LoadStyleSheet();
    WindowList windows;
    for (const Frame* frame : frames)
        Collect(frame->GetTopLevelWindows(), windows);
    // The token is checked right before each use, as the update of an earlier window may have
    // deleted this one.
    for (const auto& [alive, window] : windows)
        if (!alive.expired() && window->GetStyleSheet())
            window->UpdatePropertiesFromStyleSheet();
}

// Frames.
void Canvas::AddFrame(Frame* frame) { frames.push_back(frame); }

void Canvas::RemoveFrame(Frame* frame) {
    std::erase(frames, frame);
    // Clears the roles too, or they would still point to the removed frame.
    for (auto* role : {&mainFrame, &keyForwardingFrame})
        if (*role == frame)
            *role = nullptr;
}

Frame* Canvas::GetOffscreenFrame() {
    if (!offscreenFrame)
        offscreenFrame = std::make_unique<Frame>(this, Point(), Rect());
    return offscreenFrame.get();
}

Frame* Canvas::GetFrameUnderMouse() const {
    const void* view =
        Native::GetPlatformSupportFactory().FindViewAtScreenPoint(Cursor::GetMouseScreenPosition());
    const auto found = std::find_if(frames.begin(), frames.end(),
                                    [view](const Frame* frame) { return frame->GetNativeView() == view; });
    // The view is checked as well, because a null one would match a frame that has no native view.
    return view && found != frames.end() ? *found : nullptr;
}

// Searches from the last window to the first and tries children before their parent, so the
// innermost wanted window is found. The point is passed on unchanged, so getArea must use the same
// coordinates at every depth.
Window* Canvas::FindWindow(const Frame& frame, Point point, Rect (*getArea)(const Window&),
                           const std::function<bool(const Window&)>& isWanted) {
    const Window* indicator = frame.GetFocusIndicator() ? &frame.GetFocusIndicator()->GetWindow() : nullptr;
    // A lambda can't name itself, so it is handed to itself as findAmong.
    const auto find = [&](const auto& findAmong, const std::vector<Window*>& windows) -> Window* {
        for (Window* window : std::views::reverse(windows)) {
            // Skipping a window skips its children too, even those that reach beyond its area.
            if (!window || window == indicator || !window->IsVisible() || !getArea(*window).Contains(point))
                continue;
            if (Window* inner = findAmong(findAmong, window->GetChildren()))
                return inner;
            // An unwanted window doesn't block the point: the search goes on with the windows
            // before it, and then with its parent.
            if (isWanted(*window))
                return window;
        }
        return nullptr;
    };
    return find(find, frame.GetTopLevelWindows());
}

// Time.
void Canvas::CreateMasterUpdateTimer() {
    if (masterPeriod)
        masterTimer = std::make_unique<SimpleTimer>([this] { Tick(); }, *masterPeriod, false, codeToken);
}

void Canvas::SetTickHook(std::function<void()> hook) {
    tickHook = hook ? std::make_shared<const std::function<void()>>(std::move(hook)) : nullptr;
}

void Canvas::Tick() {
    // A tick that comes while the hook is still running is dropped whole, including frames and
    // timers.
    if (hookRuns)
        return;
    const auto self = weak_from_this().lock(); // what runs here may close the editor
    CallTickHook();
    // The index is compared with the current size each time, as AddFrame and RemoveFrame would
    // invalidate an iterator.
    for (std::size_t i = 0; i < frames.size(); ++i) // may change meanwhile
        frames[i]->Tick();
    timers.Fire();
    toolTips.Tick();
    dynamicHelp.Tick();
}

void Canvas::CallTickHook() {
    // This copy keeps the function alive if it calls SetTickHook while it runs.
    const auto hook = tickHook;
    if (!hook)
        return;
    hookRuns = true;
    // Resets the flag even when the hook throws; otherwise each later tick would return at once.
    const Util::ScopeGuard done([this] { hookRuns = false; });
    (*hook)();
}

void Canvas::SetCodeToken(const std::shared_ptr<CanvasUICodeToken>& newToken) {
    codeToken = newToken;
    // An existing timer was made with the old token, so it is replaced. Without one, the token
    // waits for CreateMasterUpdateTimer.
    if (masterTimer)
        CreateMasterUpdateTimer();
}

// The design tools.
void Canvas::EnsureDesignAid() {
    DesignTools* tools = DesignTools::Get();
    if (designAid || !tools)
        return;
    designAidHostWindow = Native::GetPlatformSupportFactory().CreateHostWindow(this, "Design Aid Host Window",
                                                                               {}, settings.get());
    // Without a host window designAid stays empty, so the next call tries again.
    if (designAidHostWindow)
        designAid = tools->CreateDesignAid(*designAidHostWindow->GetFrame());
}

// The caller becomes the owner only when the window is made, and must not be null then. Later
// calls from other frames leave the owner as it is.
void Canvas::ShowPaletteEditor(Frame* caller) {
    constexpr const char* hostWindowName = "PaletteEditor Host Window";
    constexpr Rect firstPlace = Rect::At(100, 100, 410, 400);
    constexpr int smallestWidth = 410, smallestHeight = 250;

    DesignTools* tools = DesignTools::Get();
    if (!tools)
        return;
    auto& window = paletteEditorHostWindow;
    // A window that has lost its native view is made anew; otherwise the existing one is just
    // brought to the front.
    if (!window || !window->GetNativeView()) {
        window =
            Native::GetPlatformSupportFactory().CreateHostWindow(this, hostWindowName, {}, settings.get());
        if (!window)
            return;
        Frame* frame = window->GetFrame();
        window->SetOwnerView(caller->GetNativeView());
        Window* editor = tools->CreatePaletteEditor(*frame, settings);
        // Dropping the window lets the next call start over, instead of bringing one without an
        // editor to the front.
        if (!editor) {
            window.reset();
            return;
        }
        window->CreateRestoringGeometry(nullptr, "Palette Editor", firstPlace, false, false,
                                        {.utility = true}, false, true);
        // The editor is made the root and fills the frame unless the frame already has a different
        // root window, which is left in place.
        if (!frame->GetRootWindow() || frame->GetRootWindow() == editor) {
            frame->SetRootWindow(editor);
            editor->SetWindowRect(0, 0, frame->GetSize().m_xWidth, frame->GetSize().m_yHeight);
        }
        frame->SetDesignSuppressed(true);
        window->SetMinimumWidth(smallestWidth);
        window->SetMinimumHeight(smallestHeight);
    }
    window->BringToFront(true, true);
}

} // namespace UI
