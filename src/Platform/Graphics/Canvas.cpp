/*
 * Draws shapes and text into borrowed pixels by two routes: sharp upright rectangles and text of
 * moderate size are written straight into the rows, the rest goes through a cairo context made on
 * first need. Both follow the same state, a matrix and a clip in device pixels, which Save and
 * Restore keep on a stack. GetContext brings cairo into line with that state and must run before
 * AddRoundedRect, AddPath or DrawShape, which use the context as it is. Shapes are turned away
 * early if the paint, the matrix or the coordinates can't show anything.
 */
#include "Platform/Graphics/Canvas.h"

#include "Platform/Base/Text.h"
#include "Platform/Graphics/Blend.h"
#include "Platform/Graphics/CairoPointers.h"
#include "Platform/Graphics/Coordinates.h"
#include "Platform/Graphics/GlyphCache.h"

#include <cmath>
#include <numbers>

namespace Platform::Graphics {

namespace {

// Within 1/512 of a pixel: 10.001 counts as whole, 10.01 doesn't. NaN is never whole.
bool IsWhole(double value) { return std::abs(value - std::round(value)) < 1.0 / 512; }

// Zero if the matrix flattens everything onto a line or a point. The root of its absolute value is
// the average scale, which hairlines use.
double GetDeterminant(const Matrix& matrix) { return matrix.xx * matrix.yy - matrix.xy * matrix.yx; }

// Filled by position, and cairo's order has yx before xy. Swapped, rotations would turn the other
// way.
cairo_matrix_t ToCairo(const Matrix& matrix) {
    return {matrix.xx, matrix.yx, matrix.xy, matrix.yy, matrix.x0, matrix.y0};
}

// Applies b first, then a.
Matrix Concatenate(const Matrix& a, const Matrix& b) {
    // In the order xx, yx, xy, yy, x0, y0. After Scale(2, 2), Translate(5, 0) gives x0 = 2 * 5 + 0
    // = 10, so each new step is measured in the coordinates that the earlier ones set up.
    return {a.xx * b.xx + a.xy * b.yx, a.yx * b.xx + a.yy * b.yx,        a.xx * b.xy + a.xy * b.yy,
            a.yx * b.xy + a.yy * b.yy, a.xx * b.x0 + a.xy * b.y0 + a.x0, a.yx * b.x0 + a.yy * b.y0 + a.y0};
}

// Colours go to cairo unpremultiplied, as it multiplies them itself. With a gradient, only the
// alpha of the paint's own colour counts, and it fades every stop.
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
        // Stops without a position are spread evenly: three colours fall at 0, 0.5 and 1. A single
        // one goes to 0, which avoids dividing by zero.
        const double even = count > 1 ? double(i) / double(count - 1) : 0;
        const Color color = gradient.colors[i];
        cairo_pattern_add_color_stop_rgba(
            pattern.get(), i < gradient.positions.size() ? gradient.positions[i] : even, channel(color, 16),
            channel(color, 8), channel(color, 0), channel(color, 24) * alpha);
    }
    // Beyond the start and the end, the outermost colours continue.
    cairo_pattern_set_extend(pattern.get(), CAIRO_EXTEND_PAD);
    // The context takes a reference of its own, so the pattern outlives the pointer that goes out
    // of scope here.
    cairo_set_source(context, pattern.get());
}

// An odd count, a negative or NaN length, or a sum that is zero or infinite gives a solid line.
// Cairo answers negative or all-zero dashes with an error that stays in the context and stops all
// later drawing.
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

} // namespace

Canvas::Canvas(const Pixels& target) : pixels(target) {
    // Without pixels the clip is empty, and as ClipRect can only narrow it, no draw ever reaches
    // the null pointer.
    state.clip.bounds = {0, 0, target.data ? target.width : 0, target.data ? target.height : 0};
}

Canvas::~Canvas() {
    if (context)
        cairo_destroy(context);
}

void Canvas::Save() { saved.push_back(state); }

// One Restore too many changes nothing. Cairo isn't told of the new state here: GetContext notices
// at the next draw that the clip differs.
void Canvas::Restore() {
    if (saved.empty())
        return;
    state = std::move(saved.back());
    saved.pop_back();
}

void Canvas::Translate(float x, float y) { state.matrix = Concatenate(state.matrix, {1, 0, 0, 1, x, y}); }

void Canvas::Scale(float x, float y) { state.matrix = Concatenate(state.matrix, {x, 0, 0, y, 0, 0}); }

