/*
 * Turns presses, drags, scrolling and keys into changes of one band's parameters, and draws the
 * band from state derived from those same parameters. Input does not touch that derived state:
 * SetQOffset and SetGainMode write a parameter, its change signal calls UpdateQHandles or
 * UpdateDynamics, and these refresh qOffset, dynamics and the tool tips and ask for a drawing.
 * Dragging the body is left to Node. Init has to run before the label is used, whereas the tool
 * tip code copes with views that do not exist yet. Hit testing, presses, tool tips and drawing
 * share one geometry, measured from the centre of the bounds.
 */
#include "Kelvane/Audio/Drovel/EQNode.h"

#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Window.h"
#include "Kelvane/Audio/Nodes/NodeView.h"
#include "Kelvane/ControlPosition.h"
#include "Kelvane/ValueReadout.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Drovel {

namespace {

using Kelvane::Point, Kelvane::Rect, Kelvane::Size;
namespace Modifiers = Kelvane::Modifiers;
namespace Key = UI::KeyCode;

// LargestQOffset is the distance from the centre to a handle at the widest band, and it also fixes
// the frame's width, whatever the node size.
constexpr float LineWidth = 1.5F, QHandleSize = 11, LargestQOffset = 50;

// How far beyond its shape a part takes a press.
constexpr float BodyMargin = 4, QMargin = 3, ArrowMargin = 2;

// In the order of EQNode::ArrowImage.
constexpr const char* ArrowNames[] = {
    "up",          "up-active",          "down",          "down-active",
    "up-disabled", "up-active-disabled", "down-disabled", "down-active-disabled"};

// Draws nothing of its own; it exists so that a part of the node can carry a different tool tip
// from the node itself.
class DummyToolTipView final : public Kelvane::View, public Kelvane::HasToolTip {
public:
    using View::View;
};

// The absolute position keeps the view out of the flex layout, so it cannot push the centred label
// aside; PlaceToolTips gives it its frame instead.
std::shared_ptr<Kelvane::View> MakeToolTipView(Kelvane::View& parent, const char* text) {
    auto view = Kelvane::MakeView<DummyToolTipView>();
    view->SetToolTip(text);
    view->GetFlex().SetFlexPosition(Kelvane::FlexPosition::Absolute);
    parent.AddChild(view);
    return view;
}

Rect Around(Point centre, float width, float height) {
    return {centre.x - width * 0.5F, centre.y - height * 0.5F, width, height};
}

// Takes a null pointer for a parameter that the band does not have, so ResetBand need not test
// each one.
template <typename Param>
void Reset(Param* param) {
    if (param)
        param->ResetToDefault();
}

// Chosen when the variant with the auxiliary parameter is empty; std::visit needs a match for that
// alternative too.
void Reset(std::monostate) {}

} // namespace

Kelvane::Parsed<Kelvane::Typeface> EQNodeProperties::LabelFont::Default() {
    Kelvane::Typeface font;
    font.size = 10;
    return {font, {}};
}

// Before Init there is no label to change, and Init reads the property itself, so a font set early
// is not lost.
void EQNodeProperties::LabelFont::Changed(EQNode& node, const Kelvane::Typeface& font) {
    if (node.label)
        node.label->SetFont(font);
    node.SetNeedsDisplay();
}

// labelColor is stored along with the label's colour because Draw compares against it. On a
// selected node with a selected text colour, the next Draw puts that colour back.
void EQNodeProperties::TextColor::Changed(EQNode& node, const Kelvane::Color& color) {
    if (node.label)
        node.label->SetTextColor(node.labelColor = color);
    node.SetNeedsDisplay();
}

// Replaces just the picture for an enabled band; the one for a disabled band has its own slot. An
// empty image leaves the slot empty, and DrawArrows then draws nothing there.
void EQNodeProperties::UpActiveImage::Changed(EQNode& node, const std::optional<Kelvane::Image>& image) {
    node.arrowImages[EQNode::UpActive] = image;
}

void EQNodeProperties::DownActiveImage::Changed(EQNode& node, const std::optional<Kelvane::Image>& image) {
    node.arrowImages[EQNode::DownActive] = image;
}

// For a size of 20, body is 23 and the frame is 122 by 63: an arrow, the body and another arrow
// stacked, 20 + 23 + 20. smallestQOffset is (23 + 11 + 1.5) / 2 = 17.75, where a handle just
// clears the body. It is computed from body, so body has to stay declared before it.
EQNode::Geometry::Geometry(float size)
    : arrow(size),
      body(size + 3),
      smallestQOffset((body + QHandleSize + LineWidth) / 2),
      frame{2 * (LargestQOffset + QHandleSize), 3 * size + 3} {}

