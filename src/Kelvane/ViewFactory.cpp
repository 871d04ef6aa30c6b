#include "Kelvane/ViewFactory.h"

#include "Canvas/UI/Window.h"
#include "Kelvane/Button.h"
#include "Kelvane/ImageView.h"
#include "Kelvane/Knob.h"
#include "Kelvane/Label.h"
#include "Kelvane/LayoutContainer.h"
#include "Kelvane/Pane.h"
#include "Kelvane/PopUpButton.h"
#include "Kelvane/ScrubText.h"
#include "Kelvane/Slider.h"
#include "Kelvane/ViewDesignInterface.h"

namespace Kelvane {

ViewFactory::ViewFactory(UI::WindowFactory& canvasWindowFactory) : windowFactory(canvasWindowFactory) {
    Register<Button>("Kelvane::Button");
    Register<LayoutContainer>("Kelvane::LayoutContainer");
    Register<Knob>("Kelvane::Knob");
    Register<Pane>("Kelvane::Pane");
    Register<PopUpButton>("Kelvane::PopUpButton");
    Register<ScrubText>("Kelvane::ScrubText");
    Register<ImageView>("Kelvane::ImageView");
    Register<Label>("Kelvane::Label");
    Register<Slider>("Kelvane::Slider");
}

bool ViewFactory::Register(const std::string& className, Creator creator, std::type_index type) {
    // Views live in views: anything else has no place for one.
    const auto create = [creator](UI::Frame*, Fennick::DesignInterface* parent,
                                  const String& viewName) -> Fennick::DesignInterface* {
        auto* const parentInterface = dynamic_cast<ViewDesignInterface*>(parent);
        if (!parentInterface)
            return nullptr;
        const auto view = creator();
        view->identifier = viewName.GetBytes();
        parentInterface->GetView().AddChild(view);
        return view->GetBackingWindow().GetDesignInterface();
    };
    windowFactory.Register(String(className), create, type);
    return creators.try_emplace(className, std::move(creator)).second;
}

std::shared_ptr<View> ViewFactory::Create(const std::string& className) const {
    const auto found = creators.find(className);
    return found == creators.end() ? nullptr : found->second();
}

} // namespace Kelvane
