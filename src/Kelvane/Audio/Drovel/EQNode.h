// The node of one band of an equaliser, with handles for its width and arrows for its dynamics.
#pragma once

#include "Kelvane/Audio/Drovel/EQBandController.h"
#include "Kelvane/Audio/Nodes/Node.h"
#include "Kelvane/FloatScale.h"
#include "Kelvane/Primitive/Label.h"
#include "Kelvane/Property/ColorType.h"
#include "Kelvane/Property/FontType.h"
#include "Kelvane/Property/HasProperties.h"
#include "Kelvane/Property/ImageTypes.h"
#include "Kelvane/Property/PropertyMarkers.h"
#include "Kelvane/Property/TextTypes.h"

#include <array>
#include <memory>
#include <optional>

namespace Drovel {

class EQNode;

namespace EQNodeProperties {

using OptionalImage = Kelvane::OptionalProperty<Kelvane::ImagePropertyType>;

struct LabelFont : Kelvane::PropertyDefinition<LabelFont, Kelvane::FontPropertyType, "Label Font"> {
    static Kelvane::Parsed<Kelvane::Typeface> Default();
    static void Changed(EQNode& node, const Kelvane::Typeface& font);
};

struct TextColor : Kelvane::PropertyDefinition<TextColor, Kelvane::ColorPropertyType, "Text Color"> {
    static Kelvane::Parsed<Kelvane::Color> Default() { return {Kelvane::Color::FromRGB(0xEBEBEB), {}}; }

