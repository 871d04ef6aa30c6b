// Shows the selected one of several texts, and opens a list of all of them.
#pragma once

#include "Canvas/UI/Native/PopupMenu.h"
#include "Canvas/UI/ParamView.h"
#include "Canvas/UI/Window.h"
#include "Fennick/CanFocus.h"

#include <memory>
#include <optional>
#include <vector>

namespace UI {

class ComboBoxPopup;
class Font;
class ScrollView;
class Text;

namespace Native {
class HostWindow;
}

// Can be bound to a parameter, whose values are then the items. Signals report only what the user does. Any
// slot may delete the box. [main thread]
class ComboBox : public Window, public ParamView<unsigned>, public Fennick::CanFocus {
public:
    enum class PopupCreation {
        CreateFromFactory,
        CreatedByCaller, // who then calls AttachPopup
    };

    ComboBox(Frame* windowFrame, Window* windowParent, String windowName, const String& label = {},
             Controller::EnumParam* parameter = nullptr, std::optional<unsigned> outlineColor = {},
             PopupCreation creation = PopupCreation::CreateFromFactory);
    ~ComboBox() override;

    // Items. Setting them clears the selection and, if they differ from the old ones, closes an open list.
    void SetItems(std::vector<String> newItems);

    const std::vector<String>& GetItems() const { return items; }

    // Numbers for typed entries, one for each item.
    void SetItemValues(std::vector<std::optional<float>> values) { itemValues = std::move(values); }

    // Selection.
    std::optional<unsigned> GetSelectedIndex() const { return selected; }

    // An index beyond the items changes nothing.
    virtual void SetSelectedIndex(std::optional<unsigned> index);
    // Selects as if by the user, with signals.
    void Select(unsigned index);
    void SelectDefault();
    // Selects the item with this text, or else the first one that contains it, ignoring case. False if there
    // is none.
    bool SelectItemByText(const String& wanted);

    // Sets the item that an Option-click selects, in place of the parameter's default.
    void SetDefaultIndex(std::optional<unsigned> index);

    // Shown while nothing is selected.
    void SetPlaceholderText(const String& newText);

    virtual void SetBorderColor(unsigned newColor);

    Text* GetLabel() const { return label; }

    // The list, null until it is made.
    ComboBoxPopup* GetPopup() const { return popup; }

    ScrollView* GetPopupScrollView() const { return popupScrollView; }

    // Null without a frame, or where the platform support makes no windows.
    Native::HostWindow* GetPopupHostWindow();
    // Takes a list of the caller's own, made for the host window above.
    void AttachPopup(ComboBoxPopup* newPopup);

    bool IsPopupOpen() const;
    // The point is where the mouse is, relative to the box. It doesn't place the list.
    void OpenPopup(Point point, bool byMouse);

    // The width of the widest item with its margins.
    virtual int GetContentWidth() const;

    void SetControllerKeyPath(const String& keyPath) override;
    void SetController(Controller::EnumParam* parameter) override;

    void Draw(DrawContext& context) override;

    String GetTypeName() const override { return "ComboBox"; }

    bool IsContainer() const override { return false; }

    bool IsControl() const override { return true; }

    void OnShow() override;
    void OnHide() override;
    void OnEnableChanged() override;
    void OnRectChanged() override;
    void OnTimer(unsigned timerId) override;
    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnMouseUp(Point point, unsigned flags) override;
    bool OnMouseMove(Point point, unsigned flags) override;
    bool OnKeyDown(unsigned keyCode, unsigned flags, bool repeat) override;

    // Emitted in this order when the user has selected an item.
    Signal<> SelectionChanged;
    Signal<unsigned> IndexSelected;
    Signal<> SelectionCommitted; // also after a typed number

    Signal<const String&> TextEntered;
    Signal<> ResetToDefaultRequested; // an Option-click

