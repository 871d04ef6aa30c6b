// Shows a text or a number, and opens a text field to change it.
#pragma once

#include "Canvas/UI/Widgets/Common/Justification.h"
#include "Canvas/UI/Window.h"

#include <optional>
#include <vector>

namespace UI {

class MultiText;
class Text;

// Has no look of its own. Any slot may delete it. [main thread]
class Edit : public Window {
public:
    // The font is one of the canvas.
    Edit(Frame* windowFrame, Window* windowParent, String windowName, const String& initialText,
         bool isMultiLine = false, checked_value<unsigned> font = {});

    const String& GetText() const { return text; }

    // The number in the text, if numberRange isn't empty.
    std::optional<float> GetNumber() const { return number; }

    void SetText(const String& newText);
    // Returns when the user is done. Does nothing if a field is already open.
    void BeginInlineEdit();

    bool IsEditing() const { return editing; }

    // Call this and then OnRectChanged after changing how the text is shown, such as the margin.
    void UpdateDisplayedText();

    String GetTypeName() const override { return "Edit"; }

    bool IsContainer() const override { return false; }

    bool IsControl() const override { return true; }

    bool IsTextEntry() const override { return true; }

    void OnEnableChanged() override;
    void OnRectChanged() override;
    void OnColorChanged() override;
    void OnAlphaChanged() override;
    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnKeyDown(unsigned keyCode, unsigned flags, bool repeat) override;

    Signal<> EditStarted;
    Signal<> TextCommitted; // by the user
    Signal<> OptionClicked; // instead of the reset, if reportOptionClicks
    Signal<> TextChanged;   // by SetText

    // Set by the owner after construction.
    Justification justification = Justification::Left;
    value_range<float> numberRange{1, 0}; // empty: any text
    unsigned decimalPlaces = 1;
    unsigned maximumDecimalPlaces = 2;
    bool adaptiveDecimals = false; // more of them for small numbers
    bool acceptHexadecimal = false;
    std::optional<float> defaultNumber; // that an Option-click brings back
    int textMargin = 3;
    bool dimWhenDisabled = true;
    bool reportOptionClicks = false;
    bool editable = true;
    bool shortenWithEllipsis = false; // in one line
    bool fullTextAsToolTip = true;    // when it is shortened
    std::vector<char> forbiddenCharacters;

protected:
    static constexpr const char* BackgroundColorProperty = "Background Color";
    static constexpr const char* BorderColorProperty = "Border Color";
    static constexpr const char* BorderTypeProperty = "Border Type";

    // For the look of derived classes.
    virtual void OnBorderColorChanged() {}

    virtual void OnBackgroundColorChanged() {}

    virtual void OnBorderTypeChanged() {}

    Text* GetTextWindow() const { return textWindow; }

    bool drawBorder = true, drawFill = false;
    std::optional<unsigned> backgroundColor, borderColor; // 0xAARRGGBB

private:
    void AddLookProperties();
    std::optional<unsigned> GetColorProperty(const char* propertyName) const;
    Window& GetContent() const;
    void PlaceContent();
    void UpdateToolTip(bool isShortened);

    void ParseNumberText(String& newText);
    void ParseHexadecimalText(String& newText);
    String FormatNumber() const;
    void Commit();

    Text* textWindow = nullptr; // one of the two
    MultiText* multiTextWindow = nullptr;
    String text;
    std::optional<float> number;
    bool editing = false;
    std::optional<String> ownersToolTip; // while the full text takes its place
};

} // namespace UI
