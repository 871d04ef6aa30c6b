/*
 * Builds the loupe's controls, binds them to parameters kept in the settings, and turns mouse
 * input into picking, measuring, zooming and menus. A timer keeps invalidating the window, and
 * each drawing fetches the sampled frame's pixels anew. The freeze switch divides the work: while
 * it is on, a newly entered frame waits and a drag in the view measures; when it goes off, the
 * waiting frame takes over. Changes to the design grids are passed on to the design aid's overlay.
 */
#include "Canvas/UI/Design/PixelZoom.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Design/ToolWindow.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Screenshot.h"
#include "Canvas/UI/SimpleTimer.h"
#include "Canvas/UI/Widgets/Buttons/CheckBox.h"
#include "Canvas/UI/Widgets/Sliders/SimpleSliderGroup.h"
#include "Canvas/UI/Widgets/Sliders/Slider.h"
#include "Canvas/UI/Widgets/Texts/MultiText.h"
#include "VyxBase/Util/Clipboard.h"

#include <algorithm>
#include <cmath>

namespace UI {

namespace {

using Controller::SavePolicy;
using namespace ToolControls;

constexpr value_range<float> zoomRange{4, 32}, gridSizeRange{4, 32}, opacityRange{0, 255};
constexpr std::uint32_t refreshInterval = 50; // ms
constexpr int colorLine = 222;                // from the bottom

String GetKey(const char* format, std::size_t number) {
    return String(format).Arg(String::FromUnsigned(static_cast<unsigned>(number)));
}

// The result is dereferenced for the grids, so the canvas must have settings before a loupe is
// made.
Util::ConfigFile* GetSettings(const Window& panel) {
    return panel.GetFrame()->GetCanvas()->GetSettings().get();
}

// What the settings hold may be anything.
void BringIntoRange(Controller::FloatParam& param) {
    // NaN can't be compared with the limits in a useful way, so it is tested first and replaced by
    // the default. Other stray values go through Set again, which is relied on to limit them.
    const float value = param.GetValue();
    if (std::isnan(value))
        param.ResetToDefault();
    else if (!param.GetRange().Contains(value))
        param.Set(value);
}

} // namespace

// The link holds the addresses of the two sizes and of isLinked, so it is declared after them, and
// a grid has to stay where it was made. Keys count from 0: the second grid's width is stored as
// "PixelZoomRulerSize 1-0".
PixelZoom::Grid::Grid(Util::ConfigFile& settings, std::size_t number)
    : width(&settings, GetKey("PixelZoomRulerSize %1-0", number), SavePolicy::OnChange, 10, gridSizeRange),
      height(&settings, GetKey("PixelZoomRulerSize %1-1", number), SavePolicy::OnChange, 10, gridSizeRange),
      isLinked(true, &settings, GetKey("LinkDesignGridDimensions %1", number), SavePolicy::OnDestruction),
      isShown(true, &settings, GetKey("PixelZoomShowDesignGrid %1", number), SavePolicy::OnDestruction),
      link({&width, &height}, &isLinked, true) {
    BringIntoRange(width);
    BringIntoRange(height);
}

PixelZoom::PixelZoom(Window& panel, DesignAid& designAid)
    : Window(panel.GetFrame(), &panel, "PixelZoom"),
      gridOpacity(GetSettings(panel), "DesignGridOpacity", SavePolicy::OnChange, 255, opacityRange),
      showGridsOnWindow(false, GetSettings(panel), "ShowDesignGridsOnWindow", SavePolicy::OnDestruction),
      zoomFactor(GetSettings(panel), "PixelZoomFactor", SavePolicy::OnChange, 8, zoomRange),
      showPixelGrid(false, GetSettings(panel), "PixelZoomShowGrid", SavePolicy::OnDestruction),
      aid(designAid) {
    // The grids come first because MakeControls and UpdateOverlay both dereference them.
    for (std::size_t number = 0; number < GridCount; ++number)
        grids[number] = std::make_unique<Grid>(*GetSettings(panel), number);
    // Done before anything is connected, so these corrections don't trigger an overlay update
    // each.
    BringIntoRange(zoomFactor);
    BringIntoRange(gridOpacity);
    MakeControls();
    // SetSampledFrame asks freeze where to put the frame, so the new value must already be in
    // place when this runs. If the waiting frame is gone by now, the old one stays.
    freeze.GetValueSignal().Connect(*this, [this](bool frozen) {
        if (!frozen && waitingFrame.Get())
            SetSampledFrame(*waitingFrame.Get());
    });
    // The connections below report only later changes, so the stored values are passed on once by
    // hand.
    UpdateOverlay();
    for (auto& grid : grids) {
        for (Controller::FloatParam* side : {&grid->width, &grid->height})
            side->GetValueSignal().Connect(*this, [this](float) { UpdateOverlay(); });
        grid->isShown.GetValueSignal().Connect(*this, [this](bool) { UpdateOverlay(); });
    }
    gridOpacity.GetValueSignal().Connect(*this, [this](float) { UpdateOverlay(); });
    showGridsOnWindow.GetValueSignal().Connect(*this, [this](bool) { UpdateOverlay(); });
    // The sampled frame doesn't tell the loupe about its redraws, so the loupe polls, at most 20
    // times a second. A hidden loupe or host window skips the work.
    refreshTimer = std::make_unique<SimpleTimer>(
        [this] {
            const auto* host = GetFrame() ? GetFrame()->hostWindow : nullptr;
            if (IsVisible() && host && host->IsVisible())
                Invalidate();
        },
        refreshInterval, false, GetFrame()->GetCanvas()->GetCodeToken());
}

// Defined here because the header only declares SimpleTimer, and the unique_ptr needs the whole
// type to delete it.
PixelZoom::~PixelZoom() = default;

// ---- Controls

SimpleSliderGroup* PixelZoom::MakeSlider(const String& sliderName, const String& label,
                                         Controller::FloatParam* param, const char* unit) {
    auto* slider =
        MakeSliderGroup(*this, sliderName.GetCString(), label.GetCString(), Orientation::Horizontal, param);
    if (!unit)
        return slider;
    // The field is set directly, so the readout needs an explicit update to show whole numbers.
    slider->readoutDecimals = 0;
    slider->UpdateReadout();
    slider->SetUnitLabelText(unit);
    slider->SetUnitLabelOffset({19, 0});
    return slider;
}

CheckBox* PixelZoom::MakeCheckBox(const String& boxName, const String& label, Controller::BoolParam* param,
                                  int size) {
    // Needs the qualifier, since the member of the same name hides the free function.
    auto* box = ToolControls::MakeCheckBox(*this, boxName.GetCString(), label.GetCString(), param);
    FixSize(*box, {size, size});
    return box;
}

void PixelZoom::MakeControls() {
    constexpr int boxSize = 14, linkBoxSize = 10;
    zoomSlider = MakeSlider("Zoom Factor Slider", "Zoom factor", &zoomFactor, "x");
    for (std::size_t number = 0; number < GridCount; ++number) {
        Grid& grid = *grids[number];
        // Users see the grids numbered from 1, while the settings keys count from 0.
        const String shownNumber = String::FromUnsigned(static_cast<unsigned>(number + 1));
        // Side 0 is the width and side 1 the height, in the order given to the link. The sliders
        // get the link's parameters rather than the grid's own, so that moving one can move the
        // other.
        for (std::size_t side = 0; side < 2; ++side)
            gridSliders[number][side] = MakeSlider(
                String("Design Grid %1 Dim %2 Size Slider").Arg(shownNumber).Arg(side == 0 ? "0" : "1"),
                String("Design Grid #%1 %2 Size").Arg(shownNumber).Arg(side == 0 ? "X" : "Y"),
                grid.link.GetLinkedParam(side), "px");
        linkBoxes[number] = MakeCheckBox(GetKey("Link Grid %1 Dimensions CheckBox", number), "Link",
                                         &grid.isLinked, linkBoxSize);
        gridBoxes[number] =
            MakeCheckBox(String("Show Design Grid %1 CheckBox").Arg(shownNumber),
                         String("Show Design Grid %1").Arg(shownNumber), &grid.isShown, boxSize);
    }
    opacitySlider = MakeSlider("Design Grid Opacity Slider", "Design Grid Opacity", &gridOpacity, nullptr);
    pixelGridBox = MakeCheckBox("Show Pixel Grid CheckBox", "Show Pixel Grid", &showPixelGrid, boxSize);
    // Bound to the design grids in the overlay. The pixel grid is drawn in the loupe alone.
    gridsOnWindowBox = MakeCheckBox("Show Pixel Grid On Window CheckBox", "Show Grid In Main Window",
                                    &showGridsOnWindow, boxSize);
    // Has to be made last, as OnRectChanged takes it for the sign that the other controls exist.
    freezeBox = MakeCheckBox("Freeze CheckBox", "Freeze Loupe (alt+F)", &freeze, boxSize);
    freezeBox->GetLabel().SetToolTip("When frozen, click in the zoom view to see colors and coordinates.\n"
                                     "Click and drag to measure.");
}

void PixelZoom::AppendTabOrder(std::vector<Window*>& list) const {
    // Both grids are written out by hand, so another GridCount needs a change here and in the
    // column of boxes in OnRectChanged.
    list.insert(list.end(),
                {zoomSlider, gridSliders[0][0], gridSliders[0][1], gridSliders[1][0], gridSliders[1][1],
                 opacitySlider, freezeBox, pixelGridBox, gridBoxes[0], gridBoxes[1]});
}

void PixelZoom::OnRectChanged() {
    constexpr int sliderHeight = 14, boxGap = 5;
    // The window may get its size before MakeControls has run.
    if (!freezeBox)
        return;
    // The sliders shrink with the window but stop growing at 190: a width of 300 gives 155, a
    // width of 400 gives 190.
    const int width = std::min(GetWidth() - 145, 190), height = GetHeight();
    zoomSlider->SetWindowRect(220, height - 217, width, sliderHeight);
    int top = height - 167;
    for (std::size_t number = 0; number < GridCount; ++number) {
        for (SimpleSliderGroup* slider : gridSliders[number]) {
            slider->SetWindowRect(5, top, width, sliderHeight);
            // The steps are 33 and 37, so the four sliders start 167, 134, 97 and 64 above the
            // bottom and the opacity slider 27 above it.
            top += sliderHeight + (slider == gridSliders[number][0] ? 19 : 23);
        }
        // The link box stands at the lower right of the first slider, in the gap before the
        // second.
        const Rect& first = gridSliders[number][0]->GetRect();
        PlaceAt(*linkBoxes[number], {first.right + boxGap, first.bottom + boxGap});
    }
    opacitySlider->SetWindowRect(5, top, width, sliderHeight);

    // The widest label ends at the edge.
    const int columnWidth = gridsOnWindowBox->GetLabel().GetRect().right - gridsOnWindowBox->GetRect().left;
    const int left = GetWidth() - 2 - columnWidth;
    int boxTop = height - 86;
    for (CheckBox* box : {freezeBox, pixelGridBox, gridsOnWindowBox, gridBoxes[0], gridBoxes[1]}) {
        PlaceAt(*box, {left, boxTop});
        boxTop = box->GetRect().bottom + boxGap;
    }
}

// ---- Sampled frame

void PixelZoom::SetSampledFrame(Frame& entered) {
    // The target is chosen before waitingFrame is emptied. When not frozen, this drops an older
    // waiting frame, which could otherwise come back at the next unfreezing.
    auto& target = freeze.GetValue() ? waitingFrame : sampledFrame;
    waitingFrame = {};
    // The token expires with the frame, so Get returns null instead of a dangling pointer.
    target = {&entered, entered.GetToken()};
}

void PixelZoom::ToggleFreeze() { freeze.Set(!freeze.GetValue()); }

// Asked for at each drawing, since the frame may have got another context.
std::shared_ptr<Native::DIBSection> PixelZoom::GetSampledPixels() const {
    // A result other than null also means that sampledFrame.Get() isn't null, which Draw relies
    // on.
    const Frame* sampled = sampledFrame.Get();
    auto* context = sampled ? sampled->GetDrawContext() : nullptr;
    const auto pixels = context ? context->GetPixelBuffer() : nullptr;
    return pixels && pixels->HasPixels() ? pixels : nullptr;
}

// With showGridsOnWindow off the list stays empty and is still sent, so that it replaces the grids
// shown before. Sizes are rounded to whole points, so 10.6 becomes 11.
void PixelZoom::UpdateOverlay() {
    std::vector<DesignAid::Grid> shown;
    for (std::size_t number = 0; number < GridCount; ++number)
        if (const Grid& grid = *grids[number]; showGridsOnWindow.GetValue() && grid.isShown.GetValue())
            shown.push_back({std::max(1, RoundToInt(grid.width.GetValue())),
                             std::max(1, RoundToInt(grid.height.GetValue())), GridColors[number]});
    aid.SetOverlayGrids(std::move(shown), static_cast<std::uint8_t>(gridOpacity.GetValue()));
}

// ---- Mouse

bool PixelZoom::OnMouseDown(Point point, unsigned) {
    // Without freezing, the view follows the mouse, so there is nothing fixed to pick from. The
    // press counts as handled all the same.
    if (!freeze.GetValue() || !geometry.GetViewRect().Contains(point))
        return true;
    geometry.PickAt(point);
    // Taking the capture can run other code that destroys this window, so the token is checked
    // before another member is touched.
    const auto lifetime = GetToken();
    GetFrame()->SetCapture(this);
    if (!lifetime.expired())
        Invalidate();
    return true;
}

bool PixelZoom::OnMouseMove(Point point, unsigned) {
    // Measuring goes on only while this window holds the capture that OnMouseDown took. Any other
    // move ends it.
    if (freeze.GetValue() && GetFrame()->GetCaptureWindow() == this)
        geometry.MeasureTo(point);
    else
        geometry.EndMeasuring();
    return true;
}

bool PixelZoom::OnMouseUp(Point, unsigned) {
    if (GetFrame()->GetCaptureWindow() == this)
        GetFrame()->ReleaseCapture();
    return true;
}

bool PixelZoom::OnScrollSteps(Point point, int steps, unsigned) {
    // It takes 40 steps to change the factor by 1. The fractions add up in the parameter, while
    // GetZoom rounds to the whole factor used for drawing.
    constexpr float perStep = 0.025f;
    if (!geometry.GetViewRect().Contains(point))
        return false;
    zoomFactor.Set(zoomFactor.GetValue() + static_cast<float>(steps) * perStep);
    return true;
}

bool PixelZoom::OnRightMouseDown(Point point, unsigned) {
    constexpr int cornerSize = 5;
    // The order is left, right, top, bottom. The area covers the swatch and both colour texts that
    // DrawReadout puts on this line.
    if (Rect{5, 220, GetHeight() - colorLine, GetHeight() - colorLine + 15}.Contains(point)) {
        ShowColorMenu();
        return true;
    }
    if (geometry.GetViewRect().Contains(point)) {
        ShowViewMenu();
        return true;
    }
    // A right click in the top right corner switches between squares and circles. It comes after
    // the other areas and still returns false.
    if (point.m_y <= cornerSize && point.m_x >= GetWidth() - cornerSize)
        drawCircles = !drawCircles;
    return false;
}

// ---- Menus

void PixelZoom::ShowColorMenu() {
    // For 0xFF102030 the first three entries read "102030", "0x10, 0x20, 0x30" and "16, 32, 48".
    // Alpha is left out.
    struct {
        const char* format;
        unsigned radix;
    } const forms[] = {{"%1%2%3", 16},
                       {"0x%1, 0x%2, 0x%3", 16},
                       {"%1, %2, %3", 10},
                       {"MakePixel(0x%1, 0x%2, 0x%3)", 16},
                       {"MakePixel(%1, %2, %3)", 10}};

    const auto menu = Native::GetPlatformSupportFactory().CreatePopupMenu();
    for (const auto& [format, radix] : forms) {
        String text(format);
        for (const unsigned shift : {16u, 8u, 0u})
            text = text.Arg(String::FromUnsigned(readColor >> shift & 0xFF, radix, radix == 16 ? 2 : 1));
        // The action keeps its own copy of the text, so it copies what the entry says even if a
        // redraw has changed readColor meanwhile.
        menu->AddItem(String("Copy '%1'").Arg(text)).Connect(*this, [text] { Util::Clipboard::Set(text); });
    }
    menu->PopUp(GetFrame()->GetNativeView(), Native::GetPlatformSupportFactory().GetMouseScreenPosition());
}

void PixelZoom::ShowViewMenu() {
    const auto menu = Native::GetPlatformSupportFactory().CreatePopupMenu();
    menu->AddItem("Copy zoom area to clipboard").Connect(*this, [this] {
        // The area must be set before the screenshot is made.
        CaptureView();
        CopyScreenshotToPasteboard(*GetFrame());
    });
    menu->AddItem("Save zoom area as a PNG").Connect(*this, [this] {
        CaptureView();
        SaveScreenshot(*GetFrame());
    });
    menu->PopUp(GetFrame()->GetNativeView(), Native::GetPlatformSupportFactory().GetMouseScreenPosition());
}

// The rest of the panel isn't part of the picture.
void PixelZoom::CaptureView() {
    // The cast isn't checked at run time: the design of this frame has to be a Design or null. The
    // view is in the loupe's coordinates, so the loupe's position is added; a view at (5, 5) in a
    // loupe at (10, 30) gives (15, 35).
    if (auto* design = static_cast<Design*>(GetFrame()->GetDesign()))
        design->captureRect = geometry.GetViewRect().Moved(GetFrameRect().GetPosition());
}

} // namespace UI