void Canvas::Rotate(float degrees) {
    // Brought into -180 to 180 first, which keeps large angles accurate. An infinite angle becomes
    // NaN here, and IsVisible then refuses to draw.
    const double angle = std::remainder(double(degrees), 360.0) * std::numbers::pi / 180;
    const double quarters = degrees / 90.0;
    // Quarter turns are exact, so that upright things stay sharp.
    const bool isQuarter = quarters == std::round(quarters);
    // At 90 degrees the cosine comes out near 6e-17 rather than 0. Rounding makes the matrix
    // exactly {0, 1, -1, 0}, which ClipRect relies on when it compares with zero.
    const double sine = isQuarter ? std::round(std::sin(angle)) : std::sin(angle);
    const double cosine = isQuarter ? std::round(std::cos(angle)) : std::cos(angle);
    state.matrix = Concatenate(state.matrix, {cosine, sine, -sine, cosine, 0, 0});
}

// The last step applies to points first: they move so that the centre is at the origin, turn, and
// move back.
void Canvas::Rotate(float degrees, Point centre) {
    Translate(centre.x, centre.y);
    Rotate(degrees);
    Translate(-centre.x, -centre.y);
}

// Leaves out xy and yx, so ask IsUpright before calling it. Each edge is rounded by itself, not
// the size, so rectangles that share an edge meet without a gap or an overlap.
PixelRect Canvas::Snap(const Rect& rect) const {
    const Matrix& matrix = state.matrix;
    return {ToPixel(matrix.xx * rect.left + matrix.x0), ToPixel(matrix.yy * rect.top + matrix.y0),
            ToPixel(matrix.xx * rect.right + matrix.x0), ToPixel(matrix.yy * rect.bottom + matrix.y0)};
}

void Canvas::ClipRect(const Rect& rect) {
    Clip& clip = state.clip;
    // A clip that can't be worked out hides everything rather than nothing.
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
    // The corners go round the rectangle in order, since GetContext joins them with lines just as
    // they are listed.
    const Clip::Quad quad{matrix.Map({limited.left, limited.top}), matrix.Map({limited.right, limited.top}),
                          matrix.Map({limited.right, limited.bottom}),
                          matrix.Map({limited.left, limited.bottom})};
    const auto [left, right] = std::minmax({quad[0].x, quad[1].x, quad[2].x, quad[3].x});
    const auto [top, bottom] = std::minmax({quad[0].y, quad[1].y, quad[2].y, quad[3].y});
    // The box around the turned corners narrows the bounds in any case, so that the bounds alone
    // tell whether something can show.
    clip.bounds = clip.bounds.Intersected({ToPixel(left), ToPixel(top), ToPixel(right), ToPixel(bottom)});
    // With either pair at zero, the mapped rectangle's edges still run along the axes, so the box
    // above is already exact. Adding no quad keeps the clip a plain rectangle, which the direct
    // routes need.
    const bool isQuarterTurn = matrix.xx == 0 && matrix.yy == 0;
    const bool isMirrored = matrix.xy == 0 && matrix.yx == 0;
    if (!isQuarterTurn && !isMirrored)
        clip.quads.push_back(quad);
}

// Matrices that can't be inverted must stop here: cairo would go into an error state that it
// doesn't leave, and a hairline's width would be divided by zero.
bool Canvas::IsVisible(const Paint& paint) const {
    const double determinant = GetDeterminant(state.matrix);
    return !state.clip.bounds.IsEmpty() && paint.color >> 24 && determinant != 0 &&
           std::isfinite(determinant) && std::isfinite(state.matrix.x0) && std::isfinite(state.matrix.y0);
}

