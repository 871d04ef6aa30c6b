/*
 * Turns strings into blended pixels with FreeType. The constructor picks a font file, takes its
 * face from the canvas's cache and adds an FT_Size of its own, because other fonts may use the
 * same face. Drawing maps the text to glyphs, some possibly from fallback fonts, measures them,
 * gathers their coverage in one buffer and blends that through a table of strengths. DrawString
 * first asks whether a window around the text caches pictures, and then draws by way of such a
 * picture. The wanted size has to be activated before glyphs or kerning are read from a face.
 */
#include "Canvas/UI/Text/FreeTypeFont.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Graphics/Blit.h"
#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Text/RenderedTextCache.h"
#include "Canvas/UI/Text/SystemFont.h"
#include "Canvas/UI/Text/TextBlend.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_SIZES_H

#include <algorithm>
#include <cmath>
#include <limits>

namespace UI {

namespace {

constexpr unsigned DotsPerInch = 72;

// Rounds 64ths of a pixel to the nearest pixel, halves upwards: 96 (1.5) gives 2, and -96 gives
// -1.
constexpr int ToPixels(FT_Pos position) { return static_cast<int>((position + 32) >> 6); }

// Files with more faces are refused, unless the description says which face to use.
constexpr FT_Long MostFaces = 100;

// How far a text of this height in pixels is from black and white.
float GetSmoothnessForHeight(float pixels) {
    // Grows by 0.05 per whole pixel between two limits: 10 pixels and less give 0.6, 13 give 0.75,
    // 16 and more give 0.9.
    return std::clamp(0.6F + 0.05F * (std::floor(pixels) - 10), 0.6F, 0.9F);
}

// Gives 0 to 255 for both kinds of bitmap. Monochrome rows hold eight pixels in a byte with the
// leftmost in the highest bit, so x = 10 is bit 5 of byte 1.
std::uint8_t GetBitmapValue(const FT_Bitmap& bitmap, unsigned x, unsigned y) {
    const std::uint8_t* row = bitmap.buffer + static_cast<std::ptrdiff_t>(y) * bitmap.pitch;
    if (bitmap.pixel_mode == FT_PIXEL_MODE_MONO)
        return row[x / 8] >> (7 - x % 8) & 1 ? 255 : 0;
    return row[x];
}

} // namespace

// The description is copied before the search for a file, so FindFace has to write what it finds
// to both copies. Each early return but the one for renderer kind 2 leaves the font invalid.
FreeTypeFont::FreeTypeFont(Canvas* owner, FontDescription& given) : canvas(owner), description(given) {
    if (!FindFace(given))
        return;
    // Held to the end of the constructor while SetOwnSize takes the same lock again, so it has to
    // be a lock that its thread can enter twice.
    const auto access = face->Access();
    loadFlags = description.rendererKind == 0 ? FT_LOAD_TARGET_MONO | FT_LOAD_MONOCHROME : FT_LOAD_DEFAULT;
    if (description.forceAutoHint)
        loadFlags |= FT_LOAD_FORCE_AUTOHINT;
    usesKerning = description.kerning && FT_HAS_KERNING((*access));
    if (FT_New_Size(*access, &ownSize)) {
        // Keeps the destructor from freeing a size that was not made.
        ownSize = nullptr;
        return;
    }
    size = description.size;
    if (description.rendererKind == 2) { // which has sizes and metrics of its own
        valid = true;
        return;
    }
    // The scale is still 1 here, which means 72 dots per inch: a point is a pixel, and the metrics
    // read below are those at scale 1.
    if (!SetOwnSize(GetGlyphSize()))
        return;
    const FT_Size_Metrics& metrics = ownSize->metrics;
    // The sum isn't cut to whole pixels here; the added 63/64 takes effect when a later step
    // truncates. An ascender of 640 and a descender of -192, negative because it lies below the
    // baseline, give 10.98 and 3.98, and GetPixelHeight makes 14 of their sum at scale 1.
    ascent = static_cast<float>(metrics.ascender + 63) / 64;
    descent = static_cast<float>(63 - metrics.descender) / 64;
    height = ascent + descent;
    valid = true;
}

FreeTypeFont::~FreeTypeFont() {
    // The size belongs to the face, so it goes first; the shared pointer to the face is released
    // after this body, when the lock has been given back.
    if (ownSize) {
        const auto access = face->Access();
        FT_Done_Size(ownSize);
    }
}

// Tries the system's fonts, then a file by name, then one by the fallback name, and stops at the
// first path. A path that was given skips this search. Null in face and false as the result mean
// that no usable file was found.
bool FreeTypeFont::FindFace(FontDescription& given) {
    std::int32_t index = static_cast<std::int32_t>(given.faceIndex.value_or(0));
    if (given.path.IsEmpty()) {
        if (const auto found = FindSystemFont(given)) {
            String postScriptName;
            given.path = GetSystemFontFileLocation(*found, postScriptName).GetText();
            // An index given by the caller wins over that of the system's font.
            if (!given.faceIndex && !given.path.IsEmpty())
                index = found->faceIndex;
        }
        if (given.path.IsEmpty())
            given.path = FindFontFile(given.name, given.bold, given.italic);
        if (given.path.IsEmpty() && !given.fallbackName.IsEmpty()) {
            given.path = FindFontFile(given.fallbackName, given.bold, given.italic);
            description.styleFloats[0] = std::abs(description.styleFloats[0]);
        }
        if (given.path.IsEmpty())
            return false;
    } else {
        Platform::Graphics::SystemFonts::AddFile(FilePath(given.path).ToPortableNoTrailingSlash().GetBytes());
    }

    FreeTypeFontFaceCache& faces = canvas->GetFreeTypeFaceCache();
    // A file that was found may still fail to open, so the fallback name gets a second chance
    // here, with the same face index. If that finds no file either, the empty path makes GetFace
    // return null.
    face = faces.GetFace(given, index);
    if (!face && !description.fallbackName.IsEmpty()) {
        given.path = FindFontFile(description.fallbackName, given.bold, given.italic);
        face = faces.GetFace(given, index);
        description.styleFloats[0] = std::abs(description.styleFloats[0]);
    }
    description.path = given.path;
    // An index that came from the system's fonts doesn't count as given, so such a file is still
    // refused when it has more than 100 faces.
    if (face && !given.faceIndex && (*face->Access())->num_faces > MostFaces)
        face.reset();
    return face != nullptr;
}

FreeTypeFont::GlyphSize FreeTypeFont::GetGlyphSize() const {
    const auto resolution = static_cast<unsigned>(std::clamp(scale, 0.0F, 100.0F) * DotsPerInch);
    return {std::lround(size * 64), resolution ? resolution : DotsPerInch, loadFlags};
}

// Makes the shared face use this font's size. The result must be checked before glyphs are loaded,
// as the face could otherwise still have the size of another font.
bool FreeTypeFont::SetOwnSize(const GlyphSize& newSize) {
    const auto access = face->Access();
    // Activation comes before the shortcut below: even with unchanged numbers, another font of
    // this face may have activated its own size since.
    if (!ownSize || FT_Activate_Size(ownSize))
        return false;
    // The load flags are left out because they affect loading a glyph, not the size of the face.
    if (appliedSize.characterSize == newSize.characterSize && appliedSize.resolution == newSize.resolution)
        return true;
    appliedSize = newSize;
    return FT_Set_Char_Size(*access, newSize.characterSize, newSize.characterSize, newSize.resolution,
                            newSize.resolution) == 0;
}

void FreeTypeFont::ApplySize() { SetOwnSize(GetGlyphSize()); }

// Makes one entry for each UTF-16 unit before the first zero, so positions in the list match those
// in the text. The entries hold plain pointers to fonts and don't keep fallback fonts alive.
void FreeTypeFont::MapCharsToGlyphs(const Text& text, GlyphRefs& refs) {
    refs.clear();
    for (const char16_t unit : text) {
        if (!unit)
            break;
        GlyphRef ref{FT_Get_Char_Index(*face->Access(), unit), this};
        // The first of three fallback fonts that has the character wins. If none has it, the entry
        // stays with index 0, and measuring and drawing pass over it.
        for (unsigned i = 0; !ref.index && i < 3; ++i) {
            const Font* const fallback = canvas->GetFallbackFontFaces(i);
            FreeTypeFont* const font = fallback ? fallback->GetFreeTypeFont() : nullptr;
            const std::uint32_t index = font ? FT_Get_Char_Index(*font->face->Access(), unit) : 0;
            if (index)
                ref = {index, font};
        }
        refs.push_back(ref);
    }
}

// Called on the font that has the glyph, with the size and flags of the font that asks, so a
// fallback font can hold glyphs at sizes it doesn't use itself. A failed load stays in the map
// with isLoaded false and isn't tried again. References remain good while more glyphs are added,
// as an unordered_map doesn't move its elements.
const FreeTypeFont::Glyph& FreeTypeFont::GetGlyph(std::uint32_t index, const GlyphSize& glyphSize) {
    const auto [found, isNew] = glyphs[glyphSize].try_emplace(index);
    Glyph& glyph = found->second;
    if (!isNew || !SetOwnSize(glyphSize) || FT_Load_Glyph(face->GetUnlocked(), index, glyphSize.loadFlags))
        return glyph;
    const FT_GlyphSlot slot = face->GetUnlocked()->glyph;
    glyph.isLoaded = true;
    glyph.advance = ToPixels(slot->advance.x);
    glyph.advanceY = ToPixels(slot->advance.y);
    if (slot->format == FT_GLYPH_FORMAT_OUTLINE) {
        FT_BBox ink;
        FT_Outline_Get_CBox(&slot->outline, &ink);
        // Widens the box to whole pixels, the left edge down and the right edge up: 70 to 650 in
        // 64ths becomes 1 to 11.
        glyph.inkLeft = static_cast<int>(ink.xMin >> 6);
        glyph.inkRight = static_cast<int>((ink.xMax + 63) >> 6);
    } else {
        // Bitmaps that come ready from the font are measured in whole pixels already.
        glyph.inkLeft = slot->bitmap_left;
        glyph.inkRight = slot->bitmap_left + static_cast<int>(slot->bitmap.width);
    }
    return glyph;
}

// Adds the pixels to a glyph when it is first drawn; measuring alone doesn't pay for them.
// GetGlyph makes the entry, which is then fetched again to be changed. If either of the first two
// renderings fails, isLoaded is cleared, and RenderGlyphs gives up on the text.
const FreeTypeFont::Glyph& FreeTypeFont::GetRenderedGlyph(std::uint32_t index, const GlyphSize& glyphSize) {
    GetGlyph(index, glyphSize);
    Glyph& glyph = glyphs[glyphSize][index];
    if (!glyph.isLoaded || glyph.isRendered)
        return glyph;
    glyph.isRendered = true;

    // Rendering changes the glyph, so each way of rendering has to load it again.
    const FT_Face from = face->GetUnlocked();
    const auto render = [&](FT_Render_Mode mode) {
        return SetOwnSize(glyphSize) && !FT_Load_Glyph(from, index, glyphSize.loadFlags) &&
               !FT_Render_Glyph(from->glyph, mode);
    };
    const auto getBox = [&] {
        const FT_GlyphSlot slot = from->glyph;
        const int width = static_cast<int>(slot->bitmap.width), rows = static_cast<int>(slot->bitmap.rows);
        // FreeType counts bitmap_top upwards from the baseline, the box counts downwards: a top of
        // 9 with 12 rows gives rows -9 to 2, both included.
        return Rect::At(slot->bitmap_left, -slot->bitmap_top, width, rows);
    };
    // The bitmap may be smaller than the common box, so it is placed by its offset from that box.
    // Pixels outside it keep the zero from resize.
    const auto copy = [&](std::vector<std::uint8_t>& values) {
        const Rect box = getBox();
        for (int y = box.top; y <= box.bottom; ++y)
            for (int x = box.left; x <= box.right; ++x)
                values[std::size_t(y - glyph.box.top) * glyph.box.GetWidth() + (x - glyph.box.left)] =
                    GetBitmapValue(from->glyph->bitmap, static_cast<unsigned>(x - box.left),
                                   static_cast<unsigned>(y - box.top));
    };
    // The glyph slot holds one bitmap at a time, and both boxes must be known before anything is
    // copied. Hence three renderings: black and white for its box, grey for its box and pixels,
    // then black and white again for its pixels.
    if (!render(FT_RENDER_MODE_MONO)) {
        glyph.isLoaded = false;
        return glyph;
    }
    const Rect monoBox = getBox();
    if (!render(FT_RENDER_MODE_NORMAL)) {
        glyph.isLoaded = false;
        return glyph;
    }
    const Rect smoothBox = getBox();
    glyph.box = monoBox.IsEmpty() ? smoothBox : smoothBox.IsEmpty() ? monoBox : smoothBox.United(monoBox);
    // A space ends here: it counts as loaded and moves the pen, but its pixel lists stay empty.
    if (glyph.box.IsEmpty())
        return glyph;
    const std::size_t count = std::size_t(glyph.box.GetWidth()) * glyph.box.GetHeight();
    glyph.smooth.resize(count);
    glyph.mono.resize(count);
    copy(glyph.smooth);
    if (render(FT_RENDER_MODE_MONO))
        copy(glyph.mono);
    return glyph;
}

// Gives the whole pixels to add between two neighbours. Glyph indices mean something within one
// face alone, so neighbours from different faces get 0; two font objects that share a face still
// kern.
int FreeTypeFont::GetKerning(const GlyphRefs& refs, std::size_t position, std::uint32_t previous) {
    if (!usesKerning || !position || refs[position - 1].font->face != refs[position].font->face)
        return 0;
    FreeTypeFont& font = *refs[position].font;
    FT_Vector distance{};
    // The size is set through the font that has the glyph, but with the numbers of the font that
    // asks, so the distance fits the glyphs drawn.
    if (!font.SetOwnSize(GetGlyphSize()) ||
        FT_Get_Kerning(font.face->GetUnlocked(), previous, refs[position].index, FT_KERNING_DEFAULT,
                       &distance))
        return 0;
    return ToPixels(distance.x);
}

// A list filled here can be handed on to DrawText, which saves looking up the characters twice. A
// list that isn't empty must belong to this same text.
std::uint32_t FreeTypeFont::MeasureString(const String& text, GlyphRefs& refs) {
    const Text units = text.ToUTF16();
    if (refs.empty())
        MapCharsToGlyphs(units, refs);
    return MeasureGlyphs(units, refs);
}

// Measures from the left edge of the first ink to the right edge of the last. If the first glyph
// has inkLeft 1 and advance 8, and the second has inkRight 8, the width runs -1, 7 and ends at 15.
std::uint32_t FreeTypeFont::MeasureGlyphs(const Text& text, const GlyphRefs& refs) {
    if (text.empty())
        return 1;
    const GlyphSize glyphSize = GetGlyphSize();
    int width = 0, advance = 0, inkRight = 0;
    std::uint32_t previous = 0;
    for (std::size_t i = 0; i < refs.size(); ++i) {
        if (!refs[i].index)
            continue;
        width += GetKerning(refs, i, previous);
        const Glyph& glyph = refs[i].font->GetGlyph(refs[i].index, glyphSize);
        if (glyph.isLoaded) {
            // An advance is added when the next glyph comes, so the last one counts with its ink
            // instead. Taking off the first inkLeft must match the shift of the pen in
            // RenderGlyphs.
            width += i ? advance : -glyph.inkLeft;
            advance = glyph.advance;
            inkRight = glyph.inkRight;
        }
        previous = refs[i].index;
    }
    return static_cast<std::uint32_t>(std::max(width + inkRight, 0));
}

// Runs from 1.3 for black on white through 1 for no contrast to 0.7 for white on black. Coverage
// lies between 0 and 1, so an exponent below 1 strengthens it: 0.5 becomes about 0.62 at 0.7.
float FreeTypeFont::GetGammaForContrast(int contrast) const {
    return 1 - 0.3F * static_cast<float>(contrast) / 255;
}

float FreeTypeFont::GetSmoothness() const {
    if (description.antialias == 0)
        return 0;
    if (description.rendererKind == 1 || description.rendererKind == 3)
        return 1;
    return GetSmoothnessForHeight(size * scale);
}

Rect FreeTypeFont::DrawString(Point point, const String& text, std::uint32_t color, std::uint8_t alpha,
                              const Rect& clip, Native::DIBSection& buffer, const TextAlignment& alignment) {
    // The scale may have changed since the last text, and ascent and height are used below.
    ApplySize();
    const auto& drawing = canvas->GetDrawingStack();
    if (!drawing.empty())
        if (const Window* const window = canvas->GetRenderedTextCache().FindCachingWindow(drawing.back())) {
            DrawCached(window, point, text, color, alpha, clip, buffer, alignment);
            return {};
        }
    GlyphRefs refs;
    return DrawText(point, text, color, alpha, clip,
                    {buffer.GetPixels(), buffer.GetSize(), buffer.GetStride(), buffer.IsPremultiplied()},
                    alignment, refs);
}

// Draws the text once at full opacity into a picture of its own and applies the alpha when that is
// blended. This is why the key has no alpha, and one picture serves a text while it fades.
void FreeTypeFont::DrawCached(const Window* window, Point point, const String& text, std::uint32_t color,
                              std::uint8_t alpha, const Rect& clip, Native::DIBSection& buffer,
                              const TextAlignment& alignment) {
    RenderedTextCache& cache = canvas->GetRenderedTextCache();
    RenderedTextCache::Key key{description, scale, text, color};
    auto picture = cache.Find(window, key);
    if (!picture) {
        GlyphRefs refs;
        const Size extent{static_cast<int>(MeasureString(text, refs)), GetPixelHeight()};
        if (extent.IsEmpty())
            return;
        picture = DIBits::Create(extent, 0);
        picture->hasAlpha = true;
        // Reuses the glyphs that measuring found. The picture starts as zeros, so the gamma
        // doesn't depend on what lies behind the window's text.
        DrawText({}, text, color, 255, Rect::At({}, extent), {picture->pixels.get(), extent, picture->stride},
                 {}, refs);
        cache.Insert(window, std::move(key), picture);
    }
    const Size extent = picture->GetSize();
    Blit::BlendBitmapToPixelBuffer(*picture, Rect::At({}, extent), buffer,
                                   PlaceText(point, extent, alignment, scale), alpha, &clip);
}

Rect FreeTypeFont::DrawText(Point point, const String& text, std::uint32_t color, std::uint8_t alpha,
                            const Rect& clip, const Target& target, const TextAlignment& alignment,
                            GlyphRefs& refs) {
    const Text units = text.ToUTF16();
    // A single unit is just the closing zero, so there is nothing to draw.
    if (units.size() < 2 || !target.pixels)
        return {};
    if (refs.empty())
        MapCharsToGlyphs(units, refs);
    const Size extent{static_cast<int>(MeasureGlyphs(units, refs)), GetPixelHeight()};
    const Rect textBox = Rect::At(PlaceText(point, extent, alignment, scale), extent);
    // What is drawn and measured below stays inside this box, which keeps the pixel accesses
    // within the target.
    const Rect box = textBox.Intersected(clip).Intersected(Rect::At({}, target.size));
    if (box.IsEmpty())
        return {};

    // Light text on a dark background gets fuller, dark text on a light one finer.
    std::uint64_t brightness = 0;
    // Averages the background with weights 1 for blue, 3 for green and 2 for red, hence the
    // division by 6 below: pure green gives 127. Each row is summed in 32 bits and added to a
    // 64-bit total, so tall boxes don't overflow it.
    for (int y = box.top; y <= box.bottom; ++y) {
        const std::uint32_t* const row = target.pixels + static_cast<std::ptrdiff_t>(y) * target.stride;
        std::uint32_t sum = 0;
        for (int x = box.left; x <= box.right; ++x)
            sum += (row[x] & 255) + 3 * (row[x] >> 8 & 255) + 2 * (row[x] >> 16 & 255);
        brightness += sum;
    }
    const auto pixelCount =
        static_cast<std::uint64_t>(box.GetWidth()) * static_cast<std::uint64_t>(box.GetHeight());
    // A measured 0 counts as 64, which covers the empty pictures of DrawCached. White text then
    // has a contrast of 191 and a gamma of about 0.78.
    const int measured = static_cast<int>(brightness / (pixelCount * 6)), ground = measured ? measured : 64;
    const auto textBrightness =
        static_cast<int>(std::max({color >> 16 & 255, color >> 8 & 255, color & 255}));

    // The pen is relative to the clipped box: text at 5 with a clip that begins at 20 starts at
    // -15. The baseline can be negative for the same reason, so it is floored, as a cast would
    // round it towards zero. The run refers to units and refs, which must outlive it.
    Run run{units,
            refs,
            extent.m_xWidth,
            textBox.left - box.left,
            static_cast<int>(std::floor(static_cast<float>(textBox.top - box.top) + ascent * scale)),
            box,
            clip,
            color,
            GetGammaForContrast(textBrightness - ground),
            static_cast<float>(alpha) / 255};
    if (!RenderGlyphs(run, target))
        return {};
    if (description.underline)
        DrawUnderline(run, target);
    return textBox;
}

void FreeTypeFont::DrawUnderline(const Run& run, const Target& target) const {
    // The line lies one row below the baseline, or on it if the scaled descent is less than a
    // pixel.
    const int depth = static_cast<int>(descent * scale), row = run.baseline + (depth < 2 ? depth : 1);
    if (row < 0 || row >= run.box.GetHeight())
        return;
    const auto strongest =
        static_cast<unsigned>(std::lrintf(run.opacity * static_cast<float>(run.color >> 24)));
    std::uint32_t* const pixels =
        target.pixels + static_cast<std::ptrdiff_t>(run.box.top + row) * target.stride + run.box.left;
    const int end = std::min(run.penX + run.width, run.box.GetWidth());
    for (int x = std::max(run.penX, 0); x < end; ++x)
        pixels[x] = BlendText(pixels[x], run.color, strongest, target.premultiplied);
}

// Gathers all glyphs before it touches the target, so a pixel where letters overlap is blended
// once, and a glyph that fails leaves the target unchanged.
bool FreeTypeFont::RenderGlyphs(Run& run, const Target& target) {
    const GlyphSize glyphSize = GetGlyphSize();
    const int width = run.box.GetWidth(), rows = run.box.GetHeight();
    const std::size_t count = std::size_t(width) * rows;
    coverage.assign(count, 0);
    const GlyphRefs& refs = run.refs;
    // Puts the first ink at the left edge of the text box, as MeasureGlyphs assumes.
    if (!refs.empty() && refs[0].index)
        run.penX -= refs[0].font->GetGlyph(refs[0].index, glyphSize).inkLeft;

    int x = run.penX, y = run.baseline;
    std::uint32_t previous = 0;
    for (std::size_t i = 0; i < refs.size(); ++i) {
        if (!refs[i].index)
            continue;
        x += GetKerning(refs, i, previous);
        previous = refs[i].index;
        const Glyph& glyph = refs[i].font->GetRenderedGlyph(refs[i].index, glyphSize);
        if (!glyph.isLoaded)
            return false;
        const Rect ink = glyph.box.Moved({x, y});
        const Rect visible = ink.Intersected({0, width - 1, 0, rows - 1});
        for (int row = visible.top; row <= visible.bottom; ++row) {
            // This may wrap below zero, and adding the column wraps it back: with ink.left 12, the
            // first row starts at -12, and column 12 reads element 0.
            const std::size_t from = std::size_t(row - ink.top) * ink.GetWidth() - ink.left;
            std::uint16_t* const to = &coverage[std::size_t(row) * width];
            for (int column = visible.left; column <= visible.right; ++column) {
                // Where glyphs overlap, the stronger grey wins and black stays black; adding them
                // could spill from the low byte into bit 8.
                const std::uint16_t smooth =
                    std::max<std::uint16_t>(to[column] & 255, glyph.smooth[from + column]);
                to[column] = static_cast<std::uint16_t>((to[column] & 256) |
                                                        (glyph.mono[from + column] ? 256 : 0) | smooth);
            }
        }
        x += glyph.advance;
        y += glyph.advanceY;
    }

    strength.Prepare(run.gamma, GetSmoothness());
    for (int row = 0; row < rows; ++row) {
        std::uint32_t* const pixels =
            target.pixels + static_cast<std::ptrdiff_t>(run.box.top + row) * target.stride + run.box.left;
        const std::uint16_t* const from = &coverage[std::size_t(row) * width];
        for (int column = 0; column < width; ++column)
            if (from[column]) {
                const auto opacity = static_cast<float>(strength.Get(from[column])) * run.opacity;
                pixels[column] = BlendText(pixels[column], run.color,
                                           static_cast<unsigned>(std::lrintf(opacity)), target.premultiplied);
            }
    }
    return true;
}

// Empties the table when its inputs change, so texts with equal gamma and smoothness share
// results. The array starts without values; the initial smoothness of -1, which GetSmoothness
// doesn't return, makes the first call fill it.
void FreeTypeFont::Strength::Prepare(float newGamma, float newSmoothness) {
    if (newGamma == gamma && newSmoothness == smoothness)
        return;
    gamma = newGamma;
    smoothness = newSmoothness;
    values.fill(Unknown);
}

// Computes an entry at its first use; results end at 255 and can't be mistaken for Unknown. Grey
// 128 on a black pixel at smoothness 0.6 mixes to 178.8, which gives 179 at gamma 1 and 199 at
// gamma 0.7. Without the black bit it mixes to 76.8.
unsigned FreeTypeFont::Strength::Get(std::uint16_t coverage) {
    std::uint16_t& value = values[coverage];
    if (value == Unknown) {
        const float smooth = coverage & 255, mono = coverage & 256 ? 255 : 0;
        const float mixed = ((smooth - mono) * smoothness + mono) / 255;
        value = static_cast<std::uint16_t>(std::lrintf(std::pow(mixed, gamma) * 255));
    }
    return value;
}

} // namespace UI
