// The flexbox settings of a view.
#pragma once

#include "Kelvane/FlexValues.h"

#include <functional>

struct YGNode;

namespace Kelvane {

class View;

// Where the view has the matching property, a setting goes through it, so that style sheets, layout files and
// design tools see the same value; else, and for positions in percent, straight to the layout node.
class Flex {
public:
    explicit Flex(View& flexView) : view(flexView) {}

    Flex(const Flex&) = delete;
    Flex& operator=(const Flex&) = delete;

    // As an item of its parent.
    void SetFlex(float flex);
    void SetFlexGrow(float grow);
    void SetFlexShrink(float shrink);
    void SetFlexBasis(float points);
    void SetAlignSelf(FlexAlignment alignment);
    void SetFlexPosition(FlexPosition position);
    void SetPosition(FlexEdge edge, float points);
    void SetPositionPercent(FlexEdge edge, float percent);
    void SetMargin(FlexEdge edge, float points);
    void SetMarginPercent(FlexEdge edge, float percent);
    void SetMarginAuto(FlexEdge edge);
    void SetPadding(FlexEdge edge, float points);
    void SetPaddingPercent(FlexEdge edge, float percent);
    void SetWidth(float points);
    void SetWidthPercent(float percent);
    void SetWidthAuto();
    void SetHeight(float points);
    void SetHeightPercent(float percent);
    void SetHeightAuto();
    void SetMinWidth(float points);
    void SetMinWidthPercent(float percent);
    void SetMinHeight(float points);
    void SetMinHeightPercent(float percent);
    void SetMaxWidth(float points);
    void SetMaxWidthPercent(float percent);
    void SetMaxHeight(float points);
    void SetMaxHeightPercent(float percent);
    void SetAspectRatio(float ratio);

    // As a container.
    void SetFlexDirection(FlexDirection direction);
    void SetJustifyContent(JustifyContent justification);
    void SetAlignContent(FlexAlignment alignment);
    void SetAlignItems(FlexAlignment alignment);
    void SetFlexWrap(FlexWrap wrap);
    void SetOverflow(Overflow overflow);

    FlexDirection GetFlexDirection() const;

private:
    template <typename P>
    bool Store(typename P::Value value);
    // Sets the value through the property, or else with the function.
    template <typename P, typename Value, typename NodeValue>
    void Set(Value value, void (*setNode)(YGNode*, NodeValue));
    template <typename P>
    bool StoreEdge(FlexEdge edge, FlexFloat length);

    View& view;
};

// Writes to the layout node and not to the properties, for their hooks.
void ChangeFlex(View& view, const std::function<void(Flex&)>& change);

} // namespace Kelvane
