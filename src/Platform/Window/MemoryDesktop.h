// A desktop without a screen, for tests: it keeps what views paint, and a script is its user.
#pragma once

#include "Platform/Base/Clock.h"
#include "Platform/Window/Desktop.h"

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace Platform {

class MemoryView;

class MemoryDesktop final : public Desktop {
public:
    // Puts a new one in place of the current desktop.
    static MemoryDesktop& Install();

    // Answers to questions that the program will ask, in that order.
    using MenuAnswer = std::function<std::optional<unsigned>(const Menu&)>;
    using TextAnswer = std::function<std::optional<std::string>(const TextFieldSpec&)>;
    using AlertAnswer = std::function<std::optional<unsigned>(const AlertSpec&)>;
    using FilesAnswer = std::function<std::optional<std::vector<std::string>>(const FilePanelSpec&)>;
    using DragAnswer = std::function<DragResult(const DragSpec&)>;
    using Answer = std::variant<MenuAnswer, TextAnswer, AlertAnswer, FilesAnswer, DragAnswer>;
    void WillAnswer(Answer answer);
    // Answers all questions of that kind once all other answers are used up.
    void AlwaysAnswer(Answer answer);
    void WillPick(std::string itemLabel); // also in submenus
    void WillDismissMenu();
    void WillEnterText(std::string text); // ended with Return
    void WillCancelText();                // with Escape
    void WillPress(std::string buttonLabel);
    void WillChooseFiles(std::vector<std::string> paths); // none: cancelled

    // Hears of each question without an answer, and of answers that don't fit. Without it they abort the
    // program.
    void SetFailure(std::function<void(const std::string&)> failure);

    bool HasAnswersLeft() const { return !answers.empty(); }

    void SetScale(float newScale);
    void SetMonitors(std::vector<Monitor> newMonitors);

    void SetModifiers(std::uint32_t newModifiers) { modifiers = newModifiers; }

    // Moves the host's window, in which views are opened whatever its handle.
    void MoveHost(Point origin);
    // Tells the views below that the mouse enters, leaves or moves. With buttons held all goes to one view.
    void MoveMouse(Point point, std::uint32_t flags = 0);

    // In the order of opening.
    const std::vector<MemoryView*>& GetViews() const { return views; }

    std::unique_ptr<View> OpenWindow(const WindowSpec& spec, ViewClient& client) override;
    std::unique_ptr<View> OpenChild(std::uintptr_t hostWindow, Rect rect, ViewClient& client) override;

    std::vector<Monitor> GetMonitors() override { return monitors; }

    Point GetMouse() override { return mouse; }

    View* FindView(Point point) override;
    View* GetKeyView() override;

    std::uint32_t GetModifiers() override { return modifiers; }

    std::uint32_t GetInputTime() override { return std::uint32_t(Clock::GetMilliseconds()); }

    std::optional<std::uint32_t> GetPixel(Point point) override;

    void Beep() override {}

    std::optional<unsigned> AskMenu(View& view, Point at, const Menu& menu) override;
    std::optional<std::string> AskText(View& view, const TextFieldSpec& field) override;
    std::optional<unsigned> AskAlert(View* owner, const AlertSpec& alert) override;
    std::optional<std::vector<std::string>> AskFiles(View* owner, const FilePanelSpec& panel) override;

private:
    friend class MemoryView;

    void Fail(const std::string& message) const;
    template <typename Kind>
    Kind TakeAnswer(const std::string& question);
    MemoryView* FindMemoryView(Point point) const;
    void GiveKeysTo(MemoryView* view);

    std::deque<Answer> answers;
    std::vector<Answer> standingAnswers;
    std::function<void(const std::string&)> failure;
    std::vector<MemoryView*> views;
    std::vector<MemoryView*> order; // from back to front
    MemoryView* keyView = nullptr;
    MemoryView* hovered = nullptr;
    MemoryView* pressed = nullptr;
    std::vector<Monitor> monitors{{{0, 0, 1920, 1080}, {0, 0, 1920, 1080}}};
    Point hostOrigin{200, 100};
    Point mouse;
    std::uint32_t modifiers = 0;
    float scale = 1;
};

} // namespace Platform