    // Set by the owner after construction.
    value_range<float> numberRange{1, 0}; // of typed numbers; if empty, texts are typed
    unsigned numberDecimals = 1;
    checked_value<unsigned> font{};     // of the canvas
    std::optional<Point> popupPosition; // on the screen; below the box by default
    int textMargin = 4;
    int extraWidth = 0; // before the text
    int textOffset = 0; // downwards
    bool centerText = false;
    Point labelOffset;
    int labelGap = 3;
    bool labelAbove = false, labelBelow = false, labelCentered = false; // else it is to the left
    std::vector<unsigned> itemColors;                                   // a swatch for each item of the list
    std::shared_ptr<Native::PopupMenu> nativeMenu;                      // opens in place of the list
    bool keepPopupWherePlaced = false;
    bool editable = false; // clicks in the editable area open a text field
    bool returnOpensPopup = false;
    bool focusOnClick = true;

protected:
    void OnControllerChanged() override;
    void OnValueChanged(unsigned value) override;

    virtual void OnPopupOpened() {}

    virtual void OnPopupClosed() {}

    // Called at the first opening; returns null if there is no such widget.
    virtual ComboBoxPopup* MakePopup(Native::HostWindow& host);

    virtual bool VerticalArrowsOpenPopup() const { return false; }

    virtual bool HorizontalArrowsOpenPopup() const { return false; }

    virtual unsigned GetMaxPopupHeight() const { return 150; }

    // Where clicks open a text field, as wide as this and centred in it; if empty, they don't.
    virtual Rect GetEditableTextRect() const { return {}; }

    unsigned GetBorderColor() const { return borderColor; }

    const String& GetPlaceholderText() const { return placeholder; }

    bool HasParameter() const { return hasParameter; }

    // For an editable area: keeps the cursor over it up to date.
    void StartCursorTimer();

private:
    friend class ComboBoxPopup;
    class SelectionScope;

    void AddBoxProperties(const String& labelText);
    void CreateLabel(const String& labelText);
    void TakeItemsFromParameter();
    void Announce();
    bool HasOption() const;
    const Font* GetBoxFont() const;
    String GetShownText() const;

    void EditText();
    void SelectTypedText(const String& typed);
    void SelectTypedNumber(const String& typed, float number);

    // The list.
    ScrollView* MakePopupScrollView(Native::HostWindow& host);
    bool PreparePopup();
    bool OpenNativeMenu();
    Rect GetPopupRect(Size size) const;
    void ShowPopup(const Rect& place);
    Point ToPopup(Point point) const;
    bool IsOverPopup(Point point) const;
    // Whether the mouse has moved far enough for a drag.
    static bool HasMoved(Point from, Point to);
    // For closing the list.
    void OnPopupDismissed();
    bool IsDismissingPress() const;
    void TakeFocusBack();

    std::vector<String> items;
    std::vector<std::optional<float>> itemValues;
    std::optional<unsigned> selected;
    std::optional<unsigned> defaultIndex;
    bool isDefaultFromParameter = false;
    Connection defaultConnection;
    String placeholder;
    unsigned borderColor;
    Text* label = nullptr; // beside the box, owned by its parent
    bool hasParameter;
    const PopupCreation popupCreation;

    std::unique_ptr<Native::HostWindow> popupHostWindow; // with scroll view and list
    ScrollView* popupScrollView = nullptr;
    ComboBoxPopup* popup = nullptr;
    Connection hostDestroying;
    std::optional<Point> openPoint;  // of the mouse when the list opened
    std::optional<Point> pressPoint; // of the press that opened it
    bool draggedIntoPopup = false;
    bool movedFromOpenPoint = false;

    struct Dismissal {
        std::int64_t time;       // in ms
        std::uint32_t inputTime; // of what the user did last
    };

    std::optional<Dismissal> dismissal;
    std::optional<unsigned> indexBeforeHover;
    bool inSelection = false;
    std::optional<unsigned> cursorTimer;
};

} // namespace UI
