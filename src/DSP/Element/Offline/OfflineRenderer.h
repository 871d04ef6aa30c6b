// Runs an element over regions of stored audio.
#pragma once

#include "DSP/Element/Offline/RegionRenderer.h"

#include <memory>
#include <vector>

namespace DSP {

// What the element makes of a region replaces it in the source, with transitions at its edges. An element
// that writes no output only gets to hear it. [under the processing lock]
class OfflineRenderer {
public:
    OfflineRenderer(ElementImpl& renderedElement, RenderJob& renderJob)
        : element(renderedElement), job(renderJob) {}

    // Splits a selection into the regions that are rendered one by one, in the order of time.
    static std::vector<std::shared_ptr<Region>> Split(const ElementImpl& element,
                                                      const std::shared_ptr<const Region>& selected);

    // False when the job has failed or has been cancelled. What has been written by then stays.
    bool Render();

    bool RenderRegion(const Region& region, RegionRenderer::Progress progress, const String& label);

private:
    ElementImpl& element;
    RenderJob& job;
};

} // namespace DSP
