#include "Host/LV2/EditorPlace.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

using HostRecords::EditorSize;

constexpr std::int32_t unlimited = 1 << 15;
constexpr std::chrono::seconds opening(2); // hosts settle by then, and no user shrinks the window so soon
constexpr std::chrono::milliseconds settling(200); // the editor's own sizes arrive late
constexpr std::chrono::seconds dragging(1);        // a busy host goes through a drag's sizes one by one
constexpr int tolerance = 2;                       // in pixels: hosts round

bool IsAbout(const EditorSize& pixels, const EditorSize& size, double factor) {
    return std::abs(pixels.width - size.width * factor) <= tolerance &&
           std::abs(pixels.height - size.height * factor) <= tolerance;
}

} // namespace

void EditorPlace::Open(CoreInstance& editorCore, ServerWindow& editorWindow, const Size& pixels) {
    core = &editorCore;
    window = &editorWindow;
    scale = window->GetScale();
    largest = core->ConstrainEditorSize({unlimited, unlimited});
    {
        const std::lock_guard lock(mutex);
        size = wish = {scale.ToPoints(pixels.width), scale.ToPoints(pixels.height)};
        isRequestPending = true;
        if (hostScale == 1)
            state = State::Guessed;
        else
            window->SetSize(ToHost(size));
    }
    AskHost();
}

void EditorPlace::Follow() {
    const auto begin = Clock::now();
    if (begin < nextRound)
        return;
    if (!firstFollowed)
        firstFollowed = begin; // a busy host has only now begun to make the place
    TakeNews();
    FollowHost();
    AskHost();
    // Over a slow line the questions take longer than a host waits between two calls, and toolkits such as
    // GTK make the place only when no call is due.
    const auto end = Clock::now();
    nextRound = end + (end - begin);
}

bool EditorPlace::Request(const Size& wanted) {
    const std::lock_guard lock(mutex);
    if (state == State::Awaited)
        return false;
    if (yieldingThread == std::this_thread::get_id()) {
        size = wanted; // the user may have moved the corner meanwhile
        return false;
    }
    if (wanted != size)
        isRequestPending = isDragged = true;
    size = wish = wanted;
    return true;
}

void EditorPlace::AskHost() {
    Size points{};
    {
        const std::lock_guard lock(mutex);
        if (!std::exchange(isRequestPending, false))
            return;
        points = wish;
        answerDue = Clock::now() + (std::exchange(isDragged, false) ? dragging : settling);
    }
    askedPoint = scale.GetFactor() / hostScale;
    isChanged = true; // even if the place stays as it is
    lastPixels = {};
    TellHost(points);
    if (resize)
        resize->ui_resize(resize->handle, asked.width, asked.height);
}

void EditorPlace::TellHost(const Size& points) {
    asked = ToHost(points);
    window->SetHints(asked, ToHost(largest));
}

EditorPlace::Size EditorPlace::ToPixels(const Size& points) const {
    return {scale.ToPixels(points.width), scale.ToPixels(points.height)};
}

// What differs from the wish by less than one of the host's units has only been rounded.
EditorPlace::Size EditorPlace::ToPoints(const Size& pixels) {
    const std::lock_guard lock(mutex);
    const auto convert = [this](std::int32_t extent, std::int32_t wanted) {
        return std::abs(extent - scale.ToPixels(wanted)) < hostScale ? wanted : scale.ToPoints(extent);
    };
    return {convert(pixels.width, wish.width), convert(pixels.height, wish.height)};
}

// The fewest host units that hold the size in pixels, which has been rounded.
EditorPlace::Size EditorPlace::ToHost(const Size& points) const {
    const auto convert = [this](std::int32_t extent) {
        return static_cast<std::int32_t>(std::ceil((scale.ToPixels(extent) - 0.5) / hostScale));
    };
    return {convert(points.width), convert(points.height)};
}

// Each question takes its time over a slow line, and nothing happens to the place without an event.
void EditorPlace::TakeNews() {
    const auto now = Clock::now();
    const bool isNew = window->HasBeenConfigured(), isSought = IsSought();
    if (isNew) {
        isChanged = true;
        lastConfigured = now;
    }
    if (!isNew && (!isSought || hasOpened))
        return;
    hasOpened = now - *firstFollowed > opening;
    place = window->GetParentSize();
    if (isSought && place)
        Find();
}

// Some hosts, such as MusE 4.1, take pixels whatever their toolkit does, and some scale without one. Their
// first answer shows which, unless their window is maximised, or cut by the screen, as with jalv.qt5 1.6.
// Then a scaled place is accepted if, in width or height, it has more pixels than units were asked for, and
// any other if only its height is smaller. If the place is taller than the editor's window, it has a bar.
void EditorPlace::Find() {
    for (const double unit : {hostScale, 1.0, toolkitScale.value_or(scale.GetFactor())}) {
        if (IsAbout(*place, asked, unit) && !HasBar())
            return Enter(std::exchange(hostScale, unit) == unit ? State::Found : State::Guessed);
    }
    if (!hasOpened)
        return;
    const bool willDo = hostScale == 1 ? place->width == asked.width && place->height < asked.height
                                       : place->width > asked.width || place->height > asked.height;
    if (HasBar())
        Enter(State::Shared);
    else if (willDo)
        Enter(State::Found);
}

