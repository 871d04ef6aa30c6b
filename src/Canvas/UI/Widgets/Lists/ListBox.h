// A list of texts, of which the user selects one or several.
#pragma once

#include "Canvas/UI/Widgets/Lists/ListBoxItem.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace UI {

class ScrollBar;
class ScrollView;

struct ListBoxOptions {
    ListBoxColors colors{};
    ScrollBar* horizontalBar = nullptr; // null: made by the canvas
    ScrollBar* verticalBar = nullptr;
    std::optional<EllipsisMode> ellipsisMode{};
};

// Signals are emitted only for the user's actions. Any slot may delete the list.
class ListBox : public Window {
public:
    using Row = std::shared_ptr<ListBoxItem>;

    ListBox(Frame* windowFrame, Window* windowParent, String windowName, const ListBoxOptions& options = {});
    ~ListBox() override;

    const std::vector<Row>& GetRows() const { return rows; }

    // Inserts at the end if there is no index, or if it is too large.
    Row InsertItem(const String& text, std::optional<unsigned> index = {},
                   std::shared_ptr<Image> icon = nullptr);
    void Clear();
    // Lays out the rows only once, after addRows has returned.
    void Fill(const std::function<void()>& addRows);

    std::optional<unsigned> GetSelection() const { return selection; }

    // Makes this the only selected row.
    void SetSelectedIndex(unsigned index);
    // Scrolls to the row, or to the selected one if there is no index.
    void EnsureItemVisible(std::optional<unsigned> index = {});

    // The first with exactly this text.
    std::optional<unsigned> FindItemByText(const String& text) const;
    // Clicks the row as with the mouse.
    virtual void ClickItem(unsigned index);

    void SetColors(const ListBoxColors& colors);

    ScrollView& GetScrollView() const { return *scrollView; }

    void Draw(DrawContext& context) override;

    void OnRectChanged() override;
    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnMouseUp(Point point, unsigned flags) override;
    bool OnDoubleClick(Point point, unsigned flags) override;
    bool OnScrollSteps(Point point, int steps, unsigned flags) override;
    bool OnKeyDown(unsigned keyCode, unsigned flags, bool repeat) override;

    Signal<const std::optional<unsigned>&> SelectionChanged;
    Signal<unsigned> ItemActivated;
    Signal<unsigned> IconClicked;
    Signal<> ShiftClicked, OptionClicked;
    Signal<unsigned, float> ItemWheeled; // the row and the notches
    Signal<int> KeyStepped;              // the key's step in rows, even past the end; after SelectionChanged
    Signal<bool> HorizontalKeyPressed;   // whether to the left

    bool readOnly = false; // keys scroll
    bool dimsRowsAfterSelection = false;
    bool activatesOnDoubleClick = true;
    bool focusesOnClick = true;
    bool selectsSeveral = false;       // with Shift and Command
    bool announcesReselection = false; // a click on the selected row
    // These give an action a signal of its own in place of its usual effect.
    bool announcesItemWheel = false; // with Control and Shift, but not over the first row
    bool announcesShiftClick = false;
    bool announcesOptionClick = false;
    bool announcesHorizontalKeys = false;

private:
    void AddProperties();
    std::optional<unsigned> HitTest(Point point) const;
    void SelectRange(unsigned from, unsigned to);
    void UpdateDimming();
    void ResizeRows();
    std::optional<int> GetKeyStep(unsigned keyCode) const;
    bool SelectByKey(int step, bool extends);
    void Announce(unsigned index);

    const std::shared_ptr<ListBoxLook> look = std::make_shared<ListBoxLook>(); // shared by the rows
    std::vector<Row> rows;
    ScrollView* scrollView; // a child
    std::optional<unsigned> selection;
    unsigned anchor = 0; // where a range begins
    int rowHeight = 18;
    unsigned borderColor = 0xFF000000;
    std::uint8_t disabledAlpha = 125;
};

} // namespace UI
