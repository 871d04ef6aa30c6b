// Shows a host window's frame in a view of the desktop, and brings the view's input to it.
#pragma once

#include "Canvas/UI/InputMessages.h"
#include "Canvas/UI/Native/Desktop/DragDestination.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Platform/Window/View.h"

#include <memory>
#include <optional>
#include <vector>

namespace UI {

class CanvasUICodeToken;
class Frame;

namespace Native {

class HostWindowNative;

// Stands for the native part wherever a native view is asked for. Any delivery may delete frame, host window
// and this. [main thread]
class FrameView final : public Platform::ViewClient, public std::enable_shared_from_this<FrameView> {
public:
    explicit FrameView(HostWindowNative& owner);
    ~FrameView() override;

    // The host window takes the view of the desktop away: from then on no call reaches frame or host window.
    void Attach(std::unique_ptr<Platform::View> newView) { view = std::move(newView); }

    void Detach();

    Platform::View* GetView() const { return view.get(); }

    HostWindowNative* GetHostWindow() const { return hostWindow; }

    const std::shared_ptr<CanvasUICodeToken>& GetCodeToken() const { return token; }

    // Null for views that are gone. [any thread]
    static std::shared_ptr<FrameView> Find(const void* nativeView);
    static std::shared_ptr<FrameView> FindOwner(const Platform::View* view);
    // The view that had the mouse last.
    static std::shared_ptr<FrameView> FindHovered();

    // Known from the first time on that the mouse came or went; until then it counts as inside.
    bool IsMouseInside() const { return mouseInside.value_or(true); }

    std::uint64_t DeliverCustomEvent(std::uint32_t id, void* payload);
    // The next key, which nobody else sees; none when a mouse button came first. Other input is dropped.
    std::optional<PressedKey> WaitForKey();

    Platform::Pixels Paint(std::span<const Platform::Rect> dirty) override;
    bool OnInput(const Platform::Input& input) override;
    void OnResized(Platform::Size size) override;
    void OnChanged(Platform::Change change) override;
    bool MayClose() override;

    Platform::DropTarget* GetDropTarget() override { return &dragDestination; }

    // While it lives, its thread runs UI code of the editor.
    class HeldFrame {
    public:
        explicit HeldFrame(FrameView& view);
        ~HeldFrame();
        HeldFrame(const HeldFrame&) = delete;
        HeldFrame& operator=(const HeldFrame&) = delete;

        // Null once it is gone, and while the editor is being torn down.
        Frame* Get() const;

        HostWindowNative* GetHostWindow() const { return self->hostWindow; }

    private:
        const std::shared_ptr<FrameView> self;
        const std::shared_ptr<CanvasUICodeToken> token;
        bool usable = true;
    };

private:
    struct KeyWait;

    Platform::Pixels PaintBackground(std::uint32_t colour);
    bool OnMouse(const Platform::Input& input);
    void OnMouseEntered(const Platform::Input& input);
    void OnMouseLeft(const Platform::Input& input);
    bool OnKey(const Platform::Input& input);
    bool AnswerKeyWait(const Platform::Input& input);

    HostWindowNative* hostWindow;
    const std::shared_ptr<CanvasUICodeToken> token;
    std::unique_ptr<Platform::View> view;
    DragDestination dragDestination{*this};

    std::optional<bool> mouseInside;
    bool leftIsRight = false; // a left press with Control held lasts
    KeyWait* keyWait = nullptr;
    char16_t answer = 0; // the key that ended a wait; its release is nobody's

    std::shared_ptr<DIBSection> shownPixels;
    std::vector<std::uint32_t> backgroundPixels; // until the frame has content
};

} // namespace Native

} // namespace UI
