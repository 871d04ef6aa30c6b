// The values of the equaliser's selected band.
#pragma once

#include "Kelvane/View.h"
#include "VyxBase/Util/Trackable.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Kelvane {
class Button;
class Pane;
class ScrubText;
} // namespace Kelvane

namespace OrvelReverb {

class EqualizerPanelController;

// The stored Q of a slope that the user types as a whole number of dB per octave.
std::optional<float> ParseSlope(const std::string& text);

class BandBar : public Kelvane::View {
public:
    explicit BandBar(const Kelvane::Rect& viewFrame = {});
    ~BandBar() override;

    void Init() override;

    // Called once.
    void SetController(const std::shared_ptr<EqualizerPanelController>& newController);

private:
    // The shapes that a user's band can have. If there is only one, it has no button.
    struct ShapeChoice {
        std::shared_ptr<Kelvane::Pane> pane;
        std::vector<std::shared_ptr<Kelvane::Button>> buttons;
    };

    static ShapeChoice MakeShapeChoice(std::uint32_t band);
    void OnSelectionChanged();
    void BindBand(int index);
    void ShowReadouts(unsigned shape);
    void EnableShapeButtons();

    std::shared_ptr<EqualizerPanelController> controller;
    std::vector<ShapeChoice> shapeChoices; // by band
    std::shared_ptr<Kelvane::ScrubText> frequency, gain, q, slope;
    std::shared_ptr<Kelvane::View> gainGroup, qGroup, slopeGroup; // shown if the shape has such a value
    std::shared_ptr<Kelvane::Pane> bypassCover, selectionCover;
    Tracker tracker;
    std::unique_ptr<Tracker> bandTracker;
};

} // namespace OrvelReverb
