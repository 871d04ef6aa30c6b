/*
 * Draws anti-aliased shapes into a pixel buffer with AGG. A shape starts by emptying the cells and
 * taking over the clip; its outline is then built in points, turned into device pixels on the way
 * into the cells and blended in one colour. Some methods do all of this, while the two that begin
 * with Add stop before blending, so that DrawPath() can follow, even repeatedly. The rasterizer
 * can be shared between helpers, so its cells and gamma outlive a single target.
 */
#include "Canvas/UI/Graphics/AGGRenderHelper.h"

#include <agg_arc.h>
#include <agg_conv_dash.h>
#include <agg_conv_stroke.h>
#include <agg_ellipse.h>
#include <agg_gamma_functions.h>
#include <agg_path_storage.h>
#include <agg_pixfmt_rgba.h>
#include <agg_rasterizer_scanline_aa.h>
#include <agg_renderer_scanline.h>
#include <agg_rendering_buffer.h>
#include <agg_scanline_u.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace UI {

namespace {

// Source-over for premultiplied pixels; opaque pixels are the same, premultiplied or not.
using PixelFormat =
    agg::pixfmt_alpha_blend_rgba<agg::blender_rgba_pre<agg::rgba8, agg::order_bgra>, agg::rendering_buffer>;

agg::line_join_e ToAGG(LineJoin join) {
    switch (join) {
    case LineJoin::Miter: return agg::miter_join;
    case LineJoin::MiterOrBevel: return agg::miter_join_revert;
    case LineJoin::MiterOrRound: return agg::miter_join_round;
    case LineJoin::Round: return agg::round_join;
    case LineJoin::Bevel: return agg::bevel_join;
    }
    return agg::miter_join;
}

// Needs at least one point, which the callers check, and as many y as x.
void AddPolyline(agg::path_storage& path, std::span<const float> x, std::span<const float> y) {
    path.move_to(x[0], y[0]);
    for (std::size_t i = 1; i < x.size(); ++i)
        path.line_to(x[i], y[i]);
}

struct Corners {
    double left, top, right, bottom;
    double leftRadius, rightRadius;
};

// Runs clockwise on the screen from the left edge. Arcs start at a multiple of a quarter turn, and
// as y grows downwards, -2 points left, -1 up, 0 right and 1 down.
void AddRoundRect(agg::path_storage& path, const Corners& c, double approximationScale) {
    constexpr double quarter = std::numbers::pi / 2;
    const auto addArc = [&](double x, double y, double radius, int from) {
        agg::arc arc(x, y, radius, radius, from * quarter, (from + 1) * quarter);
        arc.approximation_scale(approximationScale);
        path.join_path(arc);
    };
    path.move_to(c.left, c.top + c.leftRadius);
    addArc(c.left + c.leftRadius, c.top + c.leftRadius, c.leftRadius, -2);
    path.line_to(c.right - c.rightRadius, c.top);
    addArc(c.right - c.rightRadius, c.top + c.rightRadius, c.rightRadius, -1);
    path.line_to(c.right, c.bottom - c.rightRadius);
    addArc(c.right - c.rightRadius, c.bottom - c.rightRadius, c.rightRadius, 0);
    path.line_to(c.left + c.leftRadius, c.bottom);
    addArc(c.left + c.leftRadius, c.bottom - c.leftRadius, c.leftRadius, 1);
    path.line_to(c.left, c.top + c.leftRadius);
    path.close_polygon();
}

} // namespace

// Kept from shape to shape with all its memory.
class AGGRenderHelper::Rasterizer : noncopyable {
public:
    agg::rasterizer_scanline_aa<agg::rasterizer_sl_clip_int_sat> cells;
    float gamma = 1; // whose curve the cells have loaded
    agg::scanline_u8 scanline;
    agg::path_storage path;
    // The generators hold references to the members above them, so the order of declaration
    // matters and a copy would still read the old path.
    agg::conv_stroke<agg::path_storage> stroke{path};
    agg::conv_dash<agg::path_storage> dash{path};
    agg::conv_stroke<agg::conv_dash<agg::path_storage>> dashStroke{dash};
};

struct AGGRenderHelper::Target {
    // The stride counts pixels and AGG wants bytes, hence the factor of 4. Negative extents, such
    // as the -1 of a default Size, become 0 before the cast would turn them into huge numbers.
    Target(std::uint32_t* pixels, Size size, int stride)
        : buffer(reinterpret_cast<agg::int8u*>(pixels), static_cast<unsigned>(std::max(size.m_xWidth, 0)),
                 static_cast<unsigned>(std::max(size.m_yHeight, 0)), 4 * stride) {}

