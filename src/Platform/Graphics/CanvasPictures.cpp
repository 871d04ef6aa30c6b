// How a canvas draws pictures.
#include "Platform/Graphics/Blend.h"
#include "Platform/Graphics/CairoPointers.h"
#include "Platform/Graphics/Canvas.h"
#include "Platform/Graphics/Coordinates.h"

namespace Platform::Graphics {

namespace {

// Works on premultiplied pixels, where no channel may exceed the alpha, or BlendOver could
// overflow into the next channel. With alpha 128, a red of 100 times 1.5 is held at 128.
std::uint32_t ApplyTint(std::uint32_t pixel, const Tint& tint) {
    const auto multiply = [&](int shift, float factor) {
        const float value = static_cast<float>(pixel >> shift & 255) * factor + 0.5F;
        return static_cast<std::uint32_t>(std::clamp(value, 0.0F, static_cast<float>(pixel >> 24))) << shift;
    };
    return (pixel & 0xFF000000) | multiply(16, tint.red) | multiply(8, tint.green) | multiply(0, tint.blue);
}

} // namespace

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
    // Parts of the source outside the image take their share of the target, but show nothing.
    const Rect inside{std::max(source.left, 0.0F), std::max(source.top, 0.0F),
                      std::min(source.right, static_cast<float>(image->GetWidth())),
                      std::min(source.bottom, static_cast<float>(image->GetHeight()))};
    // The source isn't empty, so neither division is by zero.
    const float xScale = target.GetWidth() / source.GetWidth(),
                yScale = target.GetHeight() / source.GetHeight();
    // Each edge moves by as much as the source was cut there, scaled. Source -5 to 10 of an image
    // 10 wide, drawn onto 0 to 30, has a scale of 2: the visible part runs from 10 to 30.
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
    // Splits a side into border, centre and border: size 30 with a centre from 10 to 20 gives 0,
    // 10, 20, 30. The clamps keep the edges in order even if the centre lies outside the image or
    // is reversed.
    const auto getEdges = [](float size, int from, int to) {
        const float start = std::clamp(static_cast<float>(from), 0.0F, size);
        return Edges{0, start, std::clamp(static_cast<float>(to), start, size), size};
    };
    // Borders keep their size unless both together exceed the target; then they shrink alike and
    // the centre vanishes. Two borders of 10 in a width of 15 get a fit of 0.75, so both end at
    // 7.5.
    const auto place = [](const Edges& edges, float from, float to) {
        const float first = edges[1], last = edges[3] - edges[2];
        const float fit = first + last > to - from ? (to - from) / (first + last) : 1;
        return Edges{from, from + first * fit, to - last * fit, to};
    };
    const Edges x = getEdges(static_cast<float>(image->GetWidth()), centre.left, centre.right);
    const Edges y = getEdges(static_cast<float>(image->GetHeight()), centre.top, centre.bottom);
    // Placed on whole pixels, or the parts wouldn't meet: some are copied, others stretched.
    Rect placed = target;
    // Snaps the target in device pixels and takes the result back through the matrix, as DrawPart
    // expects coordinates from before it. IsVisible has ruled out a scale of zero.
    if (const Matrix& matrix = state.matrix; matrix.IsUpright()) {
        const PixelRect area = Snap(Limit(target));
        const auto getX = [&](int pixel) { return static_cast<float>((pixel - matrix.x0) / matrix.xx); };
        const auto getY = [&](int pixel) { return static_cast<float>((pixel - matrix.y0) / matrix.yy); };
        placed = {getX(area.left), getY(area.top), getX(area.right), getY(area.bottom)};
    }
    const Edges toX = place(x, placed.left, placed.right), toY = place(y, placed.top, placed.bottom);
    const ConstPixels picture = image->GetPixels();
    for (std::size_t row = 0; row < 3; ++row)
        for (std::size_t column = 0; column < 3; ++column) {
            const Rect source{x[column], y[row], x[column + 1], y[row + 1]};
            const Rect part{toX[column], toY[row], toX[column + 1], toY[row + 1]};
            // Skips parts without a size, as DrawPart divides by the source's width and height.
            // Neighbours share the same edge values, so they are snapped to the same pixel.
            if (!source.IsEmpty() && !part.IsEmpty())
                DrawPart(picture, source, part, paint);
        }
}

