/*
 * Gives scroll gauges their common text colour, fonts and height, and sets the sprite sheets for
 * their normal, hover and active states, which it loads by a path built from colour and state.
 */
#include "Product/Views/GaugeStyle.h"

#include "Kelvane/Audio/ScrollGauge.h"
#include "Product/Views/UIStyle.h"

#include <array>

namespace OrvelReverb {

namespace {

std::optional<Kelvane::SpriteSheet> LoadSheet(const std::string& color, const std::string& state) {
    auto image = UIStyle::LoadImage("UI/png/gauges/" + color + "/gauge" + state + "[43,43,129].png");
    // The three numbers repeat those in the file name's brackets, so the two change together.
    return image ? std::optional(Kelvane::SpriteSheet{129, 43, 43, std::move(*image)}) : std::nullopt;
}

} // namespace

void StyleGauge(Kelvane::ScrollGauge& gauge) {
    using namespace Kelvane::KnobProperties;
    Kelvane::SetProperty<LabelTextColor>(gauge, UIStyle::Silver);
    Kelvane::SetProperty<LabelFont>(gauge, UIStyle::DefaultFont12);
    Kelvane::SetProperty<Kelvane::ScrollGaugeProperties::ReadoutFont>(gauge, UIStyle::DefaultFont12);
    gauge.GetFlex().SetHeight(62); // so that all captions line up
}

void SetGaugePictures(Kelvane::HasPropertiesBase& gauge, const std::string& color) {
    using namespace Kelvane::ScrollGaugeProperties;
    const auto normal = LoadSheet(color, ""), hover = LoadSheet(color, "-hover"),
               active = LoadSheet(color, "-active");
    // All three sheets are loaded before the first is set, so a missing hover picture, for
    // instance, leaves the gauge with its former set and not with a mix of two colours.
    if (!normal || !hover || !active)
        return;
    Kelvane::SetProperty<Kelvane::KnobProperties::SpriteSheet>(gauge, normal);
    Kelvane::SetProperty<HoverSpriteSheet>(gauge, hover);
    Kelvane::SetProperty<ActiveSpriteSheet>(gauge, active);
}

} // namespace OrvelReverb
