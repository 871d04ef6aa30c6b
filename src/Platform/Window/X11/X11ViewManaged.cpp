// What the window manager is told of a view, and asked to do with it.
#include "Platform/Window/X11/X11Desktop.h"
#include "Platform/Window/X11/X11View.h"

#include <unistd.h>
#include <xcb/xcb.h>

#include <algorithm>
#include <cerrno> // and the program's name
#include <vector>

namespace Platform::X11 {

namespace {

// The flags of WM_NORMAL_HINTS.
namespace SizeHints {
enum : std::uint32_t {
    UserPosition = 1,
    UserSize = 2,
    MinSize = 16,
    MaxSize = 32,
    BaseSize = 256,
    Gravity = 512
};
}

// The flags of _MOTIF_WM_HINTS, as functions and as decorations.
namespace MotifHints {
enum : std::uint32_t {
    HasFunctions = 1,
    HasDecorations = 2,
    FunctionResize = 2,
    FunctionMove = 4,
    FunctionMinimize = 8,
    FunctionMaximize = 16,
    FunctionClose = 32,
    DecorationBorder = 2,
    DecorationResize = 4,
    DecorationTitle = 8,
    DecorationMenu = 16,
    DecorationMinimize = 32,
    DecorationMaximize = 64,
};
}

} // namespace

void X11View::DescribeToManager() {
    const Connection& connection = desktop.GetConnection();
    const auto atom = [&](Atom name) { return connection.GetAtom(name); };
    SetTitle(spec.title);
    connection.SetWords(window, atom(Atom::WMProtocols), XCB_ATOM_ATOM,
                        {atom(Atom::WMDeleteWindow), atom(Atom::NetPing)});
    const std::string program = std::string(program_invocation_short_name) + '\0';
    connection.SetText(window, XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, program + program); // instance and class
    connection.SetWords(window, atom(Atom::NetPID), XCB_ATOM_CARDINAL, {std::uint32_t(getpid())});
    const Atom type = spec.ignoresInput ? Atom::NetTypeToolTip
                      : spec.utility    ? Atom::NetTypeUtility
                                        : Atom::NetTypeNormal;
    connection.SetWords(window, atom(Atom::NetType), XCB_ATOM_ATOM, {atom(type)});

    using namespace MotifHints;
    std::uint32_t functions = FunctionMove;
    std::uint32_t decorations = DecorationBorder | DecorationTitle;
    const auto offer = [&](bool offered, std::uint32_t function, std::uint32_t decoration) {
        functions |= offered ? function : 0;
        decorations |= offered ? decoration : 0;
    };
    offer(spec.resizable, FunctionResize, DecorationResize);
    offer(spec.minimizeButton, FunctionMinimize, DecorationMinimize);
    offer(spec.maximizeButton && spec.resizable, FunctionMaximize, DecorationMaximize);
    offer(spec.closeButton, FunctionClose, DecorationMenu);
    connection.SetWords(window, atom(Atom::MotifHints), atom(Atom::MotifHints),
                        {HasFunctions | HasDecorations, functions, decorations, 0, 0});
    SetSizeHints();
    SetOwner(spec.owner);
}

void X11View::SetSizeHints() {
    std::uint32_t hints[18]{};
    const auto set = [&](Size size, std::uint32_t flag, std::size_t place) {
        const Rect pixels = desktop.GetPixels({0, 0, size.width, size.height});
        hints[0] |= flag;
        hints[place] = ClampSize(pixels.width);
        hints[place + 1] = ClampSize(pixels.height);
    };
    const Size current{spec.rect.width, spec.rect.height};
    if (hostWindow != 0) {
        // The host's toolkit makes this much room. Given a smallest size, it would never make more. Later
        // sizes come from whoever knows the host's unit.
        set(current, SizeHints::BaseSize, 15);
    } else {
        // The content stays where it was asked for, however thick the border is.
        hints[0] = SizeHints::UserPosition | SizeHints::UserSize | SizeHints::Gravity;
        hints[17] = XCB_GRAVITY_STATIC;
        if (!spec.resizable || spec.smallest)
            set(spec.resizable ? *spec.smallest : current, SizeHints::MinSize, 5);
    }
    if (!spec.resizable || spec.largest)
        set(spec.resizable ? *spec.largest : current, SizeHints::MaxSize, 7);
    desktop.GetConnection().SetWords(window, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, hints);
}

void X11View::OnStateChanged() {
    const Connection& connection = desktop.GetConnection();
    const auto states = connection.GetWords(window, connection.GetAtom(Atom::NetState), XCB_ATOM_ATOM);
    const auto has = [&](Atom state) {
        return std::ranges::find(states, connection.GetAtom(state)) != states.end();
    };
    maximized = has(Atom::NetStateMaximizedHorizontally) && has(Atom::NetStateMaximizedVertically);
    if (std::exchange(fullScreen, has(Atom::NetStateFullScreen)) != fullScreen)
        client.OnChanged(Change::FullScreen);
}

void X11View::SetTitle(const std::string& title) {
    spec.title = title;
    if (hostWindow != 0 || window == 0)
        return;
    const Connection& connection = desktop.GetConnection();
    connection.SetText(window, connection.GetAtom(Atom::NetName), connection.GetAtom(Atom::UTF8String),
                       title);
    connection.SetText(window, XCB_ATOM_WM_NAME, connection.GetAtom(Atom::UTF8String), title);
    desktop.RequestService();
}

std::string X11View::GetTitle() {
    if (hostWindow == 0)
        return spec.title;
    const Connection& connection = desktop.GetConnection();
    std::string title = connection.GetText(GetTopLevel(), connection.GetAtom(Atom::NetName),
                                           connection.GetAtom(Atom::UTF8String));
    desktop.RequestService();
    return title;
}

void X11View::SetLimits(std::optional<Size> smallest, std::optional<Size> largest) {
    spec.smallest = smallest;
    spec.largest = largest;
    if (hostWindow != 0 || window == 0)
        return;
    SetSizeHints();
    desktop.RequestService();
}

void X11View::SetOwner(View* owner) {
    ownerWindow = owner ? static_cast<X11View*>(owner)->GetWindow() : 0;
    if (hostWindow != 0 || window == 0)
        return;
    const Connection& connection = desktop.GetConnection();
    if (owner)
        connection.SetWords(window, XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW,
                            {static_cast<X11View*>(owner)->GetTopLevel()});
    else
        xcb_delete_property(connection, window, XCB_ATOM_WM_TRANSIENT_FOR);
    desktop.RequestService();
}

void X11View::SetOpacity(float opacity) {
    if (hostWindow != 0 || window == 0)
        return;
    const Connection& connection = desktop.GetConnection();
    connection.SetWords(window, connection.GetAtom(Atom::NetOpacity), XCB_ATOM_CARDINAL,
                        {std::uint32_t(std::clamp(double(opacity), 0., 1.) * 0xFFFFFFFFu)});
    desktop.RequestService();
}

void X11View::MakePopup() {
    if (hostWindow != 0 || window == 0 || popup)
        return;
    popup = true;
    const std::uint32_t unmanaged = 1;
    const Connection& connection = desktop.GetConnection();
    xcb_change_window_attributes(connection, window, XCB_CW_OVERRIDE_REDIRECT, &unmanaged);
    connection.SetWords(window, connection.GetAtom(Atom::NetType), XCB_ATOM_ATOM,
                        {connection.GetAtom(Atom::NetTypeMenu)});
    spec.borderless = true;
}

void X11View::Raise() { Stack(true); }

void X11View::Lower() { Stack(false); }

void X11View::Stack(bool above) {
    if (window == 0)
        return;
    const std::uint32_t mode = above ? XCB_STACK_MODE_ABOVE : XCB_STACK_MODE_BELOW;
    xcb_configure_window(desktop.GetConnection(), window, XCB_CONFIG_WINDOW_STACK_MODE, &mode);
    desktop.RequestService();
}

void X11View::Minimize(bool minimize) {
    if (!IsManaged() || window == 0)
        return;
    const Connection& connection = desktop.GetConnection();
    constexpr std::uint32_t iconic = 3;
    if (minimize)
        connection.SendToManager(window, connection.GetAtom(Atom::WMChangeState), {iconic});
    else if (mapped)
        xcb_map_window(connection, window);
    desktop.RequestService();
}

void X11View::Maximize(bool maximize) {
    SetState(maximize, Atom::NetStateMaximizedHorizontally, Atom::NetStateMaximizedVertically);
}

void X11View::SetFullScreen(bool full) { SetState(full, Atom::NetStateFullScreen, Atom::Count); }

// The manager sets the state of a window that it has, and reads the property of a new one.
void X11View::SetState(bool set, Atom first, Atom second) {
    if (!IsManaged() || window == 0)
        return;
    const Connection& connection = desktop.GetConnection();
    const AtomID state = connection.GetAtom(Atom::NetState);
    const AtomID atoms[] = {connection.GetAtom(first),
                            second == Atom::Count ? 0 : connection.GetAtom(second)};
    if (mapped) {
        connection.SendToManager(window, state, {set ? 1u : 0u, atoms[0], atoms[1], 1});
    } else {
        auto states = connection.GetWords(window, state, XCB_ATOM_ATOM);
        std::erase_if(states, [&](AtomID atom) { return atom == atoms[0] || atom == atoms[1]; });
        if (set)
            states.insert(states.end(), atoms, atoms + (atoms[1] == 0 ? 1 : 2));
        connection.SetWords(window, state, XCB_ATOM_ATOM, states);
    }
    desktop.RequestService();
}

} // namespace Platform::X11
