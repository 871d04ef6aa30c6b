/*
 * Builds and draws the blend pad: a square picture, a node view exactly over it, and three boxes
 * with a switch and a level each. Init makes the empty boxes, and SetDelegate fills them from the
 * delegate's sections, so it has to come second. GetPad computes the square from the current
 * bounds for both layoutChildren and Draw, which keeps the picture and the node's area together at
 * any size.
 */
#include "Product/Views/Pads/BlendView.h"

#include "Controller/ReporterFunctions.h"
#include "Kelvane/Audio/Nodes/NodeView.h"
#include "Kelvane/DrawContext.h"
#include "Kelvane/ScrubText.h"
#include "Kelvane/ValueReadout.h"
#include "Product/Views/Pads/BlendGeometry.h"
#include "Product/Views/Pads/BlendNodeViewDelegate.h"
#include "Product/Views/Reverb/SectionStyle.h"
#include "Product/Views/UIStyle.h"

#include <cassert>
#include <cmath>

namespace OrvelReverb {

namespace {

using Kelvane::Point;
using Kelvane::Rect;

// As fractions of the pad's size, beyond its corners.
constexpr Point sectionCentres[] = {{0.5f, -0.04f}, {0.0323463f, 0.77f}, {0.9676537f, 0.77f}};
constexpr Kelvane::Size sectionSize{200, 78};

// The bottom of the range stands for silence, so a level at or below it is shown as "-Inf" with
// the units, not as a number.
std::string FormatLevel(float level, const std::string& units, int decimalPlaces) {
    return level <= BlendGeometry::LowestLevel ? "-Inf" + units
                                               : Kelvane::FormatFixed(level, decimalPlaces) + units;
}

// Keeps presses on the level, its last child, from the pad behind, where they would move the node.
class Section : public Kelvane::View, public Kelvane::MouseListener {
public:
    using View::View;

    // Only the level's frame counts as a hit; a press elsewhere in the box is not taken by the box
    // itself. Until FillSection has run there are no children, and nothing is hit.
    bool HitTest(const Point& point) override {
        return !GetChildren().empty() && GetChildren().back()->GetFrame().Contains(point);
    }
};

} // namespace

BlendView::BlendView(const Rect& viewFrame) : View(viewFrame) {}

BlendView::~BlendView() = default;

void BlendView::Init() {
    // The frames of the pad and the boxes are set by hand in layoutChildren, since the boxes reach
    // beyond the pad's edges. Flex is used only inside each box.
    SetFlexEnabled(false);
    background = UIStyle::LoadImage("UI/png/xy blend pad/xy-background.png");
    nodeView = Kelvane::MakeView<Kelvane::NodeView>(UIStyle::DefaultViewFrame);
    nodeView->SetAllowsMultipleSelection(false);
    AddChild(nodeView);
    for (auto& section : sections) {
        section = Kelvane::MakeView<Section>(UIStyle::DefaultViewFrame);
        section->GetFlex().SetFlexDirection(Kelvane::FlexDirection::Column);
        section->GetFlex().SetJustifyContent(Kelvane::JustifyContent::Center);
        AddChild(section);
    }
}

void BlendView::SetDelegate(std::shared_ptr<BlendNodeViewDelegate> newDelegate) {
    // A second call would add another switch and level to each box, as FillSection only appends.
    assert(!delegate);
    // This has to be stored before the loop, because FillSection reads the sections from it.
    delegate = std::move(newDelegate);
    nodeView->SetDelegate(delegate);
    for (std::size_t section = 0; section < sections.size(); ++section)
        FillSection(section);
}

void BlendView::FillSection(std::size_t section) {
    const auto& params = delegate->GetSections()[section];
    const auto holder = Kelvane::MakeView<View>(UIStyle::DefaultViewFrame);
    holder->GetFlex().SetJustifyContent(Kelvane::JustifyContent::Center);
    holder->GetFlex().SetHeight(30);
    holder->AddChild(MakeSectionSwitch(params, section));

    namespace Properties = Kelvane::ScrubTextProperties;
    const auto level = Kelvane::MakeView<Kelvane::ScrubText>(UIStyle::DefaultViewFrame);
    Kelvane::SetProperty<Properties::Font>(*level, UIStyle::DefaultFont12);
    Kelvane::SetProperty<Properties::Controller>(*level, params.level);
    Kelvane::SetProperty<Properties::ReadoutDecimalPlaces>(*level, 1);
    Kelvane::SetProperty<Properties::EnableScrub>(*level, false);
    level->accessibleName = "Level of the " + params.name;
    level->SetReadoutFormatter(FormatLevel);
    level->GetFlex().SetWidth(60);
    level->GetFlex().SetAlignSelf(Kelvane::FlexAlignment::Center);
    // Inside the lambda, level is a plain pointer that hides the shared one, so the callback
    // doesn't own the view it colours.
    Controller::Follow(*level, params.bypass,
                       [level = level.get(), color = GetSectionStyle(section).color](bool isBypassed) {
                           Kelvane::SetProperty<Properties::TextColor>(*level,
                                                                       isBypassed ? UIStyle::Steel : color);
                       });

    // The order matters: Section::HitTest takes the last child for the level, so anything added
    // after it would get the presses instead.
    sections[section]->AddChild(holder);
    sections[section]->AddChild(level);
}

// The side is 0.9 of the shorter dimension, and the centre lies a little below the middle to leave
// room for the top section. Bounds of 300 by 400 give a side of 270, x = 150 - 135 = 15 and y =
// 232 - 135 = 97.
Rect BlendView::GetPad() const {
    const Kelvane::Size size = GetBounds().GetSize();
    const float side = 0.9f * std::min(size.width, size.height);
    return {0.5f * size.width - 0.5f * side, 0.58f * size.height - 0.5f * side, side, side};
}

void BlendView::layoutChildren() {
    const Rect pad = GetPad();
    nodeView->SetFrame(pad);
    // Each box is centred on its fraction of the pad. With the pad at 15, 97 and a side of 270,
    // the first centre is 150, 86.2, so its box starts at 50, 47.2.
    for (std::size_t i = 0; i < sections.size(); ++i)
        sections[i]->SetFrame({pad.x + sectionCentres[i].x * pad.width - sectionSize.width / 2,
                               pad.y + sectionCentres[i].y * pad.height - sectionSize.height / 2,
                               sectionSize.width, sectionSize.height});
}

// Draws the background on whole pixels, so that nothing is scaled when it is painted again.
void BlendView::Draw(Kelvane::DrawContext& context, const Rect&) {
    const Rect pad = GetPad();
    const float scale = context.GetScale();
    // At a scale of 1.25 a pad of 270 covers 337.5 pixels, which becomes 338. It is then drawn 338
    // / 1.25 = 270.4 wide, and a left edge at 15 moves to 19 / 1.25 = 15.2.
    const int side = static_cast<int>(std::floor(pad.width * scale + 0.5f));
    if (!background || side <= 0)
        return;
    // The rescaled copy is kept between paints and made anew only when the side in pixels changes,
    // through a new size or a new scale.
    if (!scaledBackground || scaledBackground->GetWidth() != side)
        scaledBackground =
            background->GetImageForScale(1)->Rescale(side, side, Platform::Graphics::Image::Quality::Medium);
    const float length = static_cast<float>(side);
    context.GetCanvas().DrawImage(scaledBackground, {0, 0, length, length},
                                  Platform::Graphics::Rect::FromXYWH(std::round(pad.x * scale) / scale,
                                                                     std::round(pad.y * scale) / scale,
                                                                     length / scale, length / scale));
}

} // namespace OrvelReverb
