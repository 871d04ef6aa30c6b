// The slope of a band with a flat pass shape, as a choice.
#pragma once

#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "Controller/GrabbedParamHandle.h"

namespace Controller::Equalizer {

// The values are 6, 12, 24 and 48 dB per octave. The band's Q must outlive this object.
class FlatSlopeController final : public EnumParam {
public:
    explicit FlatSlopeController(FloatParam* storedQ);

    value_range<unsigned> GetRange() const override;
    unsigned GetDefault() const override;
    String GetValueName(unsigned index) const override;

protected:
    void SetInStorage(unsigned index) override;
    unsigned GetFromStorage() const override;
    void BeginGrab() override;
    void EndGrab() override;

private:
    FloatParam* const q;
    SharedGrabbedParamHandle<float> grabHandle;
};

} // namespace Controller::Equalizer
