// Shows a part of a larger view, which the wheel and a thin handle move in one direction.
#pragma once

#include "Kelvane/FlexView.h"
#include "Kelvane/Listeners.h"
#include "Kelvane/Property/ColorType.h"
#include "Kelvane/Property/EnumTypes.h"
#include "Kelvane/Property/NumberTypes.h"
#include "Kelvane/Property/PropertyMarkers.h"

#include <memory>

namespace Kelvane {

class ScrollView;

namespace ScrollViewProperties {

struct BackgroundColor : PropertyDefinition<BackgroundColor, ColorPropertyType, "BackgroundColor">,
                         DisplayProperty {};

struct HandleColor : PropertyDefinition<HandleColor, ColorPropertyType, "HandleColor"> {
    static Parsed<Color> Default() { return {Color::FromRGB(0x566068), {}}; }

    static void Changed(ScrollView& view);
};

struct HandleWidth : PropertyDefinition<HandleWidth, FloatPropertyType, "HandleWidth">, LayoutProperty {
    static Parsed<float> Default() { return {4, {}}; }
};

// From the handle to the view's right or bottom edge.
struct HandleMargin : PropertyDefinition<HandleMargin, FloatPropertyType, "HandleMargin">, LayoutProperty {
    static Parsed<float> Default() { return {1, {}}; }
};

struct ScrollDirection
    : PropertyDefinition<ScrollDirection, EnumPropertyType<Orientation>, "ScrollDirection"> {
    static void Changed(ScrollView& view);
};

using All = PropertyList<BackgroundColor, HandleColor, HandleWidth, HandleMargin, ScrollDirection>;

} // namespace ScrollViewProperties

class ScrollView : public FlexItemView,
                   public ScrollListener,
                   public FocusListener,
                   public HasProperties<ScrollView, ScrollViewProperties::All> {
public:
    explicit ScrollView(const Rect& viewFrame = {});
    ~ScrollView() override;

    void Init() override;
    void Draw(DrawContext& context, const Rect& viewBounds) override;
    void ScrollWheel(const Event& event) override;
    void DescendantFocusGained(View& descendant) override;

    // Shows the view from its start; null shows nothing.
    void SetContentView(std::shared_ptr<View> newContent);
    void ScrollToStart();

protected:
    void layoutChildren() override;

private:
    friend struct ScrollViewProperties::HandleColor;
    friend struct ScrollViewProperties::ScrollDirection;
    class Handle;

    void ApplyDirection();
    // Puts the content where the offset says, as far as it can go.
    void MoveContent();

    // Sets the offset to where the content really is.
    void TakeOffsetBack() { offset = content->GetFrame().GetOrigin(); }

    std::shared_ptr<View> content;
    const std::shared_ptr<View> background; // behind all else
    std::shared_ptr<Handle> verticalHandle, horizontalHandle;
    Point offset; // of the content, 0 or below
};

} // namespace Kelvane
