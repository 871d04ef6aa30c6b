// The list of a combo box, in a native window of its own.
#pragma once

#include "Canvas/UI/Window.h"

#include <optional>

namespace UI {

class ComboBox;
class Font;

namespace Native {
class HostWindow;
}

class ComboBoxPopup : public Window {
public:
    ComboBoxPopup(Native::HostWindow& host, ComboBox& openedBy);

    ComboBox& GetComboBox() const { return comboBox; }

    bool IsOpen() const { return open; }

    // Closes without a choice, and restores what was selected before the mouse hovered over the list.
    void Close();
    // Chooses the item at a point of the list and closes; the same as Close if there is none.
    void ReleaseAt(Point point);

    virtual Size GetPreferredSize() const;
    // From the box's position to the list's.
    virtual Point GetPopupOffset() const;

    std::optional<unsigned> GetHighlight() const { return highlight; }

    virtual void SetHighlight(std::optional<unsigned> item);

    // For screen readers, with a row height of their own.
    virtual Rect GetItemRect(unsigned item) const;
    virtual void ChooseItem(unsigned item);

    virtual int GetRowPitch() const;
    virtual std::optional<unsigned> HitTest(Point point) const;

    void Draw(DrawContext& context) override;

    bool IsContainer() const override { return false; }

    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnMouseMove(Point point, unsigned flags) override;
    bool OnKeyDown(unsigned keyCode, unsigned flags, bool repeat) override;

    Signal<unsigned> ItemChosen;
    Signal<> HighlightMoved; // by a key
    Signal<> Closed;

    checked_value<unsigned> font{}; // of the canvas
    unsigned borderColor = 0xFF888888, backgroundColor = 0xFF222222, highlightColor = 0xFF888888;
    Point highlightInset;
    bool centerText = false;

protected:
    // Called after a key has moved the highlight to the item.
    virtual void EnsureVisible(unsigned item);

    virtual void OnOpened() {}

    virtual void OnClosed() {}

    // The width of the widest image beside the texts.
    virtual int GetWidestImage() const { return 0; }

    const Font* GetListFont() const;
    int GetScrollBarWidth() const;

private:
    friend class ComboBox;

    void FinishClosing(bool givesFocusBack);
    void DrawItem(DrawContext& context, unsigned item) const;

    Native::HostWindow& hostWindow;
    ComboBox& comboBox;
    std::optional<unsigned> highlight;
    bool open = false;
};

} // namespace UI