// A picture that fails to load leaves its slot empty: GetArrowSize then falls back to a square of
// the arrow size, and DrawArrows skips the picture.
EQNode::EQNode() : Node({0, 0, 20, 20}), HasProperties<EQNode, EQNodeProperties::All>(*this) {
    for (std::size_t i = 0; i < arrowImages.size(); ++i)
        if (auto loaded =
                Kelvane::Image::Load(std::string("UI/png/modules/eq/dynamic/") + ArrowNames[i] + ".png"))
            arrowImages[i] = std::move(loaded.GetValue());
}

// rightToolTip is made last of the four, because PlaceToolTips takes its presence as the sign that
// the others exist as well.
void EQNode::Init() {
    upToolTip = MakeToolTipView(*this, "Enables upward expansion mode for this filter.");
    downToolTip = MakeToolTipView(*this, "Enables downward compression mode for this filter.");
    leftToolTip = MakeToolTipView(*this, "Adjusts Q for this filter.");
    rightToolTip = MakeToolTipView(*this, "Adjusts Q for this filter.");
    SetToolTip("Adjusts frequency and gain for this filter.");
    SetFrame({0, 0, geometry.frame.width, geometry.frame.height});

    label = Kelvane::MakeView<Kelvane::Primitive::Label>();
    label->SetTextColor(labelColor = Kelvane::GetProperty<EQNodeProperties::TextColor>(*this));
    label->SetFont(Kelvane::GetProperty<EQNodeProperties::LabelFont>(*this));
    GetFlex().SetJustifyContent(Kelvane::JustifyContent::Center);
    GetFlex().SetAlignItems(Kelvane::FlexAlignment::Center);
}

// The smallest handle offset depends on the size, so the offset has to be worked out again from
// the band's Q, even though Q has not changed.
void EQNode::SetNodeSize(float size) {
    geometry = Geometry(size);
    SetFrame({0, 0, geometry.frame.width, geometry.frame.height});
    UpdateQHandles();
}

// The label stays owned by the node while it is out of the view tree, so it keeps its text and
// font and can be added again.
void EQNode::SetLabelVisible(bool visible) {
    if (visible)
        AddChild(label);
    else
        label->RemoveFromParent();
}

void EQNode::SetBandIndex(int index) {
    bandIndex = index;
    label->SetText(std::to_string(index + 1));
    label->MarkLayoutDirty();
    label->SetNeedsDisplay();
}

void EQNode::MarkNodeViewLayout() {
    if (const auto view = GetNodeView())
        view->SetNeedsLayout();
}

// Connections are made through bandTracker, so a fresh tracker replaces the former band's before
// anything is connected. With null, the last dynamics and handle state remain, which is why the
// functions that write parameters test band themselves.
void EQNode::SetBandController(EQBandController* controller) {
    bandTracker = std::make_unique<Tracker>();
    band = controller;
    if (!band)
        return;
    // A band may lack any of these parameters, and a missing one is skipped. The handlers ignore
    // the new value and read the band again.
    const auto follow = [this](auto* param, auto handler) {
        if (param)
            param->GetValueSignal().Connect(*bandTracker, [handler](const auto&) { handler(); });
    };
    const auto& params = band->GetOptions();
    follow(params.frequency.param, [this] { MarkNodeViewLayout(); });
    follow(params.gain.param, [this] { MarkNodeViewLayout(); });
    // The shape can decide whether Q is hidden, so the handles are updated as well as the node's
    // place.
    follow(params.shape.param, [this] {
        MarkNodeViewLayout();
        UpdateQHandles();
    });
    follow(params.q.param, [this] { UpdateQHandles(); });
    for (auto* const param : {params.enabled.param, params.alternateUsesOwnGain.param})
        follow(param, [this] { UpdateDynamics(); });
    follow(params.gainMode.param, [this] { UpdateDynamics(); });
    // The signals report later changes only; these calls take over the values the band has now.
    UpdateQHandles();
    UpdateDynamics();
    SetNeedsLayout();
}

void EQNode::UpdateQHandles() {
    qHandlesShown = band && band->GetOptions().q.param && !band->HidesQ();
    if (qHandlesShown) {
        const float position = qScale.ToLogical(band->GetQ(), band->GetQRange());
        const float travel = LargestQOffset - geometry.smallestQOffset;
        qOffset = geometry.smallestQOffset + (std::isfinite(position) ? 1 - position : 1) * travel;
    }
    ShowQToolTips();
    PlaceToolTips();
    SetNeedsDisplay();
}

