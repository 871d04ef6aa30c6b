/*
 * Draws a bordered box with a centred caption and looks after an optional label, a sibling window
 * placed above the button. Settings live in named properties, whose change handlers repaint, refit
 * the label or drop the rendered caption. Draw calls DrawCaption, which writes the caption with
 * the font or, if a property asks for it, shows a picture that RenderCaption makes on demand. As
 * the label is not a child, the handlers for place, visibility and enabling pass the button's
 * changes on to it.
 */
#include "Canvas/UI/Widgets/Buttons/PushButton.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Widgets/Buttons/SideLabel.h"
#include "Canvas/UI/Widgets/Common/UndoDescription.h"
#include "Canvas/UI/Widgets/Texts/MultiText.h"

#include <utility>

namespace UI {

namespace {

constexpr Size FirstSize{100, 20};
constexpr Point LabelPlace{1, -4}; // of its bottom left corner, from the button's top left one
constexpr std::uint8_t DisabledLabelAlpha = 150;

} // namespace

PushButton::PushButton(Frame* windowFrame, Window* windowParent, String windowName,
                       const PushButtonOptions& options)
    : Button(windowFrame, windowParent, std::move(windowName)),
      captionColor(options.captionColor),
      borderColor(options.borderColor),
      fillColor(options.fillColor) {
    layoutSaveMode = LayoutSaveMode::Save;
    notifyMouseDownUp = true;
    if (!options.label.IsEmpty())
        MakeLabel(options.label);
    // This must come before SetWindowRect, because OnRectChanged reads "Label Offset" when there
    // is a label to place.
    AddCaptionProperties(options);
    // The text is asked for at each mouse up and not now, so the override of a derived class is
    // used.
    GetMouseUpSignal().Connect(*this, [this] { SendUndoDescription(*this, GetUndoValueText(), true); });
    SetWindowRect(GetRect().left, GetRect().top, FirstSize.m_xWidth, FirstSize.m_yHeight);
}

PushButton::~PushButton() = default;

void PushButton::AddCaptionProperties(const PushButtonOptions& options) {
    const auto add = [this]<typename T>(const char* property, const char* type, T initial, auto onChange) {
        AddProperty<T>(property, type, std::move(initial));
        GetPropertyChangedSignal(property).Connect(*this, onChange);
    };
    const auto refresh = [this] { ForgetRenderedCaption(); };
    add("Caption Text", "String", options.caption, refresh);
    add("Label Text", "String", options.label, [this] { OnLabelTextChanged(); });
    add("Caption Offset", "Point", Point(), [this] { Invalidate(); });
    add("Label Offset", "Point", Point(), [this] { OnRectChanged(); });
    add("Enable Pre-rendered Caption Text", "Bool", false, refresh);
    AddColorProperty("Fill Color", fillColor);
    AddColorProperty("Caption Color", captionColor);
    AddColorProperty("Label Color", labelColor);
    AddColorProperty("Border Color", borderColor);
}

// The handler keeps the name's pointer and a reference to the copy. So the name must be a literal,
// or live as long as the button, and the copy must be a member.
void PushButton::AddColorProperty(const char* property, unsigned& copy) {
    AddProperty<unsigned>(property, "Color", copy);
    copy = GetProperty<unsigned>(property);
    GetPropertyChangedSignal(property).Connect(*this, [this, property, &copy] {
        const unsigned newColor = GetProperty<unsigned>(property);
        // The exchange stores the new colour and yields the old one, so setting the same colour
        // again causes no repaint.
        if (std::exchange(copy, newColor) == newColor)
            return;
        // The addresses are compared, not the colours, since two properties may well hold the same
        // colour.
        if (label && &copy == &labelColor)
            label->SetColor(labelColor);
        Invalidate();
    });
}

// The label.

void PushButton::MakeLabel(const String& text) {
    // The label gets the button's parent, not the button, so it can lie outside the button's
    // rectangle.
    label = std::make_unique<MultiText>(GetFrame(), GetParent(), GetName() + " Label Text", text,
                                        MultiTextOptions{.layoutSaveMode = LayoutSaveMode::NoSave});
    // The unique_ptr deletes the label, so the parent must not do it as well.
    label->ownedByParent = false;
    label->SetVisible(IsVisible());
    FitLabel();
    KeepBeside(*label, *this);
}

void PushButton::OnLabelTextChanged() {
    const auto text = GetProperty<String>("Label Text");
    // An empty text creates no label, but a label that exists already is kept and just becomes
    // empty.
    if (!label) {
        if (text.IsEmpty())
            return;
        // MakeLabel sets no colour, so ApplyAppearance has to pass on labelColor.
        MakeLabel(text);
        ApplyAppearance();
    } else
        label->SetTextProperty(text);
    FitLabel();
    OnRectChanged();
}

// Needs a label; callers make sure that there is one.
void PushButton::FitLabel() {
    label->FitWidthToLines();
    label->FitHeightToLines();
}

void PushButton::OnRectChanged() {
    if (!label)
        return;
    // The place names the label's bottom row, hence the 1 added below. With the button at 50, 100,
    // no offset and a label 12 high, the place is 51, 96 and the label's top is 96 + 1 - 12 = 85,
    // so it fills rows 85 to 96.
    const Point place = GetRect().GetPosition() + LabelPlace + GetProperty<Point>("Label Offset");
    label->SetWindowRect(place.m_x, place.m_y + 1 - label->GetHeight(), label->GetWidth(),
                         label->GetHeight());
}

void PushButton::OnShow() {
    if (label)
        label->Show();
}

void PushButton::OnHide() {
    if (label)
        label->Hide();
}

void PushButton::OnEnableChanged() {
    if (label)
        label->SetAlpha(IsEnabled() ? 255 : DisabledLabelAlpha);
    Button::OnEnableChanged();
}

// The caption.

Font* PushButton::GetCaptionFont() const {
    // Null until the button has a frame with a canvas, so callers check it before they measure or
    // draw.
    return GetFrame() && GetFrame()->GetCanvas() ? GetFrame()->GetCanvas()->GetFont(0u) : nullptr;
}

int PushButton::GetCaptionTextWidth() const {
    const Font* font = GetCaptionFont();
    // A font implies a frame, so GetFrame needs no check of its own here.
    return font ? font->GetStringWidth(GetCaptionText(), GetFrame()->GetScaleFactor()) : 0;
}

void PushButton::ForgetRenderedCaption() {
    renderedCaption = nullptr;
    Invalidate();
}

void PushButton::ApplyAppearance() {
    ForgetRenderedCaption();
    if (label)
        label->SetColor(labelColor);
}

// The picture is rendered for one scale factor and must be made anew for another.
void PushButton::OnScaleFactorChanged() { ForgetRenderedCaption(); }

// Leaves renderedCaption null if there is no font or no text, which DrawCaption takes as nothing
// to draw.
void PushButton::RenderCaption(const String& caption) {
    const Font* font = GetCaptionFont();
    if (!font || caption.IsEmpty())
        return;
    OffscreenMemoryDrawContext context("Pre-rendered Caption");
    context.SetSize({GetCaptionTextWidth(), font->GetHeight()}, GetFrame()->GetScaleFactor());
    context.DrawString(*font, {}, caption, 0xFFFFFFFF, 255);
    renderedCaption = context.CreateCompatibleBitmap();
    renderedCaption->hasAlpha = true;
    // White on black says how much of each pixel the text covers.
    for (int i = 0; i < renderedCaption->stride * renderedCaption->height; ++i) {
        // The red byte moves up to become alpha, and the caption's colour fills the rest. A half
        // covered pixel 0x808080 with colour 0x112233 becomes 0x80112233.
        std::uint32_t& pixel = renderedCaption->pixels[i];
        pixel = (pixel & 0xFF0000) << 8 | (captionColor & 0xFFFFFF);
    }
}

void PushButton::Draw(DrawContext& context) {
    const Rect all = GetClientRect();
    context.DrawRect(all, ShapeStyle::Filled, fillColor, GetOpacity(fillColor));
    context.DrawRect(all, ShapeStyle::Outline, borderColor, GetOpacity(borderColor));
    DrawCaption(context);
    // Goes straight to Window's Draw and passes over that of Button.
    Button::Window::Draw(context);
}

void PushButton::DrawCaption(DrawContext& context) {
    const String caption = GetCaptionText();
    if (IsPreRenderedCaption()) {
        if (!renderedCaption)
            RenderCaption(caption);
        // Still null after the attempt means no font or no text.
        if (!renderedCaption)
            return;
        // The bitmap is measured in pixels, the button in points. At scale 2, 120 by 32 pixels
        // become 60 by 16 points, which a button of 100 by 20 shows at 20, 2.
        const Size size = renderedCaption->GetSize().Scaled(1 / renderedCaption->scale);
        context.DrawBitmap(*renderedCaption, Rect::At({}, size),
                           {GetWidth() / 2 - size.m_xWidth / 2, GetHeight() / 2 - size.m_yHeight / 2},
                           GetEffectiveAlpha());
        return;
    }
    const Font* font = GetCaptionFont();
    if (!font || caption.IsEmpty())
        return;
    // A text wider than the button gives a negative place, so it sticks out on both sides.
    const Point place{(GetWidth() - font->GetStringWidth(caption, context.GetScaleFactor())) / 2,
                      (GetHeight() - font->GetHeight()) / 2};
    context.DrawString(*font, place + GetProperty<Point>("Caption Offset"), caption, captionColor,
                       GetOpacity(captionColor));
}

} // namespace UI