_cairo* Canvas::GetContext() {
    const bool isNew = !context;
    // The context holds its own reference to the surface, so the temporary pointer may let go of
    // it at once.
    if (isNew)
        context = cairo_create(MakeSurface({pixels.data, pixels.width, pixels.height, pixels.stride}).get());
    // Rebuilding the clip is skipped while it equals the one applied last, so a run of draws under
    // one clip only sets the matrix.
    if (isNew || !(appliedClip == state.clip)) {
        // Bounds and quads are in device pixels already, so they must not pass through the matrix
        // again. Cairo's clip can only shrink, hence the reset before a new one.
        cairo_identity_matrix(context);
        cairo_reset_clip(context);
        const PixelRect& bounds = state.clip.bounds;
        cairo_new_path(context);
        cairo_rectangle(context, bounds.left, bounds.top, bounds.GetWidth(), bounds.GetHeight());
        cairo_clip(context);
        // Makes each pixel wholly in or out of a turned clip, with no soft edge.
        cairo_set_antialias(context, CAIRO_ANTIALIAS_NONE);
        // Each quad cuts the clip further. cairo_clip also drops the path, so the next quad's
        // first cairo_line_to starts afresh instead of joining on to the last corner.
        for (const Clip::Quad& quad : state.clip.quads) {
            for (const Point corner : quad)
                cairo_line_to(context, corner.x, corner.y);
            cairo_clip(context);
        }
        appliedClip = state.clip;
    }
    // Set every time, because the matrix may have changed without the clip, and rebuilding the
    // clip leaves the identity behind.
    const cairo_matrix_t matrix = ToCairo(state.matrix);
    cairo_set_matrix(context, &matrix);
    cairo_new_path(context);
    return context;
}

// Doesn't ask IsVisible, which would refuse the default colour 0, the one that erases.
void Canvas::Clear(Color color) {
    const PixelRect& area = state.clip.bounds;
    if (area.IsEmpty())
        return;
    if (!state.clip.IsRect()) {
        cairo_t* const cairo = GetContext();
        // Replaces the pixels instead of blending. The operator stays set in the context, so
        // whoever draws next must choose its own, as DrawShape does.
        cairo_set_operator(cairo, CAIRO_OPERATOR_SOURCE);
        SetSource(cairo, {.color = color});
        cairo_paint(cairo);
        return;
    }
    // Rows hold premultiplied pixels, unlike the colour passed in.
    for (int y = area.top; y < area.bottom; ++y)
        std::fill_n(pixels.GetRow(y) + area.left, area.GetWidth(), Premultiply(color));
}

// Needs a context with a path from the caller, and uses the path up. Operator and antialiasing are
// set each time, since Clear and the clip leave other values behind.
void Canvas::DrawShape(const Paint& paint, Paint::Style style) {
    cairo_set_operator(context, CAIRO_OPERATOR_OVER);
    cairo_set_antialias(context, paint.antiAlias ? CAIRO_ANTIALIAS_GOOD : CAIRO_ANTIALIAS_NONE);
    SetSource(context, paint);
    if (style == Paint::Style::Fill) {
        cairo_fill(context);
        return;
    }
    // Zero, negative and NaN widths all mean one device pixel. At a scale of 4 the determinant is
    // 16, so the width is 1 / 4 unit, which the matrix turns back into 1 pixel.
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
    // If all edges fall on whole pixels, snapping them loses nothing, and antialiasing would have
    // no partly covered pixels to soften. The sums leave out rotation, which the test for an
    // upright matrix below makes up for.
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
            // An opaque colour needs no blending. The max guards std::fill, which would run past
            // the row if the intersection's right edge lay before its left one; the loop below
            // simply wouldn't start.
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

// Adds to the context's path, so GetContext must have been called. The radii must already fit the
// rectangle, or the edges would run backwards.
void Canvas::AddRoundedRect(Rect rect, const std::array<Point, 4>& radii) {
    // How far the handles of a quarter circle's curve lie from its corner.
    constexpr float rest = 1 - 0.5522847F;
    const auto [a, b, c, d] = radii;
    const auto [left, top, right, bottom] = rect;
    // Clockwise from where the upper left corner ends: each edge, then the corner it leads to.
    // With b.x = 10, the curve starts 10 before the right edge and its first handle lies about
    // 4.48 before it. A radius of zero puts the curve's ends and handles all on the corner.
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
        const float radius = radii[i] > 0 ? std::min(radii[i], Farthest) : 0; // square if NaN
        corners[i] = {radius, radius};
    }
    // With no round corner left, DrawRect may still be able to write the pixels directly.
    if (corners == std::array<Point, 4>{}) {
        DrawRect(rect, paint);
        return;
    }
    // Corners that don't fit beside each other all shrink in proportion.
    float fit = 1;
    const auto [a, b, c, d] = corners;
    // Compares each side with the larger sum of radii along it or its opposite. Two radii of 80 on
    // a width of 100 take 160, so fit is 0.625 and each becomes 50. One factor for all corners
    // keeps them circular, and a sum greater than a length is never zero.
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
    // Corners of half the width and height leave no straight edges: 100 by 40 gets radii of 50 and
    // 20, four quarters of an ellipse.
    const Point radius{limited.GetWidth() / 2, limited.GetHeight() / 2};
    GetContext();
    AddRoundedRect(limited, {radius, radius, radius, radius});
    DrawShape(paint, paint.style);
}

