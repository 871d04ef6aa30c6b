/*
 * Turns the options into a row of buttons, shows them through the platform support and translates
 * the pressed position back into a meaning. Labels and buttons must keep the same order, as the
 * position is all that comes back.
 */
#include "Canvas/UI/Native/MessageBox.h"

#include "Canvas/UI/Native/PlatformSupport.h"

#include <algorithm>

namespace UI::Native {

namespace {

enum class Meaning { Positive, Negative, Cancel };

struct Button {
    const char* label;
    Meaning meaning;
};

constexpr Button ok{"OK", Meaning::Positive}, yes{"Yes", Meaning::Positive}, no{"No", Meaning::Negative},
    retry{"Retry", Meaning::Positive}, cancel{"Cancel", Meaning::Cancel};

std::vector<Button> GetButtons(const MessageBoxOptions& options) {
    std::vector<Button> buttons;
    if (options.yesNo && options.cancelled)
        buttons = {yes, cancel, no};
    else if (options.yesNo)
        buttons = {yes, no};
    else if (options.okCancel && !options.retryCancel)
        buttons = {ok, cancel};
    // Only pairs are swapped, so Yes, Cancel, No keeps its order. Retry and Cancel are added after
    // this and stay in that order too.
    if (!options.positiveFirst && buttons.size() == 2)
        std::swap(buttons[0], buttons[1]);
    if (options.retryCancel)
        buttons.insert(buttons.end(), {retry, cancel});
    return buttons.empty() ? std::vector{ok} : buttons;
}

// The button that closing the alert stands for.
std::optional<unsigned> FindCancelButton(const std::vector<Button>& buttons) {
    // Closing a lone "OK" counts as pressing it. Yes and No without Cancel give no position,
    // because closing chooses neither.
    if (buttons.size() == 1)
        return 0;
    const auto found = std::ranges::find(buttons, Meaning::Cancel, &Button::meaning);
    if (found == buttons.end())
        return {};
    return static_cast<unsigned>(found - buttons.begin());
}

} // namespace

bool ShowMessageBox(const String& text, MessageStyle style, const MessageBoxOptions& options) {
    const auto buttons = GetButtons(options);
    std::vector<String> labels;
    for (const auto& button : buttons)
        labels.emplace_back(button.label);
    const auto pressed =
        GetPlatformSupportFactory().ShowAlert(text, style, labels, FindCancelButton(buttons));
    // No answer, or a position outside the row, counts as Cancel. The result is then false, even
    // for a lone "OK".
    const auto answer = pressed && *pressed < buttons.size() ? buttons[*pressed].meaning : Meaning::Cancel;
    if (options.cancelled)
        *options.cancelled = answer == Meaning::Cancel;
    // No and Cancel both return false; only the cancelled flag tells them apart.
    return answer == Meaning::Positive;
}

} // namespace UI::Native