// Beside a bar, the editor's window is as wide as the host's, but not as tall.
bool EditorPlace::HasBar() const {
    const auto pixels = window->GetSize();
    return pixels && std::abs(pixels->width - place->width) <= tolerance &&
           pixels->height < place->height - tolerance;
}

// Beside a bar, the editor's window may reach beyond the place. Nothing while the host may still lay it out.
std::optional<EditorPlace::Size> EditorPlace::GetRoom() const {
    if (state == State::Found)
        return place;
    const auto pixels = window->GetSize();
    if (state != State::Shared || !pixels || !place ||
        (pixels->width <= place->width && pixels->height <= place->height))
        return pixels;
    if (Clock::now() - lastConfigured <= opening)
        return {};
    return Size{std::min(pixels->width, place->width), std::min(pixels->height, place->height)};
}

void EditorPlace::Enter(State newState) {
    isChanged = true;
    lastPixels = {};
    const std::lock_guard lock(mutex);
    state = newState;
    if (state != State::Shared)
        window->SetSize(ToPixels(size));
    isRequestPending |= state == State::Guessed;
}

// Toolkits such as GTK 3 take a new scale from the desktop, and scale the place with it. Others only report
// one, which is another monitor's.
void EditorPlace::FollowToolkit() {
    if (IsSought() || toolkitScale != hostScale)
        return;
    const auto present = GetToolkitScale();
    if (!present || present == toolkitScale)
        return;
    const auto pixels = GetRoom();
    if (!pixels || !IsAbout(*pixels, asked, *present))
        return;
    toolkitScale = present;
    hostScale = *present;
    isChanged = true;
}

// The editor keeps its size in points. So when the desktop's scale changes, its window gets another size in
// pixels by itself, and needs room for it, unless the host's toolkit scales the place with it.
bool EditorPlace::TakeScale() {
    const auto now = Clock::now();
    const auto present = window->GetScale();
    const bool isNew = std::exchange(scale, present) != present;
    const bool needsRoom = !isNew && scale.GetFactor() / hostScale != askedPoint; // the toolkit had time, too
    if (isNew || needsRoom)
        lastScaled = now;
    if (!lastScaled || now - *lastScaled > opening)
        return false;
    answerDue = now + settling;
    const std::lock_guard lock(mutex);
    if (state == State::Found)
        window->SetSize(ToPixels(size));
    isRequestPending |= needsRoom;
    return true;
}

// No longer once the place has settled at the wish. Whoever resizes it after that is the user.
bool EditorPlace::IsAnswerDue() {
    const auto now = Clock::now();
    if (now >= answerDue)
        return false;
    if (state != State::Found || lastScaled || now - lastConfigured < settling)
        return true;
    if (!place)
        return true;
    const Size room = ToPoints(*place);
    const std::lock_guard lock(mutex);
    return room != wish;
}

// Hosts such as Qtractor 0.9 resize the editor's window without asking.
void EditorPlace::FollowHost() {
    FollowToolkit();
    if (!isChanged || IsAnswerDue() || TakeScale())
        return;
    // Scaled hosts may give the window itself too few pixels (jalv.gtk3 1.6), or too many (MusE 4.1).
    const auto pixels = GetRoom();
    if (!pixels)
        return;
    const Size room = ToPoints(*pixels);
    const Size fitting = core->ConstrainEditorSize(room);
    // A host that opens its window may pass through sizes too small for the editor, as Ardour 7.3 does. An
    // answer to one of them could come after the size that it stays at.
    const bool isTooSmall = room.width < fitting.width || room.height < fitting.height;
    if (isTooSmall && Clock::now() - lastConfigured < settling)
        return;
    Size found{};
    {
        const std::lock_guard lock(mutex);
        if (isRequestPending)
            return;
        // On a busy machine the host may even stay at such a size until it is asked again.
        if (isTooSmall && Clock::now() - *firstFollowed < opening) {
            isRequestPending = true;
            return;
        }
        if (state == State::Awaited)
            return;
        found = Choose(*pixels, fitting, isTooSmall);
        window->SetSize(ToPixels(found));
        lastPixels = state == State::Found ? *pixels : ToPixels(found);
        isChanged = false;
        if (std::exchange(size, found) == found)
            return;
        if (found != wish)
            yieldingThread = std::this_thread::get_id();
    }
    TellHost(found);
    core->SetEditorSize(found);
    const std::lock_guard lock(mutex);
    yieldingThread = {};
}

// Follows the table in the header.
EditorPlace::Size EditorPlace::Choose(const Size& pixels, const Size& fitting, bool isTooSmall) {
    if (std::exchange(lastScaled, {}))
        return isTooSmall ? wish
                          : Size{std::min(fitting.width, wish.width), std::min(fitting.height, wish.height)};
    if (pixels == lastPixels)
        return size;
    if (!isTooSmall && lastPixels != Size{})
        wish = fitting;
    return fitting;
}
