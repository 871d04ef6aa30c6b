/*
 * Measures, places and paints one line of text, and keeps its settings as properties. A change of
 * a property runs a handler from AddTextProperties, which copies the value to a field and asks for
 * repainting; Draw works from these fields. An auto-sized label also passes through FitToText,
 * which gives the window the size of its text and then locks it. Painting either writes the string
 * directly or shows a cached bitmap from RenderText, which Refresh discards. Measuring needs a
 * frame with a canvas, so a label without one is fitted when its frame changes.
 */
#include "Canvas/UI/Widgets/Texts/Text.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Widgets/Texts/LineBreaker.h"
#include "VyxBase/Property/PropertySerializer.h"

#include <cmath>

namespace UI {

namespace {

constexpr const char* ellipsis = "…";

// The top byte of 0xAARRGGBB: 0x80FFFFFF gives 128.
std::uint8_t GetOpacity(unsigned color) { return static_cast<std::uint8_t>(color >> 24); }

// Three quarters, rounded down: 255 gives 765 >> 2 = 191. The product is an int, so it doesn't
// overflow the byte.
std::uint8_t GetShadowOpacity(std::uint8_t opacity) { return static_cast<std::uint8_t>(3 * opacity >> 2); }

// Empty when the property is missing or holds no unsigned value. The "Font" handler uses it too,
// since a font id has the same type.
std::optional<unsigned> ReadColor(const Window& window, Util::PropertyName name) {
    const auto* property = window.GetProperties().find(name);
    const auto* color = property ? property->Get<unsigned>() : nullptr;
    return color ? std::optional(*color) : std::nullopt;
}

// The text over its shadow, both with this coverage from 0 to 1.
std::uint32_t Blend(unsigned color, unsigned shadow, float coverage) {
    // The shadow shows only where the text leaves room: at coverage 1 it adds nothing, at 0.5 it
    // adds 0.5 * 0.75 * 0.5 = 0.1875, for an alpha of 0.6875. So it strengthens the soft edges of
    // the letters.
    const float below = coverage * 0.75f * (1 - coverage), alpha = coverage + below;
    // Without this, an empty pixel would divide by zero below.
    if (alpha <= 0)
        return 0;
    auto pixel = static_cast<std::uint32_t>(std::lround(alpha * 255)) << 24;
    for (const int shift : {0, 8, 16}) {
        const auto channel = [shift](unsigned source) { return static_cast<float>(source >> shift & 0xFF); };
        // The average of both colours, weighted by their shares. Dividing by alpha keeps the
        // channel free of the opacity, which is in the top byte alone.
        const float mixed = (channel(color) * coverage + channel(shadow) * below) / alpha;
        pixel |= static_cast<std::uint32_t>(std::lround(mixed)) << shift;
    }
    return pixel;
}

} // namespace

Text::Text(Frame* windowFrame, Window* windowParent, String windowName, const String& initialText,
           const TextOptions& options)
    : Window(windowFrame, windowParent, std::move(windowName)),
      colorName(options.colorName),
      text(initialText),
      font(options.font),
      autoSize(options.autoSize) {
    layoutSaveMode = options.layoutSaveMode;
    SetEnabled(false);
    SetProperty<Util::ClassList>("Class", Util::ClassList(String("CanvasText")));
    SetColor(options.color.value_or(windowFrame ? windowFrame->colorTable[1] : 0xFFFFFFFF));
    // The size follows from the text, so layouts needn't keep it.
    if (autoSize)
        SetSaveSize(false);
    // Without a colour in the options, the alpha stays as it is. A palette colour, applied next,
    // overrides both colour and alpha.
    if (options.color)
        SetAlpha(GetOpacity(*options.color));
    Text::ApplyAppearance();
    AddTextProperties();
    if (options.position)
        SetWindowRect(options.position->m_x, options.position->m_y, GetWidth(), GetHeight());
    // An empty text keeps the window's width and sets just the height; otherwise the label would
    // shrink to a width of 0.
    FitToText(text.IsEmpty());
    GetFrameChangedSignal().Connect(*this, [this] { FitToText(text.IsEmpty()); });
}

Text::~Text() = default;

void Text::AddTextProperties() {
    // Connects after adding, so the initial value doesn't reach the handler. Fields that need it
    // are read explicitly afterwards; the two optional colours aren't, so they stay empty, and
    // nothing is drawn for them, until their property changes.
    const auto add = [this]<typename T>(const char* property, const char* type, T initial, auto onChange) {
        AddProperty<T>(property, type, initial);
        GetPropertyChangedSignal(property).Connect(*this, onChange);
    };
    add("Text", "String", text, [this] { OnTextPropertyChanged(); });
    add("Background Color", "Color", 0u, [this] {
        backgroundColor = ReadColor(*this, "Background Color");
        Invalidate();
    });
    add("Drop Shadow Enabled", "Bool", true, [this] {
        dropShadowEnabled = GetProperty<bool>("Drop Shadow Enabled");
        Refresh();
    });
    dropShadowEnabled = GetProperty<bool>("Drop Shadow Enabled");
    add("Drop Shadow Color", "Color", 0u, [this] {
        dropShadowColor = ReadColor(*this, "Drop Shadow Color");
        Refresh();
    });
    add("Font", "UInt", 0u, [this] {
        const auto id = ReadColor(*this, "Font");
        SetFont(id ? checked_value<unsigned>(*id) : checked_value<unsigned>());
    });
    // The enumeration's names are registered before the property that uses them is added.
    if (GetFrame() && GetFrame()->GetCanvas())
        GetFrame()->GetCanvas()->GetPropertySerializer().RegisterNamedEnumType<HAlignment>("TextHAlignment",
                                                                                           HAlignmentNames);
    add("HAlignment", "TextHAlignment", HAlignment::Left, [this] { ReadHAlignment(); });
    ReadHAlignment();
}

// What changes the text.
void Text::OnTextPropertyChanged() {
    const String changed = GetTextProperty().value_or(String());
    if (changed == text)
        return;
    text = changed;
    FitToText(false);
    Refresh();
}

void Text::SetFont(checked_value<unsigned> newFont) {
    if (newFont == font)
        return;
    font = newFont;
    FitToText(false);
    Refresh();
    fontChanged();
}

// A new colour goes through the property, whose handler copies it to the field that Draw reads.
// The feather has no property and is stored directly.
void Text::SetBackgroundColor(std::optional<unsigned> newColor, unsigned feather) {
    backgroundFeather = feather;
    if (!newColor)
        backgroundColor.reset();
    else if (auto* property = GetProperties().find("Background Color"))
        property->SetValue<unsigned>(*newColor);
    Invalidate();
}

void Text::ReadHAlignment() {
    hAlignment = GetProperty<HAlignment>("HAlignment");
    preRendered.reset();
}

// Runs at construction and again when the palette changes. A name that the palette doesn't have
// leaves colour and alpha alone.
void Text::ApplyAppearance() {
    const auto named = ResolvePaletteColor(colorName);
    if (!named)
        return;
    SetColor(*named);
    SetAlpha(GetOpacity(*named));
}

void Text::Refresh() {
    preRendered.reset();
    Invalidate();
}

// Size.
Font* Text::GetFont() const {
    // Null without a frame or canvas, so callers have to check before they measure or draw.
    return GetFrame() && GetFrame()->GetCanvas() ? GetFrame()->GetCanvas()->GetFont(font) : nullptr;
}

int Text::GetTextWidth() const {
    const Font* used = GetFont();
    return used && !text.IsEmpty() ? used->GetStringWidth(text, GetFrame()->GetScaleFactor()) : 0;
}

// In a window 100 wide, a text of 60 leaves 40: centred it starts at 20, right-aligned at 40. For
// a text wider than the window the result is negative, and its start is cut off.
int Text::GetTextLeft(int textWidth) const {
    const int room = GetWidth() - textWidth;
    if (hAlignment == HAlignment::Left)
        return 0;
    return hAlignment == HAlignment::Center ? room / 2 : room;
}

void Text::FitToText(bool heightOnly) {
    const Font* used = GetFont();
    if (!autoSize || !used)
        return;
    const Size former{GetWidth(), GetHeight()};
    const Size fitting{heightOnly ? former.m_xWidth : GetTextWidth(), used->GetHeight()};
    if (fitting != former) {
        // The edge that the text is aligned to stays.
        const int growth = fitting.m_xWidth - former.m_xWidth;
        // When the width grows from 60 to 100, a centred label moves left by 20 and a
        // right-aligned one by 40.
        int left = GetRect().left;
        const auto alignment = GetProperty<HAlignment>("HAlignment");
        if (alignment != HAlignment::Left)
            left -= alignment == HAlignment::Center ? growth / 2 : growth;
        // SetWindowRect ignores a new size in a fixed dimension, so the locks come off first.
        fixedHeight = false;
        if (!heightOnly)
            fixedWidth = false;
        // SetWindowRect runs hooks and signals that may delete this label. The token tells whether
        // the fields below still exist.
        const auto alive = GetToken();
        SetWindowRect(left, GetRect().top, fitting.m_xWidth, fitting.m_yHeight);
        if (alive.expired())
            return;
    }
    // From here on others can move the label, but their sizes are ignored. With heightOnly the
    // width's lock stays as it was.
    fixedHeight = true;
    if (!heightOnly)
        fixedWidth = true;
}

String Text::TruncateToWidth(const String& whole, int maxWidth) const {
    const Font* used = GetFont();
    if (!used)
        return whole;
    const float scale = GetFrame()->GetScaleFactor();
    if (used->GetStringWidth(whole, scale) < maxWidth)
        return whole;
    // Bypasses the canvas's cache of widths, which all these pieces would fill.
    const auto fits = [&](std::string_view start) {
        // Each piece is measured together with the ellipsis, so the shortened text fits with it.
        return used->MeasureString(String(std::string(start) + ellipsis), scale) <= maxWidth;
    };
    // Not even the ellipsis alone has room.
    if (!fits({}))
        return String("");
    const auto view = whole.GetView();
    return String(std::string(view.substr(0, GetFittingLength(view, fits))) + ellipsis);
}

// Input.
bool Text::OnMouseDown(Point, unsigned) {
    // A handler may delete the label, so nothing of it is touched after the signal.
    clicked();
    return true;
}

bool Text::OnDoubleClick(Point, unsigned) {
    doubleClicked();
    return true;
}

bool Text::OnRightMouseDown(Point point, unsigned flags) {
    // The point arrives relative to the window: (5, 3) in a label at (100, 40) is passed on as
    // (105, 43).
    rightClicked(point + GetPosition(), flags);
    return true;
}

// Painting.
std::optional<unsigned> Text::GetShadowColor() const {
    return dropShadowEnabled ? dropShadowColor : std::nullopt;
}

void Text::Draw(DrawContext& context) {
    if (backgroundColor)
        DrawBackground(context);
    const Font* used = GetFont();
    if (!used || text.IsEmpty())
        return;
    const std::uint8_t opacity = GetEffectiveAlpha();
    if (usePreRenderedText) {
        const float scale = context.GetScaleFactor();
        const Size size = Size{GetWidth(), GetHeight()}.Scaled(scale);
        // Scale and size are compared here; changes of text, font, colour, shadow or alignment
        // have already dropped the bitmap. The opacity is applied while drawing, so the bitmap
        // doesn't depend on it.
        if (!preRendered || preRendered->scale != scale || preRendered->GetSize() != size)
            preRendered = RenderText(scale);
        context.DrawBitmap(*preRendered, GetClientRect(), {}, opacity);
        return;
    }
    const Point start{GetTextLeft(GetTextWidth()), 0};
    // The shadow comes first, since the text is painted over it from the same start.
    if (const auto shadow = GetShadowColor())
        context.DrawString(*used, start, text, *shadow, GetShadowOpacity(opacity));
    context.DrawString(*used, start, text, GetColor(), opacity);
}

void Text::DrawBackground(DrawContext& context) const {
    const auto opacity = GetOpacity(*backgroundColor);
    // The base class's rectangle, so an override of GetClientRect doesn't change the background.
    const Rect whole = Window::GetClientRect();
    const auto ring = GetFrame()->GetScaleFactor() > 1 ? ShapeStyle::Filled : ShapeStyle::Outline;
    const int feather = static_cast<int>(backgroundFeather);
    for (int i = 0; i < feather; ++i) {
        // Ring i takes the middle of its step. With a feather of 4 and an opacity of 200, the
        // rings get 25, 75, 125 and 175 from the edge inwards. A feather of 0 skips the loop and
        // fills the whole rectangle.
        const float part = (static_cast<float>(i) + 0.5f) / static_cast<float>(feather);
        context.DrawRect(whole.Inset(i), ring, *backgroundColor,
                         static_cast<std::uint8_t>(static_cast<float>(opacity) * part + 0.5f));
    }
    context.DrawRect(whole.Inset(feather), ShapeStyle::Filled, *backgroundColor, opacity);
}

// Draw calls it after checking the font, which is used here without another check.
std::shared_ptr<DIBits> Text::RenderText(float scale) const {
    OffscreenMemoryDrawContext context("Pre-rendered Text");
    context.SetSize({GetWidth(), GetHeight()}, scale);
    const Rect whole = Window::GetClientRect();
    context.SetClipRect(whole);
    // White text on black turns the brightness of a pixel into the coverage of the text there,
    // which the loop below reads from one channel.
    context.DrawRect(whole, ShapeStyle::Filled, 0xFF000000, 255);
    context.DrawString(*GetFont(), {GetTextLeft(GetTextWidth()), 0}, text, 0xFFFFFFFF, 255);

    auto bitmap = context.CreateCompatibleBitmap();
    bitmap->hasAlpha = true;
    const unsigned ink = GetColor();
    const auto shadow = GetShadowColor();
    for (int y = 0; y < bitmap->height; ++y) {
        std::uint32_t* const row = bitmap->GetRow(y);
        for (int x = 0; x < bitmap->width; ++x) {
            const std::uint32_t coverage = row[x] >> 16 & 0xFF;
            // Without a shadow the coverage becomes the alpha and the ink keeps its channels:
            // coverage 128 with ink 0xFF3366CC gives 0x803366CC. The ink's own top byte is
            // dropped.
            row[x] = shadow ? Blend(ink, *shadow, static_cast<float>(coverage) / 255)
                            : coverage << 24 | (ink & 0x00FFFFFF);
        }
    }
    return bitmap;
}

} // namespace UI
