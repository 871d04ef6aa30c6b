/*
 * Draws the numbers of an axis beside a graph and turns wheel turns and drags into a new visible
 * range. Properties are read anew at each use, so nothing derived from them has to be kept up to
 * date. Drawing and mouse handling both take their geometry from GetAxis. The mouse methods only
 * write to the zoom controller, and whoever set it has to bring about the redraw.
 */
#include "Kelvane/Audio/RulerView.h"

#include "Canvas/UI/Window.h"
#include "Kelvane/DrawContext.h"
#include "VyxBase/Util/String.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Kelvane {

namespace {

namespace Properties = RulerViewProperties;
using Align = DrawContext::TextAlign;
using Placement = RulerViewAxisUnitPlacement;

constexpr float backdropMargin = 2;

// The sign is tested before the cast, which would turn a negative precision into a huge unsigned
// one.
std::string WriteNumber(double value, int precision) {
    const auto text = precision < 0 ? String::FromDouble(value)
                                    : String::FromDouble(value, static_cast<unsigned>(precision));
    return std::string(text.GetView());
}

} // namespace

RulerView::RulerView(const Rect& viewFrame)
    : View(viewFrame), HasProperties<RulerView, Properties::All>(*this) {
    GetBackingWindow().wantsMouseMoves = true;
}

void RulerView::SetLabelSets(LabelSets newSets) {
    labelSets = std::move(newSets);
    SetNeedsDisplay();
}

void RulerView::SetZoomController(std::shared_ptr<ZoomController> controller) {
    zoomController = std::move(controller);
    SetNeedsDisplay();
}

// Coordinates grow downwards but ascending values go up, so a vertical axis is reversed unless it
// descends, and a horizontal one only if it descends.
RulerView::Axis RulerView::GetAxis() const {
    const auto orientation = GetProperty<Properties::Orientation>(*this);
    const bool isVertical =
        orientation == RulerViewOrientation::Left || orientation == RulerViewOrientation::Right;
    const bool isDescending = GetProperty<Properties::DirectionalFloatInterval>(*this).direction ==
                              DirectionalFloatInterval::Direction::Descending;
    const float start = GetProperty<Properties::StartMargin>(*this);
    const Size size = GetBounds().GetSize();
    // Large margins can make the length negative: a height of 30 with two margins of 20 gives -10.
    return {isVertical, isVertical != isDescending, start,
            (isVertical ? size.height : size.width) - start - GetProperty<Properties::EndMargin>(*this)};
}

value_range<float> RulerView::GetVisible() const {
    return zoomController ? zoomController->GetValue() : value_range<float>{0, 1};
}

void RulerView::Draw(DrawContext& context, const Rect&) {
    context.antiAlias = true;
    DrawBackground(context);
    // Used for labels and unit alike. The unit is drawn last, so that its backdrop covers the
    // labels below it.
    context.strokeColor = GetProperty<Properties::TextColor>(*this);
    DrawLabels(context);
    if (GetProperty<Properties::UnitMode>(*this) == RulerViewUnitMode::Axis)
        DrawUnit(context);
}

// The background colour itself lies at the outer edge.
void RulerView::DrawBackground(DrawContext& context) const {
    const auto mode = GetProperty<Properties::Background>(*this);
    const auto color = GetProperty<Properties::BackgroundColor>(*this);
    const auto [width, height] = GetBounds().GetSize();
    if (mode == RulerViewBackgroundMode::Solid) {
        context.fillColor = color;
        context.FillRect(GetBounds());
    } else if (mode == RulerViewBackgroundMode::Gradient) {
        const Point bottom{width / 2, height}, top{width / 2, 0}, left{0, height / 2},
            right{width, height / 2};
        // The orientation is the index, so these pairs have to keep the order of the enumerators.
        const std::pair<Point, Point> ends[] = {{bottom, top}, {top, bottom}, {left, right}, {right, left}};
        const auto& [outer, inner] = ends[std::size_t(GetProperty<Properties::Orientation>(*this))];
        context.fillColor = {1, 1, 1, 1};
        context.FillRectWithGradient({color, GetProperty<Properties::BackgroundGradientColor>(*this)},
                                     GetBounds(), outer, inner);
    }
}

