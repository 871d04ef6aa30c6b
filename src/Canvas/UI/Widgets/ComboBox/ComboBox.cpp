/*
 * Shows a box with the selected item or a placeholder, beside an optional label, and keeps the
 * selection in step with a parameter if it has one. Items come from SetItems or from the
 * parameter's value names, where an index stands for the minimum plus that index. SetSelectedIndex
 * changes the state without the selection signals, while Select also emits them through Announce.
 * Slots may delete the box, so methods hold a token and test it after calling out. The label is a
 * child of the box's parent, which is why showing, hiding, fading and moving are passed on to it.
 */
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/WidgetFactory.h"
#include "Canvas/UI/Widgets/Buttons/SideLabel.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBoxPopup.h"
#include "Canvas/UI/Widgets/Common/InlineEdit.h"
#include "Canvas/UI/Widgets/Common/UndoDescription.h"
#include "Canvas/UI/Widgets/Texts/Text.h"

#include <algorithm>

namespace UI {

namespace {

constexpr unsigned defaultBorderColor = 0xFF888888, defaultTextColor = 0xFFFFFFFF;
constexpr int gapAbove = 3; // between the box and a label above it

// Runs during static initialisation and installs ComboBox as the factory's combo box; the bool
// exists only to have something to initialise.
const bool isDefault = [] {
    WidgetFactory::GetDefault().createComboBox = [](Frame* frame, Window* parent, const String& name,
                                                    const String& label, Controller::EnumParam* parameter) {
        return new ComboBox(frame, parent, name, label, parameter);
    };
    return true;
}();

} // namespace

// While the slots of a selection run, further selections are dropped.
class ComboBox::SelectionScope {
public:
    explicit SelectionScope(ComboBox& selecting) : box(selecting), alive(selecting.GetToken()) {
        box.inSelection = true;
    }

    ~SelectionScope() {
        // A slot may have deleted the box, and the flag with it, before this scope ends.
        if (IsAlive())
            box.inSelection = false;
    }

    SelectionScope(const SelectionScope&) = delete;
    SelectionScope& operator=(const SelectionScope&) = delete;

