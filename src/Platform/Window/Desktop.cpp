/*
 * Holds the one current desktop of the process, and what all desktops share: the font and the
 * stack of open questions.
 */
#include "Platform/Window/Desktop.h"

#include "Platform/Window/X11/X11Desktop.h"

#include <utility>

namespace Platform {

namespace {

// Never freed, so that no destructor runs on the desktop while the process exits.
std::unique_ptr<Desktop>& GetCurrent() {
    static auto& current = *new std::unique_ptr<Desktop>;
    return current;
}

} // namespace

Desktop* Desktop::Get() {
    auto& desktop = GetCurrent();
    if (desktop && !desktop->IsGone())
        return desktop.get();
    auto opened = X11::X11Desktop::Open();
    // A desktop that is gone gives way only once a new one has opened; until then Get goes on
    // returning the old one, not null.
    if (desktop && opened) {
        static auto& gone = *new std::vector<std::unique_ptr<Desktop>>; // to which views may still refer
        gone.push_back(std::move(desktop));
    }
    if (opened)
        desktop = std::move(opened);
    return desktop.get();
}

void Desktop::Replace(std::unique_ptr<Desktop> desktop) { GetCurrent() = std::move(desktop); }

const Graphics::Font& Desktop::GetFont() {
    if (!font.typeface)
        font.typeface = Graphics::Typeface::FromName("sans-serif");
    return font;
}

std::optional<AccessibleControl> Desktop::DescribeQuestion() const {
    return questions.empty() ? std::nullopt : questions.back()->describe();
}

Desktop::Question::Question(Desktop& itsDesktop, Describe itsDescription)
    : desktop(itsDesktop), describe(std::move(itsDescription)) {
    desktop.questions.push_back(this);
}

// Removed by address rather than from the end, so questions may close in any order.
Desktop::Question::~Question() { std::erase(desktop.questions, this); }

} // namespace Platform
