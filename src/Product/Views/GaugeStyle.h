// The look that the product's gauges share.
#pragma once

#include <string>

namespace Kelvane {
class HasPropertiesBase;
class ScrollGauge;
} // namespace Kelvane

namespace OrvelReverb {

void StyleGauge(Kelvane::ScrollGauge& gauge);

// "neutral", "blue", "purple" or "salmon". Changes nothing unless all its pictures are there.
void SetGaugePictures(Kelvane::HasPropertiesBase& gauge, const std::string& color);

} // namespace OrvelReverb