void Canvas::DrawUnscaled(const ConstPixels& picture, Point sourcePosition, const PixelRect& target,
                          const Paint& paint) {
    // What to add to a device position to get the picture's: a target starting at 100 with source
    // position 8 gives -92, so pixel 100 reads column 8.
    const int fromX = ToPixel(sourcePosition.x) - target.left, fromY = ToPixel(sourcePosition.y) - target.top;
    // The last rectangle is the whole picture in device coordinates, so rounding can't make the
    // loops read beyond its pixels.
    const PixelRect area = target.Intersected(state.clip.bounds)
                               .Intersected({-fromX, -fromY, picture.width - fromX, picture.height - fromY});
    const std::uint32_t alpha = paint.color >> 24;
    for (int y = area.top; y < area.bottom; ++y) {
        const std::uint32_t* const from = picture.GetRow(y + fromY) + fromX;
        std::uint32_t* const to = pixels.GetRow(y);
        for (int x = area.left; x < area.right; ++x) {
            std::uint32_t pixel = from[x];
            // Keeps what is there in proportion to the picture's alpha; its colours and the tint
            // don't matter.
            if (paint.blend == Paint::Blend::DestinationIn) {
                to[x] = MultiplyPixel(to[x], MultiplyPixel(pixel, alpha) >> 24);
                continue;
            }
            if (paint.tint)
                pixel = ApplyTint(pixel, *paint.tint);
            if (alpha != 255)
                pixel = MultiplyPixel(pixel, alpha);
            // Opaque pixels replace the ground, which gives the same as blending without the
            // arithmetic.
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
    // Tolerates a drift of under 0.01 pixel over the whole length, not per pixel: a scale of
    // 1.0001 passes for 50 pixels (0.005) but not for 200 (0.02).
    const auto isSame = [](double scale, float length) { return std::abs(scale - 1) * length < 0.01; };
    if (isUpright && state.clip.IsRect() && isSame(matrix.xx * xScale, source.GetWidth()) &&
        isSame(matrix.yy * yScale, source.GetHeight())) {
        DrawUnscaled(picture, {source.left, source.top}, area, paint);
        return;
    }

    // Only the source's pixels, so that filtering doesn't mix in their neighbours.
    const int left = static_cast<int>(source.left), top = static_cast<int>(source.top);
    // Rounded outwards, so that pixels only partly in the source are there too: 2.5 to 7.2 takes
    // columns 2 to 7.
    const int right = static_cast<int>(std::ceil(source.right)),
              bottom = static_cast<int>(std::ceil(source.bottom));
    ConstPixels part{picture.GetRow(top) + left, right - left, bottom - top, picture.stride};
    // Declared before the surface, which reads these pixels in place, so that it is destroyed
    // after it.
    std::vector<std::uint32_t> changed;
    const std::uint32_t alpha = paint.color >> 24;
    // The surface is painted as it is, so tint and alpha have to be worked into a copy first. The
    // copy is packed, with its width as its stride.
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
    // The matching restore brings back matrix, clip and operator, so that GetContext's record of
    // the clip stays true. It also drops the source, whose pixels may end with this call.
    cairo_save(cairo);
    if (isUpright) {
        cairo_matrix_t current;
        cairo_get_matrix(cairo, &current);
        // The area is in device pixels. Cairo maps points as they are added, so putting the matrix
        // back afterwards doesn't move the rectangle.
        cairo_identity_matrix(cairo);
        cairo_rectangle(cairo, area.left, area.top, area.GetWidth(), area.GetHeight());
        cairo_set_matrix(cairo, &current);
    } else {
        cairo_rectangle(cairo, target.left, target.top, target.GetWidth(), target.GetHeight());
    }
    // From here on, one unit is one pixel of the source, with the origin at the target's corner.
    cairo_translate(cairo, target.left, target.top);
    cairo_scale(cairo, xScale, yScale);
    const SurfacePointer surface = MakeSurface(part);
    // Makes up for the rounding outwards: with a source from 2.5 and left at 2, the surface starts
    // at -0.5, so 2.5 lands on the target's edge.
    cairo_set_source_surface(cairo, surface.get(), left - source.left, top - source.top);
    // Filtering at the border repeats the outermost pixels; otherwise it would mix in transparency
    // and fade the edges.
    cairo_pattern_set_extend(cairo_get_source(cairo), CAIRO_EXTEND_PAD);
    cairo_pattern_set_filter(cairo_get_source(cairo), CAIRO_FILTER_GOOD);
    if (paint.blend == Paint::Blend::DestinationIn) { // clipped, or it would clear all that isn't covered
        cairo_set_antialias(cairo, CAIRO_ANTIALIAS_NONE);
        cairo_clip(cairo);
        cairo_set_operator(cairo, CAIRO_OPERATOR_DEST_IN);
        cairo_paint(cairo);
    } else {
        // An upright area has been snapped to whole pixels, so only turned edges need smoothing.
        cairo_set_antialias(cairo, isUpright ? CAIRO_ANTIALIAS_NONE : CAIRO_ANTIALIAS_GOOD);
        cairo_set_operator(cairo, CAIRO_OPERATOR_OVER);
        cairo_fill(cairo);
    }
    cairo_restore(cairo);
}

} // namespace Platform::Graphics
