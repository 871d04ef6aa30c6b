/*
 * Paints a background and two sets of straight lines, whose places and looks come from properties.
 * MapToView turns a pair of axis values into a point, by way of the scale and range of each axis
 * and the margins, and Draw makes both ends of each line with it, so the lines agree with what
 * other callers get from MapToView. The vertical lines are drawn before the horizontal ones.
 */
#include "Kelvane/Grid.h"

#include "Kelvane/DrawContext.h"

#include <array>
#include <variant>
#include <vector>

namespace Kelvane {

namespace {

using Direction = DirectionalFloatInterval::Direction;

// Gives a fraction of the length between the margins, counted from the left or top. fromStart is
// the direction in which values grow away from that edge; a range of the other direction is
// mirrored. At a position of 0.25, an ascending x axis gives 0.25, but an ascending y axis, for
// which Descending is passed, gives 0.75 from the top.
template <typename Scale, typename Range>
float MapValue(const Grid& grid, float value, Direction fromStart) {
    const auto range = GetProperty<Range>(grid);
    const float position = GetProperty<Scale>(grid).ToLogical(value, {range.lower, range.upper});
    return range.direction == fromStart ? position : 1 - position;
}

std::array<float, 4> GetMargins(const Grid& grid) {
    const auto margins = GetProperty<GridProperties::Margins>(grid);
    if (const auto* const all = std::get_if<float>(&margins))
        return {*all, *all, *all, *all};
    return std::get<std::array<float, 4>>(margins);
}

} // namespace

Grid::Grid(const Rect& viewFrame) : View(viewFrame), HasProperties<Grid, GridProperties::All>(*this) {}

Point Grid::MapToView(Point values) const {
    using namespace GridProperties;
    // The names have to keep the order of the array, which isn't clockwise.
    const auto [top, bottom, left, right] = GetMargins(*this);
    const Size size = GetBounds().GetSize();
    // Larger values are further right or higher up, on a descending axis the other way round.
    return {left + MapValue<XAxisScale, XAxisScaleRange>(*this, values.x, Direction::Ascending) *
                       (size.width - left - right),
            top + MapValue<YAxisScale, YAxisScaleRange>(*this, values.y, Direction::Descending) *
                      (size.height - top - bottom)};
}

void Grid::Draw(DrawContext& context, const Rect&) {
    using namespace GridProperties;
    context.antiAlias = true;
    context.fillColor = GetProperty<BackgroundColor>(*this);
    context.FillRect(GetBounds());

    std::vector<DrawContext::Segment> lines;
    // Only the two ends are used, so the direction of the bounds makes no difference to the lines.
    const auto rows = GetProperty<YAxisBounds>(*this).value_or(GetProperty<YAxisScaleRange>(*this));
    for (const float x : GetProperty<XAxisValues>(*this))
        lines.emplace_back(MapToView({x, rows.upper}), MapToView({x, rows.lower}));
    context.strokeColor = GetProperty<VerticalLineColor>(*this);
    context.strokeWidth = GetProperty<VerticalLineWidth>(*this);
    context.DrawLines(lines);

    lines.clear();
    const auto columns = GetProperty<XAxisBounds>(*this).value_or(GetProperty<XAxisScaleRange>(*this));
    for (const float y : GetProperty<YAxisValues>(*this))
        lines.emplace_back(MapToView({columns.upper, y}), MapToView({columns.lower, y}));
    context.strokeColor = GetProperty<HorizontalLineColor>(*this);
    context.strokeWidth = GetProperty<HorizontalLineWidth>(*this);
    context.DrawLines(lines);
}

} // namespace Kelvane
