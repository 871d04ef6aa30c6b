#include "Kelvane/Window.h"

#include "Canvas/UI/ActiveDialog.h"
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/OverlayWindow.h"
#include "Fennick/View.h"
#include "Kelvane/ModalOverlay.h"

#include <algorithm>
#include <functional>
#include <stdexcept>

namespace Kelvane {

namespace {

constexpr float modalLayerValue = 100;

// Passes keys to the newest overlay when nothing has the focus, such as Escape after the control in use has
// gone.
class ModalLayer final : public UI::OverlayWindow {
public:
    using FindOverlay = std::function<std::shared_ptr<ModalOverlay>()>;

    ModalLayer(UI::Frame* windowFrame, FindOverlay findNewest)
        : OverlayWindow(windowFrame, nullptr, ""), findOverlay(std::move(findNewest)) {}

    bool OnKeyDown(unsigned keyCode, unsigned flags, bool repeat) override {
        const auto overlay = FindReceiver();
        return overlay && overlay->GetBackingWindow().OnKeyDown(keyCode, flags, repeat);
    }

    bool OnKeyUp(unsigned keyCode, unsigned flags) override {
        const auto overlay = FindReceiver();
        return overlay && overlay->GetBackingWindow().OnKeyUp(keyCode, flags);
    }

private:
    std::shared_ptr<ModalOverlay> FindReceiver() const {
        return GetFrame()->GetFocusWindow() ? nullptr : findOverlay();
    }

