// One equaliser band as a single parameter.
#pragma once

#include "Controller/BoolParam.h"
#include "Controller/Equalizer/BandParams.h"
#include "Controller/Equalizer/FlatSlopeController.h"
#include "Controller/Equalizer/QController.h"

#include <array>

namespace Controller::Equalizer {

// Announces each change of one of the band's parameters, and a whole record only once, even if it changes
// nothing. The Q is set before the shape, thus in the units of the band's old shape. The band's parameters
// must outlive this object.
class BandController final : public Param<BandParams> {
public:
    BandController(FloatParam* bandFrequency, FloatParam* bandGain, FloatParam* storedQ, EnumParam* bandShape,
                   BoolParam* bandEnable);

    QController& GetQController() { return q; }

    FlatSlopeController& GetFlatSlopeController() { return flatSlope; }

protected:
    void SetInStorage(BandParams value) override;
    BandParams GetFromStorage() const override;
    void BeginGrab() override;
    void EndGrab() override;

private:
    struct Gesture {
        SharedGrabbedParamHandle<float> frequency, gain, q;
        SharedGrabbedParamHandle<unsigned> shape;
        SharedGrabbedParamHandle<bool> enable;
    };

    FloatParam* const frequency;
    FloatParam* const gain;
    QController q;
    FlatSlopeController flatSlope;
    EnumParam* const shape;
    BoolParam* const enable;
    std::array<Connection, 5> connections;
    Gesture gesture; // empty between gestures
};

} // namespace Controller::Equalizer
