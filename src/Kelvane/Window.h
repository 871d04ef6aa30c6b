// A host window that shows a tree of toolkit views, with modal views above it.
#pragma once

#include "Canvas/UI/Native/HostWindowStyle.h"
#include "Kelvane/Color.h"
#include "Kelvane/Geometry.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/String.h"

#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace UI {
class Canvas;
class Frame;

namespace Native {
class HostWindow;
}
} // namespace UI

namespace Util {
class ConfigFile;
class StyleSheet;
} // namespace Util

namespace Kelvane {

class ModalOverlay;
class View;

// Always held by a shared pointer; its views hold it weakly. [main thread]
class Window : public std::enable_shared_from_this<Window> {
public:
    struct Options {
        UI::Native::HostWindowStyle style;
        // Null means none.
        std::variant<void*, std::shared_ptr<Window>> parent;
        UI::Native::SmoothAnimationMode animationMode{};
    };

    // With a host window of its own. The frame is the content's place on the screen.
    Window(std::shared_ptr<UI::Canvas> windowCanvas, std::shared_ptr<Util::ConfigFile> windowSettings,
           const Options& options, const Rect& frame);
    // In an existing host window, even one without a native part because the system has refused it.
    Window(std::shared_ptr<UI::Canvas> windowCanvas, std::shared_ptr<UI::Native::HostWindow> existingWindow);
    // Dismisses what is shown above the content, the newest first.
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    // Made at the first call.
    const std::shared_ptr<View>& GetContentView();
    // The new view takes the place and size of the old one; what is shown above them stays there.
    void SetContentView(const std::shared_ptr<View>& view);

    // The size of the content and of all that is shown above it, within the limits.
    void SetContentSize(Size size);
    // A preferred limit replaces the other one; the maximum wins over the minimum.
    void SetMinimumContentSize(std::optional<Size> size, bool preferred = false);
    void SetMaximumContentSize(std::optional<Size> size, bool preferred = false);

    // Covers the window with an overlay that shows the view. The signal comes when that has been dismissed.
    Connectable<>& PresentModal(const std::shared_ptr<View>& view,
                                const std::optional<Color>& background = {});
    // The same, but Escape and a click beside the view dismiss it.
    Connectable<>& PresentEscapableModal(const std::shared_ptr<View>& view,
                                         const std::optional<Color>& background = {});
    void DismissTopModal();

    // A text field over the window; false when it was cancelled or dismissed. The editor may be gone when
    // this returns.
    bool RunTextEditor(Point centre, std::string& text, const std::vector<char>& refusedCharacters = {},
                       int alignment = 0, std::optional<int> width = {});

    UI::Frame& GetFrame() const { return *frame; }

    const std::shared_ptr<UI::Native::HostWindow>& GetHostWindow() const { return hostWindow; }

    const std::shared_ptr<UI::Canvas>& GetCanvas() const { return canvas; }

    const std::shared_ptr<Util::StyleSheet>& GetStyleSheet() const { return styleSheet; }

private:
    struct SizeLimit {
        std::optional<Size> fallback, preferred;

        const std::optional<Size>& Get() const { return preferred ? preferred : fallback; }
    };

    void TakeFrame();
    Connectable<>& PushModal(const std::shared_ptr<ModalOverlay>& overlay, const std::shared_ptr<View>& view,
                             const std::optional<Color>& background);
    void DismissModal(const std::shared_ptr<ModalOverlay>& overlay);
    std::shared_ptr<ModalOverlay> GetTopModal();
    void AttachToFrame(View& view);
    void MakeRoot(View& view);

    Tracker tracker;
    const std::shared_ptr<UI::Canvas> canvas;
    const std::shared_ptr<Util::ConfigFile> settings;
    const std::shared_ptr<UI::Native::HostWindow> hostWindow;
    UI::Frame* frame = nullptr; // the host window's
    std::shared_ptr<View> contentView;
    std::shared_ptr<View> modalRoot;                     // while an overlay is shown
    std::vector<std::weak_ptr<ModalOverlay>> modalStack; // the oldest first
    SizeLimit minimumContentSize, maximumContentSize;
    std::shared_ptr<Util::StyleSheet> styleSheet;
};

} // namespace Kelvane
