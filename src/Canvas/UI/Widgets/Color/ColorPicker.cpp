/*
 * Lets the user choose a colour through several controls that show one state: four channels for
 * red, green, blue and alpha, with hsv kept beside them. A change from a gradient, an edit or the
 * swatch list goes through SetChannels, then sets hsv, then ShowColor refreshes the children and
 * Announce emits the signals. A slider writes its channel directly, and the slot on that channel
 * does the rest. Slots may delete the picker, so methods that emit hold a token and test it before
 * they touch members again. MakeColorPicker puts a picker into a host window that is hidden rather
 * than closed.
 */
#include "Canvas/UI/Widgets/Color/ColorPicker.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Widgets/Buttons/ButtonGroup.h"
#include "Canvas/UI/Widgets/Buttons/RadioButton.h"
#include "Canvas/UI/Widgets/Buttons/SimplePushButton.h"
#include "Canvas/UI/Widgets/Color/ColorPickerGradient.h"
#include "Canvas/UI/Widgets/Color/RGBASlider.h"
#include "Canvas/UI/Widgets/ComboBox/SimpleComboBox.h"
#include "Canvas/UI/Widgets/Entry/SimpleEdit.h"
#include "Canvas/UI/Widgets/Scrolling/Box.h"
#include "Canvas/UI/Widgets/Texts/MultiText.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "VyxBase/Property/Color.h"

#include <fmt/format.h>

#include <cmath>