    const FindOverlay findOverlay;
};

std::shared_ptr<UI::Native::HostWindow> MakeHostWindow(UI::Canvas& canvas, Util::ConfigFile* settings) {
    auto window = UI::Native::GetPlatformSupportFactory().CreateHostWindow(&canvas, "", {}, settings);
    if (!window)
        throw std::runtime_error("There is no screen for a window.");
    return window;
}

void* GetParentView(const std::variant<void*, std::shared_ptr<Window>>& parent) {
    if (void* const* view = std::get_if<void*>(&parent))
        return *view;
    const auto& window = std::get<1>(parent);
    return window ? window->GetFrame().GetNativeView() : nullptr;
}

} // namespace

Window::Window(std::shared_ptr<UI::Canvas> windowCanvas, std::shared_ptr<Util::ConfigFile> windowSettings,
               const Options& options, const Rect& frameRect)
    : canvas(std::move(windowCanvas)),
      settings(std::move(windowSettings)),
      hostWindow(MakeHostWindow(*canvas, settings.get())) {
    hostWindow->SetSmoothAnimationMode(options.animationMode);
    hostWindow->Create(nullptr, "", Geometry::ToWindowRect(frameRect), false, false, options.style, true);
    if (void* const parent = GetParentView(options.parent))
        hostWindow->SetOwnerView(parent);
    TakeFrame();
}

Window::Window(std::shared_ptr<UI::Canvas> windowCanvas,
               std::shared_ptr<UI::Native::HostWindow> existingWindow)
    : canvas(std::move(windowCanvas)), hostWindow(std::move(existingWindow)) {
    TakeFrame();
}

void Window::TakeFrame() {
    frame = hostWindow->GetFrame();
    frame->classicTabOrder = false;
    frame->contentReady = true;
    frame->GetRectChangedSignal().Connect(tracker, [this] {
        const UI::Size size = frame->GetSize();
        SetContentSize({static_cast<float>(size.m_xWidth), static_cast<float>(size.m_yHeight)});
    });
}

Window::~Window() {
    while (const auto overlay = GetTopModal()) {
        modalStack.pop_back();
        DismissModal(overlay);
    }
    if (!contentView)
        return;
    UI::Window& backing = contentView->GetBackingWindow();
    if (UI::Frame* const contentFrame = backing.GetFrame()) {
        if (UI::ActiveDialog* const dialog = contentFrame->GetActiveDialog()) {
            dialog->Dismiss(false);
            contentFrame->SetActiveDialog(nullptr);
        }
        if (!contentView->GetParent())
            backing.SetParent(nullptr, nullptr);
    }
}

// ---- Content

const std::shared_ptr<View>& Window::GetContentView() {
    if (contentView)
        return contentView;
    const UI::Rect area = hostWindow->GetWindowRect();
    const auto view =
        MakeView<View>(Rect{0, 0, static_cast<float>(area.GetWidth()), static_cast<float>(area.GetHeight())});
    contentView = view;
    view->setWindow(shared_from_this());
    AttachToFrame(*view);
    MakeRoot(*view);
    return contentView;
}

void Window::SetContentView(const std::shared_ptr<View>& view) {
    const auto old = GetContentView();
    if (old == view)
        return;
    view->RemoveFromParent();
    view->SetFrame(old->GetFrame());
    contentView = view;
    AttachToFrame(*view);
    const bool wasRoot = frame->GetRootWindow() == &old->GetBackingWindow();
    old->setWindow(nullptr);
    if (!old->GetParent() && old->GetBackingWindow().GetFrame()) // it may be inside the new one
        old->GetBackingWindow().SetParent(nullptr, nullptr);
    if (wasRoot)
        frame->SetRootWindow(nullptr);
    view->setWindow(shared_from_this());
    MakeRoot(*view);
    view->SetNeedsDisplay();
}

// Puts the view behind modal views, so that clicks reach those first.
void Window::AttachToFrame(View& view) {
    UI::Window& backing = view.GetBackingWindow();
    if (backing.GetFrame() != frame)
        backing.SetParent(nullptr, frame);
    if (modalRoot && modalRoot.get() != &view)
        backing.MoveBehind(&modalRoot->GetBackingWindow());
    else
        backing.MoveInFrontOf(nullptr);
}

// Does nothing if something modal is the frame's root, or if somebody has put the view elsewhere.
void Window::MakeRoot(View& view) {
    UI::Window& backing = view.GetBackingWindow();
    if (backing.GetFrame() != frame || (frame->GetRootWindow() && frame->GetRootWindow() != &backing))
        return;
    frame->SetRootWindow(&backing);
    const UI::Size size = frame->GetSize();
    backing.SetWindowRect(0, 0, size.m_xWidth, size.m_yHeight);
}

void Window::SetMinimumContentSize(std::optional<Size> size, bool preferred) {
    (preferred ? minimumContentSize.preferred : minimumContentSize.fallback) = size;
}

void Window::SetMaximumContentSize(std::optional<Size> size, bool preferred) {
    (preferred ? maximumContentSize.preferred : maximumContentSize.fallback) = size;
}

void Window::SetContentSize(Size size) {
    if (const auto& least = minimumContentSize.Get())
        size = {std::max(size.width, least->width), std::max(size.height, least->height)};
    if (const auto& most = maximumContentSize.Get())
        size = {std::min(size.width, most->width), std::min(size.height, most->height)};
    const auto resize = [&size](Rect& edited) {
        edited.width = size.width;
        edited.height = size.height;
    };
    std::erase_if(modalStack, [](const auto& overlay) { return overlay.expired(); });
    for (const auto& entry : std::vector(modalStack))
        if (const auto overlay = entry.lock())
            overlay->SetFrame({0, 0, size.width, size.height});
    if (modalRoot)
        modalRoot->SetFrame(resize);
    const auto content = GetContentView();
    content->SetFrame(resize);
    content->SetNeedsLayout();
}

// ---- Modal views

std::shared_ptr<ModalOverlay> Window::GetTopModal() {
    while (!modalStack.empty()) {
        if (auto overlay = modalStack.back().lock())
            return overlay;
        modalStack.pop_back();
    }
    return nullptr;
}

Connectable<>& Window::PresentModal(const std::shared_ptr<View>& view,
                                    const std::optional<Color>& background) {
    return PushModal(MakeView<ModalOverlay>(DefaultFrame), view, background);
}

Connectable<>& Window::PresentEscapableModal(const std::shared_ptr<View>& view,
                                             const std::optional<Color>& background) {
    return PushModal(MakeView<EscapableModalOverlay>(DefaultFrame), view, background);
}

Connectable<>& Window::PushModal(const std::shared_ptr<ModalOverlay>& overlay,
                                 const std::shared_ptr<View>& view, const std::optional<Color>& background) {
    if (background)
        SetProperty<PaneProperties::BackgroundColor>(*overlay, background);
    overlay->AddChild(view);
    overlay->GetBackingWindow().keepsTabInside = true;
    std::shared_ptr<View> parent = GetTopModal();
    if (!parent) {
        const auto content = GetContentView();
        auto layer = std::make_unique<ModalLayer>(frame, [this] { return GetTopModal(); });
        UI::OverlayWindow& layerWindow = *layer;
        const auto root = MakeView<Fennick::View<UI::OverlayWindow>>(std::move(layer), DefaultFrame);
        root->GetFlex().SetFlexPosition(FlexPosition::Absolute);
        root->GetFlex().SetPosition(FlexEdge::All, 0);
        root->SetFrame(content->GetFrame());
        modalRoot = root;
        if (layerWindow.GetFrame() != frame)
            layerWindow.SetParent(nullptr, frame);
        layerWindow.MoveInFrontOf(&content->GetBackingWindow());
        root->setWindow(shared_from_this());
        frame->SetRootWindow(nullptr);
        MakeRoot(*root);
        root->SetNeedsDisplay();
        layerWindow.SetLayerValue(modalLayerValue);
        parent = root;
    }
    modalStack.push_back(overlay); // first, since a listener may present another one on top
    parent->AddChild(overlay);
    // At once, or a click before the next drawing would go to what is below.
    VisitHierarchy(*parent, [](View& each) { each.LayoutIfNeeded(); });
    // Keys go to the newest overlay.
    if (UI::Window& backing = overlay->GetBackingWindow();
        GetTopModal() == overlay && backing.GetFrame() == frame && backing.IsVisible() && backing.IsEnabled())
        frame->SetFocus(&backing);
    return overlay->dismissed;
}

void Window::DismissTopModal() {
    if (const auto overlay = GetTopModal()) {
        modalStack.pop_back();
        DismissModal(overlay);
    }
}

// The signal may present the next overlay or end the window's last owner.
void Window::DismissModal(const std::shared_ptr<ModalOverlay>& overlay) {
    const auto self = weak_from_this().lock();
    for (const auto& child : overlay->GetChildren())
        child->RemoveFromParent();
    overlay->RemoveFromParent();
    overlay->dismissed.Emit();
    if (GetTopModal() || !modalRoot)
        return;
    const auto root = std::exchange(modalRoot, nullptr);
    root->RemoveFromParent();
    root->setWindow(nullptr);
    if (root->GetBackingWindow().GetFrame())
        root->GetBackingWindow().SetParent(nullptr, nullptr);
    frame->SetRootWindow(nullptr);
    if (contentView)
        MakeRoot(*contentView);
}

// ---- Text

bool Window::RunTextEditor(Point centre, std::string& text, const std::vector<char>& refusedCharacters,
                           int alignment, std::optional<int> width) {
    String edited(text);
    const bool committed = UI::Native::GetPlatformSupportFactory().EditTextInline(
        *frame, {UI::RoundToInt(centre.x), UI::RoundToInt(centre.y)}, edited,
        width ? checked_value<int>(*width) : checked_value<int>(), refusedCharacters,
        alignment < 0 || alignment > 2 ? 0 : alignment);
    text = edited.GetBytes();
    return committed;
}

} // namespace Kelvane
