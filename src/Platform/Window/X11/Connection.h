// The program's own connection to the X server, on which an error is an event to ignore.
#pragma once

#include "Platform/Window/Geometry.h"
#include "Platform/Window/X11/Event.h"

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct xcb_connection_t;

namespace Platform::X11 {

using WindowID = std::uint32_t;
using AtomID = std::uint32_t;

// Each stands for the X atom in the list of Connection.cpp.
enum class Atom : std::uint8_t {
    Clipboard,
    Incr,
    Manager,
    MotifHints,
    Multiple,
    NetActiveWindow,
    NetCurrentDesktop,
    NetFrameExtents,
    NetName,
    NetOpacity,
    NetPID,
    NetPing,
    NetState,
    NetStateAbove,
    NetStateFullScreen,
    NetStateHidden,
    NetStateMaximizedHorizontally,
    NetStateMaximizedVertically,
    NetType,
    NetTypeDND,
    NetTypeMenu,
    NetTypeNormal,
    NetTypeToolTip,
    NetTypeUtility,
    NetUserTime,
    NetWorkArea,
    PlainText,
    SelectionData,
    Targets,
    Text,
    Timestamp,
    UTF8String,
    WMChangeState,
    WMDeleteWindow,
    WMProtocols,
    WMState,
    XdndActionCopy,
    XdndActionLink,
    XdndActionMove,
    XdndAware,
    XdndDrop,
    XdndEnter,
    XdndFinished,
    XdndLeave,
    XdndPosition,
    XdndProxy,
    XdndSelection,
    XdndStatus,
    XdndTypeList,
    XkbRulesNames,
    Count,
};

class Connection {
public:
    // Null without a display that we can draw on.
    static std::unique_ptr<Connection> Open();
    ~Connection();
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    operator xcb_connection_t*() const { return connection; }

    WindowID GetRoot() const { return root; }

    // Has 24 bits, or 32 where a screen of 24 bits has other colours. The server converts ours where needed.
    std::uint32_t GetVisual() const { return visual; }

    std::uint8_t GetDepth() const { return depth; }

    std::uint32_t GetColorMap() const { return colorMap; }

    // Draws into a 24- or 32-bit pixmap or window. The pixels of all its rows, 0xAARRGGBB, are then unusable.
    void PutImage(std::uint32_t target, std::uint32_t graphics, std::uint8_t targetDepth, const Rect& place,
                  std::span<std::uint32_t> pixels) const;
    // 0xFFRRGGBB, of a pixel on the screen.
    std::optional<std::uint32_t> GetPixel(Point at) const;

    AtomID GetAtom(Atom atom) const { return atoms[std::size_t(atom)]; }

    AtomID GetAtom(const std::string& name) const;
    std::string GetAtomName(AtomID atom) const;

    // Properties of words and of bytes. Empty without one of that type.
    std::vector<std::uint32_t> GetWords(WindowID window, AtomID property, AtomID type,
                                        std::uint32_t most = mostWords) const;
    // In two steps, so that several questions take one round trip. Each needs its answer taken.
    unsigned AskWords(WindowID window, AtomID property, AtomID type, std::uint32_t most = mostWords) const;
    std::vector<std::uint32_t> TakeWords(unsigned question) const;
    std::string GetText(WindowID window, AtomID property, AtomID type) const;
    void SetWords(WindowID window, AtomID property, AtomID type, std::span<const std::uint32_t> words) const;

    void SetWords(WindowID window, AtomID property, AtomID type,
                  std::initializer_list<std::uint32_t> words) const {
        SetWords(window, property, type, std::span(words.begin(), words.size()));
    }

    void SetText(WindowID window, AtomID property, AtomID type, std::string_view text) const;

    // A message of words about the window, sent to the window itself or to one that stands for it.
    void SendMessage(WindowID window, AtomID type, std::initializer_list<std::uint32_t> words,
                     WindowID recipient = 0) const;
    // Likewise, to the window manager.
    void SendToManager(WindowID window, AtomID type, std::initializer_list<std::uint32_t> words) const;

    // Makes the mouse act on what lies below the window.
    void LetMouseThrough(WindowID window) const;

    // The window that the window manager knows, at or above this one.
    WindowID FindTopLevel(WindowID window) const;
    bool IsInside(WindowID window, WindowID outer) const;
    // Whether the mouse is in the window or one inside it, but not in one that covers it.
    bool IsMouseIn(WindowID window) const;

private:
    static constexpr std::uint32_t mostWords = 1 << 20; // of a property that we read

    Connection(xcb_connection_t* opened, int screenNumber);

    bool FindVisual(int screenNumber);
    bool IsSwapped() const; // whether the server has the bytes of a pixel in another order
    void LoadAtoms();
    WindowID GetParent(WindowID window) const;

    xcb_connection_t* const connection;
    WindowID root = 0;
    std::uint32_t visual = 0;
    std::uint8_t depth = 0;
    std::uint32_t colorMap = 0;
    std::uint32_t screenMasks[3]{}; // of red, green and blue in the screen's own pixels
    std::uint32_t atoms[std::size_t(Atom::Count)]{};
};

} // namespace Platform::X11
