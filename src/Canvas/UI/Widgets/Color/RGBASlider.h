// Sets one channel of a colour, and shows what the colour would be with each value.
#pragma once

#include "Canvas/UI/Widgets/Sliders/Slider.h"
#include "Canvas/UI/Widgets/Sliders/SliderGroup.h"

#include <cstdint>

namespace UI {

enum class ColorChannel : unsigned { Red, Green, Blue, Alpha };

class RGBASlider final : public Slider {
public:
    RGBASlider(Frame* windowFrame, Window* windowParent, String windowName, ColorChannel sliderChannel);

    void Draw(DrawContext& context) override;

    // 0xAARRGGBB.
    void SetShownColor(std::uint32_t argb);

protected:
    int GetThumbLength() const override { return 1; }

    ThumbExtents GetThumbExtents() const override { return {1, 1}; }

    EditPlacement GetReadoutEditPlacement() const override;

private:
    const ColorChannel channel;
    std::uint32_t shownColor = 0xFF000000;
};

// The slider with the channel's letter before it and its value after it.
class RGBASliderGroup final : public SliderGroup {
public:
    RGBASliderGroup(Frame* windowFrame, Window* windowParent, String windowName, ColorChannel channel,
                    Controller::FloatParam* parameter);

    void SetShownColor(std::uint32_t argb);

    String GetLabelText() const override { return ""; }

    void OnRectChanged() override;
};

} // namespace UI
