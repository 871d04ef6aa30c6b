// Menus, text fields, alerts and file panels on an X server.
#include "Platform/Base/Timer.h"
#include "Platform/Window/AlertMenu.h"
#include "Platform/Window/DialogProcess.h"
#include "Platform/Window/MenuSession.h"
#include "Platform/Window/TextField.h"
#include "Platform/Window/X11/X11Desktop.h"
#include "Platform/Window/X11/X11View.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ranges>

namespace Platform::X11 {

namespace {

// Puts questions to the user and blocks in a Wait until they are answered. Menus and text fields
// run inside the program, on the view that asks. Alerts and file panels run in a DialogProcess,
// and when that reports a failure, a menu over the owner shows the alert or the reason instead. An
// empty result can mean that the user chose nothing or that the wait ended without an answer;
// callers can't tell which.
constexpr std::chrono::seconds grabPatience(1);
constexpr std::chrono::milliseconds menuTick(40);

} // namespace

std::optional<unsigned> X11Desktop::AskMenu(View& view, Point at, const Menu& menu) {
    MenuSession session(*this, view, at, menu);
    char16_t lastKey = 0;
    const auto handler = [&](const Input& input) {
        // Zero unless the latest input was a key press, so a choice made by mouse leaves no
        // release to ignore.
        lastKey = input.kind == Input::Kind::KeyDown ? input.character : char16_t(0);
        session.OnInput(input);
    };
    // Another program may hold the mouse for a moment, as window managers do after a click.
    if (session.IsDone() ||
        !WaitFor([&] { return GrabInput(handler, static_cast<X11View*>(&view)); }, grabPatience))
        return std::nullopt;
    const Question question(*this, [&] { return session.Describe(); });
    const Timer tick([&] { session.OnTick(); }, menuTick);
    const bool isAnswered = view.Wait([&] { return session.IsDone(); });
    // Comes before both returns, since the handler refers to session and lastKey, which end with
    // this call.
    GrabInput({});
    if (!isAnswered)
        return std::nullopt;
    // The menu took the press of this key, so the view shouldn't get its release alone.
    static_cast<X11View&>(view).IgnoreReleaseOf(lastKey);
    return session.GetPicked();
}

std::optional<std::string> X11Desktop::AskText(View& view, const TextFieldSpec& spec) {
    TextField field(spec, GetFont());
    const auto fieldView = OpenChild(view.GetNativeHandle(), field.GetRect(), field);
    if (!fieldView)
        return std::nullopt;
    field.SetView(fieldView.get());
    // The entry holds plain pointers to this call's field and views, so it must be erased before
    // the call returns.
    textEdits.push_back({&field, static_cast<X11View*>(fieldView.get()), static_cast<X11View*>(&view)});
    FollowAsking();
    const Question question(*this, [&] { return field.Describe(); });
    pointer.ForgetClicks(); // a click in the field is the first one
    view.TakeKeys();
    asking.HoldKeys();
    const Rect place = view.GetRect();
    const bool isAnswered = view.Wait([&] {
        // In a view that was resized, what the field belongs to may lie elsewhere. What was typed counts.
        const Rect present = view.GetRect();
        // A view that grows from 400 to 500 wide ends the question with the typed text; one that
        // only moves doesn't.
        if (!field.IsDone() && (present.width != place.width || present.height != place.height))
            field.Accept();
        return field.IsDone();
    });
    // Found by the field's address, so entries that came or went during the wait don't matter.
    std::erase_if(textEdits, [&](const TextEdit& edit) { return edit.field == &field; });
    FollowAsking();
    pointer.DoubtHover();
    RequestService();
    return isAnswered ? field.GetResult() : std::nullopt;
}

// The window that was used last, when none is given.
X11View* X11Desktop::FindOwner(View* owner) const {
    // A given view is taken even if it is hidden; the fallbacks must be visible. Null means that
    // no view qualifies, and WaitFor then runs the loop without one.
    if (owner)
        return static_cast<X11View*>(owner);
    if (lastKeyView && lastKeyView->IsVisible())
        return lastKeyView;
    const auto found = std::ranges::find_if(std::views::values(views), [](const X11View* view) {
        return view->IsVisible() && view->CanTakeKeys();
    });
    return found == std::views::values(views).end() ? nullptr : *found;
}

bool X11Desktop::WaitFor(DialogProcess& dialog, X11View* owner) {
    const auto isDone = [&] { return dialog.IsDone(); };
    return owner ? owner->Wait(isDone) : RunLoop::Get().Wait(isDone);
}

std::optional<unsigned> X11Desktop::AskAlertByMenu(X11View& owner, const AlertSpec& alert) {
    const AlertMenu shown(*this, owner.GetRectOnScreen(), alert);
    const auto picked = AskMenu(owner, shown.at, shown.menu);
    // A menu closed without a choice, or one that never opened, counts as the cancel button, if
    // the alert has one.
    return picked ? picked : alert.cancelButton;
}

std::optional<unsigned> X11Desktop::AskAlert(View* view, const AlertSpec& alert) {
    X11View* const owner = FindOwner(view);
    // Waits for the owner's window, or it would open above the alert.
    if (owner && !owner->Wait([owner] { return !owner->IsOpening(); }))
        return std::nullopt;
    DialogProcess dialog(alert, owner ? owner->GetTopLevel() : 0);
    if (!WaitFor(dialog, owner))
        return std::nullopt;
    if (dialog.GetFailure().empty())
        return dialog.GetButton();
    std::fprintf(stderr, "%s\n", dialog.GetFailure().c_str());
    // Without an owner there is nowhere to put the menu, so the line on stderr is all that remains
    // of the alert.
    return owner ? AskAlertByMenu(*owner, alert) : std::nullopt;
}

std::optional<std::vector<std::string>> X11Desktop::AskFiles(View* view, const FilePanelSpec& panel) {
    X11View* const owner = FindOwner(view);
    DialogProcess dialog(panel, owner ? owner->GetTopLevel() : 0);
    if (!WaitFor(dialog, owner))
        return std::nullopt;
    if (owner && !dialog.GetFailure().empty())
        AskAlertByMenu(*owner, {.text = "No file can be chosen.\n" + dialog.GetFailure()});
    // A list that is returned has at least one path.
    return dialog.GetPaths().empty() ? std::nullopt : std::optional(dialog.GetPaths());
}

} // namespace Platform::X11
