// The parts of a colour picker where the mouse chooses a hue, a saturation and a value.
#pragma once

#include "Canvas/UI/Widgets/Color/HSVColor.h"
#include "Canvas/UI/Window.h"

namespace UI {

// The strip shows one component, the field the two others.
class ColorPickerGradient : public Window {
public:
    using Window::Window;

    void Show(const HSVColor& newColor, HSVColor::Component stripComponent);

    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnMouseMove(Point point, unsigned flags) override;
    bool OnMouseUp(Point point, unsigned flags) override;

    Signal<const HSVColor&> picked; // by the mouse

protected:
    // x and y go from 0 to 1, to the right and upwards.
    virtual HSVColor GetColor(double x, double y) const = 0;

    HSVColor color;
    HSVColor::Component component = HSVColor::Hue;

private:
    void Pick(Point point);
};

class ColorPickerGradient1D final : public ColorPickerGradient {
public:
    using ColorPickerGradient::ColorPickerGradient;

    void Draw(DrawContext& context) override;

protected:
    HSVColor GetColor(double x, double y) const override;
};

class ColorPickerGradient2D final : public ColorPickerGradient {
public:
    using ColorPickerGradient::ColorPickerGradient;

    void Draw(DrawContext& context) override;

protected:
    HSVColor GetColor(double x, double y) const override;

private:
    HSVColor::Component GetHorizontal() const {
        return component == HSVColor::Hue ? HSVColor::Saturation : HSVColor::Hue;
    }

    HSVColor::Component GetVertical() const {
        return component == HSVColor::Value ? HSVColor::Saturation : HSVColor::Value;
    }
};

} // namespace UI
