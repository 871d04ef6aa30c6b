// One of the two equalisers as the bands that its display draws and edits.
#pragma once

#include "Kelvane/Audio/Drovel/EQController.h"
#include "Kelvane/Audio/Drovel/SelectedBandsController.h"
#include "Product/Views/Equalizer/BandShapeControllerUI.h"
#include "Product/Views/Equalizer/ConstantController.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Controller {
class KeyValueCoding;
}

namespace OrvelReverb {

enum class EQType : std::uint32_t { PreEqualizer, PostEqualizer };

// The user's three bands come first, then those that the equaliser learns. Learned gains are shown as far as
// they are applied. [main thread]
class EqualizerViewController : noncopyable {
public:
    // The module's parameters must outlive this object.
    EqualizerViewController(Controller::KeyValueCoding& module, float moduleSampleRate, EQType type);

    const float sampleRate;
    const std::shared_ptr<Drovel::SelectedBandsController> selectedBandsController =
        std::make_shared<Drovel::SelectedBandsController>();
    ConstantFloatController constantQ{"", 0.707f, {0.707f, 1.707f}}; // for views of bands without a Q

private:
    using BandOptions = Drovel::EQBandControllerOptions;

    void AddLearnedGainDisplay(Controller::KeyValueCoding& module, std::uint32_t learnedBand);
    std::vector<BandOptions> MakeBands(Controller::KeyValueCoding& module, EQType type);
    BandOptions MakeUserBand(Controller::KeyValueCoding& module, std::uint32_t userBand);
    BandOptions MakeLearnedBand(Controller::KeyValueCoding& module, std::uint32_t learnedBand);

    ConstantBoolController alwaysOn{true};
    ConstantBoolController alwaysOff{false};
    ConstantEnumController constantMode{0, {0, 1}};
    ConstantEnumController constantShape{0, {0, 1}};
    std::vector<std::unique_ptr<BandShapeControllerUI>> userBandShapes;
    std::vector<std::unique_ptr<Controller::FloatParamMemory>> learnedGainDisplays;

public:
    // Points to the members above, so it mustn't outlive this object.
    const std::shared_ptr<Drovel::EQController> eqController;
};

} // namespace OrvelReverb
