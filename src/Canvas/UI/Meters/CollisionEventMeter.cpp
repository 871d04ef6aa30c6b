/*
 * Draws bars for bands of hearing, whose length and colour show the number of collisions, and
 * turns clicks into requests to clear them. Results come in through HandleResults, which keeps a
 * copy and asks for a repaint; Draw later turns that copy into bars with the shared frequency
 * scale and a ramp of colours built beforehand. A change of the visible range or of the end
 * colours therefore has to rebuild the ramp. A press waits in clickPending until a release makes
 * it a click or a move makes it a drag for another window.
 */
#include "Canvas/UI/Meters/CollisionEventMeter.h"

#include "Canvas/UI/ColorRamp.h"
#include "Canvas/UI/Graphics/DrawContext.h"

#include <algorithm>
#include <utility>

namespace UI {

namespace {

constexpr const char *ImageName = "Collision Image", *CentreLineName = "Color center line";

} // namespace

CollisionEventMeter::CollisionEventMeter(Frame* windowFrame, Window* windowParent, String windowName,
                                         Bands spacing, FreqScale* scale, const Options& viewOptions)
    : Window(windowFrame, windowParent, std::move(windowName)),
      MeterUI(static_cast<Window*>(this), {"Collision Meter"}),
      freqScale(scale),
      bands(std::move(spacing)),
      options(viewOptions),
      collisions(bands.size()) {
    SetSubscribesOnlyWhenVisible(true);
    AddProperties();
    // Reads the colour properties, so they have to be added first.
    RebuildLevelColors();
    // Band edges are converted to pixels on each draw, so a repaint is enough when the scale
    // changes.
    for (auto* signal : {&freqScale->GetModeChangedSignal(), &freqScale->GetChangedSignal()})
        signal->Connect(static_cast<Window&>(*this), [this] { Invalidate(); });
    wantsMouseMoves = true;
    layoutSaveMode = LayoutSaveMode::Save;
}

void CollisionEventMeter::AddProperties() {
    const auto follow = [this](const char* property, auto handler) {
        GetPropertyChangedSignal(property).Connect(static_cast<Window&>(*this), handler);
    };
    const auto repaint = [this] { Invalidate(); };
    const auto rebuild = [this] { RebuildLevelColors(); };

    AddProperty<unsigned>(drawModeName, "UInt", drawMode);
    follow(drawModeName, [this] {
        drawMode = GetProperty<unsigned>(drawModeName, FromTop);
        Invalidate();
    });
    AddProperty<String>(ImageName, "Image", String());
    follow(ImageName, [this] {
        image = Image::Create(GetProperty<String>(ImageName));
        Invalidate();
    });
    AddProperty<bool>(drawImagesName, "Bool", drawImages);
    follow(drawImagesName, [this] { drawImages = GetProperty<bool>(drawImagesName, false); });
    AddProperty<value_range<unsigned>>(visibleRangeName, "UInt Range", visibleRange);
    follow(visibleRangeName, [this] {
        // Without a value the range becomes 1 to 0, which is empty: no colours are needed then,
        // and DrawBand paints nothing.
        visibleRange = GetProperty<value_range<unsigned>>(visibleRangeName, {1, 0});
        RebuildLevelColors();
    });
    AddProperty<checked_value<unsigned>>(CentreLineName, "Checked Color", 0xFF000000U);
    follow(CentreLineName, repaint);
    AddProperty<bool>(drawBackgroundName, "Bool", true);
    follow(drawBackgroundName, repaint);
    AddProperty<unsigned>(maxColorName, "Color", 0xFF282828);
    follow(maxColorName, rebuild);
    AddProperty<unsigned>(minColorName, "Color", 0xFF141414);
    follow(minColorName, rebuild);
    FollowController(clearAllName, clearAllController);
    FollowController(clearBandName, clearBandController);
    AddProperty<bool>(clearAllOnClickName, "Bool", false);
}

// Keeps a member pointer in step with a key path. The member is taken by reference, so the handler
// writes straight to it. An empty path, or a view without a frame, leaves the former parameter in
// place.
template <typename Param>
void CollisionEventMeter::FollowController(const char* property, Param*& controller) {
    AddProperty<String>(property, "KeyPath", String());
    GetPropertyChangedSignal(property).Connect(static_cast<Window&>(*this), [this, property, &controller] {
        const auto path = GetProperty<String>(property);
        if (!path.IsEmpty() && GetFrame())
            controller = Controller::GetKVCObject<Param>(GetFrame()->ValueForKeyPath(path.GetView()));
    });
}

// Gives each whole number in the visible range a colour of its own: 3 to 100 needs 98, with index
// 0 for 3 and 97 for 100. An empty range is caught first because the unsigned difference would
// wrap round to a huge size.
void CollisionEventMeter::RebuildLevelColors() {
    const auto [fewest, most] = visibleRange;
    levelColors = MakeColorRamp(most < fewest ? 0 : most - fewest + 1, GetProperty<unsigned>(minColorName),
                                GetProperty<unsigned>(maxColorName));
}

void CollisionEventMeter::HandleResults(const Batch& results, Channel) {
    // The results are gone after this call, hence the copy. DispatchResults drops empty batches,
    // so back() is valid; of several results only the last is shown.
    collisions = results.back()->values;
    Invalidate();
}

void CollisionEventMeter::Draw(DrawContext& context) {
    const int width = GetWidth(), height = GetHeight();
    if (GetProperty<bool>(drawBackgroundName))
        context.DrawRect({0, width - 1, 0, height - 1}, ShapeStyle::Filled, GetColor(), 255);
    // Drawn before the bars, which therefore cover it.
    if (drawMode == Centred) {
        const auto* const line = GetProperties().find(CentreLineName);
        if (const auto* lineColor = line ? line->Get<checked_value<unsigned>>() : nullptr)
            context.DrawLine({0, height / 2}, {width, height / 2}, lineColor->Get(), false, 255, 1);
    }
    // There may be more or fewer values than bands; the surplus on either side is left out.
    for (std::size_t i = 0; i < std::min(bands.size(), collisions.size()); ++i)
        DrawBand(context, i);
}

void CollisionEventMeter::DrawBand(DrawContext& context, std::size_t band) {
    const auto most = static_cast<float>(visibleRange.maximum),
               fewest = static_cast<float>(visibleRange.minimum);
    // A clamped conversion yields a column for frequencies off the scale too, so Get() needs no
    // check. A band that lies wholly outside shrinks to no width and is skipped below.
    const int left = freqScale->FrequencyToPixel(bands[band].lowerHz, 0, true).Get();
    const int right = freqScale->FrequencyToPixel(bands[band].upperHz, 0, true).Get();
    // The negated comparison rejects a NaN count too.
    if (!(collisions[band] >= fewest) || right <= left || levelColors.empty())
        return;
    // Counts above the maximum are drawn as the maximum. If that is 0, the share is 1, which
    // avoids dividing by 0.
    const float value = std::min(collisions[band], most), share = most > 0 ? value / most : 1;
    // The colour follows the distance from the minimum, the length follows the share of the
    // maximum: with 3 to 100, a count of 25 takes colour 22 and a quarter of the height.
    const auto level = std::min(static_cast<std::size_t>(value - fewest), levelColors.size() - 1);

    const auto height = static_cast<float>(GetHeight());
    // For a share of 0.25 and a height of 200, the 50 rows are 150 to 199 at the bottom, 0 to 49
    // at the top and 75 to 124 when centred.
    int top = static_cast<int>((1 - share) * height), bottom = GetHeight() - 1;
    if (drawMode == FromTop) {
        top = 0;
        bottom = static_cast<int>(share * height) - 1;
    } else if (drawMode == Centred) {
        top = static_cast<int>((1 - share) * height * 0.5F);
        bottom = GetHeight() - 1 - top;
    }
    // The column at right belongs to the next band, so this one stops just before it. A small
    // share can come to no rows at all.
    if (top <= bottom)
        context.DrawRect({left, right - 1, top, bottom}, ShapeStyle::Filled, levelColors[level], 255);
    if (drawImages && image)
        DrawBandImage(context, band);
}

// Draws at the band's centre, or as near to it as the scale's limits allow, if its range shows that place.
void CollisionEventMeter::DrawBandImage(DrawContext& context, std::size_t band) {
    const auto& [centre, lower, upper] = bands[band];
    auto column = freqScale->FrequencyToPixel(centre);
    // The unclamped conversion is invalid when the centre is off the scale. The band is then cut
    // to the scale's limits and the place nearest to the centre is tried. Without an overlap
    // std::clamp would get its bounds in the wrong order, which is undefined.
    if (!column) {
        const float lowest = std::max(lower, freqScale->GetMinController().GetRange().minimum);
        const float highest = std::min(upper, freqScale->GetMaxController().GetRange().maximum);
        if (lowest <= highest)
            column = freqScale->FrequencyToPixel(std::clamp(centre, lowest, highest));
    }
    if (column)
        context.DrawImage(*image, {*column - image->GetSize().m_xWidth / 2, 0}, 255);
}

bool CollisionEventMeter::OnMouseDown(Point, unsigned) {
    clickPending = true;
    return true;
}

// The first move after a press ends the click, with or without a drag target. The target hasn't
// seen the press, so it gets one at the place of this move, and then the move itself.
bool CollisionEventMeter::OnMouseMove(Point point, unsigned flags) {
    if (!std::exchange(clickPending, false) || !options.dragTarget)
        return true;
    options.dragTarget->OnMouseDown(point, flags);
    return options.dragTarget->OnMouseMove(point, flags);
}

// The flag is taken down even when the release is cancelled, so no click is left over for a later
// one. Clearing everything takes precedence over clearing one band.
bool CollisionEventMeter::OnMouseUp(Point point, unsigned flags) {
    if (!std::exchange(clickPending, false) || flags & InputFlag::Cancelled)
        return true;
    if (GetProperty<bool>(clearAllOnClickName))
        ClearCollisions();
    else if (clearBandController)
        ClearBandAt(point);
    return true;
}

// Expects clearBandController to be set, and passes it the index of the band. The bar itself stays
// until new results arrive. On an edge that two bands share, the first one wins.
void CollisionEventMeter::ClearBandAt(Point point) {
    const int last = freqScale->GetIndexRange().maximum;
    const int first = freqScale->GetSegmentCount() == 0 ? 1 : 0;
    const double frequency =
        freqScale->PositionToFrequency(freqScale->IsFlipped() ? last - point.m_x : point.m_x + first);
    const auto hit = std::find_if(bands.begin(), bands.end(), [frequency](const auto& band) {
        return band.lowerHz <= frequency && frequency <= band.upperHz;
    });
    if (hit != bands.end())
        clearBandController->Set(static_cast<float>(hit - bands.begin()));
}

// Clears everything, whatever the property for single clicks says.
bool CollisionEventMeter::OnDoubleClick(Point, unsigned) {
    ClearCollisions();
    return true;
}

bool CollisionEventMeter::OnRightMouseDown(Point point, unsigned) {
    rightClickSignal(point);
    return true;
}

bool CollisionEventMeter::OnMouseWheel(Point point, unsigned flags, float deltaX, float deltaY) {
    return !options.dragTarget || options.dragTarget->OnMouseWheel(point, flags, deltaX, deltaY);
}

void CollisionEventMeter::ClearCollisions() {
    if (!clearAllController)
        return;
    // Emptying the view's own copy removes the bars without waiting for new results.
    std::fill(collisions.begin(), collisions.end(), 0.0F);
    Invalidate();
    // The parameter works as a trigger: its value is flipped each time, so that Set brings a
    // change whatever it was before.
    clearAllController->Set(!clearAllController->GetValue());
}

} // namespace UI
