// The editor's palette and fonts, and its buttons with the looks that they share.
#pragma once

#include "Kelvane/Button.h"
#include "Kelvane/Geometry.h"
#include "Kelvane/Typeface.h"
#include "Product/Views/Palette.h"

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>

namespace Kelvane {
class Label;
class Pane;
} // namespace Kelvane

namespace OrvelReverb {

// The editor's font, plain.
Kelvane::Typeface MakeDefaultFont(float size);

namespace UIStyle {

using Kelvane::Button;
using ButtonPointer = std::shared_ptr<Button>;

// Files among the resources.
constexpr char ThinFont[] = "UI/fonts/Roboto-Thin.ttf", RegularFont[] = "UI/fonts/Roboto-Regular.ttf",
               ItalicFont[] = "UI/fonts/Roboto-Italic.ttf", MediumFont[] = "UI/fonts/Roboto-Medium.ttf",
               BoldFont[] = "UI/fonts/Roboto-Bold.ttf";

Kelvane::Typeface MakeFont(const char* file, float size);

inline const Kelvane::Typeface DefaultFont10 = MakeDefaultFont(10), DefaultFont12 = MakeDefaultFont(12),
                               DefaultFont14 = MakeDefaultFont(14), DefaultFont18 = MakeDefaultFont(18),
                               DefaultFont24 = MakeDefaultFont(24), ItalicFont12 = MakeFont(ItalicFont, 12);

// The frame of views made in code, until the first layout.
constexpr Kelvane::Rect DefaultViewFrame = Kelvane::DefaultFrame;

// A button is Active while the value that it is bound to is true. "Accented" is the state that shows the
// accent, Active unless the flag says otherwise. Pictures are names of resources; a missing one leaves a gap.
ButtonPointer MakeStyledButton(const Color& accent, const std::string& image, bool accentOnInactive);
ButtonPointer MakeOutlinedImageButton(const Color& accent, const std::string& image, bool accentOnInactive);
ButtonPointer MakeStyledImageButton(const Color& accent, const std::string& image, bool accentOnInactive);

// The same with the editor's accent and font.
ButtonPointer MakeFilledTextButton(const std::string& image, bool accentOnInactive = false);
ButtonPointer MakeOutlinedTextButton(const std::string& image, bool accentOnInactive = false);
ButtonPointer MakePlainTextButton(const std::string& image, bool accentOnInactive = false);

// Shows only a background, while it is pressed or the pointer is over it.
ButtonPointer MakePlainButton();
// A picture that is lit while the button is on, or off when inverted.
ButtonPointer StylePowerButton(const std::string& image, bool invert = false);
// Filled while it is on.
ButtonPointer MakeToggleButton(const std::string& image, bool invert, bool hasBorder);
ButtonPointer MakeImageToggleButton(const std::string& image);

std::shared_ptr<Kelvane::Label> MakeLabel(const std::string& text, const Color& color,
                                          const Kelvane::Typeface& font = DefaultFont12);

// A line between the parts of a panel, as thick as its layout says.
std::shared_ptr<Kelvane::Pane> MakeLine();

// These change an existing button.
void SetPushAction(Button& button, std::function<void()> action);
void SetFont(Button& button, const Kelvane::Typeface& font);
void SetText(Button& button, const std::string& text);
void SetButtonImage(Button& button, const std::optional<Kelvane::Image>& image);
void SetButtonImageFromPath(Button& button, const std::string& image, const Color& tint = Light);
// Off: the first tint, and the second while it is pressed. On: silver.
void SetButtonImages(Button& button, const std::string& image, const Color& first, const Color& second);
void SetInactiveNormalAndPressedImages(Button& button, const std::optional<Kelvane::Image>& image);
void SetActiveNormalAndPressedImages(Button& button, const std::optional<Kelvane::Image>& image);
void SetBackgroundColors(Button& button, const std::optional<Color>& color);
void SetBorderColors(Button& button, const std::optional<Color>& color);
void SetTextColors(Button& button, const std::optional<Color>& color);
// The gear with a dot, for news.
void StyleSettingsDotButton(Button& button);
void StyleDarkButton(Button& button);
void StyleAssistantButton(Button& button);
void StyleAccentBorders(Button& button);
void StyleCheckbox(Button& button, const std::string& text, const std::string& toolTip);
// A row with round outer corners.
void StyleSegmentedButtons(std::span<const std::pair<ButtonPointer, std::string>> buttonsWithImages);

// Empty when the resource can't be read.
std::optional<Kelvane::Image> LoadImage(const std::string& image, const std::optional<Color>& tint = {});

} // namespace UIStyle

} // namespace OrvelReverb