void EQNode::SetSelected(bool select) {
    Node::SetSelected(select);
    ShowQToolTips();
}

void EQNode::ShowQToolTips() {
    for (const auto& view : {leftToolTip, rightToolTip})
        if (view)
            view->GetBackingWindow().SetVisible(qHandlesShown && IsSelected());
}

// Needs a band; SetBandController calls it only after its null check. A band whose alternate uses
// its own gain has no dynamics. Otherwise mode 1 means up and mode 0 down, and any other mode
// leaves dynamics as it was.
void EQNode::UpdateDynamics() {
    const auto& params = band->GetOptions();
    const bool hasDynamics = !params.alternateUsesOwnGain.GetValue();
    isBandEnabled = params.enabled.GetValue();
    if (!hasDynamics)
        dynamics = Dynamics::None;
    else if (band->GetGainMode() == 1)
        dynamics = isBandEnabled ? Dynamics::Up : Dynamics::UpDisabled;
    else if (band->GetGainMode() == 0)
        dynamics = isBandEnabled ? Dynamics::Down : Dynamics::DownDisabled;
    for (const auto& view : {upToolTip, downToolTip})
        if (view)
            view->GetBackingWindow().SetVisible(hasDynamics);
    PlaceToolTips();
    SetNeedsDisplay();
}

Point EQNode::GetCentre() const { return {GetBounds().width * 0.5F, GetBounds().height * 0.5F}; }

// Callers pass the plain Up or Down image, so an arrow keeps one size in all its states, even if a
// state's picture has another.
Size EQNode::GetArrowSize(ArrowImage arrow) const {
    const auto& image = arrowImages[arrow];
    return image ? image->GetSize() : Size{geometry.arrow, geometry.arrow};
}

Rect EQNode::GetBodyArea() const {
    const float side = geometry.body + 2 * BodyMargin;
    return Around(GetCentre(), side, side);
}

// Sideways, only the outer side has a margin.
Rect EQNode::GetQHandleArea(float direction) const {
    // With a centre of 61 and an offset of 50, the left area runs from 2.5 to 16.5 and the right
    // one from 105.5 to 119.5, both inside the 122 wide frame.
    const Point centre = GetCentre();
    const float x = centre.x + direction * qOffset;
    return {x - QHandleSize * 0.5F - (direction < 0 ? QMargin : 0), centre.y - QHandleSize * 0.5F - QMargin,
            QHandleSize + QMargin, QHandleSize + 2 * QMargin};
}

// The margin lies on both sides and on the edge away from the body. In a node of size 20 with
// square arrows, the upper area runs from -2 to 20 and the lower one from 43 to 65, so both reach
// 2 points beyond the 63 high frame.
Rect EQNode::GetArrowArea(ArrowImage arrow) const {
    const Size size = GetArrowSize(arrow);
    const float top = arrow == ArrowImage::Up ? -ArrowMargin : GetBounds().height - geometry.arrow;
    return {GetCentre().x - size.width * 0.5F - ArrowMargin, top, size.width + 2 * ArrowMargin,
            size.height + ArrowMargin};
}

void EQNode::layoutChildren() {
    Node::layoutChildren();
    PlaceToolTips();
}

// May be called before Init, by a layout or a new node size, when there are no views to place.
// Hidden handles leave their views where they were, as qOffset is then out of date.
void EQNode::PlaceToolTips() {
    if (!rightToolTip)
        return;
    if (qHandlesShown) {
        leftToolTip->SetFrame(GetQHandleArea(-1));
        rightToolTip->SetFrame(GetQHandleArea(1));
    }
    upToolTip->SetFrame(GetArrowArea(ArrowImage::Up));
    downToolTip->SetFrame(GetArrowArea(ArrowImage::Down));
}

// A band at 999.6 Hz reads as 1000 Hz, because lround rounds to the nearest whole number.
Platform::AccessibleControl EQNode::Describe() {
    auto control = Node::Describe();
    control.name = "Band " + std::to_string(bandIndex + 1);
    if (band)
        control.valueText = std::to_string(std::lround(band->GetFrequency())) + " Hz, " +
                            Kelvane::FormatFixed(band->GetGain(), 1) + " dB";
    return control;
}

// The body area is in the node's own coordinates, and the origin moves it into the window's.
Rect EQNode::GetFocusRect() const {
    const Rect body = GetBodyArea();
    return body.Moved(GetOriginInWindow());
}

