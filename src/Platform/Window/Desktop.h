// The screen with its windows, mouse and keys: that of X11, or one in memory for tests.
#pragma once

#include "Platform/Graphics/Font.h"
#include "Platform/Window/AccessibleControl.h"
#include "Platform/Window/Dialogs.h"
#include "Platform/Window/Menu.h"
#include "Platform/Window/TextFieldSpec.h"
#include "Platform/Window/View.h"
#include "Platform/Window/WindowSpec.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Platform {

struct Monitor {
    Rect bounds{};
    Rect usable{}; // without panels and docks
};

// Points are on the screen. [main thread]
class Desktop {
public:
    // Null if there has been no display yet. The first call connects to it, and so does one after its server
    // has come back.
    static Desktop* Get();
    // Null brings the display's own back, at the next call of Get.
    static void Replace(std::unique_ptr<Desktop> desktop);

    virtual ~Desktop() = default;

    // The font of menus, and of text fields without a typeface of their own.
    void SetFont(Graphics::Font newFont) { font = std::move(newFont); }

    const Graphics::Font& GetFont();

    // Windows open hidden, views in the host's window visible. Null when the system refuses.
    virtual std::unique_ptr<View> OpenWindow(const WindowSpec& spec, ViewClient& client) = 0;
    virtual std::unique_ptr<View> OpenChild(std::uintptr_t hostWindow, Rect rect, ViewClient& client) = 0;

    // The main monitor first.
    virtual std::vector<Monitor> GetMonitors() = 0;
    virtual Point GetMouse() = 0;
    // The topmost view of this program at the point, unless another program's window covers it.
    virtual View* FindView(Point point) = 0;
    // The view that the keys go to.
    virtual View* GetKeyView() = 0;
    // Those of InputFlags, and CapsLock.
    virtual std::uint32_t GetModifiers() = 0;
    // The time of the user's last input, as the display counts it: tells one press from another. 0 for what a
    // program has sent without a time.
    virtual std::uint32_t GetInputTime() = 0;
    virtual std::optional<std::uint32_t> GetPixel(Point point) = 0; // 0xFFRRGGBB
    virtual void Beep() = 0;

    // Whether the display has gone for good: nothing shows any more, and the views are empty shells.
    virtual bool IsGone() const { return false; }

    // Questions to the user. Each waits for the answer as View::Wait does, and gives nothing when it was
    // cancelled or dismissed; the view may be dead then.

    // The picked item's id.
    virtual std::optional<unsigned> AskMenu(View& view, Point at, const Menu& menu) = 0;
    virtual std::optional<std::string> AskText(View& view, const TextFieldSpec& field) = 0;
    // Without an owner, alerts and file panels belong to the window that was used last. The button's index.
    virtual std::optional<unsigned> AskAlert(View* owner, const AlertSpec& alert) = 0;
    // Paths; never an empty list.
    virtual std::optional<std::vector<std::string>> AskFiles(View* owner, const FilePanelSpec& panel) = 0;

    // For screen readers: the item of an open menu that the user is at, or an open text field. Both get the
    // keys of the view that asked.
    std::optional<AccessibleControl> DescribeQuestion() const;

protected:
    // A menu or text field while it is open.
    class Question {
    public:
        using Describe = std::function<std::optional<AccessibleControl>()>;

        Question(Desktop& itsDesktop, Describe itsDescription);
        ~Question();
        Question(const Question&) = delete;
        Question& operator=(const Question&) = delete;

    private:
        friend class Desktop;

        Desktop& desktop;
        const Describe describe;
    };

private:
    std::vector<const Question*> questions; // the innermost last
    Graphics::Font font;
};

} // namespace Platform
