/*
 * Runs a pop-up menu as a stack of windows, one for each open level, and turns the user's input
 * into a picked id or a dismissal. Mouse input goes to the level under the pointer, keys go to the
 * innermost one. Moves set the highlight, and OnTick later opens the submenu of an item on which
 * the pointer rests, so the caller must keep calling it. Once the session is done, further input
 * is ignored.
 */
#include "Platform/Window/MenuSession.h"

#include "Platform/Base/Clock.h"

#include <cstdlib>

namespace Platform {

namespace {

constexpr int slack = 4; // points that a click may move
// Milliseconds until a submenu follows the pointer, which may be on its way to the one that is open.
constexpr std::int64_t submenuDelay = 150;

} // namespace

// An empty menu is done at once and has no levels. OnKey relies on this when it takes the last
// level without a check.
MenuSession::MenuSession(Desktop& itsDesktop, View& itsOwner, Point at, const Menu& menu)
    : desktop(itsDesktop), owner(itsOwner), start(itsDesktop.GetMouse()), mouse(start) {
    if (menu.empty())
        isDone = true;
    else
        levels.push_back(std::make_unique<MenuWindow>(desktop, owner, menu, Rect{at.x, at.y, 0, 0}));
}

std::optional<std::size_t> MenuSession::FindLevel(Point point) const {
    // A submenu may overlap its parent, so the innermost level is asked first.
    for (std::size_t level = levels.size(); level-- > 0;) {
        if (levels[level]->GetRect().Contains(point))
            return level;
    }
    return std::nullopt;
}

std::optional<AccessibleControl> MenuSession::Describe() const {
    const auto highlighted = levels.empty() ? std::nullopt : levels.back()->GetHighlighted();
    if (!highlighted)
        return std::nullopt;
    const MenuItem& item = levels.back()->GetItem(*highlighted);
    AccessibleControl control{
        .role = AccessibleRole::MenuItem, .name = item.label, .isUsable = item.enabled, .press = [] {}};
    if (item.checked)
        control.isChecked = true;
    // The item is on the innermost level, so its submenu can't be open.
    if (!item.submenu.empty())
        control.isExpanded = false;
    return control;
}

void MenuSession::OnInput(const Input& input) {
    if (isDone)
        return;
    const auto level = FindLevel(input.at);
    switch (input.kind) {
    case Input::Kind::Move: return OnMove(input.at);
    case Input::Kind::Down:
        OnMove(input.at);
        isArmed = true;
        isDone = !level;
        return;
    case Input::Kind::Up:
        // The first release may belong to the click that opened the menu. It picks nothing unless
        // the mouse has moved or a button was pressed since, but it arms the next one.
        if (isArmed && level && levels[*level]->FindItem(input.at))
            Pick(*levels[*level]);
        isArmed = true;
        return;
    case Input::Kind::Wheel:
        if (level)
            levels[*level]->Scroll(int(-input.dy) / 5);
        return;
    case Input::Kind::KeyDown: return OnKey(input.character);
    default: return;
    }
}

void MenuSession::OnMove(Point point) {
    mouse = point;
    // With a slack of 4, a move from x 100 to 104 doesn't arm the menu, but one to 105 does.
    isArmed = isArmed || std::abs(point.x - start.x) > slack || std::abs(point.y - start.y) > slack;
    const auto level = FindLevel(point);
    if (!level)
        return;
    const auto item = levels[*level]->FindItem(point);
    // Moves within the same item don't restart the wait for its submenu.
    if (item != levels[*level]->GetHighlighted())
        restingSince = Clock::GetMilliseconds();
    levels[*level]->Highlight(item);
}

void MenuSession::OnTick() {
    const auto level = FindLevel(mouse);
    if (isDone || !level)
        return;
    levels[*level]->ScrollAt(mouse);
    // Scrolling may have put another item under a still pointer. It then differs from the
    // highlighted one, and no submenu opens until the mouse moves.
    const auto item = levels[*level]->FindItem(mouse);
    if (item && item == levels[*level]->GetHighlighted() &&
        Clock::GetMilliseconds() - restingSince >= submenuDelay)
        OpenSubmenu(*level);
}

// Also closes the submenu of another item.
void MenuSession::OpenSubmenu(std::size_t level) {
    const auto index = levels[level]->GetHighlighted();
    if (!index)
        return;
    const MenuItem& item = levels[level]->GetItem(*index);
    // Comparing addresses tells whether this very submenu is open already. Reopening it would lose
    // its highlight and scroll position.
    if (level + 1 < levels.size() && &levels[level + 1]->GetItems() == &item.submenu)
        return;
    CloseBehind(level);
    if (item.enabled && !item.submenu.empty())
        levels.push_back(
            std::make_unique<MenuWindow>(desktop, owner, item.submenu, levels[level]->GetItemRect(*index)));
}

void MenuSession::CloseBehind(std::size_t level) { levels.resize(level + 1); }

void MenuSession::Pick(MenuWindow& level) {
    const auto index = level.GetHighlighted();
    if (!index || !level.GetItem(*index).enabled)
        return;
    const MenuItem& item = level.GetItem(*index);
    if (!item.submenu.empty()) {
        for (std::size_t place = 0; place < levels.size(); ++place) {
            if (levels[place].get() == &level)
                return OpenSubmenu(place);
        }
    }
    // The id may be 0, so a dismissal is told apart by the empty optional.
    picked = item.id;
    isDone = true;
}

void MenuSession::OnKey(char16_t character) {
    MenuWindow& level = *levels.back();
    const auto highlighted = level.GetHighlighted();
    switch (character) {
    case KeyCharacters::Escape: isDone = true; return;
    case KeyCharacters::Up:
    case KeyCharacters::Down: return level.HighlightNext(character == KeyCharacters::Down);
    case KeyCharacters::Left:
        if (levels.size() > 1)
            levels.pop_back();
        return;
    case KeyCharacters::Right:
    case KeyCharacters::Return:
    case KeyCharacters::Enter:
    case ' ': {
        if (!highlighted && character == KeyCharacters::Right)
            return level.HighlightNext(true); // into a submenu that the mouse has opened
        if (!highlighted ||
            (character == KeyCharacters::Right && level.GetItem(*highlighted).submenu.empty()))
            return;
        // A deeper stack after Pick means that a submenu has opened, and the keyboard user goes on
        // at its first item that can be picked.
        const std::size_t depth = levels.size();
        Pick(level);
        if (levels.size() > depth)
            levels.back()->HighlightNext(true);
        return;
    }
    default: return level.HighlightByLetter(character);
    }
}

} // namespace Platform
