// The whole editor of an instance, open in a host's window without a screen.
#pragma once

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/Desktop/PlatformSupportNative.h"
#include "Canvas/UI/Native/SwirlentFallbackImpl.h"
#include "Platform/Base/Clock.h"
#include "Platform/Base/MainLock.h"
#include "Platform/Base/RunLoop.h"
#include "Platform/Window/MemoryDesktop.h"
#include "Platform/Window/MemoryView.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/FakeHost.h"
#include "Product/Context/OrvelReverbContext.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/ResourceRegistry.h"

#include <mutex>
#include <stdexcept>

namespace OrvelReverb {

class OpenEditor {
public:
    static constexpr std::int64_t tickInterval = 33; // ms

    explicit OpenEditor(float scale = 1) {
        desktop.SetScale(scale);
        UI::Native::SetPlatformSupportFactory(std::make_unique<UI::Native::PlatformSupportFactoryNative>());
        host.Call(5, TestSupport::FakeHost::ui);
        // Prevents notices and questions.
        GetContext().MayWarnOfMissingBundle();
        host.GetPlugin().GetProductSettings().SetBool("AnalyticsDecisionMade", true);
        Open();
    }

    ~OpenEditor() { Close(); }

    OpenEditor(const OpenEditor&) = delete;
    OpenEditor& operator=(const OpenEditor&) = delete;

    PluginEditor& GetEditor() { return host.GetPlugin().GetEditor(); }

    OrvelReverbContext& GetContext() {
        return static_cast<OrvelReverbContext&>(host.GetPlugin().GetContext());
    }

    Controller::KeyValueCodingMap& GetValues() { return GetContext().GetValues(); }

    void Open() {
        if (!GetEditor().Open({.parentView = this}))
            throw std::runtime_error("The editor doesn't open");
        Wait(100);
        GetView().GetPicture(); // places everything
    }

    void Close() { GetEditor().Close(false); }

    void Wait(std::int64_t milliseconds) {
        for (; milliseconds > 0; milliseconds -= tickInterval) {
            clock.Advance(tickInterval);
            loop.Step();
            GetEditor().GetCanvas()->Tick();
        }
    }

    // Moves the editor and its spectra alone. The run loop's timers, which follow real time, don't run.
    void Tick() {
        clock.Advance(tickInterval);
        auto& canvas = *GetEditor().GetCanvas();
        canvas.Tick();
        dynamic_cast<UI::Native::SwirlentFallbackImpl&>(*canvas.GetMainFrame()->GetSwirlent()).Tick();
    }

    Platform::MemoryView& GetView() {
        for (auto* const view : desktop.GetViews())
            if (view->IsInHost())
                return *view;
        throw std::logic_error("The editor has no view");
    }

private:
    const struct Surroundings {
        // The instance reads from the archive which parameters hosts know.
        Surroundings() {
            Util::ResourceRegistry::Instance().LocateResourceArchive(FilePath::AsFolderPath(REVERB_BUNDLE));
        }

        // Runs once the instance is gone, since its canvas has windows until then.
        ~Surroundings() { Platform::Desktop::Replace(nullptr); }
    } surroundings{};

    const std::unique_lock<Platform::MainLock> main{Platform::MainLock::Get()};
    Platform::RunLoop::Manual loop;
    Platform::Clock::Manual clock;

public:
    Platform::MemoryDesktop& desktop = Platform::MemoryDesktop::Install();
    TestSupport::FakeHost host;
};

} // namespace OrvelReverb
