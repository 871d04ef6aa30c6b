/*
 * Holds the one platform support of the process and defines its base version, which answers at
 * once without showing anything. Callers reach it through GetPlatformSupportFactory, which creates
 * the base version on first use, and SetPlatformSupportFactory swaps in another. The base answers
 * are chosen to read as cancelled, absent or idle, so that callers need no special case for a
 * missing screen.
 */
#include "Canvas/UI/Native/PlatformSupport.h"

#include "Canvas/UI/Frame.h"
#include "Platform/Base/Clock.h"

namespace UI::Native {

namespace {

// Never destroyed: the run loop may still draw while the process ends.
std::unique_ptr<PlatformSupportFactoryImpl>& GetSlot() {
    // The static is a reference to a heap object that nobody deletes, so no destructor runs for it
    // at exit.
    static auto& slot = *new std::unique_ptr(std::make_unique<PlatformSupportFactoryImpl>());
    return slot;
}

} // namespace

PlatformSupportFactoryImpl& GetPlatformSupportFactory() { return *GetSlot(); }

void SetPlatformSupportFactory(std::unique_ptr<PlatformSupportFactoryImpl> factory) {
    // The slot is never left empty, which lets GetPlatformSupportFactory dereference it unchecked.
    // The former factory is deleted here, so references to it that were fetched earlier must no
    // longer be used.
    GetSlot() = factory ? std::move(factory) : std::make_unique<PlatformSupportFactoryImpl>();
}

std::unique_ptr<HostWindow> PlatformSupportFactoryImpl::CreateHostWindow(Canvas*, const String&,
                                                                         std::unique_ptr<Frame>,
                                                                         Util::ConfigFile*) {
    // The frame was passed by value, so a frame handed in is deleted with the parameter, and the
    // caller gets neither window nor frame.
    return nullptr;
}

// Windows.
void PlatformSupportFactoryImpl::SetupPopupWindow(HostWindow&) {}

bool PlatformSupportFactoryImpl::IsKeyWindow(void*) const { return false; }

void PlatformSupportFactoryImpl::MakeKeyWindow(void*) {}

void PlatformSupportFactoryImpl::SetWindowAlpha(void*, std::uint8_t) {}

void* PlatformSupportFactoryImpl::GetMainWindowView() const { return nullptr; }

// Claims every cursor, unlike the other answers here, so a caller sees none as missing from the
// theme.
bool PlatformSupportFactoryImpl::HasSystemCursor(Cursor::SystemCursor) const { return true; }

void PlatformSupportFactoryImpl::SetCursor(const Cursor&) {}

// Places and keys.
std::vector<Rect> PlatformSupportFactoryImpl::GetDisplays() const { return {}; }

Point PlatformSupportFactoryImpl::GetMouseScreenPosition() const { return {}; }

Point PlatformSupportFactoryImpl::GetMousePosition(const Frame&) const { return {}; }

Point PlatformSupportFactoryImpl::GetScreenPosition(const Frame&) const { return {}; }

Rect PlatformSupportFactoryImpl::GetViewScreenRect(void*) const { return {}; }

void* PlatformSupportFactoryImpl::FindViewAtScreenPoint(Point) const { return nullptr; }

// Opaque black in the form 0xFFRRGGBB.
std::uint32_t PlatformSupportFactoryImpl::GetScreenPixelColor(Point) const { return 0xFF000000; }

unsigned PlatformSupportFactoryImpl::GetModifiers() const { return 0; }

bool PlatformSupportFactoryImpl::IsCapsLockOn() const { return false; }

std::uint32_t PlatformSupportFactoryImpl::GetInputTime() const {
    // Without input to go by, the present time stands in for it, so calls in different
    // milliseconds look like different inputs. The cast keeps the low 32 bits, which wrap after
    // about 49.7 days: compare for equality or by unsigned difference, not by size.
    return static_cast<std::uint32_t>(Platform::Clock::GetMilliseconds());
}

// Questions.
std::optional<unsigned> PlatformSupportFactoryImpl::ShowPopupMenu(void*, Point, const PopupMenu&) {
    return {};
}

bool PlatformSupportFactoryImpl::EditTextInline(Frame&, Point, String&, checked_value<int>,
                                                const std::vector<char>&, int) {
    // False tells the caller that the text, passed by reference, is unchanged.
    return false;
}

std::optional<PressedKey> PlatformSupportFactoryImpl::WaitForKey(Frame&) { return {}; }

std::optional<unsigned> PlatformSupportFactoryImpl::ShowAlert(const String&, MessageStyle,
                                                              const std::vector<String>&,
                                                              std::optional<unsigned>) {
    // No button, not even the cancel button that was named. ShowMessageBox turns this into Cancel
    // and returns false.
    return {};
}

FilePath PlatformSupportFactoryImpl::ShowSaveFileDialog(const SaveFileDialogOptions&) { return {}; }

FilePath PlatformSupportFactoryImpl::ShowOpenFileDialog(const OpenFileDialogOptions&) { return {}; }

FilePath PlatformSupportFactoryImpl::ChooseFolder(const FilePath&, const String&, void*) { return {}; }

// The questions above return at once, so none can be open.
bool PlatformSupportFactoryImpl::IsAsking(void*) const { return false; }

// Custom events.
void PlatformSupportFactoryImpl::PostCustomEvent(void*, std::uint32_t, void*) {}

// No handler runs and the payload isn't touched; a caller can't tell this 0 from a handler's own
// 0.
std::uint64_t PlatformSupportFactoryImpl::SendCustomEvent(void*, std::uint32_t, void*) { return 0; }

} // namespace UI::Native
