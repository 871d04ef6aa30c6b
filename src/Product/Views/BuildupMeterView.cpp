/*
 * Lays a thin strip of collision events over a masking meter, with one frequency scale shared by
 * both. Initialize makes the meters and follows the source they compare with, and each change of
 * source hides or clears them. ViewDidMoveToWindow binds them to their data by key path, which it
 * skips while there are no meters, so Initialize should run before the view enters its window.
 * layoutChildren keeps the scale as wide as the view.
 */
#include "Product/Views/BuildupMeterView.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Meters/CollisionEventMeter.h"
#include "Canvas/UI/Meters/FreqScale.h"
#include "Canvas/UI/Meters/MaskingMeterUI.h"
#include "Controller/ReporterFunctions.h"
#include "Fennick/View.h"
#include "Kelvane/SkiaSupport.h"
#include "Product/Views/Palette.h"

namespace OrvelReverb {

namespace {

using Kelvane::FlexEdge, Kelvane::FlexPosition;
using UI::CollisionEventMeter, UI::MaskingMeterUI;

constexpr value_range<float> Frequencies{20, 20000};
constexpr float CollisionHeight = 10;

} // namespace

// The scale and both of its end controllers get the same range. The size of 100 is just a start,
// until layoutChildren sets the real width.
Private::BuildupMeterScale::BuildupMeterScale() : scale(std::make_unique<UI::FreqScale>("FreqScale")) {
    scale->SetSegmentCount(1);
    scale->GetMinController().SetRange(Frequencies);
    scale->GetMaxController().SetRange(Frequencies);
    scale->SetRange(Frequencies);
    scale->SetMode(UI::FreqScale::LogPlus20);
    scale->SetSize(100);
}

// Defined here, where UI::FreqScale is a complete type, because std::unique_ptr needs that to
// delete the scale.
Private::BuildupMeterScale::~BuildupMeterScale() = default;

BuildupMeterView::BuildupMeterView(const Kelvane::Rect& viewFrame) : View(viewFrame) {
    GetFlex().SetFlexDirection(Kelvane::FlexDirection::Column);
    GetFlex().SetFlexGrow(1);
}

// To be called once, as each call would add another container with two more meters. Both meters
// get the same scale, so a frequency has the same horizontal place in each.
void BuildupMeterView::Initialize(UI::Canvas& canvas, const BuildupMeterViewDelegate& delegate) {
    const auto container = Kelvane::MakeView<Kelvane::View>();
    container->GetFlex().SetFlexPosition(FlexPosition::Absolute);
    container->GetFlex().SetPosition(FlexEdge::All, 0);
    AddChild(container);

    // Serves as the frame in which the meters are made, so this doesn't depend on the view being
    // in a window.
    UI::Frame* const offscreen = canvas.GetOffscreenFrame();
    maskingMeter = Fennick::HostWindow(
        std::make_unique<MaskingMeterUI>(offscreen, nullptr, "", delegate.bands, scale.get()));
    maskingMeter->GetFlex().SetFlexGrow(1);
    container->AddChild(maskingMeter);
    MaskingMeterUI& masking = maskingMeter->GetHostedWindow();
    masking.SetProperty<value_range<float>>(MaskingMeterUI::visibleRangeName, {20, 55});
    masking.SetProperty<unsigned>("Color", Kelvane::MakeSkiaColor(UIStyle::Steel));

    collisionMeter = Fennick::HostWindow(std::make_unique<CollisionEventMeter>(
        offscreen, nullptr, "Collision Meter", delegate.bands, scale.get(), CollisionEventMeter::Options()));
    collisionMeter->identifier = "Collision Meter";
    // Out of the flow and pinned to the top, the strip covers the upper 10 of the masking meter
    // instead of taking height from it.
    auto& place = collisionMeter->GetFlex();
    place.SetFlexPosition(FlexPosition::Absolute);
    place.SetPosition(FlexEdge::Horizontal, 0);
    place.SetPosition(FlexEdge::Top, 0);
    place.SetHeight(CollisionHeight);
    CollisionEventMeter& collisions = collisionMeter->GetHostedWindow();
    collisions.SetProperty<bool>(CollisionEventMeter::clearAllOnClickName, true);
    collisions.SetProperty<unsigned>(CollisionEventMeter::maxColorName,
                                     Kelvane::MakeSkiaColor(UIStyle::Collision));
    collisions.SetProperty<unsigned>(CollisionEventMeter::minColorName,
                                     Kelvane::MakeSkiaColor(UIStyle::Slate));
    collisions.SetProperty<bool>(CollisionEventMeter::drawImagesName, false);
    collisions.SetProperty<bool>(CollisionEventMeter::drawBackgroundName, false);
    collisions.SetProperty<unsigned>(CollisionEventMeter::drawModeName, CollisionEventMeter::FromTop);
    collisions.SetProperty<value_range<unsigned>>(CollisionEventMeter::visibleRangeName, {1, 100});

    auto* const drySwitch = Controller::GetKVCObject<Controller::BoolParam>(
        canvas.ValueForKeyPath("dsp.OutputElement.ProcessDryPowerSpectrum"));
    // Either one is enough: with no connection but the dry switch on, the meters are shown and
    // cleared.
    const auto update = [this](const auto& instance, bool isDryVsWet = false) {
        OnSourceChanged(instance || isDryVsWet);
    };
    // Starts only now that both meters exist, since OnSourceChanged dereferences them. Without the
    // switch only the connection is followed, and isDryVsWet keeps its default of false.
    if (drySwitch)
        Controller::Follow(tracker, std::tuple(delegate.connection, drySwitch), update);
    else
        Controller::Follow(tracker, delegate.connection, update);
    container->AddChild(collisionMeter);
}

// Hides the meters if there is no sound to compare with, else clears what was measured against another.
void BuildupMeterView::OnSourceChanged(bool isActive) {
    MaskingMeterUI& masking = maskingMeter->GetHostedWindow();
    CollisionEventMeter& collisions = collisionMeter->GetHostedWindow();
    masking.SetVisible(isActive);
    collisions.SetVisible(isActive);
    if (isActive) {
        masking.Clear();
        collisions.ClearCollisions();
    }
}

// The width is cut to a whole number, so 640.7 becomes 640. A width below 1, as before the first
// real layout, leaves the scale at its last size.
void BuildupMeterView::layoutChildren() {
    View::layoutChildren();
    if (const int width = static_cast<int>(GetFrame().width); width > 0)
        scale->SetSize(width);
}

// Returns early until there are meters, a frame and a canvas. There is no mark for work already
// done, so every later move into a window sets the same key paths again.
void BuildupMeterView::ViewDidMoveToWindow() {
    const UI::Frame* const uiFrame = GetBackingWindow().GetFrame();
    if (!maskingMeter || !uiFrame || !uiFrame->GetCanvas())
        return;
    // Hands over the key path as text; no value is read here.
    const auto bind = [](UI::Window& meter, const char* property, const char* keyPath) {
        meter.SetProperty<String>(property, keyPath);
    };
    MaskingMeterUI& masking = maskingMeter->GetHostedWindow();
    bind(masking, "Masking Data Result Delegate", "meter.MaskingMeter.Masking Amount");
    bind(masking, MaskingMeterUI::sensitivityName, "dsp.MaskingMeter.Collision Sensitivity");
    CollisionEventMeter& collisions = collisionMeter->GetHostedWindow();
    bind(collisions, "Collision Meter Result Delegate", "meter.MaskingMeter.Masking Collisions");
    bind(collisions, CollisionEventMeter::clearAllName, "dsp.MaskingMeter.Clear Collisions On Toggle");
    bind(collisions, CollisionEventMeter::clearBandName,
         "dsp.MaskingMeter.Clear Collisions For Single Band On Toggle");
}

} // namespace OrvelReverb
