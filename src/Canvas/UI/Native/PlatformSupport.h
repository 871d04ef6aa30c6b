// The services of the window system that the editor asks for, without the code that provides them.
#pragma once

#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/Geometry.h"
#include "Canvas/UI/InputMessages.h"
#include "Canvas/UI/Native/FileDialogs.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/Native/MessageBox.h"
#include "Canvas/UI/Native/PopupMenu.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace UI::Native {

struct PressedKey {
    unsigned keyCode = 0;
    unsigned modifiers = 0; // of input messages
};

// Behaves as if there were no screen unless overridden, which is what programs without windows use. Native
// views are those of host windows; one that is gone counts as none. [main thread]
class PlatformSupportFactoryImpl {
public:
    virtual ~PlatformSupportFactoryImpl() = default;

    // Null unless overridden. The desktop's version is never null, but without a screen its window gets no
    // native part.
    virtual std::unique_ptr<HostWindow> CreateHostWindow(Canvas* canvas, const String& name,
                                                         std::unique_ptr<Frame> frame = {},
                                                         Util::ConfigFile* settings = nullptr);
    // Puts the window above all others, and lets it take the keys.
    virtual void SetupPopupWindow(HostWindow& window);

    // Title bars and borders lie outside of all rectangles: both return their argument.
    Rect FrameRectForContentRect(const Rect& content, const HostWindowStyle&) const { return content; }

    Rect ContentRectForFrameRect(const Rect& frame, const HostWindowStyle&) const { return frame; }

    virtual bool IsKeyWindow(void* view) const;
    virtual void MakeKeyWindow(void* view);
    // Not below 20 percent.
    virtual void SetWindowAlpha(void* view, std::uint8_t alpha);
    virtual void* GetMainWindowView() const; // null without one

    // Whether the desktop's theme has the cursor.
    virtual bool HasSystemCursor(Cursor::SystemCursor cursor) const;
    // Sets it for the view that the mouse is over; nothing happens when it is shown there already.
    virtual void SetCursor(const Cursor& cursor);

    // The displays' usable rectangles, the main one first.
    virtual std::vector<Rect> GetDisplays() const;
    virtual Point GetMouseScreenPosition() const;
    // Where the mouse is in the frame, and the frame on the screen.
    virtual Point GetMousePosition(const Frame& frame) const;
    virtual Point GetScreenPosition(const Frame& frame) const;
    virtual Rect GetViewScreenRect(void* view) const;
    virtual void* FindViewAtScreenPoint(Point point) const;
    virtual std::uint32_t GetScreenPixelColor(Point point) const; // 0xFFRRGGBB

    bool IsControlKeyDown() const { return GetModifiers() & InputFlag::Control; }

    bool IsShiftKeyDown() const { return GetModifiers() & InputFlag::Shift; }

    bool IsOptionKeyDown() const { return GetModifiers() & InputFlag::Option; }

    bool IsCommandKeyDown() const { return GetModifiers() & InputFlag::Command; }

    virtual unsigned GetModifiers() const; // those of input messages
    virtual bool IsCapsLockOn() const;
    // The time of the user's last input, which tells one press from another. 0 for input that a program has
    // sent without a time.
    virtual std::uint32_t GetInputTime() const;

    // Questions to the user return when they are answered; the host may have closed the editor meanwhile.
    std::shared_ptr<PopupMenu> CreatePopupMenu() { return std::make_shared<PopupMenu>(); }

    // The picked item's place, from 0, when each item is counted and then those of its submenu.
    virtual std::optional<unsigned> ShowPopupMenu(void* view, Point screenPoint, const PopupMenu& menu);
    // A text field over the frame, centred on a point of it, 100 points wide if nothing else is given. False
    // leaves the text as it was. Alignments are 0 left, 1 centred and 2 right.
    virtual bool EditTextInline(Frame& frame, Point centre, String& text, checked_value<int> width = {},
                                const std::vector<char>& refusedCharacters = {}, int alignment = 0);
    // None when a mouse button was pressed instead.
    virtual std::optional<PressedKey> WaitForKey(Frame& frame);
    // The pressed button; closing the alert stands for the cancel button, or for none.
    virtual std::optional<unsigned> ShowAlert(const String& text, MessageStyle style,
                                              const std::vector<String>& buttons,
                                              std::optional<unsigned> cancelButton);
    virtual FilePath ShowSaveFileDialog(const SaveFileDialogOptions& options);
    virtual FilePath ShowOpenFileDialog(const OpenFileDialogOptions& options);
    virtual FilePath ChooseFolder(const FilePath& initialFolder, const String& title, void* parent);
    // Whether the view has such a question open.
    virtual bool IsAsking(void* view) const;

    // These call the custom event handler of the view's host window: later, from any thread, or at once,
    // under the locks of the view's editor. Whoever sends must hold the main lock or no lock at all.
    virtual void PostCustomEvent(void* view, std::uint32_t id, void* payload);
    virtual std::uint64_t SendCustomEvent(void* view, std::uint32_t id, void* payload);
};

PlatformSupportFactoryImpl& GetPlatformSupportFactory();
// Null brings the one without a screen back. [before windows exist]
void SetPlatformSupportFactory(std::unique_ptr<PlatformSupportFactoryImpl> factory);

} // namespace UI::Native