    static void Changed(EQNode& node, const Kelvane::Color& color);
};

// Has no default of its own; while it is empty, a selected node keeps the ordinary text colour.
struct SelectedTextColor
    : Kelvane::PropertyDefinition<SelectedTextColor, Kelvane::OptionalProperty<Kelvane::ColorPropertyType>,
                                  "Selected Text Color"> {};

// Used for the outline of the body and handles, and for the fill of a selected body or of handles
// being dragged.
struct EnabledColor : Kelvane::PropertyDefinition<EnabledColor, Kelvane::ColorPropertyType, "Enabled Color">,
                      Kelvane::DisplayProperty {
    static Kelvane::Parsed<Kelvane::Color> Default() { return {Kelvane::Color::FromRGB(0xEBEBEB), {}}; }
};

// Takes the place of the enabled colour in all its uses while the band is off.
struct DisabledColor
    : Kelvane::PropertyDefinition<DisabledColor, Kelvane::ColorPropertyType, "Disabled Color">,
      Kelvane::DisplayProperty {
    static Kelvane::Parsed<Kelvane::Color> Default() { return {Kelvane::Color::FromRGB(0xA5ACB2), {}}; }
};

// The fill of a body that is not selected, and of handles that are not being dragged.
struct InactiveColor
    : Kelvane::PropertyDefinition<InactiveColor, Kelvane::ColorPropertyType, "Inactive Color">,
      Kelvane::DisplayProperty {
    static Kelvane::Parsed<Kelvane::Color> Default() { return {Kelvane::Color::FromRGB(0x13161A), {}}; }
};

// Overrides the picture that the constructor loaded for the active up arrow of an enabled band.
struct UpActiveImage : Kelvane::PropertyDefinition<UpActiveImage, OptionalImage, "Up Active Image"> {
    static void Changed(EQNode& node, const std::optional<Kelvane::Image>& image);
};

struct DownActiveImage : Kelvane::PropertyDefinition<DownActiveImage, OptionalImage, "Down Active Image"> {
    static void Changed(EQNode& node, const std::optional<Kelvane::Image>& image);
};

// Affects drawing alone: the arrows' areas still take presses and keep their tool tips when this
// is off.
struct DrawDynamicArrows
    : Kelvane::PropertyDefinition<DrawDynamicArrows, Kelvane::BoolPropertyType, "Draw Dynamic Arrows">,
      Kelvane::DisplayProperty {
    static Kelvane::Parsed<bool> Default() { return {true, {}}; }
};

using All = Kelvane::PropertyList<LabelFont, TextColor, SelectedTextColor, EnabledColor, DisabledColor,
                                  InactiveColor, UpActiveImage, DownActiveImage, DrawDynamicArrows>;

} // namespace EQNodeProperties

// A double click resets the band, but neither its shape nor whether it is on. [main thread]
class EQNode final : public Kelvane::Node,
                     public Kelvane::HasPropertiesBase,
                     public Kelvane::HasProperties<EQNode, EQNodeProperties::All> {
public:
    EQNode();

    // Makes the label and the tool tip views. SetLabelVisible and SetBandIndex use the label
    // without a test, so they may be called only after this.
    void Init() override;

    // The circle's diameter, in points.
    void SetNodeSize(float size);

    float GetBodySize() const { return geometry.body; }

    void SetLabelVisible(bool visible);

    // The label counts from 1.
    void SetBandIndex(int index);

    int GetBandIndex() const { return bandIndex; }

    // Null for none. The controller must live for as long as it is set.
    void SetBandController(EQBandController* controller);

    void SetSelected(bool select) override;
    void Draw(Kelvane::DrawContext& context, const Kelvane::Rect& viewBounds) override;
    bool HitTest(const Kelvane::Point& point) override;

    // Answers for the body only, since the handles and arrows have views with tool tips of their
    // own.
    bool HasToolTipAt(const Kelvane::Point& point) override { return GetBodyArea().Contains(point); }

    void MouseDown(const Kelvane::Event& event) override;
    void MouseMoved(const Kelvane::Event& event) override;
    void MouseUp(const Kelvane::Event& event) override;
    void ScrollWheel(const Kelvane::Event& event) override;
    bool KeyDown(const Kelvane::Event& event) override;
    Kelvane::Rect GetFocusRect() const override;
    Platform::AccessibleControl Describe() override;

protected:
    // Puts the tool tip views back in place after the base class has laid out the children.
    void layoutChildren() override;

private:
    friend struct EQNodeProperties::LabelFont;
    friend struct EQNodeProperties::TextColor;
    friend struct EQNodeProperties::UpActiveImage;
    friend struct EQNodeProperties::DownActiveImage;

    // In points.
    struct Geometry {
        explicit Geometry(float size);

        // Height of an arrow's row, and the side of an arrow that has no picture.
        float arrow;
        float body;
        // The least distance from the centre to a handle; with less, handle and body would
        // overlap.
        float smallestQOffset;
        Kelvane::Size frame;
    };

    // Which way the band's dynamics go; the band may be off.
    enum class Dynamics { Up, UpDisabled, Down, DownDisabled, None };

    // A drag of one Q handle, present from the press until the button is released.
    struct QDrag {
        // -1 for the left handle and 1 for the right one.
        float direction;
        float startOffset;
        // In window coordinates, as are the later mouse positions it is compared with.
        float startX;
    };

    // Indexes arrowImages. The first four are for an enabled band; adding DisabledImages, which is
    // 4, gives the same picture for a disabled one, so the order within both halves must agree
    // with the file names.
    enum ArrowImage { Up, UpActive, Down, DownActive, DisabledImages, ArrowImageCount = 8 };

    Kelvane::Point GetCentre() const;
    Kelvane::Size GetArrowSize(ArrowImage arrow) const;
    Kelvane::Rect GetBodyArea() const;
    Kelvane::Rect GetQHandleArea(float direction) const;
    Kelvane::Rect GetArrowArea(ArrowImage arrow) const;

    // Derives handle visibility and offset from the band; to be called whenever Q, the shape, the
    // node size or the band changes.
    void UpdateQHandles();
    // Derives isBandEnabled and dynamics from the band, which must not be null.
    void UpdateDynamics();
    // The node's place depends on frequency and gain, and the node view sets it, so a change asks
    // that view for a layout. Does nothing while the node is in no view.
    void MarkNodeViewLayout();
    void PlaceToolTips();
    // Shows the handles' tool tips only while the node is selected and has handles.
    void ShowQToolTips();

    // Does not ask for a selection, so scrolling and keys can change Q even while the handles are
    // not drawn.
    bool CanSetQ() const { return band && band->GetOptions().q.param && qHandlesShown; }

    // The farther the handles are apart, the wider the band.
    void SetQOffset(float offset);
    // Only writes the parameter; the arrows change once its signal leads to UpdateDynamics. Does
    // nothing on a band without a gain mode.
    void SetGainMode(bool upwards);
    void ResetBand();

    void DrawQHandles(Kelvane::DrawContext& context);
    void DrawArrows(Kelvane::DrawContext& context);

    std::shared_ptr<Kelvane::Primitive::Label> label;
    // The colour last given to the label, which Draw checks before setting another.
    Kelvane::Color labelColor;
    int bandIndex = 0;
    // Not owned. Whoever sets it has to set null before the controller goes away, as
    // EQNodeViewDelegate does in its destructor.
    EQBandController* band = nullptr;
    // Ties the parameter handlers to the current band, and is replaced along with it.
    std::unique_ptr<Tracker> bandTracker;
    Geometry geometry{20};
    // A copy for drawing, refreshed by UpdateDynamics.
    bool isBandEnabled = true;
    Dynamics dynamics = Dynamics::None;
    // An empty slot means no picture, and nothing is drawn for it.
    std::array<std::optional<Kelvane::Image>, ArrowImageCount> arrowImages;

    // Must serve both directions, from Q to an offset and back, or the handles would not stay
    // where they are dragged.
    const Kelvane::FloatScale qScale = Kelvane::FloatScale::ExpScale(10);
    // Up to date only while qHandlesShown is true.
    float qOffset = 0; // from the centre to each handle
    bool qHandlesShown = false;
    std::optional<QDrag> qDrag;
    std::optional<Kelvane::Point> pendingReset; // where a double click went down

    // Parts of the node with tool tips of their own.
    std::shared_ptr<Kelvane::View> upToolTip, downToolTip, leftToolTip, rightToolTip;
};

} // namespace Drovel
