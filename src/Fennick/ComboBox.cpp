#include "Fennick/ComboBox.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Image.h"
#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Text/DefaultFont.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Fennick/ComboBoxPopup.h"

#include <cstdint>

namespace Fennick {

namespace {

constexpr const char* defaultArrow = "UI/png/ComboBox/carrot.png";
constexpr unsigned labelColor = 0xFF5D5D5D;
constexpr int textDrop = 2; // below the middle
constexpr std::uint8_t disabledAlpha = 90;

std::shared_ptr<UI::Image> LoadImage(const String& name) {
    return name.IsEmpty() ? nullptr : UI::Image::Create(name);
}

} // namespace

ComboBox::ComboBox(UI::Frame* windowFrame, UI::Window* windowParent, String windowName,
                   const String& labelText, Controller::EnumParam* parameter)
    : UI::ComboBox(windowFrame, windowParent, std::move(windowName), labelText, parameter) {
    style.arrow = LoadImage(defaultArrow);
    AddStyleProperties();
    ResetItemFlags();
    labelOffset = {-41, 0};
    ComboBox::OnRectChanged();
}

// The style keeps its own initial values until the properties change.
void ComboBox::AddStyleProperties() {
    const auto add = [this]<typename T>(const char* property, const char* type, T initial, auto apply) {
        AddProperty<T>(property, type, initial);
        GetPropertyChangedSignal(property).Connect(
            *this, [this, property, apply] { apply(GetProperty<T>(property)); });
    };
    add("Arrow Image", "Image", String(defaultArrow),
        [this](const String& image) { style.arrow = LoadImage(image); });
    add("Arrow X Padding", "Int", 0, [this](int padding) {
        style.arrowPadding = padding;
        Invalidate();
    });
    add("Popup Fill Color", "Color", 0xFF1F1F1Fu, [this](unsigned argb) { style.fillColor = argb; });
    add("Popup Text Color", "Color", 0xFFA3A2A2u, [this](unsigned argb) { style.textColor = argb; });
    add("Popup Text Center", "Bool", false, [this](bool centers) { style.centersItems = centers; });
    add("Caption Text Center", "Bool", false, [this](bool centers) { style.centersCaption = centers; });
    add("Popup Text Disabled Color", "Color", 0xFF444444u,
        [this](unsigned argb) { style.disabledTextColor = argb; });
    add("Popup Highlight Color", "Color", 0xFF404040u,
        [this](unsigned argb) { style.highlightColor = argb; });
    add("Popup Divider Offset", "Int", -6, [this](int offset) { style.dividerOffset = offset; });
    add("Right Margin", "Int", 15, [this](int margin) { style.rightMargin = margin; });
    add("Left Margin", "Int", 8, [this](int margin) { textMargin = margin; });
    add("Image Text Margin", "Int", 6, [this](int margin) { style.imageTextMargin = margin; });
    GetPropertyChangedSignal("Label Text").Connect(*this, [this] {
        if (GetLabel())
            GetLabel()->SetColor(labelColor);
    });
}

// Items.
void ComboBox::SetItemImage(unsigned item, const String& imageName) {
    if (item >= itemImages.size())
        itemImages.resize(item + std::size_t(1));
    itemImages[item] = LoadImage(imageName);
    Invalidate();
}

UI::Image* ComboBox::GetItemImage(std::size_t item) const {
    return item < itemImages.size() ? itemImages[item].get() : nullptr;
}

void ComboBox::ResetItemFlags() {
    itemEnabled.assign(GetItems().size(), true);
    itemDividers.assign(GetItems().size(), false);
}

void ComboBox::SetSelectedIndex(std::optional<unsigned> index) {
    if (itemEnabled.size() != GetItems().size())
        ResetItemFlags();
    UI::ComboBox::SetSelectedIndex(index);
}

void ComboBox::SetController(Controller::EnumParam* parameter) {
    const auto alive = GetToken();
    UI::ComboBox::SetController(parameter);
    if (!alive.expired())
        ResetItemFlags();
}

UI::ComboBoxPopup* ComboBox::MakePopup(UI::Native::HostWindow& host) {
    return new ComboBoxPopup(host, *this);
}

// Window events.
void ComboBox::OnEnableChanged() { SetGroupAlpha(IsEnabled() ? 255 : disabledAlpha); }

void ComboBox::OnRectChanged() {
    if (UI::Text* text = GetLabel())
        text->SetWindowRect(GetRect().left + labelOffset.m_x,
                            GetRect().top + labelOffset.m_y + (GetHeight() - text->GetHeight()) / 2,
                            text->GetWidth(), text->GetHeight());
}

bool ComboBox::OnMouseDown(UI::Point point, unsigned flags) {
    const auto alive = GetToken();
    if (GetFrame())
        GetFrame()->SetCapture(this);
    return alive.expired() || UI::ComboBox::OnMouseDown(point, flags);
}

bool ComboBox::OnKeyDown(unsigned keyCode, unsigned flags, bool repeat) {
    return keyCode != UI::KeyCode::Return && keyCode != UI::KeyCode::Enter &&
           UI::ComboBox::OnKeyDown(keyCode, flags, repeat);
}

// Painting.
void ComboBox::Draw(UI::DrawContext& context) {
    if (drawsBorder)
        context.DrawRect(GetClientRect(), UI::ShapeStyle::Outline, GetBorderColor(),
                         static_cast<std::uint8_t>(GetBorderColor() >> 24));
    if (style.arrow) {
        const UI::Size size = style.arrow->GetSize();
        context.DrawImage(
            *style.arrow,
            {GetWidth() - 1 - size.m_xWidth - style.arrowPadding, GetHeight() / 2 - size.m_yHeight / 2 + 1},
            GetEffectiveAlpha());
    }
    DrawCaption(context);
    UI::Window::Draw(context);
}

void ComboBox::DrawCaption(UI::DrawContext& context) const {
    const auto* used = GetFrame()
                           ? GetFrame()->GetCanvas()->GetFont(static_cast<unsigned>(UI::DefaultFont::Large))
                           : nullptr;
    const auto index = GetSelectedIndex();
    if (!used || (index && *index >= GetItems().size()))
        return;
    const std::uint8_t opacity = GetEffectiveAlpha();
    const String caption = index ? GetItems()[*index] : GetPlaceholderText();
    UI::Image* const image = index ? GetItemImage(*index) : nullptr;
    const int imageRoom = image ? style.imageTextMargin + image->GetSize().m_xWidth : 0;
    const int arrowWidth = style.arrow ? style.arrow->GetSize().m_xWidth : 0;
    const int arrowRoom = style.arrow ? arrowWidth + style.arrowPadding : 0;

    int x = textMargin + imageRoom;
    if (style.centersCaption)
        x = imageRoom / 2 + (GetWidth() - arrowWidth) / 2 -
            used->GetStringWidth(caption, context.GetScaleFactor()) / 2;
    const String shown =
        used->TruncateWithEllipsis(caption, GetWidth() - imageRoom - arrowRoom - style.rightMargin);
    context.DrawString(*used, {x, (GetHeight() - used->GetHeight()) / 2 + textDrop}, shown, GetColor(),
                       opacity);
    if (image)
        context.DrawImage(*image, {x - imageRoom, (GetHeight() - image->GetSize().m_yHeight) / 2 + textDrop},
                          opacity);
}

} // namespace Fennick
