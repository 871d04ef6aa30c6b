/*
 * Lets a caller wait for an answer while the run loop goes on, even if the view dies meanwhile,
 * and holds back the rest of a key press that ended a question. Each wait owns its flag and the
 * view refers to it weakly, so an expired entry is a finished wait.
 */
#include "Platform/Window/View.h"

#include "Platform/Base/RunLoop.h"

#include <algorithm>
#include <utility>

namespace Platform {

View::View() : waits(std::make_shared<std::vector<std::weak_ptr<bool>>>()) {}

View::~View() { DismissWaits(); }

bool View::Wait(const std::function<bool()>& isDone) {
    const auto dismissed = std::make_shared<bool>(false);
    std::erase_if(*waits, [](const auto& wait) { return wait.expired(); });
    waits->push_back(dismissed);
    // The flag is tested first, because isDone may use things that died with the view.
    return RunLoop::Get().Wait([&] { return *dismissed || isDone(); }) && !*dismissed;
}

bool View::IsWaiting() const {
    return std::ranges::any_of(*waits, [](const auto& wait) { return !wait.expired(); });
}

void View::DismissWaits() {
    for (const auto& wait : std::exchange(*waits, {})) {
        if (const auto dismissed = wait.lock()) {
            *dismissed = true;
            RunLoop::Get().Post({}); // or the waiting thread sleeps on
        }
    }
}

void View::IgnoreReleaseOf(char16_t character) { ignoredRelease = character; }

bool View::IsIgnored(const Input& input) {
    if (ignoredRelease == 0 || input.character != ignoredRelease ||
        (input.kind != Input::Kind::KeyDown && input.kind != Input::Kind::KeyUp))
        return false;
    // Repeats keep the key ignored; a release or a fresh press ends that, and only the press gets
    // through.
    const bool isRepeat = input.kind == Input::Kind::KeyDown && input.repeat;
    if (!isRepeat)
        ignoredRelease = 0;
    return isRepeat || input.kind == Input::Kind::KeyUp;
}

} // namespace Platform
