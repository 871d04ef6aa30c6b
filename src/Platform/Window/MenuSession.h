// A pop-up menu with its submenus, from the moment it opens until the user has chosen.
#pragma once

#include "Platform/Base/Timer.h"
#include "Platform/Window/MenuWindow.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace Platform {

class MenuSession {
public:
    // The menu must outlive it.
    MenuSession(Desktop& itsDesktop, View& itsOwner, Point at, const Menu& menu);
    MenuSession(const MenuSession&) = delete;
    MenuSession& operator=(const MenuSession&) = delete;

    // All of the user's input, with points on the screen.
    void OnInput(const Input& input);
    // Call it now and then, to open submenus and to scroll.
    void OnTick();

    bool IsDone() const { return isDone; }

    // The item's id.
    std::optional<unsigned> GetPicked() const { return picked; }

    const std::vector<std::unique_ptr<MenuWindow>>& GetLevels() const { return levels; }

    // The item that the user is at, for screen readers.
    std::optional<AccessibleControl> Describe() const;

private:
    void OnMove(Point point);
    void OnKey(char16_t character);
    void Pick(MenuWindow& level);
    void OpenSubmenu(std::size_t level);
    void CloseBehind(std::size_t level);
    std::optional<std::size_t> FindLevel(Point point) const;

    Desktop& desktop;
    View& owner;
    std::vector<std::unique_ptr<MenuWindow>> levels; // the innermost last
    Point start;
    Point mouse;
    std::int64_t restingSince = 0;
    bool isArmed = false; // a release picks: the mouse has moved, or the click that opened the menu is over
    bool isDone = false;
    std::optional<unsigned> picked;
};

} // namespace Platform
