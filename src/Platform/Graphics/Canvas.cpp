#include "Platform/Graphics/Canvas.h"

#include "Platform/Base/Text.h"
#include "Platform/Graphics/Blend.h"
#include "Platform/Graphics/CairoPointers.h"
#include "Platform/Graphics/GlyphCache.h"

#include <cmath>
#include <numbers>

namespace Platform::Graphics {

namespace {

// Farther away, cairo's coordinates would come round to the other side.
constexpr float Farthest = 1e6F;

Point Limit(Point point) {
    return {std::clamp(point.x, -Farthest, Farthest), std::clamp(point.y, -Farthest, Farthest)};
}

Rect Limit(const Rect& rect) {
    const Point start = Limit(Point{rect.left, rect.top}), end = Limit(Point{rect.right, rect.bottom});
    return {start.x, start.y, end.x, end.y};
}

bool IsFinite(Point point) { return std::isfinite(point.x) && std::isfinite(point.y); }

bool IsFinite(const Rect& rect) {
    return IsFinite(Point{rect.left, rect.top}) && IsFinite(Point{rect.right, rect.bottom});
}

bool IsWhole(double value) { return std::abs(value - std::round(value)) < 1.0 / 512; }

int ToPixel(double value) {
    return static_cast<int>(std::floor(std::clamp<double>(value, -Farthest, Farthest) + 0.5));
}

double GetDeterminant(const Matrix& matrix) { return matrix.xx * matrix.yy - matrix.xy * matrix.yx; }

cairo_matrix_t ToCairo(const Matrix& matrix) {
    return {matrix.xx, matrix.yx, matrix.xy, matrix.yy, matrix.x0, matrix.y0};
}

// First the second, then the first.
Matrix Concatenate(const Matrix& a, const Matrix& b) {
    return {a.xx * b.xx + a.xy * b.yx, a.yx * b.xx + a.yy * b.yx,        a.xx * b.xy + a.xy * b.yy,
            a.yx * b.xy + a.yy * b.yy, a.xx * b.x0 + a.xy * b.y0 + a.x0, a.yx * b.x0 + a.yy * b.y0 + a.y0};
}

void SetSource(cairo_t* context, const Paint& paint) {
    const auto channel = [](Color color, int shift) { return (color >> shift & 255) / 255.0; };
    const double alpha = channel(paint.color, 24);
    if (!paint.gradient || paint.gradient->colors.empty()) {
        cairo_set_source_rgba(context, channel(paint.color, 16), channel(paint.color, 8),
                              channel(paint.color, 0), alpha);
        return;
    }
    const LinearGradient& gradient = *paint.gradient;
    const Point start = Limit(gradient.start), end = Limit(gradient.end);
    const PatternPointer pattern(cairo_pattern_create_linear(start.x, start.y, end.x, end.y));
    const std::size_t count = gradient.colors.size();
    for (std::size_t i = 0; i < count; ++i) {
        const double even = count > 1 ? double(i) / double(count - 1) : 0;
        const Color color = gradient.colors[i];
        cairo_pattern_add_color_stop_rgba(
            pattern.get(), i < gradient.positions.size() ? gradient.positions[i] : even, channel(color, 16),
            channel(color, 8), channel(color, 0), channel(color, 24) * alpha);
    }
    cairo_pattern_set_extend(pattern.get(), CAIRO_EXTEND_PAD);
    cairo_set_source(context, pattern.get());
}

void SetDashes(cairo_t* context, const std::vector<float>& dashes) {
    double total = 0;
    bool isValid = !dashes.empty() && dashes.size() % 2 == 0;
    for (const float dash : dashes) {
        isValid &= dash >= 0;
        total += dash;
    }
    if (!isValid || !(total > 0) || !std::isfinite(total)) {
        cairo_set_dash(context, nullptr, 0, 0);
        return;
    }
    const std::vector<double> lengths(dashes.begin(), dashes.end());
    cairo_set_dash(context, lengths.data(), static_cast<int>(lengths.size()), 0);
}

std::uint32_t ApplyTint(std::uint32_t pixel, const Tint& tint) {
    const auto multiply = [&](int shift, float factor) {
        const float value = static_cast<float>(pixel >> shift & 255) * factor + 0.5F;
        return static_cast<std::uint32_t>(std::clamp(value, 0.0F, static_cast<float>(pixel >> 24))) << shift;
    };
    return (pixel & 0xFF000000) | multiply(16, tint.red) | multiply(8, tint.green) | multiply(0, tint.blue);
}

} // namespace

Canvas::Canvas(const Pixels& target) : pixels(target) {
    state.clip.bounds = {0, 0, target.data ? target.width : 0, target.data ? target.height : 0};
}

Canvas::~Canvas() {
    if (context)
        cairo_destroy(context);
}

void Canvas::Save() { saved.push_back(state); }

void Canvas::Restore() {
    if (saved.empty())
        return;
    state = std::move(saved.back());
    saved.pop_back();
}

void Canvas::Translate(float x, float y) { state.matrix = Concatenate(state.matrix, {1, 0, 0, 1, x, y}); }

void Canvas::Scale(float x, float y) { state.matrix = Concatenate(state.matrix, {x, 0, 0, y, 0, 0}); }

void Canvas::Rotate(float degrees) {
    const double angle = std::remainder(double(degrees), 360.0) * std::numbers::pi / 180;
    const double quarters = degrees / 90.0;
    // Quarter turns are exact, so that upright things stay sharp.
    const bool isQuarter = quarters == std::round(quarters);
    const double sine = isQuarter ? std::round(std::sin(angle)) : std::sin(angle);
    const double cosine = isQuarter ? std::round(std::cos(angle)) : std::cos(angle);
    state.matrix = Concatenate(state.matrix, {cosine, sine, -sine, cosine, 0, 0});
}

void Canvas::Rotate(float degrees, Point centre) {
    Translate(centre.x, centre.y);
    Rotate(degrees);
    Translate(-centre.x, -centre.y);
}

PixelRect Canvas::Snap(const Rect& rect) const {
    const Matrix& matrix = state.matrix;
    return {ToPixel(matrix.xx * rect.left + matrix.x0), ToPixel(matrix.yy * rect.top + matrix.y0),
            ToPixel(matrix.xx * rect.right + matrix.x0), ToPixel(matrix.yy * rect.bottom + matrix.y0)};
}

void Canvas::ClipRect(const Rect& rect) {
    Clip& clip = state.clip;
    if (!IsFinite(rect)) {
        clip.bounds = {};
        return;
    }
    const Rect limited = Limit(rect);
    if (state.matrix.IsUpright()) {
        clip.bounds = clip.bounds.Intersected(Snap(limited));
        return;
    }
    const Matrix& matrix = state.matrix;
    const Clip::Quad quad{matrix.Map({limited.left, limited.top}), matrix.Map({limited.right, limited.top}),
                          matrix.Map({limited.right, limited.bottom}),
                          matrix.Map({limited.left, limited.bottom})};
    const auto [left, right] = std::minmax({quad[0].x, quad[1].x, quad[2].x, quad[3].x});
    const auto [top, bottom] = std::minmax({quad[0].y, quad[1].y, quad[2].y, quad[3].y});
    clip.bounds = clip.bounds.Intersected({ToPixel(left), ToPixel(top), ToPixel(right), ToPixel(bottom)});
    const bool isQuarterTurn = matrix.xx == 0 && matrix.yy == 0;
    const bool isMirrored = matrix.xy == 0 && matrix.yx == 0;
    if (!isQuarterTurn && !isMirrored)
        clip.quads.push_back(quad);
}

bool Canvas::IsVisible(const Paint& paint) const {
    const double determinant = GetDeterminant(state.matrix);
    return !state.clip.bounds.IsEmpty() && paint.color >> 24 && determinant != 0 &&
           std::isfinite(determinant) && std::isfinite(state.matrix.x0) && std::isfinite(state.matrix.y0);
}

_cairo* Canvas::GetContext() {
    const bool isNew = !context;
    if (isNew)
        context = cairo_create(MakeSurface({pixels.data, pixels.width, pixels.height, pixels.stride}).get());
    if (isNew || !(appliedClip == state.clip)) {
        cairo_identity_matrix(context);
        cairo_reset_clip(context);
        const PixelRect& bounds = state.clip.bounds;
        cairo_new_path(context);
        cairo_rectangle(context, bounds.left, bounds.top, bounds.GetWidth(), bounds.GetHeight());
        cairo_clip(context);
        cairo_set_antialias(context, CAIRO_ANTIALIAS_NONE);
        for (const Clip::Quad& quad : state.clip.quads) {
            for (const Point corner : quad)
                cairo_line_to(context, corner.x, corner.y);
            cairo_clip(context);
        }
        appliedClip = state.clip;
    }
    const cairo_matrix_t matrix = ToCairo(state.matrix);
    cairo_set_matrix(context, &matrix);
    cairo_new_path(context);
    return context;
}

void Canvas::Clear(Color color) {
    const PixelRect& area = state.clip.bounds;
    if (area.IsEmpty())
        return;
    if (!state.clip.IsRect()) {
        cairo_t* const cairo = GetContext();
        cairo_set_operator(cairo, CAIRO_OPERATOR_SOURCE);
        SetSource(cairo, {.color = color});
        cairo_paint(cairo);
        return;
    }
    for (int y = area.top; y < area.bottom; ++y)
        std::fill_n(pixels.GetRow(y) + area.left, area.GetWidth(), Premultiply(color));
}

void Canvas::DrawShape(const Paint& paint, Paint::Style style) {
    cairo_set_operator(context, CAIRO_OPERATOR_OVER);
    cairo_set_antialias(context, paint.antiAlias ? CAIRO_ANTIALIAS_GOOD : CAIRO_ANTIALIAS_NONE);
    SetSource(context, paint);
    if (style == Paint::Style::Fill) {
        cairo_fill(context);
        return;
    }
    const bool isHairline = !(paint.strokeWidth > 0);
    cairo_set_line_width(context, isHairline ? 1 / std::sqrt(std::abs(GetDeterminant(state.matrix)))
                                             : std::min(paint.strokeWidth, Farthest));
    cairo_set_line_cap(context, paint.cap == Paint::Cap::Round ? CAIRO_LINE_CAP_ROUND : CAIRO_LINE_CAP_BUTT);
    cairo_set_miter_limit(context, 4);
    SetDashes(context, paint.dashes);
    cairo_stroke(context);
}

void Canvas::DrawRect(const Rect& rect, const Paint& paint) {
    if (!IsVisible(paint) || !IsFinite(rect))
        return;
    const Rect limited = Limit(rect.Normalised());
    const Matrix& matrix = state.matrix;
    const bool isSharp =
        !paint.antiAlias ||
        (IsWhole(matrix.xx * limited.left + matrix.x0) && IsWhole(matrix.xx * limited.right + matrix.x0) &&
         IsWhole(matrix.yy * limited.top + matrix.y0) && IsWhole(matrix.yy * limited.bottom + matrix.y0));
    if (paint.style == Paint::Style::Fill && !paint.gradient && isSharp && matrix.IsUpright() &&
        state.clip.IsRect()) {
        const PixelRect area = Snap(limited).Intersected(state.clip.bounds);
        const std::uint32_t color = Premultiply(paint.color);
        for (int y = area.top; y < area.bottom; ++y) {
            std::uint32_t* const row = pixels.GetRow(y);
            if (color >> 24 == 255)
                std::fill(row + area.left, row + std::max(area.left, area.right), color);
            else
                for (int x = area.left; x < area.right; ++x)
                    row[x] = BlendOver(color, row[x]);
        }
        return;
    }
    cairo_rectangle(GetContext(), limited.left, limited.top, limited.GetWidth(), limited.GetHeight());
    DrawShape(paint, paint.style);
}

void Canvas::AddRoundedRect(Rect rect, const std::array<Point, 4>& radii) {
    // How far the handles of a quarter circle's curve lie from its corner.
    constexpr float rest = 1 - 0.5522847F;
    const auto [a, b, c, d] = radii;
    const auto [left, top, right, bottom] = rect;
    cairo_move_to(context, left + a.x, top);
    cairo_line_to(context, right - b.x, top);
    cairo_curve_to(context, right - b.x * rest, top, right, top + b.y * rest, right, top + b.y);
    cairo_line_to(context, right, bottom - c.y);
    cairo_curve_to(context, right, bottom - c.y * rest, right - c.x * rest, bottom, right - c.x, bottom);
    cairo_line_to(context, left + d.x, bottom);
    cairo_curve_to(context, left + d.x * rest, bottom, left, bottom - d.y * rest, left, bottom - d.y);
    cairo_line_to(context, left, top + a.y);
    cairo_curve_to(context, left, top + a.y * rest, left + a.x * rest, top, left + a.x, top);
    cairo_close_path(context);
}

void Canvas::DrawRoundedRect(const Rect& rect, float radius, const Paint& paint) {
    DrawRoundedRect(rect, {radius, radius, radius, radius}, paint);
}

void Canvas::DrawRoundedRect(const Rect& rect, const CornerRadii& radii, const Paint& paint) {
    if (!IsVisible(paint) || !IsFinite(rect))
        return;
    const Rect limited = Limit(rect.Normalised());
    std::array<Point, 4> corners;
    for (std::size_t i = 0; i < 4; ++i) {
        const float radius = radii[i] > 0 ? std::min(radii[i], Farthest) : 0; // square when it isn't a number
        corners[i] = {radius, radius};
    }
    if (corners == std::array<Point, 4>{}) {
        DrawRect(rect, paint);
        return;
    }
    // Corners that don't fit beside each other all shrink in proportion.
    float fit = 1;
    const auto [a, b, c, d] = corners;
    for (const auto& [length, taken] : {std::pair{limited.GetWidth(), std::max(a.x + b.x, c.x + d.x)},
                                        std::pair{limited.GetHeight(), std::max(a.y + d.y, b.y + c.y)}})
        if (taken > length)
            fit = std::min(fit, length / taken);
    for (Point& corner : corners)
        corner = {corner.x * fit, corner.y * fit};
    GetContext();
    AddRoundedRect(limited, corners);
    DrawShape(paint, paint.style);
}

void Canvas::DrawOval(const Rect& rect, const Paint& paint) {
    if (!IsVisible(paint) || !IsFinite(rect))
        return;
    const Rect limited = Limit(rect.Normalised());
    const Point radius{limited.GetWidth() / 2, limited.GetHeight() / 2};
    GetContext();
    AddRoundedRect(limited, {radius, radius, radius, radius});
    DrawShape(paint, paint.style);
}

void Canvas::DrawPoint(Point point, const Paint& paint) {
    const float hairline = 1 / static_cast<float>(std::sqrt(std::abs(GetDeterminant(state.matrix))));
    const float radius = (paint.strokeWidth > 0 ? paint.strokeWidth : hairline) / 2;
    const Rect dot{point.x - radius, point.y - radius, point.x + radius, point.y + radius};
    Paint filled = paint;
    filled.style = Paint::Style::Fill;
    if (paint.cap == Paint::Cap::Round)
        DrawOval(dot, filled);
    else
        DrawRect(dot, filled);
}

void Canvas::DrawLine(Point start, Point end, const Paint& paint) {
    if (!IsVisible(paint) || !IsFinite(start) || !IsFinite(end))
        return;
    const Point from = Limit(start), to = Limit(end);
    cairo_move_to(GetContext(), from.x, from.y);
    cairo_line_to(context, to.x, to.y);
    DrawShape(paint, Paint::Style::Stroke);
}

void Canvas::AddPath(const Path& path) {
    const auto points = path.GetPoints();
    std::size_t next = 0;
    for (const Path::Verb verb : path.GetVerbs()) {
        if (verb == Path::Verb::Close) {
            cairo_close_path(context);
            continue;
        }
        const std::size_t count = verb == Path::Verb::Cubic ? 3 : 1;
        const auto used = points.subspan(next, count);
        next += count;
        if (!std::all_of(used.begin(), used.end(), [](Point point) { return IsFinite(point); }))
            continue;
        const Point first = Limit(used[0]);
        if (verb == Path::Verb::Move) {
            cairo_move_to(context, first.x, first.y);
        } else if (verb == Path::Verb::Line) {
            cairo_line_to(context, first.x, first.y);
        } else {
            const Point second = Limit(used[1]), end = Limit(used[2]);
            cairo_curve_to(context, first.x, first.y, second.x, second.y, end.x, end.y);
        }
    }
}

void Canvas::DrawPath(const Path& path, const Paint& paint) {
    if (!IsVisible(paint) || path.IsEmpty())
        return;
    GetContext();
    AddPath(path);
    DrawShape(paint, paint.style);
}

void Canvas::DrawImage(const ImagePointer& image, Point point, const Paint& paint) {
    if (!image)
        return;
    const auto width = static_cast<float>(image->GetWidth()), height = static_cast<float>(image->GetHeight());
    DrawImage(image, {0, 0, width, height}, Rect::FromXYWH(point.x, point.y, width, height), paint);
}

void Canvas::DrawImage(const ImagePointer& image, const Rect& source, const Rect& target,
                       const Paint& paint) {
    if (!image || !IsVisible(paint) || !IsFinite(source) || !IsFinite(target) || source.IsEmpty())
        return;
    // What lies beside the image takes its share of the target, but shows nothing.
    const Rect inside{std::max(source.left, 0.0F), std::max(source.top, 0.0F),
                      std::min(source.right, static_cast<float>(image->GetWidth())),
                      std::min(source.bottom, static_cast<float>(image->GetHeight()))};
    const float xScale = target.GetWidth() / source.GetWidth(),
                yScale = target.GetHeight() / source.GetHeight();
    const Rect shown{target.left + (inside.left - source.left) * xScale,
                     target.top + (inside.top - source.top) * yScale,
                     target.right + (inside.right - source.right) * xScale,
                     target.bottom + (inside.bottom - source.bottom) * yScale};
    if (!inside.IsEmpty() && !shown.IsEmpty())
        DrawPart(image->GetPixels(), inside, shown, paint);
}

void Canvas::DrawPixels(const ConstPixels& picture, const Rect& target, const Paint& paint) {
    const Rect source{0, 0, static_cast<float>(picture.width), static_cast<float>(picture.height)};
    if (IsVisible(paint) && IsFinite(target) && !target.IsEmpty() && !source.IsEmpty())
        DrawPart(picture, source, target, paint);
}

void Canvas::DrawNinePatch(const ImagePointer& image, const PixelRect& centre, const Rect& target,
                           const Paint& paint) {
    if (!image || !IsVisible(paint) || !IsFinite(target) || target.IsEmpty())
        return;
    using Edges = std::array<float, 4>;
    const auto getEdges = [](float size, int from, int to) {
        const float start = std::clamp(static_cast<float>(from), 0.0F, size);
        return Edges{0, start, std::clamp(static_cast<float>(to), start, size), size};
    };
    const auto place = [](const Edges& edges, float from, float to) {
        const float first = edges[1], last = edges[3] - edges[2];
        const float fit = first + last > to - from ? (to - from) / (first + last) : 1;
        return Edges{from, from + first * fit, to - last * fit, to};
    };
    const Edges x = getEdges(static_cast<float>(image->GetWidth()), centre.left, centre.right);
    const Edges y = getEdges(static_cast<float>(image->GetHeight()), centre.top, centre.bottom);
    const Edges toX = place(x, target.left, target.right), toY = place(y, target.top, target.bottom);
    const ConstPixels picture = image->GetPixels();
    for (std::size_t row = 0; row < 3; ++row)
        for (std::size_t column = 0; column < 3; ++column) {
            const Rect source{x[column], y[row], x[column + 1], y[row + 1]};
            const Rect part{toX[column], toY[row], toX[column + 1], toY[row + 1]};
            if (!source.IsEmpty() && !part.IsEmpty())
                DrawPart(picture, source, part, paint);
        }
}

void Canvas::DrawUnscaled(const ConstPixels& picture, Point sourcePosition, const PixelRect& target,
                          const Paint& paint) {
    const int fromX = ToPixel(sourcePosition.x) - target.left, fromY = ToPixel(sourcePosition.y) - target.top;
    const PixelRect area = target.Intersected(state.clip.bounds)
                               .Intersected({-fromX, -fromY, picture.width - fromX, picture.height - fromY});
    const std::uint32_t alpha = paint.color >> 24;
    for (int y = area.top; y < area.bottom; ++y) {
        const std::uint32_t* const from = picture.GetRow(y + fromY) + fromX;
        std::uint32_t* const to = pixels.GetRow(y);
        for (int x = area.left; x < area.right; ++x) {
            std::uint32_t pixel = from[x];
            if (paint.blend == Paint::Blend::DestinationIn) {
                to[x] = MultiplyPixel(to[x], MultiplyPixel(pixel, alpha) >> 24);
                continue;
            }
            if (paint.tint)
                pixel = ApplyTint(pixel, *paint.tint);
            if (alpha != 255)
                pixel = MultiplyPixel(pixel, alpha);
            to[x] = pixel >> 24 == 255 ? pixel : BlendOver(pixel, to[x]);
        }
    }
}

void Canvas::DrawPart(const ConstPixels& picture, const Rect& source, const Rect& target,
                      const Paint& paint) {
    const Matrix& matrix = state.matrix;
    const double xScale = target.GetWidth() / source.GetWidth(),
                 yScale = target.GetHeight() / source.GetHeight();
    const bool isUpright = matrix.IsUpright();
    const PixelRect area = isUpright ? Snap(Limit(target)) : PixelRect{};
    const auto isSame = [](double scale, float length) { return std::abs(scale - 1) * length < 0.01; };
    if (isUpright && state.clip.IsRect() && isSame(matrix.xx * xScale, source.GetWidth()) &&
        isSame(matrix.yy * yScale, source.GetHeight())) {
        DrawUnscaled(picture, {source.left, source.top}, area, paint);
        return;
    }

    // Alone, so that filtering doesn't mix in its neighbours.
    const int left = static_cast<int>(source.left), top = static_cast<int>(source.top);
    const int right = static_cast<int>(std::ceil(source.right)),
              bottom = static_cast<int>(std::ceil(source.bottom));
    ConstPixels part{picture.GetRow(top) + left, right - left, bottom - top, picture.stride};
    std::vector<std::uint32_t> changed;
    const std::uint32_t alpha = paint.color >> 24;
    if (paint.tint || alpha != 255) {
        changed.reserve(std::size_t(part.width) * part.height);
        for (int y = 0; y < part.height; ++y)
            for (int x = 0; x < part.width; ++x) {
                const std::uint32_t pixel = part.GetRow(y)[x];
                changed.push_back(MultiplyPixel(paint.tint ? ApplyTint(pixel, *paint.tint) : pixel, alpha));
            }
        part = {changed.data(), part.width, part.height, part.width};
    }

    cairo_t* const cairo = GetContext();
    cairo_save(cairo);
    if (isUpright) {
        cairo_identity_matrix(cairo);
        cairo_rectangle(cairo, area.left, area.top, area.GetWidth(), area.GetHeight());
        const cairo_matrix_t back = ToCairo(matrix);
        cairo_set_matrix(cairo, &back);
    } else {
        cairo_rectangle(cairo, target.left, target.top, target.GetWidth(), target.GetHeight());
    }
    cairo_translate(cairo, target.left, target.top);
    cairo_scale(cairo, xScale, yScale);
    const SurfacePointer surface = MakeSurface(part);
    cairo_set_source_surface(cairo, surface.get(), left - source.left, top - source.top);
    cairo_pattern_set_extend(cairo_get_source(cairo), CAIRO_EXTEND_PAD);
    cairo_pattern_set_filter(cairo_get_source(cairo), CAIRO_FILTER_GOOD);
    if (paint.blend == Paint::Blend::DestinationIn) { // which would clear all that isn't covered
        cairo_set_antialias(cairo, CAIRO_ANTIALIAS_NONE);
        cairo_clip(cairo);
        cairo_set_operator(cairo, CAIRO_OPERATOR_DEST_IN);
        cairo_paint(cairo);
    } else {
        cairo_set_antialias(cairo, isUpright ? CAIRO_ANTIALIAS_NONE : CAIRO_ANTIALIAS_GOOD);
        cairo_set_operator(cairo, CAIRO_OPERATOR_OVER);
        cairo_fill(cairo);
    }
    cairo_restore(cairo);
}

void Canvas::DrawText(std::string_view text, Point point, const Font& font, const Paint& paint, Align align) {
    if (text.empty() || !font.typeface || !IsFinite(point) || !IsVisible(paint) || !(font.size > 0) ||
        font.size > Farthest)
        return;
    if (align != Align::Left)
        point.x -= font.MeasureText(text) * (align == Align::Right ? 1.0F : 0.5F);
    const Matrix& matrix = state.matrix;
    const auto pixelSize = static_cast<float>(font.size * matrix.xx);
    if (matrix.IsUpright() && std::abs(matrix.xx - matrix.yy) < 1e-6 && state.clip.IsRect() &&
        pixelSize <= GlyphCache::maxPixelSize) {
        DrawGlyphs(text, matrix.Map(point), {font.typeface, pixelSize}, paint.color);
        return;
    }

    GlyphCache& glyphs = font.typeface->GetGlyphs();
    Path outlines;
    while (!text.empty()) {
        const std::uint32_t glyph = glyphs.GetGlyph(TakeCodePoint(text));
        glyphs.AddOutline(outlines, glyph, point, font.size);
        point.x += glyphs.GetShape(glyph).advance * font.size;
    }
    DrawPath(outlines, {.color = paint.color, .antiAlias = true});
}

void Canvas::DrawGlyphs(std::string_view text, Point device, const Font& font, Color color) {
    GlyphCache& glyphs = font.typeface->GetGlyphs();
    const PixelRect& clip = state.clip.bounds;
    const Point start = Limit(device);
    const int baseline = ToPixel(start.y);
    const std::uint32_t source = Premultiply(color);
    float pen = start.x;
    while (!text.empty()) {
        const std::uint32_t glyph = glyphs.GetGlyph(TakeCodePoint(text));
        const int quarters = ToPixel(pen * 4);
        pen += glyphs.GetShape(glyph).advance * font.size;
        const auto& coverage = glyphs.GetCoverage(glyph, font.size, quarters & 3);
        const int left = (quarters >> 2) + coverage.left, top = baseline + coverage.top;
        const PixelRect area =
            PixelRect{left, top, left + coverage.width, top + coverage.height}.Intersected(clip);
        for (int y = area.top; y < area.bottom; ++y) {
            const std::uint8_t* const values = coverage.values.data() + (y - top) * coverage.width - left;
            std::uint32_t* const row = pixels.GetRow(y);
            for (int x = area.left; x < area.right; ++x)
                if (const std::uint32_t value = values[x])
                    row[x] = BlendOver(MultiplyPixel(source, value), row[x]);
        }
    }
}

} // namespace Platform::Graphics
