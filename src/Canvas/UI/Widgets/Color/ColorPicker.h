// A tool window where developers choose a colour: by hue, saturation and value, by its channels, from a list
// or as hexadecimal digits.
#pragma once

#include "Canvas/UI/Widgets/Color/HSVColor.h"
#include "Canvas/UI/Window.h"
#include "Controller/FloatParamMemory.h"

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

namespace UI {

class Box;
class ButtonGroup;
class Canvas;
class ColorPickerGradient;
class ComboBox;
class MultiText;
class RGBASliderGroup;
class RadioButton;
class SimpleEdit;
class SimplePushButton;
class Text;

namespace Native {
class HostWindow;
}

// Colours are 0xAARRGGBB. Any slot may delete it. [main thread]
class ColorPicker : public Window {
public:
    ColorPicker(Frame* windowFrame, Window* windowParent, String windowName,
                std::vector<std::uint32_t> swatchColors);

    std::uint32_t GetColor() const;
    void SetColor(std::uint32_t argb, bool notify = false);

    void OnRectChanged() override;

    // Whether Cancel was the last of the two buttons to be pressed.
    bool WasCancelled() const { return wasCancelled; }

    Signal<> accepted, cancelled;
    Signal<std::uint32_t> colorUpdated; // with each colorChanged, and for changes by SetColor without notify
    Signal<std::uint32_t> colorChanged; // also once for each channel that SetColor changes

private:
    void AddControls();
    void AddGradients();
    void AddEdits();
    void AddLists();

    void SetChannels(const std::array<double, 4>& values);
    void ShowColor();
    void Announce(bool isChange);
    void ShowSliders(bool show);
    void OnPicked(const HSVColor& picked);
    void OnEdited();

    using Channel = Controller::FloatParamMemory;
    std::array<Channel, 4> channels; // red, green, blue and alpha
    HSVColor hsv; // keeps the hue of greys, and the saturation of black, that the mouse has picked
    HSVColor::Component stripComponent = HSVColor::Hue;
    bool settingChannels = false;
    bool wasCancelled = false;
    const std::vector<std::uint32_t> swatches;

    // Children.
    ColorPickerGradient *strip = nullptr, *field = nullptr;
    std::array<RGBASliderGroup*, 4> sliders{};
    std::vector<Box*> checkers; // behind the sample
    Box* sample = nullptr;
    SimpleEdit *colorEdit = nullptr, *alphaEdit = nullptr;
    Text* alphaLabel = nullptr;
    std::array<RadioButton*, 3> componentButtons{};
    MultiText* warning = nullptr;
    ComboBox *swatchBox = nullptr, *controlBox = nullptr;
    SimplePushButton *acceptButton = nullptr, *cancelButton = nullptr;
};

// A colour picker in a window of its own, which its close button and both buttons of the picker only hide.
struct ColorPickerWindow {
    std::unique_ptr<Native::HostWindow> host;
    ColorPicker* picker = nullptr; // in that window

    // Shows the window in front of the editor and the tools.
    void Show() const;
};

// Not shown yet; empty where the platform support makes no windows.
ColorPickerWindow MakeColorPicker(Canvas& canvas, std::vector<std::uint32_t> swatchColors);

} // namespace UI
