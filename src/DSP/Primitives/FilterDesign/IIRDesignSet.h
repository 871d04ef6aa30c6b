// Filter designers that several elements share.
#pragma once

#include "DSP/Primitives/FilterDesign/IIRDesign.h"

#include <memory>

namespace DSP {

// The audio side never shares one with the UI side. [main thread]
class IIRDesignSet {
public:
    const std::shared_ptr<IIRDesign>& GetAudioDesign(float sampleRate) {
        return IIRDesign::getShared(audioDesigns, sampleRate);
    }

    const std::shared_ptr<IIRDesign>& GetUIDesign(float sampleRate) {
        return IIRDesign::getShared(uiDesigns, sampleRate);
    }

private:
    IIRDesign::Cache audioDesigns;
    IIRDesign::Cache uiDesigns;
};

} // namespace DSP
