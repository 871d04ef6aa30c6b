// The services of the desktop for the editor.
#pragma once

#include "Canvas/UI/Native/PlatformSupport.h"
#include "Platform/Window/Cursor.h"

#include <map>
#include <memory>

namespace UI::Native {

// Registers itself while the program loads. [main thread]
class PlatformSupportFactoryNative final : public PlatformSupportFactoryImpl {
public:
    std::unique_ptr<HostWindow> CreateHostWindow(Canvas* canvas, const String& name,
                                                 std::unique_ptr<Frame> frame,
                                                 Util::ConfigFile* settings) override;
    // Does nothing for a window whose native view isn't known.
    void SetupPopupWindow(HostWindow& window) override;

    bool IsKeyWindow(void* view) const override;
    // Raises the view first, then takes the keys.
    void MakeKeyWindow(void* view) override;
    // Very low values are lifted to a fixed minimum, so this can't hide a window.
    void SetWindowAlpha(void* view, std::uint8_t alpha) override;
    // Null unless the frame with the keys owns its top-level window.
    void* GetMainWindowView() const override;

    void SetCursor(const Cursor& cursor) override;
    std::vector<Rect> GetDisplays() const override;
    Point GetMouseScreenPosition() const override;
    Point GetMousePosition(const Frame& frame) const override;
    Point GetScreenPosition(const Frame& frame) const override;
    // An unknown view gives a default Rect.
    Rect GetViewScreenRect(void* view) const override;
    void* FindViewAtScreenPoint(Point point) const override;
    std::uint32_t GetScreenPixelColor(Point point) const override;

    unsigned GetModifiers() const override;
    bool IsCapsLockOn() const override;
    // Falls back to the base class where there is no desktop.
    std::uint32_t GetInputTime() const override;

    // The answer counts items depth first, submenus and separators included; without a view there
    // is none.
    std::optional<unsigned> ShowPopupMenu(void* view, Point screenPoint, const PopupMenu& menu) override;
    // True only when the edit was confirmed with a text; otherwise text stays as it was.
    bool EditTextInline(Frame& frame, Point centre, String& text, checked_value<int> width,
                        const std::vector<char>& refusedCharacters, int alignment) override;
    std::optional<PressedKey> WaitForKey(Frame& frame) override;
    // With a single button it may return 0 before the alert has been shown.
    std::optional<unsigned> ShowAlert(const String& text, MessageStyle style,
                                      const std::vector<String>& buttons,
                                      std::optional<unsigned> cancelButton) override;
    FilePath ShowSaveFileDialog(const SaveFileDialogOptions& options) override;
    // Returns the first file; with allSelected set, that list gets all of them appended.
    FilePath ShowOpenFileDialog(const OpenFileDialogOptions& options) override;
    FilePath ChooseFolder(const FilePath& initialFolder, const String& title, void* parent) override;
    bool IsAsking(void* view) const override;

    // Returns at once. The payload must stay valid until the run loop delivers it.
    void PostCustomEvent(void* view, std::uint32_t id, void* payload) override;
    // Returns the handler's result, or 0 without a view.
    std::uint64_t SendCustomEvent(void* view, std::uint32_t id, void* payload) override;

private:
    // The desktop tells pictures apart by their address.
    std::map<std::shared_ptr<const CustomCursorResource>, std::shared_ptr<const Platform::CursorImage>>
        cursorImages;
};

} // namespace UI::Native
