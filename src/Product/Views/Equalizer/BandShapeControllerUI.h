// The shape of a user's band, numbered as the equaliser's display numbers shapes.
#pragma once

#include "Controller/EnumParamMemory.h"

namespace OrvelReverb {

// Reads in that numbering, but writes choices of the module's own parameter, which must outlive this object.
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
