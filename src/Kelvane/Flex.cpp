/*
 * Sets the layout style of a view's Yoga node, by way of the view's properties where it has them.
 * Most setters first try Store: on a view with the matching marker it sets the property, whose
 * hook calls a setter again within ChangeFlex. That second call finds flexPropertyDepth raised, so
 * Store refuses and the value goes to the node. On a view without the marker, the first call
 * writes the node at once. The depth keeps property and setter from calling each other without
 * end.
 */
#include "Kelvane/Flex.h"

#include "Kelvane/FlexContainerProperties.h"
#include "Kelvane/View.h"
#include "VyxBase/Util/Types.h"

#include <yoga/Yoga.h>

namespace Kelvane {

namespace {

YGEdge ToYoga(FlexEdge edge) { return static_cast<YGEdge>(edge); }

// The casts to Yoga's enums need equal numbers. Each comparison takes a late enumerator, so one
// added ahead of it on one side only stops the build.
static_assert(static_cast<int>(FlexEdge::All) == YGEdgeAll && static_cast<int>(FlexUnit::Auto) == YGUnitAuto);
static_assert(static_cast<int>(FlexDirection::RowReverse) == YGFlexDirectionRowReverse);
static_assert(static_cast<int>(JustifyContent::SpaceEvenly) == YGJustifySpaceEvenly);
static_assert(static_cast<int>(FlexAlignment::SpaceAround) == YGAlignSpaceAround);
static_assert(static_cast<int>(FlexWrap::WrapReverse) == YGWrapWrapReverse);
static_assert(static_cast<int>(Overflow::Scroll) == YGOverflowScroll);
static_assert(static_cast<int>(FlexPosition::Absolute) == YGPositionTypeAbsolute);

// No view is that narrow or flat: such a ratio is a slip, and would give endless lengths.
bool IsPossibleRatio(float ratio) { return ratio >= 1e-4f && ratio <= 1e4f; }

template <typename P, typename... All>
constexpr bool isListed(PropertyList<All...>) {
    return (std::is_same_v<P, All> || ...);
}

} // namespace

namespace Item = FlexItemProperties;
namespace Container = FlexContainerProperties;

// Sets the view's property, whose hook then sets the node. False if there is none, or if its hook is calling.
template <typename P>
bool Flex::Store(typename P::Value value) {
    using Marker = std::conditional_t<isListed<P>(Item::All()), Private::FlexItem, Private::FlexContainer>;
    // What isn't in Item::All counts as a container property, so a new item property has to be
    // listed there, or the wrong marker is asked for.
    if (view.flexPropertyDepth > 0 || !dynamic_cast<Marker*>(&view))
        return false;
    // A view with a marker must have properties too, or this cast throws std::bad_cast.
    SetProperty<P>(dynamic_cast<HasPropertiesBase&>(view), std::move(value));
    return true;
}

template <typename P, typename Value, typename NodeValue>
void Flex::Set(Value value, void (*setNode)(YGNode*, NodeValue)) {
    if (Store<P>(value))
        return;
    // Only the number reaches the node, not the unit, so setNode has to be Yoga's function for
    // that unit: a width of 50 percent needs YGNodeStyleSetWidthPercent.
    if constexpr (std::is_same_v<Value, FlexFloat>)
        setNode(view.node, value.value);
    else
        setNode(view.node, static_cast<NodeValue>(value));
}

template <typename P>
bool Flex::StoreEdge(FlexEdge edge, FlexFloat length) {
    const auto* holder = dynamic_cast<const HasPropertiesBase*>(&view);
    if (!holder)
        return false;
    // All edges are one property, so the others are read and stored again with the new one:
    // setting the left margin to 5 keeps a top margin of 3. The edge's number is the index.
    FlexEdgeValues values = GetProperty<P>(*holder);
    values[static_cast<std::size_t>(edge)] = length;
    return Store<P>(values);
}

void ChangeFlex(View& view, const std::function<void(Flex&)>& change) {
    // A count, not a flag, so that the end of a nested change leaves the outer one in force. While
    // it is above zero, Store refuses every property of this view, not just the one whose hook is
    // calling.
    ++view.flexPropertyDepth;
    const Util::ScopeGuard lower([&view] { --view.flexPropertyDepth; });
    change(view.flex);
}

void Flex::SetFlex(float flex) { Set<Item::Flex>(flex, YGNodeStyleSetFlex); }

void Flex::SetFlexGrow(float grow) { Set<Item::FlexGrow>(grow, YGNodeStyleSetFlexGrow); }

void Flex::SetFlexShrink(float shrink) { Set<Item::FlexShrink>(shrink, YGNodeStyleSetFlexShrink); }

void Flex::SetFlexBasis(float points) { Set<Item::FlexBasis>(points, YGNodeStyleSetFlexBasis); }

void Flex::SetAlignSelf(FlexAlignment alignment) { Set<Item::AlignSelf>(alignment, YGNodeStyleSetAlignSelf); }

void Flex::SetFlexPosition(FlexPosition position) {
    Set<Item::FlexPosition>(position, YGNodeStyleSetPositionType);
}

void Flex::SetPosition(FlexEdge edge, float points) {
    const auto length = FlexFloat::Points(points);
    // Each of these four edges has a property of its own, and one Store at most is tried. Another
    // edge, such as All, goes straight to the node.
    if ((edge == FlexEdge::Left && Store<Item::Left>(length)) ||
        (edge == FlexEdge::Top && Store<Item::Top>(length)) ||
        (edge == FlexEdge::Right && Store<Item::Right>(length)) ||
        (edge == FlexEdge::Bottom && Store<Item::Bottom>(length)))
        return;
    YGNodeStyleSetPosition(view.node, ToYoga(edge), points);
}

void Flex::SetPositionPercent(FlexEdge edge, float percent) {
    // Passes the properties by: the node is set directly, whether or not the view has them.
    YGNodeStyleSetPositionPercent(view.node, ToYoga(edge), percent);
}

void Flex::SetMargin(FlexEdge edge, float points) {
    // StoreEdge keeps the unit with the number; without a property, the choice of Yoga call
    // carries it.
    if (!StoreEdge<Item::Margin>(edge, FlexFloat::Points(points)))
        YGNodeStyleSetMargin(view.node, ToYoga(edge), points);
}

void Flex::SetMarginPercent(FlexEdge edge, float percent) {
    if (!StoreEdge<Item::Margin>(edge, FlexFloat::Percent(percent)))
        YGNodeStyleSetMarginPercent(view.node, ToYoga(edge), percent);
}

void Flex::SetMarginAuto(FlexEdge edge) {
    if (!StoreEdge<Item::Margin>(edge, FlexFloat::Auto()))
        YGNodeStyleSetMarginAuto(view.node, ToYoga(edge));
}

void Flex::SetPadding(FlexEdge edge, float points) {
    if (!StoreEdge<Item::Padding>(edge, FlexFloat::Points(points)))
        YGNodeStyleSetPadding(view.node, ToYoga(edge), points);
}

void Flex::SetPaddingPercent(FlexEdge edge, float percent) {
    if (!StoreEdge<Item::Padding>(edge, FlexFloat::Percent(percent)))
        YGNodeStyleSetPaddingPercent(view.node, ToYoga(edge), percent);
}

void Flex::SetWidth(float points) { Set<Item::Width>(FlexFloat::Points(points), YGNodeStyleSetWidth); }

void Flex::SetWidthPercent(float percent) {
    Set<Item::Width>(FlexFloat::Percent(percent), YGNodeStyleSetWidthPercent);
}

void Flex::SetWidthAuto() {
    // Yoga's call for auto takes no number and so doesn't fit Set; its two steps are written out
    // here.
    if (!Store<Item::Width>(FlexFloat::Auto()))
        YGNodeStyleSetWidthAuto(view.node);
}

void Flex::SetHeight(float points) { Set<Item::Height>(FlexFloat::Points(points), YGNodeStyleSetHeight); }

void Flex::SetHeightPercent(float percent) {
    Set<Item::Height>(FlexFloat::Percent(percent), YGNodeStyleSetHeightPercent);
}

void Flex::SetHeightAuto() {
    if (!Store<Item::Height>(FlexFloat::Auto()))
        YGNodeStyleSetHeightAuto(view.node);
}

void Flex::SetMinWidth(float points) {
    Set<Item::MinWidth>(FlexFloat::Points(points), YGNodeStyleSetMinWidth);
}

void Flex::SetMinWidthPercent(float percent) {
    Set<Item::MinWidth>(FlexFloat::Percent(percent), YGNodeStyleSetMinWidthPercent);
}

void Flex::SetMinHeight(float points) {
    Set<Item::MinHeight>(FlexFloat::Points(points), YGNodeStyleSetMinHeight);
}

void Flex::SetMinHeightPercent(float percent) {
    Set<Item::MinHeight>(FlexFloat::Percent(percent), YGNodeStyleSetMinHeightPercent);
}

void Flex::SetMaxWidth(float points) {
    Set<Item::MaxWidth>(FlexFloat::Points(points), YGNodeStyleSetMaxWidth);
}

void Flex::SetMaxWidthPercent(float percent) {
    Set<Item::MaxWidth>(FlexFloat::Percent(percent), YGNodeStyleSetMaxWidthPercent);
}

void Flex::SetMaxHeight(float points) {
    Set<Item::MaxHeight>(FlexFloat::Points(points), YGNodeStyleSetMaxHeight);
}

void Flex::SetMaxHeightPercent(float percent) {
    Set<Item::MaxHeight>(FlexFloat::Percent(percent), YGNodeStyleSetMaxHeightPercent);
}

void Flex::SetAspectRatio(float ratio) {
    // A stored property keeps the ratio as given; the range is checked on the way to the node.
    // Zero, negative numbers and NaN fail the check and give UndefinedLength, while 2 passes.
    if (!Store<Item::AspectRatio>(ratio))
        YGNodeStyleSetAspectRatio(view.node, IsPossibleRatio(ratio) ? ratio : UndefinedLength);
}

void Flex::SetFlexDirection(FlexDirection direction) {
    // Container properties ask for the FlexContainer marker: on a view that is only an item, this
    // writes the node directly.
    Set<Container::FlexDirection>(direction, YGNodeStyleSetFlexDirection);
}

void Flex::SetJustifyContent(JustifyContent justification) {
    Set<Container::JustifyContent>(justification, YGNodeStyleSetJustifyContent);
}

void Flex::SetAlignContent(FlexAlignment alignment) {
    Set<Container::AlignContent>(alignment, YGNodeStyleSetAlignContent);
}

void Flex::SetAlignItems(FlexAlignment alignment) {
    Set<Container::AlignItems>(alignment, YGNodeStyleSetAlignItems);
}

void Flex::SetFlexWrap(FlexWrap wrap) { Set<Container::FlexWrap>(wrap, YGNodeStyleSetFlexWrap); }

void Flex::SetOverflow(Overflow overflow) { Set<Container::Overflow>(overflow, YGNodeStyleSetOverflow); }

FlexDirection Flex::GetFlexDirection() const {
    // Read from the node, not from a property, so that views without properties have an answer
    // too.
    return static_cast<FlexDirection>(YGNodeStyleGetFlexDirection(view.node));
}

} // namespace Kelvane