void RulerView::DrawLabels(DrawContext& context) const {
    const Axis axis = GetAxis();
    const auto visible = GetVisible();
    const float span = visible.maximum - visible.minimum;
    if (!(span > 0))
        return;
    const auto scale = GetProperty<Properties::FloatScale>(*this);
    const auto interval = GetProperty<Properties::DirectionalFloatInterval>(*this);
    const auto font = GetProperty<Properties::Font>(*this);
    const auto orientation = GetProperty<Properties::Orientation>(*this);
    const Point offset = GetProperty<Properties::LabelOffset>(*this);
    const Size size = GetBounds().GetSize();
    for (const auto& [neededLength, values] : labelSets) {
        // The map is sorted by needed length, so the first set that does not fit ends the loop.
        // With a quarter visible, 300 points count as 1200: sets for 0 and 800 are both drawn, one
        // for 1500 is not.
        if (!(axis.length / span >= neededLength))
            break;
        for (const float value : values) {
            // With 0.2 to 0.6 visible, a logical 0.3 becomes part 0.25. On an axis of 200 points
            // that starts at 10, its place is 60, or 160 if reversed.
            float part = (scale.ToLogical(value, {interval.lower, interval.upper}) - visible.minimum) / span;
            if (axis.isReversed)
                part = 1 - part;
            const float place = part * axis.length + axis.start;
            // A scale may have no finite place for a value, as a logarithm has none for 0.
            if (!std::isfinite(place))
                continue;
            const bool isRight = orientation == RulerViewOrientation::Right;
            const Point anchor =
                axis.isVertical ? Point{isRight ? size.width : 0, place} : Point{place, size.height};
            context.DrawText(font, MakeLabel(value), anchor + offset, isRight ? Align::Right : Align::Left);
        }
    }
}

// Only an empty KPrecision turns the short form off, a 0 does not. With one decimal, 1500 becomes
// "1.5k", while -1500 is written out.
std::string RulerView::MakeLabel(float value) const {
    const auto thousands = GetProperty<Properties::KPrecision>(*this);
    std::string label = value >= 1000 && thousands
                            ? WriteNumber(value * 0.001, *thousands) + "k"
                            : WriteNumber(value, GetProperty<Properties::Precision>(*this));
    const auto units = GetProperty<Properties::Units>(*this);
    if (units && GetProperty<Properties::UnitMode>(*this) == RulerViewUnitMode::PerLabel)
        label += " " + *units;
    return label;
}

// An empty placement puts the unit at the top of a vertical axis and at the right of a horizontal
// one. Only End changes the former, only Beginning the latter.
void RulerView::DrawUnit(DrawContext& context) const {
    const auto units = GetProperty<Properties::Units>(*this);
    if (!units)
        return;
    const auto font = GetProperty<Properties::Font>(*this);
    const auto placement = GetProperty<Properties::AxisUnitPlacement>(*this);
    const Size size = GetBounds().GetSize();
    Point anchor{0, size.height};
    Align align = Align::Left;
    if (GetAxis().isVertical) {
        anchor.y = placement == Placement::End ? size.height : 0;
        if (GetProperty<Properties::Orientation>(*this) == RulerViewOrientation::Right)
            align = Align::Right;
    } else if (placement != Placement::Beginning) {
        align = Align::Right;
    }
    if (align == Align::Right)
        anchor.x = size.width;
    anchor = anchor + GetProperty<Properties::UnitOffset>(*this);
    if (const auto backdrop = GetProperty<Properties::UnitBackdropColor>(*this)) {
        const Size text = context.MeasureText(font, *units);
        const Size area{text.width + 2 * backdropMargin, text.height + 2 * backdropMargin};
        context.fillColor = *backdrop;
        context.FillRect({align == Align::Right ? anchor.x - area.width + backdropMargin : anchor.x,
                          anchor.y - area.height + backdropMargin, area.width, area.height});
    }
    context.DrawText(font, *units, anchor, align);
}

