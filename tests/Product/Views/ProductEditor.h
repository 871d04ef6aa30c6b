// Shows single views of the editor over an instance of the product, without a screen.
#pragma once

#include "Canvas/UI/Native/PlatformSupport.h"
#include "Kelvane/View.h"
#include "Kelvane/Window.h"
#include "PluginCore/FakeHost.h"
#include "Product/Context/OrvelReverbContext.h"
#include "Product/Views/RegisterViews.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/Editor.h"

#include <chrono>
#include <cstdlib>
#include <memory>
#include <thread>

namespace OrvelReverb {

// Brings together a plug-in instance in a fake host and the canvas of the base editor, on which
// the instance's parameters are registered by key. The constructor prepares resources, views and
// parameters and opens an empty window. After that, Show puts in a view and Draw lays it out and
// paints it, while GetValues reaches the parameters that the views act on.
class ProductEditor : public TestSupport::Editor {
public:
    explicit ProductEditor(Kelvane::Size size, float scale = 1) : Editor({100, 100}, scale) {
        // The archive has to be located before the style sheet is loaded again on the next line,
        // because the sheet is read from it.
        Util::ResourceRegistry::Instance().LocateResourceArchive(FilePath::AsFolderPath(REVERB_BUNDLE));
        GetCanvas().ReloadStyleSheet(); // it was made without resources
        host.Call(5, TestSupport::FakeHost::ui);
        RegisterViews(GetCanvas());
        // Layouts bind their controls to parameters by these keys, so this comes before any view
        // is shown.
        for (const String& key : GetValues().GetKeys())
            GetCanvas().AddKVCObject(key, GetValues().ValueForKey(key.GetView()));

        Close(); // for a window that shows animations too
        const Kelvane::Rect area{0, 0, size.width, size.height};
        const std::shared_ptr<UI::Native::HostWindow> animated =
            UI::Native::GetPlatformSupportFactory().CreateHostWindow(&GetCanvas(), "Editor");
        animated->SetSmoothAnimationMode(UI::Native::SmoothAnimationMode::Timer);
        animated->Create(this, "", Kelvane::Geometry::ToWindowRect(area), false, true, {}, false);
        window = std::make_shared<Kelvane::Window>(GetCanvas().shared_from_this(), animated);
    }

    OrvelReverbContext& GetContext() {
        return static_cast<OrvelReverbContext&>(host.GetPlugin().GetContext());
    }

    Controller::KeyValueCodingMap& GetValues() { return GetContext().GetValues(); }

    const std::shared_ptr<Kelvane::Window>& GetWindow() const { return window; }

    void Show(const std::shared_ptr<Kelvane::View>& view) { window->SetContentView(view); }

    // Lays out and paints. Waits for animations only if the picture is written.
    void Draw(const std::string& picture = {}) {
        RunEvents();
        Advance(40);
        // The window's animations run on a timer, so real time has to pass: four rounds of 40 ms,
        // each followed by a step of the editor and its events.
        if (!picture.empty() && std::getenv("WRITE_PICTURES"))
            for (int i = 0; i < 4; ++i) {
                std::this_thread::sleep_for(std::chrono::milliseconds(40));
                Advance(40);
                RunEvents();
            }
        GetPicture(picture);
    }

private:
    // Declared before the window, so the window's reference is released first and the instance is
    // still there at that moment.
    TestSupport::FakeHost host;
    std::shared_ptr<Kelvane::Window> window;
};

} // namespace OrvelReverb
