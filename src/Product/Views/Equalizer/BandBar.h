// The values of the equaliser's selected band.
#pragma once

#include "Kelvane/View.h"
#include "VyxBase/Util/Trackable.h"

#include <array>
#include <memory>
#include <optional>
#include <string>

namespace Kelvane {
class Button;
class Pane;
class ScrubText;
} // namespace Kelvane

namespace OrvelReverb {

class EqualizerPanelController;

// A slope in dB per octave as users type it: a whole number.
std::optional<float> ParseSlope(const std::string& text);

class BandBar : public Kelvane::View {
public:
    explicit BandBar(const Kelvane::Rect& viewFrame = {});
    ~BandBar() override;

    void Init() override;

    // Called once.
    void SetController(const std::shared_ptr<EqualizerPanelController>& newController);

private:
    // The two shapes that a user's band can have.
    struct ShapeChoice {
        std::shared_ptr<Kelvane::Pane> pane;
        std::array<std::shared_ptr<Kelvane::Button>, 2> buttons;
    };

    struct Shape {
        const char* name;
        const char* image;
    };

    ShapeChoice MakeShapeChoice(const std::array<Shape, 2>& shapes);
    void OnSelectionChanged();
    void BindBand(int index);
    void ShowReadouts(unsigned shape);
    void EnableShapeButtons();

    std::shared_ptr<EqualizerPanelController> controller;
    std::array<ShapeChoice, 2> shapeChoices; // of the first two bands
    std::shared_ptr<Kelvane::ScrubText> frequency, gain, q, passFrequency, slope;
    std::shared_ptr<Kelvane::View> bandRow, passRow; // one of them is shown
    std::shared_ptr<Kelvane::Pane> bypassCover, selectionCover;
    Tracker tracker;
    std::unique_ptr<Tracker> bandTracker;
};

} // namespace OrvelReverb
