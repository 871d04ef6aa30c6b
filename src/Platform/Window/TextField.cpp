/*
 * Runs a one-line text editor over a view until its text is accepted or given up. Keys and mouse
 * input change the text, caret or selection, then Redraw scrolls the caret into sight and
 * invalidates the view, whose next Paint draws the whole field. Places in the text are byte
 * offsets: GetOffset turns one into a distance from the start of the text, and FindPlace turns a
 * pointer position back into one. Both drawing and hit testing add textStart, which ScrollToCaret
 * keeps current, so it has to run after each change of text or caret.
 */
#include "Platform/Window/TextField.h"

#include "Platform/Base/Pasteboard.h"
#include "Platform/Base/Text.h"
#include "Platform/Window/Look.h"

#include <algorithm>
#include <cmath>

namespace Platform {

namespace {

using Unit = EditableText::Unit;

constexpr int padding = 6;
constexpr int verticalPadding = 2;
constexpr int usualHeight = 22;
constexpr std::chrono::milliseconds blinkTime(500);

struct Movement {
    char16_t character;
    Unit unit;
    Unit unitWithCommand;
    bool forward;
};

constexpr Movement movements[] = {
    {KeyCharacters::Left, Unit::Character, Unit::Word, false},
    {KeyCharacters::Right, Unit::Character, Unit::Word, true},
    {KeyCharacters::Home, Unit::Line, Unit::Line, false},
    {KeyCharacters::End, Unit::Line, Unit::Line, true},
    {KeyCharacters::Up, Unit::Line, Unit::Line, false},
    {KeyCharacters::Down, Unit::Line, Unit::Line, true},
};

} // namespace

TextField::TextField(const TextFieldSpec& itsSpec, const Graphics::Font& defaultFont)
    : spec(itsSpec),
      font{itsSpec.typeface ? itsSpec.typeface : defaultFont.typeface, itsSpec.fontSize},
      text(itsSpec.text) {
    const auto metrics = font.GetMetrics();
    // The ascent is negative, as it lies above the baseline: -11 and a descent of 3 make 14, or 18
    // with the padding. Metrics of zero leave only the padding, and then usualHeight is taken.
    const int fitted = int(std::ceil(metrics.descent - metrics.ascent)) + 2 * verticalPadding;
    const int height = fitted > 2 * verticalPadding ? fitted : usualHeight;
    rect = {spec.centre.x - spec.width / 2, spec.centre.y - height / 2, spec.width, height};
    // Needs rect, whose width decides how much room the text has.
    ScrollToCaret();
}

void TextField::SetView(View* newView) {
    view = newView;
    if (!view)
        return;
    view->SetCursor({CursorShape::IBeam});
    blink = std::make_unique<Timer>(
        [this] {
            isCaretVisible = !isCaretVisible;
            view->Invalidate({0, 0, rect.width, rect.height});
        },
        blinkTime);
}

AccessibleControl TextField::Describe() const {
    return {.role = AccessibleRole::Entry, .valueText = text.Get(), .caret = text.GetCaret()};
}

// Escape sets only isDone, so a field that was given up yields nothing, just like one that is
// still open.
std::optional<std::string> TextField::GetResult() const {
    return isAccepted ? std::optional(text.Get()) : std::nullopt;
}

// Shows the caret at once, whatever the blink timer last did, so that it can be followed while it
// moves.
void TextField::Redraw() {
    ScrollToCaret();
    isCaretVisible = true;
    if (view)
        view->Invalidate({0, 0, rect.width, rect.height});
}

bool TextField::OnInput(const Input& input) {
    if (isDone)
        return true;
    if (input.kind == Input::Kind::KeyDown)
        OnKey(input);
    else
        OnMouse(input);
    return true;
}

void TextField::OnKey(const Input& key) {
    const bool extends = key.flags & InputFlags::Shift;
    const bool hasCommand = key.flags & InputFlags::Command;
    const auto movement = std::ranges::find(movements, key.character, &Movement::character);
    // Keys that end the field return without a Redraw. Movement keys are matched before commands,
    // so Command with Left moves by a word and doesn't reach RunCommand.
    switch (key.character) {
    case KeyCharacters::Escape: isDone = true; return;
    case KeyCharacters::Return:
    case KeyCharacters::Enter:
    case KeyCharacters::Tab:
    case KeyCharacters::BackTab: return Accept();
    case KeyCharacters::Backspace:
    case KeyCharacters::Delete:
        text.Delete(hasCommand ? Unit::Word : Unit::Character, key.character == KeyCharacters::Delete);
        break;
    default:
        if (movement != std::end(movements))
            text.Move(hasCommand ? movement->unitWithCommand : movement->unit, movement->forward, extends);
        else if (hasCommand)
            RunCommand(key.character);
        else
            Type(key);
    }
    Redraw();
}

void TextField::RunCommand(char16_t character) {
    const auto copy = [this] {
        const auto selected = text.GetSelected();
        if (!selected.empty())
            Pasteboard::Get().SetContents({{Pasteboard::plainText, {selected.begin(), selected.end()}}});
    };
    switch (character) {
    case 'a':
    case 'A': return text.SelectAll();
    case 'c':
    case 'C': return copy();
    case 'x':
    // The copy has to come first, while the text is still selected. Without a selection it leaves
    // the pasteboard as it was.
    case 'X': copy(); return text.Insert({});
    case 'v':
    case 'V': {
        const auto content = Pasteboard::Get().GetContent(Pasteboard::plainText);
        const std::string pasted = content ? std::string(content->begin(), content->end()) : std::string();
        // Other programs can put any bytes there, while the field steps through its text by UTF-8
        // characters. An empty paste leaves the selection alone.
        if (IsValidUTF8(pasted) && !pasted.empty())
            text.Insert(pasted);
        return;
    }
    default: return;
    }
}

void TextField::Type(const Input& key) {
    // Only text of a single byte is looked up, so the list takes effect for ASCII characters.
    const bool isRefused = key.text.size() == 1 && spec.refusedCharacters.find(key.text) != std::string::npos;
    if (!key.text.empty() && !isRefused)
        text.Insert(key.text);
}

void TextField::OnMouse(const Input& input) {
    const std::size_t place = FindPlace(input.at.x);
    if (input.kind == Input::Kind::Down && !(input.flags & InputFlags::RightButton)) {
        // Only a single click lets a drag select. After two clicks, which select a word, or three,
        // which select everything, moving the pointer changes nothing.
        isSelecting = input.clicks == 1;
        if (input.clicks == 1)
            text.MoveTo(place, input.flags & InputFlags::Shift);
        else if (input.clicks % 2 == 0)
            text.SelectWordAt(place);
        else
            text.SelectAll();
    } else if (input.kind == Input::Kind::Move && isSelecting && (input.flags & InputFlags::LeftButton)) {
        text.MoveTo(place, true);
    } else {
        // Input that changes nothing, such as hovering, skips Redraw and so doesn't disturb the
        // blinking.
        isSelecting = isSelecting && input.kind != Input::Kind::Up;
        return;
    }
    Redraw();
}

float TextField::GetOffset(std::size_t place) const {
    // The font is chosen for the whole text, as in Draw, so that a part is measured in the font
    // that it is drawn with.
    return font.ForText(text.Get()).MeasureText(std::string_view(text.Get()).substr(0, place));
}

// The border between two places is the middle of a character. With textStart 6 and a first
// character 8 wide, the middle is 10: x = 9 gives the place before it, x = 10 the one after.
// Beyond the text, the result is its size.
std::size_t TextField::FindPlace(int x) const {
    std::size_t place = 0;
    float left = textStart;
    while (place < text.Get().size()) {
        const std::size_t next = GetCharacterEnd(text.Get(), place);
        const float right = textStart + GetOffset(next);
        if (float(x) < (left + right) / 2)
            break;
        place = next;
        left = right;
    }
    return place;
}

// A text that fits stands as aligned; a longer one moves so that the caret shows and no end stays empty.
void TextField::ScrollToCaret() {
    const float room = float(std::max(1, rect.width - 2 * padding));
    const float width = GetOffset(text.Get().size());
    const float spare = room - width;
    if (spare >= 0) {
        using Alignment = TextFieldSpec::Alignment;
        textStart = float(padding) + (spec.alignment == Alignment::Left     ? 0
                                      : spec.alignment == Alignment::Centre ? spare / 2
                                                                            : spare);
        return;
    }
    const float caret = GetOffset(text.GetCaret());
    // The first clamp moves the text no further than the caret needs, the second leaves no gap at
    // either end. With room 88, a text 120 wide, the caret at its end and textStart 6, start goes
    // from 0 to -32, and textStart becomes -26. The caret then stands at 94, the right edge of the
    // room.
    const float start = std::clamp(textStart - float(padding), -caret, room - caret);
    textStart = float(padding) + std::clamp(start, spare, 0.f);
}

Pixels TextField::Paint(std::span<const Rect>) {
    return picture.Paint({rect.width, rect.height}, view ? view->GetScale() : 1,
                         [this](Graphics::Canvas& canvas) { Draw(canvas); });
}

void TextField::Draw(Graphics::Canvas& canvas) const {
    using Graphics::Rect;
    const float width = float(rect.width);
    const float height = float(rect.height);
    // The border is what remains of this colour around the smaller rectangle drawn next.
    canvas.Clear(Look::border);
    const float line = Look::GetLineWidth(canvas);
    const float lastLine = Look::PutOnPixel(canvas, height) - line;
    canvas.DrawRect({line, line, Look::PutOnPixel(canvas, width) - line, lastLine}, {.color = Look::field});
    // Two points more than the text's room on each side, so that a caret at either end isn't cut
    // off.
    canvas.ClipRect({float(padding) - 2, line, width - float(padding) + 2, lastLine});

    const auto metrics = font.GetMetrics();
    // Centres the span from ascent to descent: height 18, ascent -11 and descent 3 give 13, so the
    // selection and caret reach from 1 to 17.
    const float baseline = std::round((height - metrics.ascent - metrics.descent) / 2);
    const float top = baseline + metrics.ascent - 1;
    const float bottom = baseline + metrics.descent + 1;
    if (text.HasSelection())
        canvas.DrawRect({textStart + GetOffset(text.GetSelectionStart()), top,
                         textStart + GetOffset(text.GetSelectionEnd()), bottom},
                        {.color = Look::border});
    canvas.DrawText(text.Get(), {textStart, baseline}, font.ForText(text.Get()), {.color = Look::text});
    if (isCaretVisible && !text.HasSelection()) {
        const float caret = Look::PutOnPixel(canvas, std::round(textStart + GetOffset(text.GetCaret())));
        canvas.DrawRect({caret, top, caret + line, bottom}, {.color = Look::text});
    }
}

} // namespace Platform
