// Gives canvases and frames their design tools.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAidTools.h"
#include "Canvas/UI/Frame.h"

namespace UI {

namespace {

class LiveDesignTools final : public DesignTools {
public:
    LiveDesignTools() { Register(this); }

    std::unique_ptr<FrameDesign> CreateFrameDesign(Frame& frame) override {
        return std::make_unique<Design>(frame);
    }

    std::shared_ptr<DesignAid> CreateDesignAid(Frame& host) override {
        return std::make_shared<DesignAidTools>(host);
    }

    Window* CreatePaletteEditor(Frame&, std::shared_ptr<Util::ConfigFile>) override { return nullptr; }
};

LiveDesignTools tools;

} // namespace

} // namespace UI
