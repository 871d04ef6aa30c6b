/*
 * Edits one line of text around an anchor and a caret, which are byte offsets with the selection
 * between them. Move asks Find for the new place and sets it through MoveTo. Typing and deleting
 * both end in Insert, which replaces the selection.
 */
#include "Platform/Window/EditableText.h"

#include "Platform/Base/Text.h"

#include <utility>

namespace Platform {

namespace {

// Letters beyond ASCII count as parts of words.
bool IsWordPart(char byte) {
    return (byte >= '0' && byte <= '9') || (byte >= 'a' && byte <= 'z') || (byte >= 'A' && byte <= 'Z') ||
           byte == '_' || (byte & 0x80);
}

} // namespace

EditableText::EditableText(std::string initial) : text(std::move(initial)) { SelectAll(); }

std::string_view EditableText::GetSelected() const {
    return std::string_view(text).substr(GetSelectionStart(), GetSelectionEnd() - GetSelectionStart());
}

void EditableText::SelectAll() {
    anchor = 0;
    caret = text.size();
}

// Grows both ways over bytes of the same kind: in "ab  cd", place 0 selects "ab" and place 2 the
// two spaces. The end of the text counts as no word.
void EditableText::SelectWordAt(std::size_t place) {
    const bool isWord = place < text.size() && IsWordPart(text[place]);
    anchor = caret = place;
    while (anchor > 0 && IsWordPart(text[anchor - 1]) == isWord)
        --anchor;
    while (caret < text.size() && IsWordPart(text[caret]) == isWord)
        ++caret;
}

void EditableText::MoveTo(std::size_t place, bool extend) {
    caret = place;
    if (!extend)
        anchor = place;
}

void EditableText::Move(Unit unit, bool forward, bool extend) {
    // A plain step only drops the selection: with the "b" of "abc" selected, forward leads to 2,
    // not 3.
    const bool collapses = unit == Unit::Character && HasSelection() && !extend;
    MoveTo(collapses ? forward ? GetSelectionEnd() : GetSelectionStart() : Find(caret, unit, forward),
           extend);
}

void EditableText::Insert(std::string_view typed) {
    std::string line;
    // Other control bytes are dropped. The cast matters where char is signed: bytes beyond ASCII
    // would be negative and get lost.
    for (const char byte : typed) {
        if (byte == '\n' || byte == '\t')
            line += ' ';
        else if (static_cast<unsigned char>(byte) >= 0x20 && byte != 0x7F)
            line += byte;
    }
    const std::size_t start = GetSelectionStart();
    text.replace(start, GetSelectionEnd() - start, line);
    MoveTo(start + line.size(), false);
}

void EditableText::Delete(Unit unit, bool forward) {
    // At the text's edge the selection stays empty, and Insert then changes nothing.
    if (!HasSelection())
        Move(unit, forward, true);
    Insert({});
}

std::size_t EditableText::Find(std::size_t place, Unit unit, bool forward) const {
    if (unit == Unit::Line)
        return forward ? text.size() : 0;
    if (unit == Unit::Character)
        return forward ? GetCharacterEnd(text, place) : GetPreviousCharacter(text, place);
    // Skips what separates words, and the word after it.
    for (const bool isWord : {false, true}) {
        // In "  ab cd", forward from 0 stops at 4, and backward from 7 at 5.
        if (forward) {
            while (place < text.size() && IsWordPart(text[place]) == isWord)
                ++place;
        } else {
            while (place > 0 && IsWordPart(text[place - 1]) == isWord)
                --place;
        }
    }
    return place;
}

} // namespace Platform
