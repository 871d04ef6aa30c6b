// A line of text with a caret and a selection, without a place on the screen.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace Platform {

// Places are offsets in UTF-8 and never within a character.
class EditableText {
public:
    enum class Unit { Character, Word, Line };

    explicit EditableText(std::string initial);

    const std::string& Get() const { return text; }

    std::size_t GetCaret() const { return caret; }

    std::size_t GetSelectionStart() const { return caret < anchor ? caret : anchor; }

    std::size_t GetSelectionEnd() const { return caret < anchor ? anchor : caret; }

    bool HasSelection() const { return caret != anchor; }

    std::string_view GetSelected() const;

    void SelectAll();
    void SelectWordAt(std::size_t place);
    void MoveTo(std::size_t place, bool extend);
    // Without extending, a selection collapses to its end in that direction when moving by a character.
    void Move(Unit unit, bool forward, bool extend);

    // Replaces the selection. Line ends and tabs become spaces, other control characters are dropped.
    void Insert(std::string_view typed);
    // Deletes the selection, or up to where Move would go.
    void Delete(Unit unit, bool forward);

private:
    std::size_t Find(std::size_t place, Unit unit, bool forward) const;

    std::string text;
    std::size_t caret = 0;
    std::size_t anchor = 0; // the selection's other end
};

} // namespace Platform