// Takes a point in the node's own coordinates. While the handles are in use, the whole strip
// between them counts as part of the node, although MouseDown does nothing for a press on the bare
// line.
bool EQNode::HitTest(const Point& point) {
    if (GetBodyArea().Contains(point))
        return true;
    if (IsSelected() && qHandlesShown) {
        const Rect left = GetQHandleArea(-1), right = GetQHandleArea(1);
        if (Rect{left.x, left.y, right.GetRight() - left.x, left.height}.Contains(point))
            return true;
    }
    return dynamics != Dynamics::None &&
           (GetArrowArea(ArrowImage::Up).Contains(point) || GetArrowArea(ArrowImage::Down).Contains(point));
}

void EQNode::MouseDown(const Kelvane::Event& event) {
    pendingReset.reset();
    const auto* const mouse = event.Get<Kelvane::MouseEvent>();
    if (!mouse)
        return;
    const Point point = mouse->position - GetOriginInWindow();
    if (IsSelected() && qHandlesShown)
        for (const float direction : {-1.0F, 1.0F})
            if (GetQHandleArea(direction).Contains(point)) {
                // The offset at the press is kept so that the handle moves by the pointer's travel
                // and does not jump to the pointer.
                qDrag = {direction, qOffset, mouse->position.x};
                SetNeedsDisplay();
                return;
            }
    if (dynamics != Dynamics::None)
        for (const ArrowImage arrow : {ArrowImage::Up, ArrowImage::Down})
            if (GetArrowArea(arrow).Contains(point)) {
                SetGainMode(arrow == ArrowImage::Up);
                return;
            }
    if (!GetBodyArea().Contains(point))
        return;
    // Position and click count are copied before the event is handed on, and the reset waits for
    // MouseUp, so that a double click that turns into a drag does not reset the band.
    const Point position = mouse->position;
    const bool isDouble = mouse->clickCount == 2;
    Node::MouseDown(event);
    if (isDouble)
        pendingReset = position;
}

// The node holds a reference to itself, since a handler called by Node::MouseMoved might drop the
// last other one. Multiplying by the direction makes outward travel positive on both sides: the
// left handle, pressed at offset 30 and moved 5 points left, gives -5 * -1 + 30 = 35. The upper
// limit is raised to the lower one where needed, because std::clamp requires them in order.
void EQNode::MouseMoved(const Kelvane::Event& event) {
    const auto keepAlive = shared_from_this();
    Node::MouseMoved(event);
    if (const auto* const mouse = event.Get<Kelvane::MouseEvent>(); mouse && qDrag)
        SetQOffset(std::clamp((mouse->position.x - qDrag->startX) * qDrag->direction + qDrag->startOffset,
                              geometry.smallestQOffset, std::max(geometry.smallestQOffset, LargestQOffset)));
}

// The pending reset is taken and cleared in one step, and is carried out only if the button comes
// up at exactly the point where it went down.
void EQNode::MouseUp(const Kelvane::Event& event) {
    const auto keepAlive = shared_from_this();
    Node::MouseUp(event);
    qDrag.reset();
    const auto* const mouse = event.Get<Kelvane::MouseEvent>();
    if (const auto reset = std::exchange(pendingReset, {}); reset && mouse && mouse->position == *reset)
        ResetBand();
    SetNeedsDisplay();
}

void EQNode::ScrollWheel(const Kelvane::Event& event) {
    const auto* const wheel = event.Get<Kelvane::ScrollEvent>();
    if (!wheel || !CanSetQ()) {
        event.ignored = true;
        return;
    }
    float distance = wheel->deltaY * 0.005F;
    if (HasModifier(event, Modifiers::Shift))
        distance *= 10;
    if (HasModifier(event, Modifiers::CommandOrControl))
        distance *= 0.1F;
    SetQOffset(std::clamp(qOffset + distance, geometry.smallestQOffset,
                          std::max(geometry.smallestQOffset, LargestQOffset)));
}

// Only keys with Option are handled here: sideways for Q, one point at a time, and up or down for
// the gain mode. A key that does not apply, such as Up on a band without dynamics, goes on to
// Node.
bool EQNode::KeyDown(const Kelvane::Event& event) {
    const auto* const key = event.Get<Kelvane::KeyboardEvent>();
    if (key && band && HasModifier(event, Modifiers::Option)) {
        const std::uint32_t code = key->keyCode;
        if (CanSetQ() && (code == Key::Right || code == Key::Left)) {
            SetQOffset(qOffset + (code == Key::Right ? 1.0F : -1.0F));
            return true;
        }
        const bool isUp = code == Key::Up || code == Key::PageUp,
                   isDown = code == Key::Down || code == Key::PageDown;
        if (band->GetOptions().gainMode.param && dynamics != Dynamics::None && (isUp || isDown)) {
            SetGainMode(isUp);
            return true;
        }
    }
    return Node::KeyDown(event);
}