void RulerView::ScrollWheel(const Event& event) {
    if (!zoomController) {
        event.ignored = true;
        return;
    }
    const auto* const scroll = event.Get<ScrollEvent>();
    const auto* const mouse = event.Get<MouseEvent>();
    // The factor is a power, so opposite turns cancel out. A deltaY of 200 gives 0.9 and widens
    // the visible part, -200 gives about 1.11 and narrows it.
    if (scroll && mouse)
        ZoomAt(mouse->position, static_cast<float>(std::pow(0.9, scroll->deltaY * 0.005)));
}

// The value below the pointer stays there, until a limit is reached.
void RulerView::ZoomAt(Point position, float factor) {
    const Axis axis = GetAxis();
    const float place = axis.Along(position - GetOriginInWindow()) - axis.start;
    float part = axis.length > 0 ? std::clamp(place / axis.length, 0.f, 1.f) : 0;
    if (axis.isReversed)
        part = 1 - part;
    const auto clamp = [](float value) { return std::clamp(value, 0.f, 1.f); };
    const auto [low, high] = zoomController->GetValue();
    // With 0.2 to 0.6 visible and the pointer halfway, the anchor is 0.4. A factor of 2 halves
    // both distances, and in 0.3 to 0.5 the anchor is still halfway.
    const float anchor = low + part * std::max(0.f, high - low);
    const float smallest = 1 / GetProperty<Properties::MaxZoom>(*this);
    float newHigh = clamp(anchor + (high - anchor) / factor);
    float newLow = clamp(anchor - (anchor - low) / factor);
    // A range that is too small grows upwards first, then downwards by what the clamp cut off. If
    // 0.1 is the smallest, 0.95 to 0.99 lacks 0.06: the upper end stops at 1, and the lower one
    // takes the remaining 0.05 and goes to 0.9.
    if (const float missing = smallest - (newHigh - newLow); missing >= 0)
        newHigh = clamp(newHigh + missing);
    if (const float missing = smallest - (newHigh - newLow); missing >= 0)
        newLow = clamp(newLow - missing);
    zoomController->Set({newLow, newHigh});
}

void RulerView::MouseDown(const Event& event) {
    if (!zoomController) {
        event.ignored = true;
        return;
    }
    const auto* const mouse = event.Get<MouseEvent>();
    if (!mouse || mouse->button != 0)
        return;
    lastPosition = mouse->position;
    if (mouse->clickCount == 2)
        zoomController->Set({0, 1});
}

void RulerView::MouseMoved(const Event& event) {
    if (!zoomController) {
        event.ignored = true;
        return;
    }
    const auto* const mouse = event.Get<MouseEvent>();
    const Axis axis = GetAxis();
    if (!mouse || !lastPosition || !(axis.length > 0))
        return;
    // Storing the new position at once makes each event add only the way since the last one. 50 of
    // 200 points shift a visible range of 0.4 by 0.1.
    const Point moved = mouse->position - std::exchange(*lastPosition, mouse->position);
    const auto [low, high] = zoomController->GetValue();
    const float delta = axis.Along(moved) * (high - low) / axis.length;
    // Clamping can shorten the range: 0.7 to 0.9 moved by 0.2 becomes 0.9 to 1. The lost 0.1 is
    // then given back at the lower end, which makes it 0.8 to 1.
    float newLow = std::clamp(low + delta, 0.f, 1.f);
    float newHigh = std::clamp(high + delta, 0.f, 1.f);
    // At an end of the axis the visible part keeps its length.
    if (const float lost = (high - low) - (newHigh - newLow); lost != 0)
        newHigh < 1 ? newHigh += lost : newLow -= lost;
    zoomController->Set({newLow, newHigh});
}

// The release of any button ends the drag, even if the controller has gone since the press, so no
// old position is left over.
void RulerView::MouseUp(const Event& event) {
    if (!zoomController)
        event.ignored = true;
    lastPosition.reset();
}

} // namespace Kelvane