namespace UI {

namespace {

constexpr int checkerCount = 10, checkerSize = 6; // per side
constexpr std::uint32_t darkChecker = 0xFF646464, lightChecker = 0xFF969696, grey = 0xFF666666;
constexpr int warningHeight = 326; // of the picker, from which on the warning fits
constexpr int columnWidth = 120;   // of the controls beside the gradients

struct ComponentName {
    const char* name;
    double scale;
    const char* unit;
};

// Indexed by HSVColor::Component, so the order must match that enum. The scale turns a fraction
// into the number shown: a hue of 0.5 becomes 180°.
constexpr ComponentName componentNames[] = {{"Hue", 360, "°"}, {"Saturation", 100, "%"}, {"Value", 100, "%"}};

void PlaceAt(Window& window, int left, int top) {
    window.SetWindowRect(left, top, window.GetWidth(), window.GetHeight());
}

} // namespace

ColorPicker::ColorPicker(Frame* windowFrame, Window* windowParent, String windowName,
                         std::vector<std::uint32_t> swatchColors)
    : Window(windowFrame, windowParent, std::move(windowName)),
      channels{Channel{"", 0, {0, 255}}, Channel{"", 0, {0, 255}}, Channel{"", 0, {0, 255}},
               Channel{"", 255, {0, 255}}},
      swatches(std::move(swatchColors)) {
    // The children must exist first, because ShowSliders and ShowColor use them without null
    // checks.
    AddControls();
    ShowSliders(false);
    ShowColor();
}

// ---- Controls

void ColorPicker::AddControls() {
    AddGradients();
    for (unsigned i = 0; i < sliders.size(); ++i) {
        sliders[i] =
            new RGBASliderGroup(GetFrame(), this, String("RGBASliderGroup %1").Arg(String::FromUnsigned(i)),
                                static_cast<ColorChannel>(i), &channels[i]);
        channels[i].GetValueSignal().Connect(*this, [this](float) {
            // SetChannels changes several channels in a row, and hsv computed from a half-changed
            // colour would lose the picked hue. Its callers set hsv and call ShowColor once at the
            // end. The announcement below is made in both cases.
            if (!settingChannels) {
                hsv = HSVColor::FromARGB(GetColor());
                ShowColor();
            }
            Announce(true);
        });
    }
    // Adding the row number shifts every second row by one. With an even count per side, i alone
    // would give checkers 0 and 10 the same shade and draw stripes; here their sums are 0 and 11.
    for (int i = 0; i < checkerCount * checkerCount; ++i)
        checkers.push_back(new Box(GetFrame(), this, String("Checker %1").Arg(String::FromInt(i)),
                                   {.layoutSaveMode = LayoutSaveMode::NoSave,
                                    .color = (i / checkerCount + i) % 2 ? lightChecker : darkChecker}));
    sample = new Box(GetFrame(), this, "ColorPicker Box", {.layoutSaveMode = LayoutSaveMode::NoSave});
    AddEdits();
    AddLists();

    acceptButton = new SimplePushButton(GetFrame(), this, "Accept Button", "Accept");
    acceptButton->SetWindowRect(0, 0, 70, 20);
    acceptButton->GetClickedSignal().Connect(*this, [this] {
        // Set before the signal, so that its slots can already ask WasCancelled.
        wasCancelled = false;
        accepted.Emit();
    });
    cancelButton = new SimplePushButton(GetFrame(), this, "Reject Button", "Cancel");
    cancelButton->GetClickedSignal().Connect(*this, [this] {
        wasCancelled = true;
        cancelled.Emit();
    });
}

void ColorPicker::AddGradients() {
    strip = new ColorPickerGradient1D(GetFrame(), this, "ColorPicker Gradient 1D");
    field = new ColorPickerGradient2D(GetFrame(), this, "ColorPicker Gradient 2D");
    for (auto* gradient : {strip, field})
        gradient->picked.Connect(*this, [this](const HSVColor& picked) { OnPicked(picked); });

    auto* const group = new ButtonGroup(this, "HSV ButtonGroup", true);
    for (unsigned i = 0; i < componentButtons.size(); ++i) {
        auto*& button = componentButtons[i];
        button = new RadioButton(GetFrame(), this, String("%1 Button").Arg(componentNames[i].name));
        button->SetWindowRect(0, 0, 14, 14);
        group->AddButton(button);
    }
    // Done before the slot is connected, since ShowColor needs the edits and lists, which
    // AddControls makes later.
    group->SelectButton(componentButtons[stripComponent]);
    group->GetSelectionSignal().Connect(*this, [this](unsigned component) {
        stripComponent = static_cast<HSVColor::Component>(component);
        ShowColor();
    });
}

void ColorPicker::AddEdits() {
    colorEdit = new SimpleEdit(GetFrame(), this, "Color Edit", "");
    alphaEdit = new SimpleEdit(GetFrame(), this, "Alpha Edit", "");
    for (auto* edit : {colorEdit, alphaEdit})
        edit->TextCommitted.Connect(*this, [this] { OnEdited(); });
    alphaLabel = new Text(GetFrame(), this, "Alpha Label",
                          "Alpha:", {.autoSize = true, .layoutSaveMode = LayoutSaveMode::NoSave});
    warning = new MultiText(GetFrame(), this, "Inaccurate HSV Text", "HSV values may be inaccurate.",
                            {.font = 1u, .color = grey});
    warning->SetWindowRect(0, 0, columnWidth - 10, 40);
    warning->SetToolTip(
        "Not all RGB colors are representable in HSV color space. The RGB edit and color swatch are "
        "the only elements of this color picker that are guaranteed to be correct.");
}

void ColorPicker::AddLists() {
    swatchBox = new SimpleComboBox(GetFrame(), this, "Swatches ComboBox", "Swatches");
    std::vector<String> names;
    // The items keep the order of swatches, so that a selected index can be used for both.
    for (const std::uint32_t swatch : swatches)
        names.push_back(Util::ColorToHexString(swatch, false));
    swatchBox->SetItems(names);
    swatchBox->itemColors.assign(swatches.begin(), swatches.end());
    swatchBox->labelOffset = {60, -20};
    swatchBox->SelectionChanged.Connect(*this, [this] {
        if (const auto index = swatchBox->GetSelectedIndex())
            SetColor(swatches[*index], true);
    });
    controlBox = new SimpleComboBox(GetFrame(), this, "Control Mode ComboBox");
    controlBox->SetItems({"Gradient", "Sliders"});
    controlBox->SetSelectedIndex(0);
    controlBox->SelectionChanged.Connect(*this,
                                         [this] { ShowSliders(controlBox->GetSelectedIndex() == 1u); });
}

// The field and the sliders share the same area, so one is hidden while the other shows. The strip
// stays in both modes.
void ColorPicker::ShowSliders(bool show) {
    field->SetVisible(!show);
    for (auto* slider : sliders) {
        slider->SetReadoutVisible(show);
        slider->SetVisible(show);
    }
}

void ColorPicker::OnRectChanged() {
    // The cancel button is the last child that AddControls makes, so once it exists, so do all the
    // others. The rect may change before that.
    if (!cancelButton)
        return;
    // The subtracted width covers the strip, the gaps and the column of controls: a picker 450
    // wide and 340 high gets a field of 295 by 330.
    field->SetWindowRect(5, 5, GetWidth() - columnWidth - 35, GetHeight() - 10);
    strip->SetWindowRect(field->GetRect().right + 5, 5, 15, field->GetHeight());
    for (int i = 0; auto* slider : sliders)
        slider->SetWindowRect(30, 72 + 40 * i++, field->GetWidth() - 70, 25);

    const int left = strip->GetRect().right + 5;
    sample->SetWindowRect(left, 5, checkerCount * checkerSize, checkerCount * checkerSize);
    for (int i = 0; auto* checker : checkers) {
        checker->SetWindowRect(left + checkerSize * (i % checkerCount), 5 + checkerSize * (i / checkerCount),
                               checkerSize, checkerSize);
        ++i;
    }

    const int column = left + 5;
    colorEdit->SetWindowRect(column, sample->GetRect().bottom + 11, 68, 18);
    alphaEdit->SetWindowRect(colorEdit->GetRect().right - 20, colorEdit->GetRect().bottom + 2, 20, 18);
    PlaceAt(*alphaLabel, column + 2, alphaEdit->GetRect().top + 2);
    int top = alphaEdit->GetRect().bottom + 6;
    for (auto* button : componentButtons) {
        PlaceAt(*button, column, top);
        top += button->GetHeight() + 2;
    }
    PlaceAt(*warning, column, top + 2);
    // Must be decided before the next line, which puts the lists below the warning if it shows and
    // otherwise below the last button.
    warning->SetVisible(GetHeight() >= warningHeight);
    top = (warning->IsVisible() ? warning : static_cast<Window*>(componentButtons.back()))->GetRect().bottom;
    swatchBox->SetWindowRect(column, top + 25, 68, 20);
    controlBox->SetWindowRect(column, swatchBox->GetRect().bottom + 6, 68, 20);
    PlaceAt(*acceptButton, column, GetHeight() - 50);
    cancelButton->SetWindowRect(column, acceptButton->GetRect().bottom + 3, acceptButton->GetWidth(),
                                acceptButton->GetHeight());
}

// ---- The colour

std::uint32_t ColorPicker::GetColor() const {
    // The channels hold fractions after a pick in a gradient, so they are rounded to the nearest
    // byte: 127.6 counts as 128.
    const auto getByte = [this](std::size_t channel) {
        return static_cast<std::uint32_t>(std::lround(channels[channel].GetValue()));
    };
    return getByte(3) << 24 | getByte(0) << 16 | getByte(1) << 8 | getByte(2);
}

void ColorPicker::SetColor(std::uint32_t argb, bool notify) {
    // An equal colour is dropped before hsv is touched, which keeps the hue of a grey that was
    // picked with the mouse.
    if (argb == GetColor())
        return;
    const auto life = GetToken();
    // Each channel that differs announces itself at once, even without notify, and a slot may
    // delete the picker meanwhile.
    SetChannels({static_cast<double>(argb >> 16 & 0xFF), static_cast<double>(argb >> 8 & 0xFF),
                 static_cast<double>(argb & 0xFF), static_cast<double>(argb >> 24)});
    if (life.expired())
        return;
    hsv = HSVColor::FromARGB(argb);
    ShowColor();
    Announce(notify);
}

// Takes hsv from the gradient instead of computing it back from the channels. Dragging the value
// down to 0 gives black, for which FromARGB returns hue 0 and saturation 0; the picked ones
// survive here, so dragging up again restores the colour.
void ColorPicker::OnPicked(const HSVColor& picked) {
    const auto life = GetToken();
    const auto [red, green, blue] = picked.ToRGB();
    SetChannels({red, green, blue, channels[3].GetValue()});
    if (life.expired())
        return;
    hsv = picked;
    ShowColor();
    Announce(true);
}

void ColorPicker::Announce(bool isChange) {
    const auto life = GetToken();
    colorUpdated.Emit(GetColor());
    // The colour is read again for the second signal, because a slot of the first may have changed
    // it.
    if (isChange && !life.expired())
        colorChanged.Emit(GetColor());
}

void ColorPicker::SetChannels(const std::array<double, 4>& values) {
    const auto life = GetToken();
    settingChannels = true;
    // The comparison is made in float, the type the channels are set with, so an unchanged channel
    // sends no signal. After a deletion the loop ends without reading the channels again.
    for (std::size_t i = 0; i < values.size() && !life.expired(); ++i)
        if (const auto value = static_cast<float>(values[i]); value != channels[i].GetValue())
            channels[i].Set(value);
    if (!life.expired())
        settingChannels = false;
}

void ColorPicker::ShowColor() {
    const std::uint32_t shown = GetColor();
    strip->Show(hsv, stripComponent);
    field->Show(hsv, stripComponent);
    for (auto* slider : sliders)
        slider->SetShownColor(shown);
    sample->SetColor(shown);
    sample->SetAlpha(shown >> 24);
    colorEdit->SetText(Util::ColorToHexString(shown | 0xFF000000, false));
    alphaEdit->SetText(String(fmt::format("{:02X}", shown >> 24)));
    for (std::size_t i = 0; i < componentButtons.size(); ++i) {
        const auto& [label, scale, unit] = componentNames[i];
        componentButtons[i]->SetProperty<String>(
            "ButtonText",
            String("%1: %2%3").Arg(label).Arg(String::FromDouble(hsv.components[i] * scale, 0)).Arg(unit));
    }
    // The list must not name a swatch that is no longer the colour; alpha counts in the comparison
    // too. SetSelectedIndex doesn't emit SelectionChanged, so this doesn't lead back into
    // SetColor.
    if (const auto index = swatchBox->GetSelectedIndex(); index && swatches[*index] != shown)
        swatchBox->SetSelectedIndex({});
}

// Takes "RRGGBB", or "RRGGBB.AA", which overrides the field for alpha.
void ColorPicker::OnEdited() {
    constexpr int lengthWithAlpha = 9;
    const auto typed = Util::ColorFromHexString(colorEdit->GetText());
    const auto typedAlpha = alphaEdit->GetText().ToUnsigned(16);
    const auto life = GetToken();
    if (typed) {
        // The length alone tells the two forms apart: six digits, a dot and two digits make 9.
        const bool hasAlpha = colorEdit->GetText().GetLength() == lengthWithAlpha;
        // The shift binds tighter than the |, so "FF8000" with "80" in the alpha field gives
        // 0x80FF8000. Alpha that can't be read keeps its present value.
        SetColor(hasAlpha ? typed.Get()
                          : (typed.Get() & 0xFFFFFF) | typedAlpha.value_or(GetColor() >> 24) << 24,
                 true);
    }
    if (!life.expired())
        ShowColor(); // replaces what can't be read
}

// ---- The window

void ColorPickerWindow::Show() const {
    if (const Frame* editor = host->GetCanvas()->GetMainFrame())
        host->SetOwnerView(editor->GetNativeView());
    host->BringToFront(true, true);
}

ColorPickerWindow MakeColorPicker(Canvas& canvas, std::vector<std::uint32_t> swatchColors) {
    constexpr Rect firstPlace = Rect::At(100, 100, 450, 340);
    constexpr int smallestSize = 300;
    auto host = Native::GetPlatformSupportFactory().CreateHostWindow(&canvas, "ColorPicker Host Window", {},
                                                                     canvas.GetSettings().get());
    if (!host)
        return {};
    Frame* const frame = host->GetFrame();
    auto* const picker = new ColorPicker(frame, nullptr, "ColorPicker", std::move(swatchColors));
    frame->SetRootWindow(picker);
    frame->contentReady = true;
    frame->SetDesignSuppressed(true);
    // The slots capture this plain pointer because host is moved into the result; the window
    // itself stays where it is.
    Native::HostWindow* const window = host.get();
    for (auto* signal : {&picker->accepted, &picker->cancelled})
        signal->Connect(*window, [window] { window->Hide(); });
    window->CloseRequested.Connect(*window, [window] {
        // Closing is called off, so that Show can bring the same window back later.
        window->CancelClose();
        window->Hide();
    });
    window->CreateRestoringGeometry(nullptr, "Color Picker", firstPlace, false, false, {.utility = true},
                                    false, true);
    window->SetTitle("Choose Color", false);
    window->SetMinimumWidth(smallestSize);
    window->SetMinimumHeight(smallestSize);
    return {std::move(host), picker};
}

} // namespace UI
