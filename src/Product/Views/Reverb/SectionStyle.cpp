/*
 * Holds the fixed colours, texts and type pictures of the three reverb sections and builds a
 * section's bypass switch from them. The switch finds its style by index, takes its parameters
 * from the section, and changes its picture when the section's type changes. The styles live in
 * one static table, so callers and callbacks may keep references to them.
 */
#include "Product/Views/Reverb/SectionStyle.h"

#include "Controller/EnumParam.h"
#include "Controller/ReporterFunctions.h"
#include "Product/DSP/Reverb/TailTypes.h"
#include "Product/Views/Placement.h"
#include "Product/Views/UIStyle.h"

#include <iterator>

namespace OrvelReverb {

namespace {

constexpr TypeStyle reflections[] = {{"", "1/room"}};
constexpr TypeStyle mediumTails[] = {
    {"plate", "2/plate"}, {"medium chamber", "2/chamber"}, {"room", "3/hall"}};
constexpr TypeStyle largeTails[] = {{"hall", "3/hall"}, {"large chamber", "3/lg-chamber"}};
// Only the counts are compared here. The order has to be kept by hand, since a type's number picks
// the entry at the same place.
static_assert(std::size(mediumTails) == std::size(mediumTailTypes) &&
                  std::size(largeTails) == std::size(largeTailTypes),
              "each type has a style, in the same order");

} // namespace

// The index isn't checked and must be 0, 1 or 2.
const SectionStyle& GetSectionStyle(std::size_t index) {
    static const SectionStyle styles[] = {
        {.color = UIStyle::Blue,
         .lightColor = UIStyle::LightBlue,
         .gaugePictures = "blue",
         .gaugeToolTip = "Changes the size and time of the early reflections.",
         .switchToolTip = "Enables or disables early reflections.",
         .arrowToolTip = "",
         .types = reflections},
        {.color = UIStyle::Purple,
         .lightColor = UIStyle::LightPurple,
         .gaugePictures = "purple",
         .gaugeToolTip = "Changes the size and time of the medium size reverb.",
         .switchToolTip = "Enables or disables the medium size reverb.",
         .arrowToolTip = "Switches between Room, Plate, or Medium Chamber.",
         .types = mediumTails},
        {.color = UIStyle::Salmon,
         .lightColor = UIStyle::LightSalmon,
         .gaugePictures = "salmon",
         .gaugeToolTip = "Changes the size and time of the large size reverb.",
         .switchToolTip = "Enables or disables the large size reverb.",
         .arrowToolTip = "Switches between Hall or Large Chamber.",
         .types = largeTails},
    };
    return styles[index];
}

std::shared_ptr<Kelvane::Button> MakeSectionSwitch(const ReverbSection& section, std::size_t index) {
    const SectionStyle& style = GetSectionStyle(index);
    const auto button = UIStyle::MakePlainButton();
    SetSize(*button, 30, 30);
    button->SetToolTip(style.switchToolTip);
    button->accessibleName = "Bypass the " + section.name;
    if (section.bypass)
        Kelvane::SetProperty<Kelvane::ButtonProperties::Interaction>(
            *button, Kelvane::ButtonInteractions::Toggle{section.bypass});
    // The button is captured as a plain pointer, so the callback doesn't own it. A number past the
    // last style leaves the picture as it was. For section 1, type 0 gives UI/png/xy blend
    // pad/modes/2/plate.png.
    const auto showType = [button = button.get(), &style](unsigned type) {
        if (type < style.types.size())
            UIStyle::SetButtonImages(
                *button, std::string("UI/png/xy blend pad/modes/") + style.types[type].picture + ".png",
                style.color, style.lightColor);
    };
    // A section without a type parameter shows its first style.
    if (section.type)
        Controller::Follow(*button, section.type, showType);
    else
        showType(0);
    return button;
}

} // namespace OrvelReverb