    bool IsAlive() const { return !alive.expired(); }

private:
    ComboBox& box;
    const std::weak_ptr<const void> alive;
};

ComboBox::ComboBox(Frame* windowFrame, Window* windowParent, String windowName, const String& labelText,
                   Controller::EnumParam* parameter, std::optional<unsigned> outlineColor,
                   PopupCreation creation)
    : Window(windowFrame, windowParent, std::move(windowName)),
      ParamView<unsigned>(*this, parameter),
      borderColor(outlineColor.value_or(defaultBorderColor)),
      hasParameter(parameter != nullptr),
      popupCreation(creation) {
    layoutSaveMode = LayoutSaveMode::Save;
    AddBoxProperties(labelText);
    SetWindowRect(GetRect().left, GetRect().top, 100, 20);
    ResetToDefaultRequested.Connect(&ComboBox::SelectDefault, this);
    if (hasParameter) {
        // Items must come before the value, as SetSelectedIndex refuses an index beyond them. The
        // qualified calls show that no override of a derived class runs during construction.
        ComboBox::OnControllerChanged();
        ComboBox::OnValueChanged(parameter->GetValue());
    }
}

ComboBox::~ComboBox() {
    hostDestroying.Disconnect();
    if (popup)
        popup->open = false; // or it would be closed when its host window loses the keyboard focus
}

void ComboBox::AddBoxProperties(const String& labelText) {
    if (!labelText.IsEmpty())
        CreateLabel(labelText);
    SetColor(defaultTextColor);
    AddProperty<unsigned>("Border Color", "Color", borderColor);
    GetPropertyChangedSignal("Border Color").Connect(*this, [this] {
        // Draw reads this copy, so the property has to be carried over before the repaint.
        borderColor = GetProperty<unsigned>("Border Color");
        Invalidate();
    });
    AddProperty<String>("Label Text", "String", labelText);
    GetPropertyChangedSignal("Label Text").Connect(*this, [this] {
        const auto changed = GetProperty<String>("Label Text");
        if (label)
            label->SetTextProperty(changed);
        else
            CreateLabel(changed);
        OnRectChanged();
    });
    AddProperty<unsigned>("Label Color", "Color", GetColor());
    GetPropertyChangedSignal("Label Color").Connect(*this, [this] {
        if (label)
            label->SetColor(GetProperty<unsigned>("Label Color"));
    });
    AddProperty<checked_value<unsigned>>("Max Popup String Width", "Checked UInt", {});
    GetPropertyChangedSignal("Max Popup String Width").Connect(*this, [this] {
        if (popup)
            popup->SetProperty<checked_value<unsigned>>(
                "Max String Width", GetProperty<checked_value<unsigned>>("Max Popup String Width"));
    });
    AddProperty<bool>("Select On Hover", "Bool", false);
}

// The label.
void ComboBox::CreateLabel(const String& labelText) {
    label = new Text(GetFrame(), GetParent(), String("%1 Label Text").Arg(GetName()), labelText,
                     {.autoSize = true, .layoutSaveMode = LayoutSaveMode::NoSave});
    label->toolTipSource = this;
    label->SetVisible(IsVisible());
    label->fontChanged.Connect(*this, [this] { OnRectChanged(); });
    // The parent may destroy the label before the box, which must then not use the pointer.
    label->GetDestroyingSignal().Connect(*this, [this] { label = nullptr; });
    KeepBeside(*label, *this);
}

void ComboBox::OnRectChanged() {
    if (!label)
        return;
    const Rect& box = GetRect();
    const int width = label->GetWidth(), height = label->GetHeight();
    // A label 14 high beside a box 20 high at top 40 goes to 43. With labelAbove it ends gapAbove
    // pixels over the box, at 23; labelBelow wins if both are set.
    int x = box.left - labelGap - width, y = box.top + (GetHeight() - height) / 2;
    if (labelAbove || labelBelow) {
        x = box.left + (labelCentered ? (GetWidth() - width) / 2 : 0);
        y = labelBelow ? box.bottom + 1 : box.top - gapAbove - height;
    }
    label->SetWindowRect(x + labelOffset.m_x, y + labelOffset.m_y, width, height);
}

void ComboBox::OnShow() {
    if (label)
        label->Show();
}

void ComboBox::OnHide() {
    if (label)
        label->Hide();
}

void ComboBox::OnEnableChanged() {
    constexpr std::uint8_t disabledAlpha = 135;
    const std::uint8_t opacity = IsEnabled() ? 255 : disabledAlpha;
    SetGroupAlpha(opacity);
    if (label)
        label->SetGroupAlpha(opacity);
}

// Items.
void ComboBox::SetItems(std::vector<String> newItems) {
    const auto alive = GetToken();
    // The rows of an open list would stand for other items.
    if (newItems != items && IsPopupOpen())
        popup->FinishClosing(false);
    if (alive.expired())
        return;
    items = std::move(newItems);
    itemValues.assign(items.size(), std::nullopt);
    // Old indices mean nothing for the new items. No selection signal is sent, and a parameter
    // keeps its value.
    selected.reset();
    Invalidate();
}

void ComboBox::SetPlaceholderText(const String& newText) {
    if (newText == placeholder)
        return;
    placeholder = newText;
    if (!selected)
        Invalidate();
}

void ComboBox::SetBorderColor(unsigned newColor) { SetProperty<unsigned>("Border Color", newColor); }

// The parameter.
void ComboBox::SetControllerKeyPath(const String& keyPath) {
    if (!keyPath.IsEmpty())
        hasParameter = true;
    ParamView<unsigned>::SetControllerKeyPath(keyPath);
}

void ComboBox::SetController(Controller::EnumParam* parameter) {
    // Set before the base class takes over, so that OnControllerChanged finds the flag up to date
    // if it is called from there.
    hasParameter = parameter != nullptr;
    ParamView<unsigned>::SetController(parameter);
}

void ComboBox::OnControllerChanged() {
    const auto alive = GetToken();
    if (IsPopupOpen())
        popup->FinishClosing(false);
    if (alive.expired())
        return;
    defaultConnection.Disconnect();
    // A default taken from the former parameter goes with it; one given to SetDefaultIndex stays
    // and keeps the new parameter's default out.
    if (isDefaultFromParameter)
        defaultIndex.reset();
    isDefaultFromParameter = hasParameter && !defaultIndex;
    if (!hasParameter)
        return SetItems({});
    auto& parameter = *GetController();
    // A minimum above the maximum means an empty range, and the present items are kept.
    if (parameter.GetRange().minimum <= parameter.GetRange().maximum)
        TakeItemsFromParameter();
}

void ComboBox::TakeItemsFromParameter() {
    auto& parameter = *GetController();
    const auto range = parameter.GetRange();
    const auto takeDefault = [this, &parameter] {
        const unsigned lowest = parameter.GetRange().minimum, value = parameter.GetDefault();
        // With a minimum of 2, a default of 4 becomes index 2. A default below the minimum would
        // wrap around as unsigned, so it counts as none. The flag is tested at each call, since
        // SetDefaultIndex can clear it later.
        if (isDefaultFromParameter)
            defaultIndex = value >= lowest ? std::optional(value - lowest) : std::nullopt;
    };
    takeDefault();
    defaultConnection =
        parameter.GetDefaultSignal().Connect(*this, [takeDefault](unsigned) { takeDefault(); });

    std::vector<String> names;
    // The counter has 64 bits because a maximum of 0xFFFFFFFF would let a 32-bit one wrap to 0 and
    // loop forever.
    for (std::uint64_t value = range.minimum; value <= range.maximum; ++value)
        names.push_back(parameter.GetValueName(static_cast<unsigned>(value)));
    if (nativeMenu) {
        nativeMenu->RemoveAllItems();
        for (const String& each : names)
            nativeMenu->AddItem(each);
    }
    SetItems(std::move(names));
    SetPlaceholderText({});
}

void ComboBox::OnValueChanged(unsigned value) {
    const auto range = GetController()->GetRange();
    // For a range of 2 to 5, the value 4 selects index 2. Values above the range are refused by
    // SetSelectedIndex.
    if (hasParameter && range.minimum <= range.maximum && value >= range.minimum)
        SetSelectedIndex(value - range.minimum);
}

// Selection.
void ComboBox::SetSelectedIndex(std::optional<unsigned> index) {
    // No index clears the selection; one beyond the items is ignored.
    if (index == selected || (index && *index >= items.size()))
        return;
    // Stored before the parameter is set: if that reports back through OnValueChanged, the same
    // index returns at the top and the circle ends.
    selected = index;
    const auto alive = GetToken();
    if (selected && hasParameter) {
        const unsigned value = GetController()->GetRange().minimum + *selected;
        if (GetController()->GetValue() != value)
            GetController()->Set(value);
    }
    if (!alive.expired())
        Invalidate();
}

void ComboBox::Select(unsigned index) {
    if (inSelection || index >= items.size())
        return;
    const auto alive = GetToken();
    SetSelectedIndex(index);
    // Also announced when the index was already selected, although SetSelectedIndex then did
    // nothing.
    if (!alive.expired())
        Announce();
}

void ComboBox::Announce() {
    {
        // The inner block ends this scope before the undo description is sent, so selections are
        // accepted again by then.
        const SelectionScope scope(*this);
        SelectionChanged();
        // A slot may have deleted the box, so the scope is asked before the next signal.
        if (scope.IsAlive())
            IndexSelected(selected.value_or(0));
        if (scope.IsAlive())
            SelectionCommitted();
        if (!scope.IsAlive())
            return;
    }
    // Slots may have changed the items or the selection, so the index is tested again.
    if (selected && *selected < items.size())
        SendUndoDescription(*this, items[*selected]);
}

void ComboBox::SetDefaultIndex(std::optional<unsigned> index) {
    defaultIndex = index;
    // Stops the parameter's default signal from overwriting this one.
    isDefaultFromParameter = false;
}

void ComboBox::SelectDefault() {
    if (defaultIndex && selected != defaultIndex)
        Select(*defaultIndex);
}

bool ComboBox::SelectItemByText(const String& wanted) {
    const String text = wanted.ToLower();
    // Ignoring case, an equal item wins over one that merely contains the text: with "Low Pass"
    // and "Pass", "pass" finds the second.
    auto found =
        std::find_if(items.begin(), items.end(), [&](const String& item) { return item.ToLower() == text; });
    if (found == items.end())
        found = std::find_if(items.begin(), items.end(), [&](const String& item) {
            return item.ToLower().GetView().find(text.GetView()) != std::string_view::npos;
        });
    if (found == items.end())
        return false;
    Select(static_cast<unsigned>(found - items.begin()));
    return true;
}

// Typed entries.
void ComboBox::EditText() {
    const Rect area = !editable || GetEditableTextRect().IsEmpty() ? GetClientRect() : GetEditableTextRect();
    String text = GetShownText();
    const auto result =
        EditInline(*this, text,
                   {.centre = {area.left + area.GetWidth() / 2, area.top + area.GetHeight() / 2},
                    .width = area.GetWidth()});
    if (result != InlineEditResult::Accepted)
        return;
    const auto alive = GetToken();
    TextEntered(text);
    if (!alive.expired())
        SelectTypedText(text);
}

void ComboBox::SelectTypedText(const String& typed) {
    // A valid range means that entries are numbers. Text that isn't one changes nothing but is
    // still committed.
    if (numberRange.minimum <= numberRange.maximum) {
        const auto alive = GetToken();
        if (const auto number = typed.ToDouble())
            SelectTypedNumber(typed, static_cast<float>(*number));
        if (!alive.expired())
            SelectionCommitted();
        return;
    }
    const auto found = std::find(items.begin(), items.end(), typed);
    if (found != items.end())
        return SetSelectedIndex(static_cast<unsigned>(found - items.begin()));
    // An entry that is no item is shown as the placeholder, which GetShownText uses only without a
    // selection.
    SetSelectedIndex({});
    SetPlaceholderText(typed);
}

void ComboBox::SelectTypedNumber(const String& typed, float number) {
    // With a range of 0 to 10, typing 12 selects the item for 10. If there is none, 10 is shown
    // with numberDecimals digits, while a number within the range keeps its typed spelling.
    const float limited = numberRange.Clamp(number);
    for (std::size_t i = 0; i < items.size(); ++i) {
        const auto shown = items[i].ToDouble();
        const bool isValue = i < itemValues.size() && itemValues[i] == limited;
        if (isValue || (shown && static_cast<float>(*shown) == limited))
            return SetSelectedIndex(static_cast<unsigned>(i));
    }
    SetSelectedIndex({});
    SetPlaceholderText(limited == number ? typed : String::FromDouble(limited, numberDecimals));
}

// Painting.
const Font* ComboBox::GetBoxFont() const {
    return GetFrame() && GetFrame()->GetCanvas() ? GetFrame()->GetCanvas()->GetFont(font) : nullptr;
}

String ComboBox::GetShownText() const {
    if (!selected)
        return placeholder;
    return *selected < items.size() ? items[*selected] : String();
}

int ComboBox::GetContentWidth() const {
    const Font* used = GetBoxFont();
    if (items.empty() || !used)
        return 0;
    int widest = 0;
    for (const String& item : items)
        widest = std::max(widest, used->GetStringWidth(item, GetFrame()->GetScaleFactor()));
    return widest + 2 * textMargin + extraWidth;
}

void ComboBox::Draw(DrawContext& context) {
    // The border colour's own alpha is scaled by the window's: 128 and 128 give 64.
    context.DrawRect(GetClientRect(), ShapeStyle::Outline, borderColor,
                     static_cast<std::uint8_t>((borderColor >> 24) * GetEffectiveAlpha() / 255));
    const String text = GetShownText();
    const Font* used = GetBoxFont();
    if (!used || text.IsEmpty())
        return;
    // Centred, a text 40 wide in a box of 100 starts at 30.
    const int x = centerText ? GetWidth() / 2 - used->GetStringWidth(text, context.GetScaleFactor()) / 2
                             : textMargin + extraWidth;
    context.DrawString(*used, {x, (GetHeight() - used->GetHeight()) / 2 + textOffset}, text, GetColor(),
                       GetEffectiveAlpha());
}

} // namespace UI
