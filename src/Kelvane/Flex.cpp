#include "Kelvane/Flex.h"

#include "Kelvane/FlexContainerProperties.h"
#include "Kelvane/View.h"
#include "VyxBase/Util/Types.h"

#include <yoga/Yoga.h>

namespace Kelvane {

namespace {

YGEdge ToYoga(FlexEdge edge) { return static_cast<YGEdge>(edge); }

static_assert(static_cast<int>(FlexEdge::All) == YGEdgeAll && static_cast<int>(FlexUnit::Auto) == YGUnitAuto);
static_assert(static_cast<int>(FlexDirection::RowReverse) == YGFlexDirectionRowReverse);
static_assert(static_cast<int>(JustifyContent::SpaceEvenly) == YGJustifySpaceEvenly);
static_assert(static_cast<int>(FlexAlignment::SpaceAround) == YGAlignSpaceAround);
static_assert(static_cast<int>(FlexWrap::WrapReverse) == YGWrapWrapReverse);
static_assert(static_cast<int>(Overflow::Scroll) == YGOverflowScroll);
static_assert(static_cast<int>(FlexPosition::Absolute) == YGPositionTypeAbsolute);

template <typename P, typename... All>
constexpr bool isListed(PropertyList<All...>) {
    return (std::is_same_v<P, All> || ...);
}

} // namespace

namespace Item = FlexItemProperties;
namespace Container = FlexContainerProperties;

// Whether the view has the property, which then reaches the node by its hook.
template <typename P>
bool Flex::Store(typename P::Value value) {
    using Marker = std::conditional_t<isListed<P>(Item::All()), Private::FlexItem, Private::FlexContainer>;
    if (view.flexPropertyDepth > 0 || !dynamic_cast<Marker*>(&view))
        return false;
    SetProperty<P>(dynamic_cast<HasPropertiesBase&>(view), std::move(value));
    return true;
}

template <typename P>
bool Flex::StoreEdge(FlexEdge edge, FlexFloat length) {
    const auto* holder = dynamic_cast<const HasPropertiesBase*>(&view);
    if (!holder)
        return false;
    FlexEdgeValues values = GetProperty<P>(*holder);
    values[static_cast<std::size_t>(edge)] = length;
    return Store<P>(values);
}

void ChangeFlex(View& view, const std::function<void(Flex&)>& change) {
    ++view.flexPropertyDepth;
    const Util::ScopeGuard lower([&view] { --view.flexPropertyDepth; });
    change(view.flex);
}

void Flex::SetFlex(float flex) {
    if (!Store<Item::Flex>(flex))
        YGNodeStyleSetFlex(view.node, flex);
}

void Flex::SetFlexGrow(float grow) {
    if (!Store<Item::FlexGrow>(grow))
        YGNodeStyleSetFlexGrow(view.node, grow);
}

void Flex::SetFlexShrink(float shrink) {
    if (!Store<Item::FlexShrink>(shrink))
        YGNodeStyleSetFlexShrink(view.node, shrink);
}

void Flex::SetFlexBasis(float points) {
    if (!Store<Item::FlexBasis>(points))
        YGNodeStyleSetFlexBasis(view.node, points);
}

void Flex::SetAlignSelf(FlexAlignment alignment) {
    if (!Store<Item::AlignSelf>(alignment))
        YGNodeStyleSetAlignSelf(view.node, static_cast<YGAlign>(alignment));
}

void Flex::SetFlexPosition(FlexPosition position) {
    if (!Store<Item::FlexPosition>(position))
        YGNodeStyleSetPositionType(view.node, static_cast<YGPositionType>(position));
}

void Flex::SetPosition(FlexEdge edge, float points) {
    const auto length = FlexFloat::Points(points);
    if ((edge == FlexEdge::Left && Store<Item::Left>(length)) ||
        (edge == FlexEdge::Top && Store<Item::Top>(length)) ||
        (edge == FlexEdge::Right && Store<Item::Right>(length)) ||
        (edge == FlexEdge::Bottom && Store<Item::Bottom>(length)))
        return;
    YGNodeStyleSetPosition(view.node, ToYoga(edge), points);
}

void Flex::SetPositionPercent(FlexEdge edge, float percent) {
    YGNodeStyleSetPositionPercent(view.node, ToYoga(edge), percent);
}

void Flex::SetMargin(FlexEdge edge, float points) {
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

void Flex::SetWidth(float points) {
    if (!Store<Item::Width>(FlexFloat::Points(points)))
        YGNodeStyleSetWidth(view.node, points);
}

void Flex::SetWidthPercent(float percent) {
    if (!Store<Item::Width>(FlexFloat::Percent(percent)))
        YGNodeStyleSetWidthPercent(view.node, percent);
}

void Flex::SetWidthAuto() {
    if (!Store<Item::Width>(FlexFloat::Auto()))
        YGNodeStyleSetWidthAuto(view.node);
}

void Flex::SetHeight(float points) {
    if (!Store<Item::Height>(FlexFloat::Points(points)))
        YGNodeStyleSetHeight(view.node, points);
}

void Flex::SetHeightPercent(float percent) {
    if (!Store<Item::Height>(FlexFloat::Percent(percent)))
        YGNodeStyleSetHeightPercent(view.node, percent);
}

void Flex::SetHeightAuto() {
    if (!Store<Item::Height>(FlexFloat::Auto()))
        YGNodeStyleSetHeightAuto(view.node);
}

void Flex::SetMinWidth(float points) {
    if (!Store<Item::MinWidth>(FlexFloat::Points(points)))
        YGNodeStyleSetMinWidth(view.node, points);
}

void Flex::SetMinWidthPercent(float percent) {
    if (!Store<Item::MinWidth>(FlexFloat::Percent(percent)))
        YGNodeStyleSetMinWidthPercent(view.node, percent);
}

void Flex::SetMinHeight(float points) {
    if (!Store<Item::MinHeight>(FlexFloat::Points(points)))
        YGNodeStyleSetMinHeight(view.node, points);
}

void Flex::SetMinHeightPercent(float percent) {
    if (!Store<Item::MinHeight>(FlexFloat::Percent(percent)))
        YGNodeStyleSetMinHeightPercent(view.node, percent);
}

void Flex::SetMaxWidth(float points) {
    if (!Store<Item::MaxWidth>(FlexFloat::Points(points)))
        YGNodeStyleSetMaxWidth(view.node, points);
}

void Flex::SetMaxWidthPercent(float percent) {
    if (!Store<Item::MaxWidth>(FlexFloat::Percent(percent)))
        YGNodeStyleSetMaxWidthPercent(view.node, percent);
}

void Flex::SetMaxHeight(float points) {
    if (!Store<Item::MaxHeight>(FlexFloat::Points(points)))
        YGNodeStyleSetMaxHeight(view.node, points);
}

void Flex::SetMaxHeightPercent(float percent) {
    if (!Store<Item::MaxHeight>(FlexFloat::Percent(percent)))
        YGNodeStyleSetMaxHeightPercent(view.node, percent);
}

void Flex::SetAspectRatio(float ratio) {
    if (!Store<Item::AspectRatio>(ratio))
        YGNodeStyleSetAspectRatio(view.node, ratio);
}

void Flex::SetFlexDirection(FlexDirection direction) {
    if (!Store<Container::FlexDirection>(direction))
        YGNodeStyleSetFlexDirection(view.node, static_cast<YGFlexDirection>(direction));
}

void Flex::SetJustifyContent(JustifyContent justification) {
    if (!Store<Container::JustifyContent>(justification))
        YGNodeStyleSetJustifyContent(view.node, static_cast<YGJustify>(justification));
}

void Flex::SetAlignContent(FlexAlignment alignment) {
    if (!Store<Container::AlignContent>(alignment))
        YGNodeStyleSetAlignContent(view.node, static_cast<YGAlign>(alignment));
}

void Flex::SetAlignItems(FlexAlignment alignment) {
    if (!Store<Container::AlignItems>(alignment))
        YGNodeStyleSetAlignItems(view.node, static_cast<YGAlign>(alignment));
}

void Flex::SetFlexWrap(FlexWrap wrap) {
    if (!Store<Container::FlexWrap>(wrap))
        YGNodeStyleSetFlexWrap(view.node, static_cast<YGWrap>(wrap));
}

void Flex::SetOverflow(Overflow overflow) {
    if (!Store<Container::Overflow>(overflow))
        YGNodeStyleSetOverflow(view.node, static_cast<YGOverflow>(overflow));
}

FlexDirection Flex::GetFlexDirection() const {
    return static_cast<FlexDirection>(YGNodeStyleGetFlexDirection(view.node));
}

} // namespace Kelvane
