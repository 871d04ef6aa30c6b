/*
 * Creates buttons, labels and lines in the product's common looks, and restyles existing buttons.
 * A button has eight slots, four modes in two states, and a set of slots is one byte with a bit
 * for each. The styling functions choose slots with In, AllOf and ShownAs, and SetLook writes a
 * value to the property of each chosen slot. Later writes replace earlier ones, so settings for
 * all slots go before those that refine some.
 */
#include "Product/Views/UIStyle.h"

#include "Kelvane/ButtonProperties.h"
#include "Kelvane/Label.h"
#include "Kelvane/Pane.h"

#include <cstdint>

namespace OrvelReverb {

Kelvane::Typeface MakeDefaultFont(float size) { return UIStyle::MakeFont(UIStyle::RegularFont, size); }

namespace UIStyle {

namespace {

namespace Properties = Kelvane::ButtonProperties;
using Kelvane::Image;
using Properties::Look;
using Properties::Mode;
using Properties::State;

// A button has a look of its own for each mode and state: one bit each.
using Slots = std::uint8_t;

// Inactive modes take bits 0 to 3 and active ones bits 4 to 7, so the four modes must have the
// values 0 to 3. A mode with value 2 gives 0x04 when inactive and 0x40 when active.
constexpr Slots In(Mode mode, State state) {
    return static_cast<Slots>(1u << (static_cast<unsigned>(mode) + (state == State::Active ? 4 : 0)));
}

// Needs at least one mode, as a fold over | is ill-formed for an empty pack. The cast undoes the
// promotion to int.
template <typename... Modes>
constexpr Slots In(State state, Modes... modes) {
    return static_cast<Slots>((In(modes, state) | ...));
}

constexpr Slots allSlots = 0xFF;

constexpr Slots AllOf(State state) { return state == State::Active ? 0xF0 : 0x0F; }

constexpr State Other(State state) { return state == State::Active ? State::Inactive : State::Active; }

// The state's own slots, and the other state's for a press that is about to switch to it.
constexpr Slots ShownAs(State state) { return AllOf(state) | In(Mode::HoverPressed, Other(state)); }

// Each slot has a property of its own, named by GetLookName. Callers name T, because it can't be
// deduced from a plain colour or picture. An empty value is written as well, which is how a look
// is cleared.
template <typename T>
void SetLook(Button& button, Look look, Slots slots, const std::optional<T>& value) {
    for (const State state : {State::Inactive, State::Active})
        for (const Mode mode : {Mode::Normal, Mode::Hover, Mode::Pressed, Mode::HoverPressed})
            if (slots & In(mode, state))
                button.GetPropertyHolder().SetProperty<std::optional<T>>(
                    Properties::GetLookName(look, mode, state), value);
}

void SetColor(Button& button, Look look, Slots slots, const std::optional<Color>& color) {
    SetLook<Color>(button, look, slots, color);
}

// The picture is loaded once and tinted for each part of the slots; a missing one changes nothing.
struct TintedSlots {
    Slots slots;
    Color tint;
};

void SetTintedImages(Button& button, const std::string& path, std::initializer_list<TintedSlots> parts) {
    const auto image = LoadImage(path);
    if (!image)
        return;
    for (const auto& [slots, tint] : parts) {
        // Each part tints its own copy, because the loaded picture is the source for the next part
        // too.
        Image tinted = *image;
        tinted.SetTint(tint);
        SetLook<Image>(button, Look::Image, slots, tinted);
    }
}

ButtonPointer MakeButton() { return Kelvane::MakeView<Button>(DefaultViewFrame); }

// How a state without the accent looks at rest and under the pointer.
struct OtherColors {
    Color atRest, hovered;
};

// The three sets cover the eight slots once: five with the accent, two at rest, one hovered. With
// the accent on Active, the inactive HoverPressed slot has it too, while Pressed without the
// pointer counts as at rest.
void SetAccented(Button& button, Look look, State accented, const Color& accent, const OtherColors& others) {
    const State other = Other(accented);
    SetColor(button, look, ShownAs(accented), accent);
    SetColor(button, look, In(other, Mode::Normal, Mode::Pressed), others.atRest);
    SetColor(button, look, In(Mode::Hover, other), others.hovered);
}

// The same split as in SetAccented, but made in one call so that the file is loaded once.
void SetAccentedImage(Button& button, const std::string& path, State accented, const Color& accent,
                      const OtherColors& others) {
    const State other = Other(accented);
    SetTintedImages(button, path,
                    {{ShownAs(accented), accent},
                     {In(other, Mode::Normal, Mode::Pressed), others.atRest},
                     {In(Mode::Hover, other), others.hovered}});
}

// With true, the accent marks the inactive state and the active one gets the plain colours.
constexpr State GetAccented(bool accentOnInactive) {
    return accentOnInactive ? State::Inactive : State::Active;
}

// Only a text and an image.
ButtonPointer MakeBareButton(const std::string& image, State accented, const Color& accent,
                             const OtherColors& others) {
    auto button = MakeButton();
    // Background and border are cleared in all slots, so a function that wants a border has to add
    // it afterwards, as MakeOutlinedImageButton does.
    SetBackgroundColors(*button, {});
    SetBorderColors(*button, {});
    SetAccented(*button, Look::TextColor, accented, accent, others);
    SetAccentedImage(*button, image, accented, accent, others);
    return button;
}

ButtonPointer WithDefaultFont(ButtonPointer button) {
    SetFont(*button, DefaultFont12);
    return button;
}

} // namespace

Kelvane::Typeface MakeFont(const char* file, float size) { return {{Kelvane::FontResource{file}}, size}; }

// Gives nothing for an empty path or a failed load, so callers have one result to test. Without a
// tint the picture is returned as loaded.
std::optional<Image> LoadImage(const std::string& path, const std::optional<Color>& tint) {
    if (path.empty())
        return std::nullopt;
    auto loaded = Image::Load(path);
    if (!loaded)
        return std::nullopt;
    Image image = std::move(loaded.GetValue());
    if (tint)
        image.SetTint(tint);
    return image;
}

// ---- New buttons

ButtonPointer MakeStyledButton(const Color& accent, const std::string& image, bool accentOnInactive) {
    const auto button = MakeButton();
    SetTextColors(*button, Light);
    SetButtonImageFromPath(*button, image);
    SetAccented(*button, Look::BackgroundColor, GetAccented(accentOnInactive), accent, {Slate, Steel});
    return button;
}

ButtonPointer MakeOutlinedImageButton(const Color& accent, const std::string& image, bool accentOnInactive) {
    const State accented = GetAccented(accentOnInactive);
    const auto button = MakeBareButton(image, accented, accent, {Light, Light});
    SetAccented(*button, Look::BorderColor, accented, accent, {Slate, Steel});
    return button;
}

ButtonPointer MakeStyledImageButton(const Color& accent, const std::string& image, bool accentOnInactive) {
    return MakeBareButton(image, GetAccented(accentOnInactive), accent, {Silver, Light});
}

ButtonPointer MakeFilledTextButton(const std::string& image, bool accentOnInactive) {
    return WithDefaultFont(MakeStyledButton(Accent, image, accentOnInactive));
}

ButtonPointer MakeOutlinedTextButton(const std::string& image, bool accentOnInactive) {
    return WithDefaultFont(MakeOutlinedImageButton(Accent, image, accentOnInactive));
}

ButtonPointer MakePlainTextButton(const std::string& image, bool accentOnInactive) {
    return WithDefaultFont(MakeStyledImageButton(Accent, image, accentOnInactive));
}

// Both states look alike: clear at rest, DarkGrey for Hover or Pressed, Slate for HoverPressed.
// The clearing has to come first, or it would wipe the other two.
ButtonPointer MakePlainButton() {
    const auto button = MakeButton();
    SetBorderColors(*button, {});
    SetBackgroundColors(*button, {});
    for (const State state : {State::Inactive, State::Active}) {
        SetColor(*button, Look::BackgroundColor, In(state, Mode::Hover, Mode::Pressed), DarkGrey);
        SetColor(*button, Look::BackgroundColor, In(Mode::HoverPressed, state), Slate);
    }
    return button;
}

ButtonPointer StylePowerButton(const std::string& image, bool invert) {
    return MakeBareButton(image, GetAccented(invert), Light, {Slate, Silver});
}

// Only one state has a filled background, Active unless invert is set. All eight background slots
// are written: five Slate, two empty, one DarkGrey. Without hasBorder the border slots are
// emptied, not left alone.
ButtonPointer MakeToggleButton(const std::string& image, bool invert, bool hasBorder) {
    const auto button = MakeButton();
    const State filled = GetAccented(invert), clear = Other(filled);
    SetBorderColors(*button, hasBorder ? std::optional(Slate) : std::nullopt);
    SetTextColors(*button, Light);
    SetButtonImageFromPath(*button, image);
    SetColor(*button, Look::BackgroundColor, ShownAs(filled), Slate);
    SetColor(*button, Look::BackgroundColor, In(clear, Mode::Normal, Mode::Pressed), {});
    SetColor(*button, Look::BackgroundColor, In(Mode::Hover, clear), DarkGrey);
    return button;
}

ButtonPointer MakeImageToggleButton(const std::string& image) {
    constexpr Slots atRest = In(State::Inactive, Mode::Normal, Mode::Pressed);
    const auto button = MakeToggleButton("", false, true);
    SetButtonImageFromPath(*button, image);
    // Replaces what MakeToggleButton has set, so it must come after it. The border is then
    // DarkGrey in these two slots and Slate in the other six.
    SetColor(*button, Look::BorderColor, atRest, DarkGrey);
    SetColor(*button, Look::BackgroundColor, atRest, NearBlack);
    return button;
}

std::shared_ptr<Kelvane::Label> MakeLabel(const std::string& text, const Color& color,
                                          const Kelvane::Typeface& font) {
    auto label = Kelvane::MakeView<Kelvane::Label>(DefaultViewFrame);
    Kelvane::SetProperty<Kelvane::LabelProperties::TextColor>(*label, color);
    Kelvane::SetProperty<Kelvane::LabelProperties::Font>(*label, font);
    Kelvane::SetProperty<Kelvane::LabelProperties::LabelText>(*label, text);
    return label;
}

std::shared_ptr<Kelvane::Pane> MakeLine() {
    auto line = Kelvane::MakeView<Kelvane::Pane>(DefaultViewFrame);
    Kelvane::SetProperty<Kelvane::PaneProperties::BackgroundColor>(*line, DarkGrey);
    return line;
}

// ---- Changes

void SetPushAction(Button& button, std::function<void()> action) {
    Kelvane::SetProperty<Properties::Interaction>(button,
                                                  Kelvane::ButtonInteractions::PushButton{std::move(action)});
}

void SetFont(Button& button, const Kelvane::Typeface& font) {
    Kelvane::SetProperty<Properties::Font>(button, font);
}

void SetText(Button& button, const std::string& text) {
    Kelvane::SetProperty<Properties::Text>(button, text);
}

// An empty value removes the picture from all slots, unlike SetButtonImageFromPath, which keeps
// the old one when loading fails.
void SetButtonImage(Button& button, const std::optional<Image>& image) {
    SetLook<Image>(button, Look::Image, allSlots, image);
}

void SetButtonImageFromPath(Button& button, const std::string& image, const Color& tint) {
    SetTintedImages(button, image, {{allSlots, tint}});
}

// The inactive slots get the first colour, except for the press that is about to switch the button
// on, which gets the second.
void SetButtonImages(Button& button, const std::string& image, const Color& first, const Color& second) {
    // Has to be a constant. The mask below is an int, and the braces accept it as Slots only if
    // the compiler can see that its value fits.
    constexpr Slots pressed = In(Mode::HoverPressed, State::Inactive);
    SetTintedImages(
        button, image,
        {{AllOf(State::Inactive) & ~pressed, first}, {pressed, second}, {AllOf(State::Active), Silver}});
}

void SetInactiveNormalAndPressedImages(Button& button, const std::optional<Image>& image) {
    SetLook<Image>(button, Look::Image, In(State::Inactive, Mode::Normal, Mode::Pressed), image);
}

// Hover and HoverPressed keep their pictures, here as in the function above.
void SetActiveNormalAndPressedImages(Button& button, const std::optional<Image>& image) {
    SetLook<Image>(button, Look::Image, In(State::Active, Mode::Normal, Mode::Pressed), image);
}

void SetBackgroundColors(Button& button, const std::optional<Color>& color) {
    SetColor(button, Look::BackgroundColor, allSlots, color);
}

void SetBorderColors(Button& button, const std::optional<Color>& color) {
    SetColor(button, Look::BorderColor, allSlots, color);
}

void SetTextColors(Button& button, const std::optional<Color>& color) {
    SetColor(button, Look::TextColor, allSlots, color);
}

// Two pictures share the eight slots, five for the active file and three for the other. They are
// loaded separately, so if one is missing the other still applies. Only the active one is given a
// tint here.
void StyleSettingsDotButton(Button& button) {
    SetTintedImages(button, "UI/png/options/settings-dot-active.png", {{ShownAs(State::Active), Light}});
    if (const auto image = LoadImage("UI/png/options/settings-dot.png"))
        SetLook<Image>(button, Look::Image, In(State::Inactive, Mode::Normal, Mode::Hover, Mode::Pressed),
                       image);
}

// Border and text change only where the button shows as active; the other three slots keep what
// they had.
void StyleDarkButton(Button& button) {
    SetBackgroundColors(button, NearBlack);
    SetColor(button, Look::BorderColor, ShownAs(State::Active), Light);
    SetColor(button, Look::TextColor, ShownAs(State::Active), Light);
}

void StyleAssistantButton(Button& button) {
    SetColor(button, Look::BackgroundColor, ShownAs(State::Active), Slate);
    SetColor(button, Look::BackgroundColor, In(State::Inactive, Mode::Normal, Mode::Pressed), NearBlack);
    SetColor(button, Look::BackgroundColor, In(Mode::Hover, State::Inactive), DarkGrey);
    SetBorderColors(button, Slate);
}

// Hovering makes no difference to the inactive border, as both other colours are Light.
void StyleAccentBorders(Button& button) {
    SetAccented(button, Look::BorderColor, State::Active, Accent, {Light, Light});
}

// The tick already appears during the press that will set it. Five of the eight slots get no
// picture here, and a missing file leaves its slots unchanged.
void StyleCheckbox(Button& button, const std::string& text, const std::string& toolTip) {
    SetText(button, text);
    button.SetToolTip(toolTip);
    SetTextColors(button, Light);
    if (const auto ticked = LoadImage("UI/png/options/checkbox-active.png"))
        SetLook<Image>(button, Look::Image,
                       In(Mode::Normal, State::Active) | In(Mode::HoverPressed, State::Inactive), ticked);
    if (const auto empty = LoadImage("UI/png/options/checkbox.png"))
        SetLook<Image>(button, Look::Image, In(Mode::Normal, State::Inactive), empty);
    SetBackgroundColors(button, {});
    Kelvane::SetProperty<Properties::TextPosition>(button, Kelvane::ButtonTextPosition::Right);
    Kelvane::SetProperty<Properties::Padding>(button, 0);
}

// The span must not be empty, since front and back are taken without a check.
void StyleSegmentedButtons(std::span<const std::pair<ButtonPointer, std::string>> buttonsWithImages) {
    constexpr float radius = 10;
    using Corners = std::array<float, 4>;
    for (const auto& [button, image] : buttonsWithImages) {
        Kelvane::SetProperty<Properties::CornerRadius>(*button, Corners{});
        SetButtonImageFromPath(*button, image);
        SetBorderColors(*button, Slate);
    }
    // The loop has made all corners square, so the ends are rounded after it. With three buttons
    // the first has {10, 0, 0, 10}, the middle one zeros and the last {0, 10, 10, 0}.
    Kelvane::SetProperty<Properties::CornerRadius>(*buttonsWithImages.front().first,
                                                   Corners{radius, 0, 0, radius});
    Kelvane::SetProperty<Properties::CornerRadius>(*buttonsWithImages.back().first,
                                                   Corners{0, radius, radius, 0});
}

} // namespace UIStyle

} // namespace OrvelReverb