    agg::rendering_buffer buffer;
    PixelFormat format{buffer};
    agg::renderer_base<PixelFormat> renderer{format};
};

AGGRenderHelper::AGGRenderHelper(std::uint32_t* pixels, Size bufferSize, int stride, float scaleFactor,
                                 std::shared_ptr<Rasterizer> sharedRasterizer)
    : size(bufferSize),
      scale(scaleFactor),
      target(std::make_unique<Target>(pixels, bufferSize, stride)),
      rasterizer(sharedRasterizer ? std::move(sharedRasterizer) : std::make_shared<Rasterizer>()),
      getClip([all = Rect::At({}, bufferSize)] { return all; }),
      getOrigin([] { return Point(); }) {}

// Defined here because the unique_ptr needs the complete Target to delete it.
AGGRenderHelper::~AGGRenderHelper() = default;

void AGGRenderHelper::StartShape() {
    // A shape is cut only when it is blended: cut as an outline, it would differ a little along the edges of
    // each repaint.
    const Rect clip = getClip();
    // AGG puts swapped corners in order, so an empty clip from 5 to 4 would open two columns.
    // Resetting with false shuts out all drawing instead.
    if (clip.IsEmpty())
        target->renderer.reset_clipping(false);
    else
        target->renderer.clip_box(clip.left, clip.top, clip.right, clip.bottom);
    rasterizer->cells.reset();
    rasterizer->cells.clip_box(0, 0, size.m_xWidth, size.m_yHeight);
    rasterizer->path.remove_all();
}

void AGGRenderHelper::SetGamma(float newGamma) {
    // A new curve means filling AGG's lookup table again, so it is loaded only when the value
    // changes. It then stays for later shapes.
    if (newGamma == rasterizer->gamma)
        return;
    rasterizer->cells.gamma(agg::gamma_power(newGamma));
    rasterizer->gamma = newGamma;
}

template <typename VertexSource>
void AGGRenderHelper::AddVertices(VertexSource& source) {
    // The origin is in device pixels already and isn't scaled: at scale 1.5 with an origin of 30,
    // x = 10 lands on 45. The loop ends at AGG's stop command, which is 0.
    const Point origin = getOrigin();
    double x = 0, y = 0;
    source.rewind(0);
    while (const unsigned command = source.vertex(&x, &y))
        rasterizer->cells.add_vertex(x * scale + origin.m_x, y * scale + origin.m_y, command);
}

void AGGRenderHelper::DrawPath(std::uint32_t colour) {
    // The colour is 0xAARRGGBB and not premultiplied: 0x80FF0000 is red at about half opacity, and
    // its red is roughly halved here.
    agg::rgba8 premultiplied(colour >> 16 & 0xFF, colour >> 8 & 0xFF, colour & 0xFF, colour >> 24);
    premultiplied.premultiply();
    agg::render_scanlines_aa_solid(rasterizer->cells, rasterizer->scanline, target->renderer, premultiplied);
}

void AGGRenderHelper::DrawLine(float x1, float y1, float x2, float y2, float width, std::uint32_t colour) {
    StartShape();
    rasterizer->path.move_to(x1, y1);
    rasterizer->path.line_to(x2, y2);
    rasterizer->stroke.width(width);
    rasterizer->stroke.line_join(agg::miter_join);
    AddVertices(rasterizer->stroke);
    DrawPath(colour);
}

void AGGRenderHelper::FillCircle(float x, float y, float radius, std::uint32_t colour) {
    StartShape();
    // More steps for larger circles: 33 for a radius of 1, 42 for 100.
    agg::ellipse circle(x, y, radius, radius, static_cast<unsigned>(RoundToInt(std::sqrt(radius)) + 32));
    AddVertices(circle);
    DrawPath(colour);
}

void AGGRenderHelper::FillRoundRect(float leftRadius, float rightRadius, const Rect& rect,
                                    std::uint32_t colour) {
    StartShape();
    if (rect.IsEmpty())
        return;
    // The last column and row are included, so their outer edges lie 1 further: columns 0 to 9
    // fill from 0 to 10.
    AddRoundRect(rasterizer->path,
                 {static_cast<double>(rect.left), static_cast<double>(rect.top), rect.right + 1.,
                  rect.bottom + 1., leftRadius, rightRadius},
                 1);
    AddVertices(rasterizer->path);
    DrawPath(colour);
}

