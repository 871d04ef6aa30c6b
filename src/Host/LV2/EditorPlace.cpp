#include "Host/LV2/EditorPlace.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

using HostRecords::EditorSize;

constexpr std::int32_t unlimited = 1 << 15;
constexpr std::chrono::seconds opening(2); // hosts have settled by then, and no user makes the window smaller
constexpr std::chrono::milliseconds settling(200); // the editor's own sizes arrive late
constexpr std::chrono::seconds dragging(1);        // a busy host goes through them one after the other

EditorSize Multiply(const EditorSize& size, std::int32_t factor) {
    return {size.width * factor, size.height * factor};
}

bool IsAbout(const EditorSize& pixels, const EditorSize& size, double factor) {
    constexpr double tolerance = 2; // hosts round
    return std::abs(pixels.width - size.width * factor) <= tolerance &&
           std::abs(pixels.height - size.height * factor) <= tolerance;
}

} // namespace

void EditorPlace::Open(CoreInstance& editorCore, ServerWindow& editorWindow, const Size& pixels) {
    core = &editorCore;
    window = &editorWindow;
    scale = window->GetScale();
    smallest = core->ConstrainEditorSize({});
    largest = core->ConstrainEditorSize({unlimited, unlimited});
    {
        const std::lock_guard lock(mutex);
        size = {pixels.width / scale, pixels.height / scale};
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
    if (state != State::Found)
        Find();
    FollowHost();
    AskHost();
    // Over a slow line the questions take longer than a host waits between two calls. Its toolkit has to come
    // to make the place, too.
    const auto end = Clock::now();
    nextRound = end + (end - begin);
}

bool EditorPlace::Request(const Size& wanted) {
    const std::lock_guard lock(mutex);
    if (state == State::Awaited)
        return false;
    if (wanted != size) {
        size = wanted;
        isRequestPending = isDragged = true;
    }
    return true;
}

EditorPlace::Size EditorPlace::GetSize() {
    const std::lock_guard lock(mutex);
    return size;
}

void EditorPlace::AskHost() {
    Size points{};
    {
        const std::lock_guard lock(mutex);
        if (!std::exchange(isRequestPending, false))
            return;
        points = size;
        patience = std::exchange(isDragged, false) ? dragging : settling;
    }
    asked = ToHost(points);
    askedPoint = scale / hostScale;
    lastAsked = Clock::now();
    window->SetHints(asked, ToHost(largest));
    if (resize)
        resize->ui_resize(resize->handle, asked.width, asked.height);
}

EditorPlace::Size EditorPlace::ToHost(const Size& points) const {
    const auto convert = [this](std::int32_t extent) {
        return static_cast<std::int32_t>(std::ceil(extent * scale / hostScale));
    };
    return {convert(points.width), convert(points.height)};
}

// Some hosts take pixels whatever their toolkit does, and some scale without one. Their first answer tells.
// Scaled ones give no answer when their window is maximised, or cut by the screen: then any place will do in
// which an editor could be.
void EditorPlace::Find() {
    const auto found = window->GetParentSize();
    if (!found)
        return;
    if (IsAbout(*found, asked, hostScale))
        return Enter(State::Found);
    if (state == State::Corrected)
        return;
    if (IsAbout(*found, asked, 1)) {
        hostScale = 1;
        Enter(State::Corrected);
    } else if (!toolkitScale && IsAbout(*found, asked, scale)) {
        hostScale = scale;
        Enter(State::Corrected);
    } else if (hostScale != 1 && Clock::now() - *firstFollowed > opening &&
               found->width >= smallest.width * scale && found->height >= smallest.height * scale) {
        Enter(State::Found);
    }
}

void EditorPlace::Enter(State newState) {
    isChanged = true;
    askedPoint = scale / hostScale; // a host that counts otherwise has scaled nothing
    const std::lock_guard lock(mutex);
    state = newState;
    window->SetSize(Multiply(size, scale));
    isRequestPending |= state == State::Corrected;
}

// Some toolkits scale anew when the desktop does, and the place with it. Others only say so, of another
// monitor.
void EditorPlace::FollowToolkit() {
    if (state != State::Found || toolkitScale != hostScale)
        return;
    const auto present = GetToolkitScale();
    if (!present || present == toolkitScale)
        return;
    const auto pixels = window->GetParentSize();
    if (!pixels || !IsAbout(*pixels, ToHost(GetSize()), *present))
        return;
    toolkitScale = present;
    hostScale = *present;
    isChanged = true;
    lastConfigured = Clock::now();
}

// The editor keeps its size in points. So when the desktop's scale changes, its window gets another one by
// itself, and needs the room, unless the host's toolkit scales the place with it. What the host makes of that
// is nobody's wish.
bool EditorPlace::TakeScale() {
    const int present = window->GetScale();
    const bool isRoomEnough = present / hostScale == askedPoint;
    if (present != scale || !isRoomEnough)
        lastScaled = Clock::now();
    if (Clock::now() - lastScaled > opening)
        return false;
    if (Clock::now() - lastConfigured < settling)
        return true;
    scale = present;
    isChanged = false;
    const std::lock_guard lock(mutex);
    if (state == State::Found)
        window->SetSize(Multiply(size, scale));
    isRequestPending |= !isRoomEnough;
    return true;
}

// Hosts resize the editor's window without asking.
void EditorPlace::FollowHost() {
    if (window->HasBeenConfigured()) {
        isChanged = true;
        lastConfigured = Clock::now();
    }
    FollowToolkit();
    if (!isChanged || Clock::now() - lastAsked < patience || TakeScale())
        return;
    // Scaled hosts may give the window itself too few pixels, or too many.
    const auto pixels = state == State::Found ? window->GetParentSize() : window->GetSize();
    if (!pixels)
        return;
    // What differs by less than one of the host's units has only been rounded.
    const auto toPoints = [this](std::int32_t extent, std::int32_t present) {
        return std::abs(extent - present * scale) < hostScale ? present : extent / scale;
    };
    const Size present = GetSize();
    const Size offered{toPoints(pixels->width, present.width), toPoints(pixels->height, present.height)};
    const auto found = core->ConstrainEditorSize(offered);
    // A host that opens its window may pass through sizes too small for the editor. An answer to one of them
    // could come after the size that it stays at.
    const bool isTooSmall = offered.width < found.width || offered.height < found.height;
    if (isTooSmall && Clock::now() - lastConfigured < settling)
        return;
    {
        const std::lock_guard lock(mutex);
        if (isRequestPending)
            return;
        // On a busy machine it may even stay at one until it is asked again.
        if (isTooSmall && Clock::now() - *firstFollowed < opening) {
            isRequestPending = true;
            return;
        }
        if (state == State::Awaited)
            return;
        isChanged = false;
        if (state == State::Found)
            window->SetSize(Multiply(found, scale));
        if (found == size)
            return;
        size = found;
    }
    window->SetHints(ToHost(found), ToHost(largest));
    core->SetEditorSize(found);
}
