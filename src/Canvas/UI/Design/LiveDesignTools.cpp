// Gives canvases and frames their design tools.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAidTools.h"
#include "Canvas/UI/Design/PaletteEditor.h"
#include "Canvas/UI/Design/PaletteStore.h"
#include "Canvas/UI/Frame.h"

#include <utility>

namespace UI {

namespace {

// A single object of this class, below, registers itself while static objects are initialised, so
// no code here has to call it by name.
class LiveDesignTools final : public DesignTools {
public:
    LiveDesignTools() { Register(this); }

    std::unique_ptr<FrameDesign> CreateFrameDesign(Frame& frame) override {
        // Saved entries are loaded with the first frame design made for a palette. The flag is set
        // before Load runs, so a further frame with the same palette doesn't load again over
        // changes made since.
        if (Canvas* canvas = frame.GetCanvas())
            if (Palette& palette = canvas->GetPalette(); !std::exchange(palette.savedEntriesLoaded, true))
                PaletteStore::Load(palette, *canvas->GetSettings());
        return std::make_unique<Design>(frame);
    }

    std::shared_ptr<DesignAid> CreateDesignAid(Frame& host) override {
        return std::make_shared<DesignAidTools>(host);
    }

    Window* CreatePaletteEditor(Frame& host, std::shared_ptr<Util::ConfigFile> settings) override {
        return new PaletteEditor(host, std::move(settings));
    }
};

LiveDesignTools tools;

} // namespace

} // namespace UI