void AGGRenderHelper::StrokeRoundRect(float leftRadius, float rightRadius, float width, float newGamma,
                                      const Rect& rect, std::uint32_t colour) {
    StartShape();
    SetGamma(newGamma);
    if (rect.IsEmpty())
        return;
    // Puts the edges of the stroke onto those of device pixels.
    const float odd = RoundToInt(scale * width) % 2 == 0 ? 0 : 1;
    // For a width of 1 at scale 1 the offset is 0.5, and edge 5 moves to 5.5, so the stroke fills
    // exactly the pixel from 5 to 6. At scale 2 the offset is 0.5 again and 5.5 now means device
    // pixels 10 to 12. A width of 2 at scale 1 has no offset and covers 4 to 6.
    const float offset = (std::min(1.f, scale - 1) + odd / scale) / 2;
    // Larger radii would make opposite arcs overlap. The distance is taken between the centre
    // lines of the stroke, so columns 0 to 9 allow 4.5.
    const float most = static_cast<float>(std::min(rect.right - rect.left, rect.bottom - rect.top)) / 2;
    const auto shift = [this, offset, half = width / 2](int edge) {
        const float start = std::floor((static_cast<float>(edge) + offset - half) * scale + 0.5f);
        return static_cast<double>(start / scale + half);
    };
    AddRoundRect(rasterizer->path,
                 {shift(rect.left), shift(rect.top), shift(rect.right), shift(rect.bottom),
                  std::min(leftRadius, most), std::min(rightRadius, most)},
                 32); // thin strokes would show facets
    rasterizer->stroke.width(width);
    rasterizer->stroke.line_join(agg::miter_join);
    AddVertices(rasterizer->stroke);
    DrawPath(colour);
}

void AGGRenderHelper::DrawDashedPolyline(float width, Dashes dashes, float newGamma, std::span<const float> x,
                                         std::span<const float> y, std::uint32_t colour) {
    StartShape();
    SetGamma(newGamma);
    // An empty pattern would never end.
    if (x.empty() || !(dashes.length >= 0 && dashes.gap >= 0 && dashes.length + dashes.gap > 0))
        return;
    AddPolyline(rasterizer->path, x, y);
    if (dashes.fit) {
        double total = 0;
        for (std::size_t i = 1; i < x.size(); ++i) {
            const float dx = x[i] - x[i - 1], dy = y[i] - y[i - 1];
            total += std::sqrt(dx * dx + dy * dy);
        }
        // Stretches the pattern so that whole periods fill the line. A length of 25 with dashes of
        // 6 and gaps of 4 holds 2.5 periods, rounded to 3; the factor 2.5 / 3 gives dashes of 5
        // and gaps of 3.33. Lines shorter than one period keep the pattern.
        const auto periods = static_cast<float>(std::max(1., total / (dashes.length + dashes.gap)));
        const float stretch = periods / static_cast<float>(RoundToInt(periods));
        dashes.length *= stretch;
        dashes.gap *= stretch;
    }
    // The generator is kept between shapes, and add_dash() would append to the previous pattern.
    rasterizer->dash.remove_all_dashes();
    rasterizer->dash.add_dash(dashes.length, dashes.gap);
    rasterizer->dash.dash_start(dashes.start);
    rasterizer->dashStroke.width(width);
    rasterizer->dashStroke.line_join(agg::bevel_join);
    AddVertices(rasterizer->dashStroke);
    DrawPath(colour);
}

void AGGRenderHelper::AddFilledPolygon(std::span<const float> x, std::span<const float> y) {
    StartShape();
    // The cells are empty by now, so a DrawPath() after this return draws nothing rather than the
    // previous shape.
    if (x.empty())
        return;
    AddPolyline(rasterizer->path, x, y);
    AddVertices(rasterizer->path);
}

void AGGRenderHelper::AddStrokedPolyline(float width, float newGamma, std::span<const float> x,
                                         std::span<const float> y, LineJoin join, bool open) {
    StartShape();
    SetGamma(newGamma);
    if (x.empty())
        return;
    AddPolyline(rasterizer->path, x, y);
    // Closing adds the segment back to the first point and a join there instead of two line ends.
    if (!open)
        rasterizer->path.close_polygon();
    rasterizer->stroke.width(width);
    rasterizer->stroke.line_join(ToAGG(join));
    AddVertices(rasterizer->stroke);
}

} // namespace UI
