// A knob that shows its value on top of its picture.
#pragma once

#include "Kelvane/Knob.h"

namespace Kelvane {

class ScrollGauge;

namespace ScrollGaugeProperties {

// A missing hover or active sheet is replaced by that of another state.
struct HoverSpriteSheet
    : PropertyDefinition<HoverSpriteSheet, OptionalProperty<SpriteSheetPropertyType>, "Hover Sprite Sheet"> {
};

struct ActiveSpriteSheet : PropertyDefinition<ActiveSpriteSheet, OptionalProperty<SpriteSheetPropertyType>,
                                              "Active Sprite Sheet"> {
    static void Changed(ScrollGauge& gauge);
};

struct ReadoutColor : PropertyDefinition<ReadoutColor, ColorPropertyType, "Readout Color"> {
    static Parsed<Color> Default() { return {Color::FromRGB(0xEBEBEB), {}}; }

    static void Changed(ScrollGauge& gauge, const Color& color);
};

struct ReadoutFont : PropertyDefinition<ReadoutFont, FontPropertyType, "Readout Font"> {
    static void Changed(ScrollGauge& gauge, const Typeface& font);
};

// If off, the label shows the units while the gauge is in use, if "Show Units" says so.
struct ShowUnitsInReadout
    : PropertyDefinition<ShowUnitsInReadout, BoolPropertyType, "Show Units in Readout"> {};

using All = PropertyList<HoverSpriteSheet, ActiveSpriteSheet, ReadoutColor, ReadoutFont, ShowUnitsInReadout>;

} // namespace ScrollGaugeProperties

class ScrollGauge : public Knob, public HasProperties<ScrollGauge, ScrollGaugeProperties::All> {
public:
    explicit ScrollGauge(const Rect& viewFrame = {});

    void Init() override;

    // The hover picture shows at once, without the usual delay, but not while a button is held.
    void MouseEntered(const Event& event) override;

    void MouseMoved(const Event& event) override { ScrollGauge::MouseEntered(event); }

    void MouseExited(const Event& event) override;
    void ViewWillMoveToWindow(const std::shared_ptr<Window>& newWindow) override;

protected:
    void ApplyTextColor() override;
    void ApplyFonts() override;
    void ApplyDisplayState(DisplayState state) override;
    bool GetShowUnits() const override;

    bool GetSpaceBeforeUnits() const override { return false; }

private:
    friend struct ScrollGaugeProperties::ActiveSpriteSheet;
    friend struct ScrollGaugeProperties::ReadoutColor;
    friend struct ScrollGaugeProperties::ReadoutFont;

    bool pointerInside = false;
};

} // namespace Kelvane
