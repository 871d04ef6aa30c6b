// A band's Q in the units that its shape gives it: a slope in dB per octave, a resonance or, with most
// shapes, the Q itself.
#pragma once

#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "Controller/GrabbedParamHandle.h"

namespace Controller::Equalizer {

// The band's parameters must outlive this object.
class QController final : public FloatParam {
public:
    QController(FloatParam* storedQ, EnumParam* bandShape);

    // The range and the default follow the shape.
    value_range<float> GetRange() const override;
    float GetDefault() const override;

protected:
    void SetInStorage(float value) override;
    float GetFromStorage() const override;
    void BeginGrab() override;
    void EndGrab() override;

private:
    float GetDisplayed(float stored) const;

    FloatParam* const q;
    EnumParam* const shape;
    SharedGrabbedParamHandle<float> grabHandle;
};

} // namespace Controller::Equalizer
