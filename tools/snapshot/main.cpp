// Takes the picture of the editor that the README shows: snapshot BUNDLE/ FILE.png
// A preset is loaded and music plays. No screen is needed.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Native/Desktop/PlatformSupportNative.h"
#include "Platform/Base/Clock.h"
#include "Platform/Base/MainLock.h"
#include "Platform/Base/RunLoop.h"
#include "Platform/Window/MemoryDesktop.h"
#include "Platform/Window/MemoryView.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "Presets/LoadedFileManager.h"
#include "VyxBase/Util/ConfigFile.h"
#include "support/Instance.h"

#include <cairo.h>

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <vector>

namespace {

constexpr float scale = 2;
constexpr int tickInterval = 33; // milliseconds
constexpr int ticks = 60;

// The next part of an endless chord, with some air above it.
void PlayMusic(Tools::Instance& instance, std::size_t& position) {
    constexpr float tones[] = {98, 147, 247, 392};
    constexpr int overtones = 12;
    constexpr std::size_t frames = std::size_t(Tools::Instance::sampleRate) * tickInterval / 1000;
    std::vector<float> left(frames), right(frames);
    for (std::size_t i = 0; i < frames; ++i, ++position) {
        const float time = float(position) / Tools::Instance::sampleRate;
        for (const float tone : tones)
            for (int n = 1; n <= overtones; ++n)
                left[i] += 0.1f * std::sin(6.2832f * tone * float(n) * time) / float(n * n);
        left[i] += 0.02f * (float(std::rand()) / float(RAND_MAX) - 0.5f);
        right[i] = left[i];
    }
    instance.Process(frames, left.data(), right.data());
}

bool Write(const Platform::MemoryView::Picture& picture, const char* file) {
    auto* const bytes = reinterpret_cast<unsigned char*>(const_cast<std::uint32_t*>(picture.pixels.data()));
    cairo_surface_t* const surface = cairo_image_surface_create_for_data(
        bytes, CAIRO_FORMAT_RGB24, picture.width, picture.height, picture.width * 4);
    const bool isWritten = cairo_surface_write_to_png(surface, file) == CAIRO_STATUS_SUCCESS;
    cairo_surface_destroy(surface);
    return isWritten;
}

} // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "Usage: %s BUNDLE/ FILE.png\n", arguments[0]);
        return 2;
    }
    const std::unique_lock<Platform::MainLock> main(Platform::MainLock::Get());
    Platform::RunLoop::Manual loop;
    auto& desktop = Platform::MemoryDesktop::Install();
    desktop.SetScale(scale);
    Platform::Clock::Manual clock;
    UI::Native::SetPlatformSupportFactory(std::make_unique<UI::Native::PlatformSupportFactoryNative>());

    Tools::Instance instance(arguments[1]);
    auto& editor = instance.GetPlugin().GetEditor();
    // Neither notices nor questions.
    instance.GetContext().MayWarnOfMissingBundle();
    instance.GetPlugin().GetProductSettings().SetBool("AnalyticsDecisionMade", true);
    const auto load = instance.GetValues().ValueForKeyPath("loadedPreset.loadFile");
    if (!(*std::any_cast<Scrivane::LoadedFileActions::LoadFile*>(load))({{"Drums"}, "Big Kit in a Hall"}))
        return 1;

    int host = 0;
    editor.Open({.parentView = &host});
    std::size_t position = 0;
    for (int i = 0; i < ticks; ++i) {
        PlayMusic(instance, position);
        clock.Advance(tickInterval);
        loop.Step();
        editor.GetCanvas()->Tick();
        desktop.GetViews().front()->GetPicture();
    }
    const bool isWritten = Write(desktop.GetViews().front()->GetPicture(), arguments[2]);
    editor.Close(false);
    Platform::Desktop::Replace(nullptr);
    if (!isWritten)
        std::fprintf(stderr, "%s can't be written\n", arguments[2]);
    return isWritten ? 0 : 1;
}