void Canvas::DrawPoint(Point point, const Paint& paint) {
    // Infinite if the matrix is singular, but then the draw below refuses it anyway.
    const float hairline = 1 / static_cast<float>(std::sqrt(std::abs(GetDeterminant(state.matrix))));
    const float radius = (paint.strokeWidth > 0 ? paint.strokeWidth : hairline) / 2;
    const Rect dot{point.x - radius, point.y - radius, point.x + radius, point.y + radius};
    // The dot already has the stroke's width, so it is filled; stroking it would draw a ring
    // around its edge.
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
    // GetContext has to come first: it discards any old path and may create the context that the
    // next call uses.
    cairo_move_to(GetContext(), from.x, from.y);
    cairo_line_to(context, to.x, to.y);
    // A line has no area, so the paint's own style is ignored.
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
        // Cubics use up three points, moves and lines one, and closing none.
        const std::size_t count = verb == Path::Verb::Cubic ? 3 : 1;
        const auto used = points.subspan(next, count);
        // Moves on before the check below, so that a verb skipped for a NaN or infinite point
        // still uses up its points and the later verbs keep their own.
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

void Canvas::DrawText(std::string_view text, Point point, const Font& font, const Paint& paint, Align align) {
    if (text.empty() || !font.typeface || !IsFinite(point) || !IsVisible(paint) || !(font.size > 0) ||
        font.size > Farthest)
        return;
    // Moves the start back by the whole width or half of it: centred text 40 wide begins 20 before
    // the point.
    if (align != Align::Left)
        point.x -= font.MeasureText(text) * (align == Align::Right ? 1.0F : 0.5F);
    const Matrix& matrix = state.matrix;
    const auto pixelSize = static_cast<float>(font.size * matrix.xx);
    // Cached coverage fits only text that is upright, scaled alike both ways and not too large,
    // inside a rectangular clip. Size 12 at a scale of 2 is looked up as 24 pixels.
    if (matrix.IsUpright() && std::abs(matrix.xx - matrix.yy) < 1e-6 && state.clip.IsRect() &&
        pixelSize <= GlyphCache::maxPixelSize) {
        DrawGlyphs(text, matrix.Map(point), {font.typeface, pixelSize}, paint.color);
        return;
    }

    GlyphCache& glyphs = font.typeface->GetGlyphs();
    // Otherwise the whole text becomes one path in the canvas's own units, and the matrix scales
    // and turns it. As in DrawGlyphs, only the colour of the paint counts.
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
    // The baseline is rounded to a whole pixel for the whole text, so glyphs don't jump up and
    // down; only sideways are they placed more finely.
    const int baseline = ToPixel(start.y);
    const std::uint32_t source = Premultiply(color);
    float pen = start.x;
    while (!text.empty()) {
        const std::uint32_t glyph = glyphs.GetGlyph(TakeCodePoint(text));
        // Positions count in quarters of a pixel. A pen at 10.3 gives 41: pixel 10 and the
        // coverage made for a shift of one quarter. At -0.3 it gives -1, which is pixel -1 with
        // three quarters.
        const int quarters = ToPixel(pen * 4);
        // The pen itself stays unrounded, so errors don't add up along the text.
        pen += glyphs.GetShape(glyph).advance * font.size;
        const auto& coverage = glyphs.GetCoverage(glyph, font.size, quarters & 3);
        const int left = (quarters >> 2) + coverage.left, top = baseline + coverage.top;
        const PixelRect area =
            PixelRect{left, top, left + coverage.width, top + coverage.height}.Intersected(clip);
        for (int y = area.top; y < area.bottom; ++y) {
            // Shifted back by left, so that the device's x serves as the index: with left 10, top
            // 5 and width 8, pixel (12, 6) reads value 8 - 10 + 12 = 10.
            const std::uint8_t* const values = coverage.values.data() + (y - top) * coverage.width - left;
            std::uint32_t* const row = pixels.GetRow(y);
            for (int x = area.left; x < area.right; ++x)
                if (const std::uint32_t value = values[x])
                    row[x] = BlendOver(MultiplyPixel(source, value), row[x]);
        }
    }
}

} // namespace Platform::Graphics
