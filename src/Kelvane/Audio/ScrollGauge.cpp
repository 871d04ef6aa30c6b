/*
 * Puts the readout of a knob over its picture and picks the sprite sheet and the label text for
 * each display state. A transparent container between pointer and readout decides which presses
 * open the text field and ignores the others. ApplyDisplayState is where picture and label are
 * chosen; the pointer handlers only keep pointerInside up to date and then call it, so the flag
 * has to be set first.
 */
#include "Kelvane/Audio/ScrollGauge.h"

namespace Kelvane {

using namespace ScrollGaugeProperties;

namespace {

// Lies over the gauge's picture. Only double clicks in its middle are for the readout, all else turns the
// gauge.
class ReadoutContainer : public View, public MouseListener {
public:
    // The pointer must not be null. Init calls shared_from_this, so the readout has to be owned by
    // a shared pointer.
    explicit ReadoutContainer(const std::shared_ptr<Primitive::EditText>& valueReadout)
        : View(DefaultFrame), readout(*valueReadout) {}

    void Init() override {
        readout.SetBaselinePlacement(Primitive::BaselinePlacement::CenterAscent);
        readout.acceptsEvents = false; // except through this view
        readout.GetFlex().SetWidthPercent(100);
        AddChild(readout.shared_from_this());
    }

    // Takes only the middle third: in a height of 90, y has to lie between 30 and 60.
    bool HitTest(const Point& point) override {
        const float height = GetBounds().height;
        return readout.GetFrame().Contains(point) && point.y > height / 3 && point.y < height * 2 / 3;
    }

    // The choice made here holds until the release, so the readout gets either the whole press
    // with its moves or nothing of it.
    void MouseDown(const Event& event) override {
        const auto* mouse = event.Get<MouseEvent>();
        isForwarding = mouse && mouse->clickCount >= 2;
        if (isForwarding)
            readout.MouseDown(event);
        else
            event.ignored = true;
    }

    void MouseMoved(const Event& event) override {
        if (isForwarding)
            readout.MouseMoved(event);
        else
            event.ignored = true;
    }

    void MouseUp(const Event& event) override {
        if (std::exchange(isForwarding, false))
            readout.MouseUp(event); // opens the text field
        else
            event.ignored = true;
    }

    void RightMouseDown(const Event& event) override { event.ignored = true; }

    void RightMouseUp(const Event& event) override { event.ignored = true; }

private:
    Primitive::EditText& readout; // a child
    bool isForwarding = false;
};

// The first sheet that there is.
std::optional<SpriteSheet> Choose(std::initializer_list<std::optional<SpriteSheet>> sheets) {
    for (const auto& sheet : sheets)
        if (sheet)
            return sheet;
    return std::nullopt;
}

} // namespace

// The sheet in use may change even when the gauge is not active, because this one also replaces a
// missing hover sheet.
void ActiveSpriteSheet::Changed(ScrollGauge& gauge) { gauge.ApplyDisplayState(gauge.GetDisplayState()); }

void ReadoutColor::Changed(ScrollGauge& gauge, const Color& color) { gauge.readout->SetTextColor(color); }

void ReadoutFont::Changed(ScrollGauge& gauge, const Typeface& font) { gauge.readout->SetFont(font); }

ScrollGauge::ScrollGauge(const Rect& viewFrame)
    : Knob(viewFrame), HasProperties<ScrollGauge, ScrollGaugeProperties::All>(*this) {
    releaseDelay = std::chrono::milliseconds(0);
}

void ScrollGauge::Init() {
    Knob::Init();
    const auto picture = MakeView<View>(DefaultFrame);
    picture->AddChild(drawn);
    const auto container = MakeView<ReadoutContainer>(readout);
    auto& place = container->GetFlex();
    place.SetFlexPosition(FlexPosition::Absolute);
    place.SetAlignContent(FlexAlignment::Center);
    place.SetPosition(FlexEdge::All, 0);
    place.SetPosition(FlexEdge::Bottom, GetProperty<KnobProperties::TextImageSpacing>(*this));
    picture->AddChild(container);
    // Index 0 puts the picture before the label, which ApplyDisplayState keeps as the last child.
    AddChild(picture, 0);
    readout->SetTextColor(GetProperty<ReadoutColor>(*this));
    readout->SetFont(GetProperty<ReadoutFont>(*this));
}

void ScrollGauge::MouseEntered(const Event& event) {
    const auto* mouse = event.Get<MouseEvent>();
    // The buttons are tested first, so that entering with a button held does not set the flag. The
    // first move after the release then still counts as entering, while later moves end here.
    if ((mouse && mouse->buttons) || std::exchange(pointerInside, true))
        return;
    ApplyDisplayState(GetDisplayState());
}

void ScrollGauge::MouseExited(const Event&) {
    pointerInside = false;
    ApplyDisplayState(GetDisplayState());
}

void ScrollGauge::ViewWillMoveToWindow(const std::shared_ptr<Window>& newWindow) {
    Knob::ViewWillMoveToWindow(newWindow);
    // Without this, the hover picture would stay if the gauge left the window below the pointer.
    if (std::exchange(pointerInside, false))
        ApplyDisplayState(GetDisplayState());
}

void ScrollGauge::ApplyTextColor() {
    label->SetTextColor(GetProperty<KnobProperties::LabelTextColor>(*this));
    readout->SetTextColor(GetProperty<ReadoutColor>(*this));
}

void ScrollGauge::ApplyFonts() {
    // Goes first, so that the readout's own font has the last word.
    Knob::ApplyFonts();
    readout->SetFont(GetProperty<ReadoutFont>(*this));
}

bool ScrollGauge::GetShowUnits() const { return GetProperty<ShowUnitsInReadout>(*this); }

void ScrollGauge::ApplyDisplayState(DisplayState state) {
    const auto plain = GetProperty<KnobProperties::SpriteSheet>(*this);
    const auto hover = GetProperty<HoverSpriteSheet>(*this), active = GetProperty<ActiveSpriteSheet>(*this);
    std::string text = GetProperty<KnobProperties::LabelText>(*this);
    if (state == DisplayState::Active) {
        const auto units = GetUnits();
        // The readout and the label never both show the units. A label "Gain" turns into "dB"
        // during use and comes back afterwards.
        if (units && GetProperty<KnobProperties::ShowUnits>(*this) && !GetShowUnits())
            text = *units;
        GetDrawnKnob().SetSpriteSheet(Choose({active, hover, plain}));
    } else {
        GetDrawnKnob().SetSpriteSheet(
            state == DisplayState::Hover || pointerInside ? Choose({hover, active, plain}) : plain);
    }
    label->SetText(text);
    // An empty label is taken out of the view. Otherwise it is added again only if it is not the
    // last child already.
    if (text.empty())
        label->RemoveFromParent();
    else if (GetChildren().empty() || GetChildren().back() != label)
        AddChild(label);
}

} // namespace Kelvane
