// How each part of the reverb looks wherever it is shown, and its switch.
#pragma once

#include "Kelvane/Color.h"
#include "Product/Views/Reverb/ReverbSection.h"

#include <memory>
#include <span>
#include <string>

namespace Kelvane {
class Button;
}

namespace OrvelReverb {

// What the views add to a type.
struct TypeStyle {
    const char* name; // within a sentence
    const char* picture;
};

struct SectionStyle {
    Kelvane::Color color, lightColor;
    std::string gaugePictures;
    std::string gaugeToolTip, switchToolTip, arrowToolTip;
    std::span<const TypeStyle> types;
};

// The index is that of ReverbSections.
const SectionStyle& GetSectionStyle(std::size_t index);

// Bypasses the section, and shows its type.
std::shared_ptr<Kelvane::Button> MakeSectionSwitch(const ReverbSection& section, std::size_t index);

} // namespace OrvelReverb