// Turns an offset back into a position on the Q scale: at size 20, 17.75 gives 1, 50 gives 0 and
// 33.875 gives 0.5. qOffset itself is not set here; it follows when the parameter reports its
// change.
void EQNode::SetQOffset(float offset) {
    if (!band || !band->GetOptions().q.param)
        return;
    const float travel = std::max(LargestQOffset - geometry.smallestQOffset, 0.0F);
    Kelvane::SetPosition(band->GetOptions().q.param, 1 - (offset - geometry.smallestQOffset) / travel,
                         qScale);
}

void EQNode::SetGainMode(bool upwards) {
    if (band && band->GetOptions().gainMode.param)
        band->GetOptions().gainMode.param->Set(upwards ? 1 : 0);
}

// The delegate is held until all parameters are set, as each one can run handlers on the way.
// Parameters the band lacks are skipped.
void EQNode::ResetBand() {
    const auto held = LockDelegate();
    if (!band)
        return;
    const auto& params = band->GetOptions();
    Reset(params.gain.param);
    Reset(params.q.param);
    Reset(params.alternateUsesOwnGain.param);
    Reset(params.gainMode.param);
    std::visit([](auto param) { Reset(param); }, params.auxiliaryParam);
    Reset(params.useAlternateFrequency.param);
    Reset(params.frequency.param);
}

// The handles go first, because their connecting line runs through the centre and the filled body
// must cover it. The stroke colour set at the top serves handles and body alike.
void EQNode::Draw(Kelvane::DrawContext& context, const Rect&) {
    namespace P = EQNodeProperties;
    const auto color = isBandEnabled ? Kelvane::GetProperty<P::EnabledColor>(*this)
                                     : Kelvane::GetProperty<P::DisabledColor>(*this);
    const auto inactive = Kelvane::GetProperty<P::InactiveColor>(*this);
    context.antiAlias = true;
    context.strokeWidth = LineWidth;
    context.strokeColor = color;
    if (IsSelected() && qHandlesShown) {
        context.fillColor = qDrag ? color : inactive;
        DrawQHandles(context);
    }
    if (Kelvane::GetProperty<P::DrawDynamicArrows>(*this))
        DrawArrows(context);

    // At size 20 the oval is 19 across, and the stroke adds 0.75 on each side.
    const float diameter = geometry.body - 4;
    const Rect body = Around(GetCentre(), diameter, diameter);
    context.fillColor = IsSelected() ? color : inactive;
    context.FillOval(body);
    context.StrokeOval(body);

    // The label is drawn after this, and asks for another drawing whenever it gets a colour.
    const auto selectedText = Kelvane::GetProperty<P::SelectedTextColor>(*this);
    const auto text =
        IsSelected() && selectedText ? *selectedText : Kelvane::GetProperty<P::TextColor>(*this);
    // Without this comparison each drawing would set the colour and so ask for the next one,
    // without end.
    if (!(text == labelColor))
        label->SetTextColor(labelColor = text);
}

void EQNode::DrawQHandles(Kelvane::DrawContext& context) {
    const Point centre = GetCentre();
    context.DrawLine({centre.x - qOffset, centre.y}, {centre.x + qOffset, centre.y});
    const float diameter = QHandleSize - 2 * LineWidth;
    for (const float x : {centre.x - qOffset, centre.x + qOffset}) {
        const Rect handle = Around({x, centre.y}, diameter, diameter);
        context.FillOval(handle);
        context.StrokeOval(handle);
    }
}

// Draws both arrows, the one in the direction of the dynamics with its active picture. For a
// disabled band the index moves on by 4: an active up arrow is then 4 + 1 = 5,
// "up-active-disabled".
void EQNode::DrawArrows(Kelvane::DrawContext& context) {
    if (dynamics == Dynamics::None)
        return;
    const bool isUp = dynamics == Dynamics::Up || dynamics == Dynamics::UpDisabled;
    const std::size_t first = isBandEnabled ? 0 : DisabledImages;
    const auto draw = [&](std::size_t image, ArrowImage arrow, float top) {
        const Size size = GetArrowSize(arrow);
        if (const auto& picture = arrowImages[first + image])
            context.DrawImage(*picture, Rect::At({}, picture->GetSize()),
                              {GetCentre().x - size.width * 0.5F, top, size.width, size.height});
    };
    draw(isUp ? UpActive : ArrowImage::Up, ArrowImage::Up, 0);
    draw(isUp ? ArrowImage::Down : DownActive, ArrowImage::Down, GetBounds().height - geometry.arrow);
}

} // namespace Drovel
