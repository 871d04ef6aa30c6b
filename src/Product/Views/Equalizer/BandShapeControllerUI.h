// The shape of a user's band, numbered as the equaliser's display numbers shapes.
#pragma once

#include "Controller/EnumParamMemory.h"

namespace OrvelReverb {

// Reads that numbering, but writes the choice of the module's own parameter, which must live longer.
class BandShapeControllerUI final : public Controller::EnumParamMemory {
public:
    BandShapeControllerUI(Controller::EnumParam& moduleShape, unsigned userBand);

protected:
    void SetInStorage(unsigned choice) override { source.Set(choice); }

    unsigned GetFromStorage() const override;

private:
    Controller::EnumParam& source;
    const unsigned band;
};

} // namespace OrvelReverb
