/*
 * Plays a window for tests: test code acts as its user, and the client is called in response.
 * Input goes through Send, which updates the mouse, modifiers, pressed view and key view on the
 * shared desktop before the client sees it. Painting goes the other way: invalid parts gather
 * until GetPicture has the client paint them and copies the pixels. A client call may delete the
 * view, so input functions that go on after one check a life token first.
 */
#include "Platform/Window/MemoryView.h"

#include "Platform/Base/Text.h"

#include <algorithm>
#include <cmath>

namespace Platform {

namespace {

// Shows a drop target the contents passed to DragOver or Drop. It is a temporary that refers to
// the caller's contents, so a target must copy what it wants to keep.
class ScriptedDrag final : public DraggedData {
public:
    ScriptedDrag(const Pasteboard::Contents& draggedContents, std::uint32_t allowedOperations)
        : contents(draggedContents), operations(allowedOperations) {}

    std::uint32_t GetOperations() const override { return operations; }

    std::vector<std::string> GetTypes() const override {
        std::vector<std::string> types;
        for (const auto& [type, content] : contents)
            types.push_back(type);
        return types;
    }

    std::optional<Pasteboard::Bytes> GetContent(const std::string& type) const override {
        const auto found = contents.find(type);
        return found == contents.end() ? std::nullopt : std::optional(found->second);
    }

private:
    const Pasteboard::Contents& contents;
    const std::uint32_t operations;
};

} // namespace

// A view in the host is visible at once, while a window waits for Show. Its whole area starts out
// invalid, so that the first picture paints everything.
MemoryView::MemoryView(MemoryDesktop& itsDesktop, ViewClient& itsClient, const WindowSpec& itsSpec,
                       bool isInHost)
    : desktop(itsDesktop), client(itsClient), spec(itsSpec), inHost(isInHost), visible(isInHost) {
    desktop.views.push_back(this);
    desktop.order.push_back(this);
    dirty.Add(GetBounds());
}

MemoryView::~MemoryView() {
    std::erase(desktop.views, this);
    std::erase(desktop.order, this);
    // The desktop holds plain pointers, which would dangle if they still named this view.
    for (MemoryView** place : {&desktop.keyView, &desktop.hovered, &desktop.pressed}) {
        if (*place == this)
            *place = nullptr;
    }
}

bool MemoryView::Send(Input input) {
    using Kind = Input::Kind;
    if (destroyed)
        return false;
    const auto life = GetLife();
    const bool isKey = input.kind == Kind::KeyDown || input.kind == Kind::KeyUp;
    desktop.modifiers = input.flags & InputFlags::Modifiers;
    if (!isKey)
        desktop.mouse = GetOnScreen(input.at);
    if (input.kind == Kind::Down) {
        // The press claims the mouse and the keys before the client hears of it. Handing over the
        // keys may delete this view, hence the check.
        desktop.pressed = this;
        TakeKeys();
        if (life.expired())
            return false;
    } else if (input.kind == Kind::Up) {
        desktop.pressed = nullptr;
    }
    if (IsIgnored(input))
        return true;
    const bool handled = client.OnInput(input);
    // A key that the client declines is recorded for the host, in the view that TakeKeyHeir
    // returns or else in this one. A deleted view has no list left to record it in.
    if (isKey && !handled && !life.expired()) {
        auto* const heir = static_cast<MemoryView*>(TakeKeyHeir());
        (heir ? heir : this)->hostKeys.push_back(input);
    }
    return handled;
}

bool MemoryView::Click(Point at, std::uint32_t flags) {
    const auto life = GetLife();
    desktop.MoveMouse(GetOnScreen(at), flags & InputFlags::Modifiers);
    if (life.expired())
        return false;
    const bool handled = Send({.kind = Input::Kind::Down, .at = at, .flags = flags, .clicks = 1});
    // The release is sent even if the press wasn't handled, and either one makes the click count
    // as taken.
    return !life.expired() && (Send({.kind = Input::Kind::Up, .at = at, .flags = flags}) || handled);
}

bool MemoryView::DoubleClick(Point at, std::uint32_t flags) {
    const auto life = GetLife();
    Click(at, flags);
    if (life.expired())
        return false;
    const bool handled = Send({.kind = Input::Kind::Down, .at = at, .flags = flags, .clicks = 2});
    return !life.expired() && (Send({.kind = Input::Kind::Up, .at = at, .flags = flags}) || handled);
}

void MemoryView::Drag(Point from, Point to, std::uint32_t flags) {
    const auto life = GetLife();
    // The moves must show a held button, which is the left one unless the flags name the right.
    const std::uint32_t held = flags & InputFlags::RightButton ? flags : flags | InputFlags::LeftButton;
    const Point middle{(from.x + to.x) / 2, (from.y + to.y) / 2};
    desktop.MoveMouse(GetOnScreen(from), flags & InputFlags::Modifiers);
    const Input steps[] = {{.kind = Input::Kind::Down, .at = from, .flags = flags, .clicks = 1},
                           {.kind = Input::Kind::Move, .at = middle, .flags = held},
                           {.kind = Input::Kind::Move, .at = to, .flags = held},
                           {.kind = Input::Kind::Up, .at = to, .flags = flags}};
    for (const Input& step : steps) {
        if (life.expired())
            return;
        Send(step);
    }
}

bool MemoryView::Scroll(Point at, float dy, std::uint32_t flags) {
    return Send({.kind = Input::Kind::Wheel, .at = at, .flags = flags, .dy = dy});
}

bool MemoryView::Press(char16_t character, std::uint32_t flags) {
    const auto life = GetLife();
    Input key{.kind = Input::Kind::KeyDown, .flags = flags, .character = character};
    // Control codes, Backspace and codes from 0xF700 up carry no text, nor does a key with
    // Command, Option or Control.
    const bool types = character >= 0x20 && character != KeyCharacters::Backspace && character < 0xF700;
    if (types && !(flags & (InputFlags::Command | InputFlags::Option | InputFlags::Control)))
        AppendUTF8(key.text, character);
    const bool handled = Send(key);
    if (life.expired())
        return handled;
    key.kind = Input::Kind::KeyUp;
    key.text.clear();
    return Send(key) || handled;
}

void MemoryView::Type(const std::string& text) {
    const auto life = GetLife();
    for (const char16_t character : UTF16FromUTF8(text).value_or(u"")) {
        if (life.expired())
            return;
        Press(character);
    }
}

std::uint32_t MemoryView::DragOver(Point at, const Pasteboard::Contents& contents, std::uint32_t operations) {
    desktop.mouse = GetOnScreen(at);
    DropTarget* const target = client.GetDropTarget();
    return target ? target->OnDragOver(at, ScriptedDrag(contents, operations)) : DragOperations::None;
}

void MemoryView::DragLeave() {
    if (DropTarget* const target = client.GetDropTarget())
        target->OnDragLeft();
}

bool MemoryView::Drop(Point at, const Pasteboard::Contents& contents, std::uint32_t operations) {
    desktop.mouse = GetOnScreen(at);
    DropTarget* const target = client.GetDropTarget();
    return target && target->OnDropped(at, ScriptedDrag(contents, operations));
}

// The smallest size is applied before the largest, so the largest wins if they clash, and a window
// that isn't resizable keeps its size whatever the limits say. With a smallest width of 200, a
// request for 150 becomes 200, but a fixed window 300 wide stays at 300.
void MemoryView::ChangeRect(Rect newRect) {
    const auto life = GetLife();
    if (!inHost) {
        if (spec.smallest) {
            newRect.width = std::max(newRect.width, spec.smallest->width);
            newRect.height = std::max(newRect.height, spec.smallest->height);
        }
        if (spec.largest) {
            newRect.width = std::min(newRect.width, spec.largest->width);
            newRect.height = std::min(newRect.height, spec.largest->height);
        }
        if (!spec.resizable) {
            newRect.width = spec.rect.width;
            newRect.height = spec.rect.height;
        }
    }
    const Rect old = spec.rect;
    // The new rect is in place before the client hears of it. The call about the size may delete
    // the view, so the move is reported only if it is still alive.
    SetRect(newRect);
    if (old.width != newRect.width || old.height != newRect.height)
        client.OnResized({newRect.width, newRect.height});
    if (!life.expired() && (old.x != newRect.x || old.y != newRect.y))
        client.OnChanged(Change::Moved);
}

bool MemoryView::Close() { return client.MayClose(); }

// The flag is set first, so that the view already refuses input and can't be shown again when the
// client is called. That call comes last, as the client may delete the view in it.
void MemoryView::Destroy() {
    destroyed = true;
    visible = false;
    DismissWaits();
    if (desktop.keyView == this)
        desktop.keyView = nullptr;
    client.OnChanged(Change::Destroyed);
}

const MemoryView::Picture& MemoryView::GetPicture() {
    const float scale = desktop.scale;
    const int width = int(std::lround(float(spec.rect.width) * scale));
    const int height = int(std::lround(float(spec.rect.height) * scale));
    if (picture.width != width || picture.height != height) {
        picture = {width, height, std::vector<std::uint32_t>(std::size_t(width) * height, 0xFF000000u)};
        dirty.Add(GetBounds());
    }
    // Taken before painting, so parts invalidated during Paint don't belong to this round. A
    // destroyed view keeps its last picture.
    const auto rects = dirty.Take(GetBounds());
    if (rects.empty() || destroyed)
        return picture;
    const Pixels pixels = client.Paint(rects);
    if (!pixels.data)
        return picture;
    // At a scale of 1.5, a part at x 1 with width 2 spans 1.5 to 4.5, so columns 1 to 4 are
    // copied. The client's pixels may cover less than the view, so the end is cut to both sizes.
    for (const Rect& rect : rects) {
        // From the first pixel that the part touches to the last.
        const int right = std::min({width, pixels.width, int(std::ceil(float(rect.x + rect.width) * scale))});
        const int bottom =
            std::min({height, pixels.height, int(std::ceil(float(rect.y + rect.height) * scale))});
        for (int y = int(float(rect.y) * scale); y < bottom; ++y) {
            for (int x = int(float(rect.x) * scale); x < right; ++x)
                picture.pixels[std::size_t(y) * width + x] =
                    pixels.data[std::size_t(y) * pixels.stride + x] | 0xFF000000u;
        }
    }
    return picture;
}

void MemoryView::SetRect(Rect rect) { spec.rect = rect; }

Rect MemoryView::GetRectOnScreen() const {
    const Point origin = GetOnScreen({});
    return {origin.x, origin.y, spec.rect.width, spec.rect.height};
}

// With the host at 200, 100 and a child at 10, 20 in it, the point 5, 5 is at 215, 125 on the
// screen.
Point MemoryView::GetOnScreen(Point at) const {
    const Point origin = inHost ? desktop.hostOrigin : Point{};
    return {origin.x + spec.rect.x + at.x, origin.y + spec.rect.y + at.y};
}

void MemoryView::Show(bool show) {
    visible = show && !destroyed;
    if (!visible && desktop.keyView == this)
        desktop.GiveKeysTo(nullptr);
}

void MemoryView::TakeKeys() {
    if (CanTakeInput())
        desktop.GiveKeysTo(this);
}

bool MemoryView::HasKeys() const { return desktop.keyView == this; }

DragResult MemoryView::Drag(const DragSpec& drag) {
    // Calling an empty std::function would throw, so an empty answer gives a default result.
    const auto answer = desktop.TakeAnswer<MemoryDesktop::DragAnswer>("a drag");
    return answer ? answer(drag) : DragResult{};
}

void MemoryView::SetLimits(std::optional<Size> smallest, std::optional<Size> largest) {
    spec.smallest = smallest;
    spec.largest = largest;
}

// The end of the order is the front. Erasing first keeps the view in the list once.
void MemoryView::Raise() {
    std::erase(desktop.order, this);
    desktop.order.push_back(this);
}

void MemoryView::Lower() {
    std::erase(desktop.order, this);
    desktop.order.insert(desktop.order.begin(), this);
}

void MemoryView::SetFullScreen(bool full) {
    if (fullScreen == full)
        return;
    fullScreen = full;
    client.OnChanged(Change::FullScreen);
}

} // namespace Platform
