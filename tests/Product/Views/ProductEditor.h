// Shows single views of the editor over an instance of the product, without a screen.
#pragma once

#include "Kelvane/View.h"
#include "Kelvane/Window.h"
#include "PluginCore/FakeHost.h"
#include "Product/Context/OrvelReverbContext.h"
#include "Product/Views/RegisterViews.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/Editor.h"

#include <memory>
#include <string_view>

namespace OrvelReverb {

class ProductEditor : public TestSupport::Editor {
public:
    explicit ProductEditor(UI::Size size, float scale = 1) : Editor(size, scale) {
        Util::ResourceRegistry::Instance().SetOverrideFolder(REVERB_RESOURCES);
        host.Call(5, TestSupport::FakeHost::ui);
        for (const String& key : GetValues().GetKeys())
            GetCanvas().AddKVCObject(key, GetValues().ValueForKey(key.GetView()));
        RegisterViews(GetCanvas());
        // The host window is the base's.
        window = std::make_shared<Kelvane::Window>(
            GetCanvas().shared_from_this(),
            std::shared_ptr<UI::Native::HostWindow>(std::shared_ptr<void>(), &GetHostWindow()),
            Kelvane::Rect{0, 0, static_cast<float>(size.m_xWidth), static_cast<float>(size.m_yHeight)});
    }

    OrvelReverbContext& GetContext() {
        return static_cast<OrvelReverbContext&>(host.GetPlugin().GetContext());
    }

    Controller::KeyValueCodingMap& GetValues() { return GetContext().GetValues(); }

    void Show(const std::shared_ptr<Kelvane::View>& view) { window->SetContentView(view); }

private:
    TestSupport::FakeHost host;
    std::shared_ptr<Kelvane::Window> window;
};

} // namespace OrvelReverb
