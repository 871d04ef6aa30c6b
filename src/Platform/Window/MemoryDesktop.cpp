/*
 * Plays the desktop in memory, with scripted answers in place of a user. The Will functions queue
 * answers, and each Ask function takes the next one through TakeAnswer and runs it on the
 * question; a mismatch goes to Fail. Mouse, keys, scale and host position are plain state that
 * reaches the views' clients as calls. Such a call may open or close views or move the keys, so
 * loops work on copies and state is checked again after it.
 */
#include "Platform/Window/MemoryDesktop.h"

#include "Platform/Window/MemoryView.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ranges>
#include <utility>

namespace Platform {

namespace {

// Searches depth first and returns the first match, a pointer into the given menu. An item with a
// submenu is only searched, never returned itself.
const MenuItem* FindItem(const Menu& menu, const std::string& label) {
    for (const MenuItem& item : menu) {
        if (!item.submenu.empty()) {
            if (const MenuItem* const found = FindItem(item.submenu, label))
                return found;
        } else if (!item.separator && item.label == label) {
            return &item;
        }
    }
    return nullptr;
}

} // namespace

MemoryDesktop& MemoryDesktop::Install() {
    auto desktop = std::make_unique<MemoryDesktop>();
    // Taken before the move, which leaves the pointer empty.
    MemoryDesktop& installed = *desktop;
    Replace(std::move(desktop));
    return installed;
}

void MemoryDesktop::WillAnswer(Answer answer) { answers.push_back(std::move(answer)); }

void MemoryDesktop::AlwaysAnswer(Answer answer) { standingAnswers.push_back(std::move(answer)); }

void MemoryDesktop::WillPick(std::string itemLabel) {
    // The label is looked up when the menu is asked, not when the answer is queued, so the menu
    // needn't exist yet. A disabled item fails like a missing one.
    WillAnswer(MenuAnswer([this, itemLabel = std::move(itemLabel)](const Menu& menu) {
        const MenuItem* const item = FindItem(menu, itemLabel);
        if (item && item->enabled)
            return std::optional(item->id);
        Fail("The menu doesn't offer \"" + itemLabel + "\"");
        return std::optional<unsigned>();
    }));
}

void MemoryDesktop::WillDismissMenu() {
    WillAnswer(MenuAnswer([](const Menu&) { return std::nullopt; }));
}

void MemoryDesktop::WillEnterText(std::string text) {
    WillAnswer(TextAnswer([text = std::move(text)](const TextFieldSpec&) { return std::optional(text); }));
}

void MemoryDesktop::WillCancelText() {
    WillAnswer(TextAnswer([](const TextFieldSpec&) { return std::nullopt; }));
}

void MemoryDesktop::WillPress(std::string buttonLabel) {
    WillAnswer(AlertAnswer([this, buttonLabel = std::move(buttonLabel)](const AlertSpec& alert) {
        // An alert without buttons counts as having a single "OK", number 0. With "Cancel" and
        // "Delete", pressing "Delete" answers 1.
        const auto buttons = alert.buttons.empty() ? std::vector<std::string>{"OK"} : alert.buttons;
        const auto button = std::ranges::find(buttons, buttonLabel);
        if (button != buttons.end())
            return std::optional(unsigned(button - buttons.begin()));
        Fail("The alert \"" + alert.text + "\" has no button \"" + buttonLabel + "\"");
        return std::optional<unsigned>();
    }));
}

void MemoryDesktop::WillChooseFiles(std::vector<std::string> paths) {
    WillAnswer(FilesAnswer([paths = std::move(paths)](const FilePanelSpec&) {
        // No paths means that the panel was cancelled.
        return paths.empty() ? std::nullopt : std::optional(paths);
    }));
}

void MemoryDesktop::SetFailure(std::function<void(const std::string&)> newFailure) {
    failure = std::move(newFailure);
}

// With a handler set this returns, so callers have to go on with an empty answer; without one the
// process ends.
void MemoryDesktop::Fail(const std::string& message) const {
    if (failure)
        return failure(message);
    std::fprintf(stderr, "%s\n", message.c_str());
    std::abort();
}

// Queued answers go strictly in order and are used up, even one of the wrong kind. Standing
// answers count only while the queue is empty; the first of the fitting kind is taken and stays.
// After a failure the result is an empty function, which callers must test before calling.
template <typename Kind>
Kind MemoryDesktop::TakeAnswer(const std::string& question) {
    if (answers.empty()) {
        for (const Answer& answer : standingAnswers) {
            if (const auto* const fitting = std::get_if<Kind>(&answer))
                return *fitting;
        }
        Fail("Nobody answers " + question);
        return {};
    }
    // Removed from the queue before it runs, so a question that comes up during the answer gets
    // the next one.
    const Answer answer = std::move(answers.front());
    answers.pop_front();
    if (const auto* const fitting = std::get_if<Kind>(&answer))
        return *fitting;
    Fail("The next answer isn't for " + question);
    return {};
}

// The body of the template is visible only here, and nothing here asks for a drag, so this kind is
// instantiated by hand for callers to link to.
template MemoryDesktop::DragAnswer MemoryDesktop::TakeAnswer(const std::string&);

void MemoryDesktop::SetScale(float newScale) {
    scale = newScale;
    // Goes through a copy, as a client may close views when told. The search before each use skips
    // those that are gone, without touching them.
    for (MemoryView* const view : std::vector(views)) {
        if (std::ranges::find(views, view) == views.end())
            continue;
        view->Invalidate(view->GetBounds());
        view->client.OnChanged(Change::Scale);
    }
}

void MemoryDesktop::SetMonitors(std::vector<Monitor> newMonitors) { monitors = std::move(newMonitors); }

void MemoryDesktop::MoveHost(Point origin) {
    hostOrigin = origin;
    for (MemoryView* const view : std::vector(views)) {
        if (std::ranges::find(views, view) != views.end() && view->inHost)
            view->client.OnChanged(Change::Moved);
    }
}

// Sends Leave, Enter and Move in that order. While a button holds a view, that view gets each Move
// even with the mouse outside, where its coordinates may be negative or beyond its size.
void MemoryDesktop::MoveMouse(Point point, std::uint32_t flags) {
    mouse = point;
    const auto send = [&](MemoryView& view, Input::Kind kind) {
        const Rect rect = view.GetRectOnScreen();
        view.Send({.kind = kind, .at = {point.x - rect.x, point.y - rect.y}, .flags = flags});
    };
    MemoryView* below = FindMemoryView(point);
    if (pressed && below != pressed)
        below = nullptr; // no other view hears of a drag
    if (below != hovered) {
        // The new view is in place before the old one hears of it. If its client changes what is
        // hovered, the comparison with below fails and the outdated Enter and Move are dropped.
        if (MemoryView* const left = std::exchange(hovered, below))
            send(*left, Input::Kind::Leave);
        if (hovered && hovered == below)
            send(*hovered, Input::Kind::Enter);
    }
    if (pressed || (hovered && hovered == below))
        send(pressed ? *pressed : *hovered, Input::Kind::Move);
}

std::unique_ptr<View> MemoryDesktop::OpenWindow(const WindowSpec& spec, ViewClient& client) {
    return std::make_unique<MemoryView>(*this, client, spec, false);
}

std::unique_ptr<View> MemoryDesktop::OpenChild(std::uintptr_t, Rect rect, ViewClient& client) {
    return std::make_unique<MemoryView>(*this, client, WindowSpec{.rect = rect, .borderless = true}, true);
}

View* MemoryDesktop::FindView(Point point) { return FindMemoryView(point); }

// The last in the order lies on top, so the search runs backwards. Views that are hidden or take
// no input are looked through.
MemoryView* MemoryDesktop::FindMemoryView(Point point) const {
    for (MemoryView* const view : order | std::views::reverse) {
        if (view->visible && view->CanTakeInput() && view->GetRectOnScreen().Contains(point))
            return view;
    }
    return nullptr;
}

View* MemoryDesktop::GetKeyView() { return keyView; }

void MemoryDesktop::GiveKeysTo(MemoryView* view) {
    if (view == keyView)
        return;
    // Switches first, then tells both sides. If the old view's client gives the keys elsewhere,
    // the view asked for here no longer has them and isn't told that it gained them. Null takes
    // them from everyone.
    if (MemoryView* const old = std::exchange(keyView, view))
        old->client.OnChanged(Change::LostKeys);
    if (view && keyView == view)
        view->client.OnChanged(Change::GainedKeys);
}

std::optional<std::uint32_t> MemoryDesktop::GetPixel(Point point) {
    MemoryView* const view = FindMemoryView(point);
    if (!view)
        return std::nullopt;
    const Rect rect = view->GetRectOnScreen();
    const auto& picture = view->GetPicture();
    // Points become pixels by rounding down: at scale 1.5, 3 points into the view is pixel 4.
    return picture.GetPixel(int(float(point.x - rect.x) * scale), int(float(point.y - rect.y) * scale));
}

std::optional<unsigned> MemoryDesktop::AskMenu(View&, Point, const Menu& menu) {
    const auto answer = TakeAnswer<MenuAnswer>("a menu");
    return answer ? answer(menu) : std::nullopt;
}

std::optional<std::string> MemoryDesktop::AskText(View& view, const TextFieldSpec& field) {
    // The answer may close the view; this tells afterwards whether it can still be used.
    const auto life = static_cast<MemoryView&>(view).GetLife();
    const auto answer = TakeAnswer<TextAnswer>("the text field with \"" + field.text + "\"");
    // Lasts while the answer runs and refers to the field, which the caller keeps until this
    // returns.
    const Question question(*this, [&field] {
        return AccessibleControl{.role = AccessibleRole::Entry, .valueText = field.text};
    });
    auto text = answer ? answer(field) : std::nullopt;
    // Text counts as entered with Return and none as cancelled with Escape, so the view is told
    // which key's release to ignore.
    if (!life.expired())
        static_cast<MemoryView&>(view).IgnoreReleaseOf(text ? KeyCharacters::Return : KeyCharacters::Escape);
    return text;
}

// A dismissed alert and a missing answer look the same to the caller: no button.
std::optional<unsigned> MemoryDesktop::AskAlert(View*, const AlertSpec& alert) {
    const auto answer = TakeAnswer<AlertAnswer>("the alert \"" + alert.text + "\"");
    return answer ? answer(alert) : std::nullopt;
}

std::optional<std::vector<std::string>> MemoryDesktop::AskFiles(View*, const FilePanelSpec& panel) {
    const auto answer = TakeAnswer<FilesAnswer>("the file panel \"" + panel.title + "\"");
    return answer ? answer(panel) : std::nullopt;
}

} // namespace Platform
