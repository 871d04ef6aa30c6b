/*
 * Keeps a text, and the number in it if a range is set, and shows it through one child window, a
 * Text or a MultiText. SetText and the inline field both pass new text through ParseNumberText,
 * which sets the number and rewrites the text to match. The child is then refreshed and placed,
 * and a signal goes out: TextChanged for SetText, TextCommitted for the user's changes. The member
 * text stays complete even when the child shows a shortened form. Since slots may delete the
 * control, tokens are checked before members are used after a signal.
 */
#include "Canvas/UI/Widgets/Entry/Edit.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/CursorShape.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Widgets/Common/InlineEdit.h"
#include "Canvas/UI/Widgets/Scrolling/Borders.h"
#include "Canvas/UI/Widgets/Texts/MultiText.h"
#include "Canvas/UI/Widgets/Texts/Text.h"

#include <algorithm>
#include <cmath>

namespace UI {

namespace {

constexpr std::uint8_t disabledAlpha = 120;

} // namespace

// Creates exactly one of the two child windows; GetContent and the display code rely on that.
Edit::Edit(Frame* windowFrame, Window* windowParent, String windowName, const String& initialText,
           bool isMultiLine, checked_value<unsigned> font)
    : Window(windowFrame, windowParent, std::move(windowName)), text(initialText) {
    layoutSaveMode = LayoutSaveMode::Save;
    if (isMultiLine)
        multiTextWindow = new MultiText(windowFrame, this, "Edit MultiText", text, {.font = font});
    else
        textWindow = new Text(windowFrame, this, "Edit Text", text, {.font = font, .autoSize = true});
    GetContent().layoutSaveMode = LayoutSaveMode::Save;
    GetContent().SetSaveSize(false);
    SetProperty<CursorShape>("Cursor", CursorShape::IBeam);
    AddLookProperties();
    SetWindowRect(GetRect().left, GetRect().top, 100, 20);
}

void Edit::AddLookProperties() {
    // Connects the reaction after adding the property, so the initial value doesn't trigger it.
    // The colours therefore stay empty until a property changes.
    const auto add = [this]<typename T>(const char* propertyName, const char* typeName, T initial,
                                        auto reaction) {
        AddProperty<T>(propertyName, typeName, initial);
        GetPropertyChangedSignal(propertyName).Connect(*this, reaction);
    };
    add("Draw Border", "Bool", true, [this] {
        drawBorder = GetProperty<bool>("Draw Border");
        Invalidate();
    });
    add("Text Color", "Color", 0u,
        [this] { GetContent().SetColor(GetColorProperty("Text Color").value_or(0)); });
    add(BackgroundColorProperty, "Color", 0u, [this] {
        // A missing value keeps the former background, whereas the border colour below becomes
        // empty.
        if (const auto newColor = GetColorProperty(BackgroundColorProperty)) {
            backgroundColor = newColor;
            OnBackgroundColorChanged();
            Invalidate();
        }
    });
    add(BorderColorProperty, "Color", 0u, [this] {
        borderColor = GetColorProperty(BorderColorProperty);
        OnBorderColorChanged();
    });
    add(BorderTypeProperty, "Int", BorderStyle::Outline, [this] { OnBorderTypeChanged(); });
    add("Draw Fill", "Bool", false, [this] {
        drawFill = GetProperty<bool>("Draw Fill");
        Invalidate();
    });
}

std::optional<unsigned> Edit::GetColorProperty(const char* propertyName) const {
    const auto* property = GetProperties().find(propertyName);
    const unsigned* value = property ? property->Get<unsigned>() : nullptr;
    return value ? std::optional(*value) : std::nullopt;
}

Window& Edit::GetContent() const {
    if (textWindow)
        return *textWindow;
    return *multiTextWindow;
}

// ---- Display

void Edit::UpdateDisplayedText() {
    if (multiTextWindow) {
        multiTextWindow->SetTextProperty(text);
        return;
    }
    // The margin counts on both sides: a width of 100 with a margin of 3 leaves 94 for the text.
    const String shown =
        shortenWithEllipsis ? textWindow->TruncateToWidth(text, GetWidth() - 2 * textMargin) : text;
    textWindow->SetTextProperty(shown);
    if (fullTextAsToolTip)
        UpdateToolTip(shown != text);
}

// The owner's tool tip comes back when the whole text is shown again.
void Edit::UpdateToolTip(bool isShortened) {
    if (isShortened) {
        // Saved only on the first shortening. Later calls would find the full text here and take
        // it for the owner's tool tip.
        if (!ownersToolTip)
            ownersToolTip = GetToolTip();
        // Set again on each call, because the text may have changed while it stayed shortened.
        SetToolTip(text);
    } else if (const auto former = std::exchange(ownersToolTip, std::nullopt)) {
        SetToolTip(*former);
    }
}

void Edit::OnRectChanged() {
    PlaceContent();
    UpdateDisplayedText();
}

void Edit::PlaceContent() {
    if (multiTextWindow) {
        multiTextWindow->SetJustification(justification);
        multiTextWindow->SetWindowRect(textMargin, textMargin, GetWidth() - 2 * textMargin,
                                       GetHeight() - 2 * textMargin);
        return;
    }
    // Without a frame, canvas or font the text counts as 0 wide, so centred text then starts in
    // the middle.
    const Font* font = GetFrame() && GetFrame()->GetCanvas()
                           ? GetFrame()->GetCanvas()->GetFont(textWindow->GetFontId())
                           : nullptr;
    const int textWidth =
        font ? font->GetStringWidth(textWindow->GetText(), GetFrame()->GetScaleFactor()) : 0;
    // With a width of 100, a text of 40 and a margin of 3, x is 3 for left, 30 for centre and 57
    // for right.
    const int x = justification == Justification::Left     ? textMargin
                  : justification == Justification::Center ? (GetWidth() - textWidth) / 2
                                                           : GetWidth() - textMargin - textWidth;
    textWindow->SetWindowRect(x, GetHeight() / 2 - textWindow->GetHeight() / 2, textWindow->GetWidth(),
                              textWindow->GetHeight());
}

void Edit::OnColorChanged() { GetContent().SetColor(GetColor()); }

void Edit::OnAlphaChanged() { GetContent().SetAlpha(GetAlpha()); }

void Edit::OnEnableChanged() {
    if (dimWhenDisabled)
        SetGroupAlpha(IsEnabled() ? 255 : disabledAlpha);
}

// ---- Text and number

void Edit::SetText(const String& newText) {
    // The text is compared after parsing, so an entry that is clamped or formatted to the present
    // text sends no signal. The number is parsed anew in either case.
    String parsed = newText;
    ParseNumberText(parsed);
    if (parsed == text)
        return;
    text = parsed;
    const auto lifetime = GetToken();
    // Must precede OnRectChanged, which measures the child's text to place it.
    UpdateDisplayedText();
    OnRectChanged();
    if (!lifetime.expired())
        TextChanged.Emit();
}

// Sets the number and brings the text into its standard form. An empty text, or an empty range
// such as the default 1 to 0, leaves the text alone and the number unset. Otherwise 12 in a range
// up to 10 becomes 10, and a text that is no number is emptied unless hexadecimal is accepted.
void Edit::ParseNumberText(String& newText) {
    number.reset();
    if (newText.IsEmpty() || numberRange.minimum > numberRange.maximum)
        return;
    if (const auto parsed = newText.ToDouble(); parsed && !std::isnan(*parsed)) {
        number = numberRange.Clamp(static_cast<float>(*parsed));
        newText = FormatNumber();
    } else if (acceptHexadecimal) {
        ParseHexadecimalText(newText);
    } else {
        newText = {};
    }
}

// Without a prefix the text stays, but isn't a number.
void Edit::ParseHexadecimalText(String& newText) {
    const char* prefix = newText.StartsWith("0x") ? "0x" : newText.StartsWith("$") ? "$" : nullptr;
    if (!prefix)
        return;
    // Either prefix is read and "0x" is written back, so "$10" becomes "0x10" with the number 16,
    // if the range allows it.
    const auto parsed = newText.ReplaceAll(prefix, "").ToUnsigned(16);
    if (!parsed) {
        newText = {};
        return;
    }
    number = numberRange.Clamp(static_cast<float>(*parsed));
    newText = String("0x") + String::FromUnsigned(*parsed, 16);
}

String Edit::FormatNumber() const {
    constexpr double smallest = 1e-5;
    if (!number)
        return {};
    const double size = std::abs(static_cast<double>(*number));
    // A decimalPlaces beyond the range of int turns negative here. Unless the adaptive branch
    // clamps it, FromDouble then gets no fixed count of decimals.
    int decimals = static_cast<int>(decimalPlaces);
    if (adaptiveDecimals) {
        // One more decimal for each decade that the number lies below the largest ones.
        const double largest = std::max(std::abs(numberRange.minimum), std::abs(numberRange.maximum));
        double unit = smallest * 0.1;
        // Ends at the power of ten just below the largest size in the range: 10 for a range of 0
        // to 50.
        while (largest > unit * 10)
            unit *= 10;
        // Adds one for each threshold the number lies below. With that unit of 10 and one decimal
        // place, 20 keeps 1, 5 gets 2, and 0.5 would get 3 but is clamped to a maximum of 2. The
        // factor keeps a number that equals a threshold, but for rounding, from counting as below
        // it.
        for (const double part : {1.0, 0.1, 0.01, 0.001})
            decimals += 1.00001 * size < part * unit;
        decimals = std::clamp(decimals, 0, static_cast<int>(maximumDecimalPlaces));
        // Zero and what is practically zero are written without decimals.
        if (size < smallest)
            decimals = 0;
    }
    return String::FromDouble(*number,
                              decimals < 0 ? std::nullopt : std::optional(static_cast<unsigned>(decimals)));
}

// ---- Input

void Edit::BeginInlineEdit() {
    constexpr int firstLine = 9;
    if (!editable || editing)
        return;
    // A slot of EditStarted may delete the control, so this is checked before the text is read.
    const auto lifetime = GetToken();
    EditStarted.Emit();
    if (lifetime.expired())
        return;
    String edited = text;
    // EditInline returns only when the user is done, and events still arrive meanwhile. The flag
    // keeps a click or key from opening a second field.
    editing = true;
    Invalidate();
    const Point centre{GetWidth() / 2 - 2, multiTextWindow ? firstLine : GetHeight() / 2 - 1};
    const auto result = EditInline(*this, edited,
                                   {.centre = centre,
                                    .width = GetWidth(),
                                    .refusedCharacters = forbiddenCharacters,
                                    .alignment = static_cast<int>(justification)});
    // Not even the flag may be reset now, as it went with the control.
    if (result == InlineEditResult::ControlIsGone)
        return;
    editing = false;
    Invalidate();
    if (result == InlineEditResult::Cancelled)
        return;
    // Parsing waits for acceptance, so that a cancelled edit leaves the number as it was.
    ParseNumberText(edited);
    for (const char forbidden : forbiddenCharacters)
        edited = edited.ReplaceAll(String(std::string(1, forbidden)), "");
    text = edited;
    // Reports a commit even if the user accepted the text unchanged.
    Commit();
}

// Shared by the inline field and the Option-click reset; the caller has already set text and
// number.
void Edit::Commit() {
    const auto lifetime = GetToken();
    UpdateDisplayedText();
    OnRectChanged();
    if (!lifetime.expired())
        TextCommitted.Emit();
}

bool Edit::OnMouseDown(Point, unsigned) {
    // Swallows clicks while the field is open.
    if (editing)
        return true;
    // A reported Option-click takes precedence over the reset. With neither set up, the click goes
    // on to open the field as usual.
    if (Native::GetPlatformSupportFactory().IsOptionKeyDown()) {
        if (reportOptionClicks) {
            OptionClicked.Emit();
            return true;
        }
        if (defaultNumber) {
            number = defaultNumber;
            text = FormatNumber();
            Commit();
            return true;
        }
    }
    // Moving the focus may run code that deletes the control, so the field opens only if the token
    // is still alive.
    const auto lifetime = GetToken();
    if (GetFrame() && IsVisible() && IsEnabled())
        GetFrame()->SetFocus(this);
    if (!lifetime.expired())
        BeginInlineEdit();
    return true;
}

bool Edit::OnKeyDown(unsigned keyCode, unsigned, bool) {
    if (keyCode != KeyCode::Enter && keyCode != KeyCode::F2)
        return false;
    // The key counts as handled even if no field opens. No member is used afterwards, since the
    // control may be gone by then.
    BeginInlineEdit();
    return true;
}

} // namespace UI
