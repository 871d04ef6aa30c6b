/*
 * Runs the plug-in without a host or a screen and returns what its editor shows as a picture,
 * which can be written as PNG. DrawEditor puts a desktop in memory and a manual run loop and clock
 * in place first, then makes the instance, sets its values and opens the editor. Each tick
 * processes a block of sound, moves the clock by the same time and lets the editor draw. The
 * picture is taken before the editor closes, and the instance goes before the desktop does.
 */
#include "snapshot/EditorPicture.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Native/Desktop/PlatformSupportNative.h"
#include "Controller/BoolParam.h"
#include "Platform/Base/Clock.h"
#include "Platform/Base/MainLock.h"
#include "Platform/Base/RunLoop.h"
#include "Platform/Window/MemoryDesktop.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "Presets/LoadedFileManager.h"
#include "VyxBase/Util/ConfigFile.h"
#include "support/Instance.h"

#include <cairo.h>

#include <cmath>
#include <cstdlib>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <vector>

namespace Tools {

namespace {

constexpr float scale = 2;
constexpr int tickInterval = 33; // milliseconds

// The next part of an endless chord, with some air above it.
void PlayMusic(Instance& instance, std::size_t& position) {
    constexpr float tones[] = {98, 147, 247, 392};
    constexpr int overtones = 12;
    // Multiplied before the division, so it stays whole: 48000 * 33 / 1000 = 1584 frames, exactly
    // one tick of sound.
    constexpr std::size_t frames = std::size_t(Instance::sampleRate) * tickInterval / 1000;
    std::vector<float> left(frames), right(frames);
    for (std::size_t i = 0; i < frames; ++i, ++position) {
        // The position runs on across calls, so the waves continue from block to block without a
        // jump.
        const float time = float(position) / Instance::sampleRate;
        // Overtone n has 1/n² of the level: 0.1, 0.025, 0.011 and so on. The highest is 392 * 12 =
        // 4704 Hz, far below half the sample rate.
        for (const float tone : tones)
            for (int n = 1; n <= overtones; ++n)
                left[i] += 0.1f * std::sin(6.2832f * tone * float(n) * time) / float(n * n);
        // A little noise, between -0.01 and 0.01.
        left[i] += 0.02f * (float(std::rand()) / float(RAND_MAX) - 0.5f);
        right[i] = left[i];
    }
    // The output replaces the input in both buffers and is dropped; only its effect on the editor
    // matters.
    instance.Process(frames, left.data(), right.data());
}

void LoadPreset(Controller::KeyValueCodingMap& values) {
    const auto load = values.ValueForKeyPath("loadedPreset.loadFile");
    if (!(*std::any_cast<Scrivane::LoadedFileActions::LoadFile*>(load))({{"Drums"}, "Big Kit in a Hall"}))
        throw std::runtime_error("The preset doesn't load");
}

// Setting a bypass to true turns its part off; the last path in the list is no bypass, so true
// turns the sync on.
void SwitchPartsOff(Controller::KeyValueCodingMap& values) {
    for (const char* const path :
         {"dsp.Reverb.ReverbTailOneBypass", "dsp.PreEqualizer.Bypass", "dsp.Reverb.HostSyncPreDelayEnabled"})
        values.GetBoolParam(path)->Set(true);
    values.GetBoolParam("dsp.Shaper.Bypass")->Set(false);
}

} // namespace

bool Write(const Platform::MemoryView::Picture& picture, const char* file) {
    auto* const bytes = reinterpret_cast<unsigned char*>(const_cast<std::uint32_t*>(picture.pixels.data()));
    // The surface borrows the pixels, so the picture must outlive it. Rows are width * 4 bytes
    // without padding, and RGB24 ignores the top byte of each pixel, so transparency is lost.
    cairo_surface_t* const surface = cairo_image_surface_create_for_data(
        bytes, CAIRO_FORMAT_RGB24, picture.width, picture.height, picture.width * 4);
    // If the surface couldn't be created, cairo returns one in an error state, and writing it
    // fails too.
    const bool isWritten = cairo_surface_write_to_png(surface, file) == CAIRO_STATUS_SUCCESS;
    cairo_surface_destroy(surface);
    return isWritten;
}

Platform::MemoryView::Picture DrawEditor(const char* bundle, EditorState state, int milliseconds) {
    const std::unique_lock<Platform::MainLock> main(Platform::MainLock::Get());
    Platform::RunLoop::Manual loop;
    auto& desktop = Platform::MemoryDesktop::Install();
    desktop.SetScale(scale);
    Platform::Clock::Manual clock;
    UI::Native::SetPlatformSupportFactory(std::make_unique<UI::Native::PlatformSupportFactoryNative>());

    // Optional, so that it can be destroyed before the desktop is replaced below.
    auto instance = std::make_optional<Instance>(bundle);
    auto& editor = instance->GetPlugin().GetEditor();
    // Prevents notices and questions.
    instance->GetContext().MayWarnOfMissingBundle();
    instance->GetPlugin().GetProductSettings().SetBool("AnalyticsDecisionMade", true);
    (state == EditorState::Preset ? LoadPreset : SwitchPartsOff)(instance->GetValues());

    int host = 0;
    editor.Open({.parentView = &host});
    std::size_t position = 0;
    // Rounds up to whole ticks: 2000 ms takes 61 of them, or 2013 ms. With 0 the editor is
    // pictured as it opens, without any sound.
    for (int time = 0; time < milliseconds; time += tickInterval) {
        PlayMusic(*instance, position);
        clock.Advance(tickInterval);
        loop.Step();
        editor.GetCanvas()->Tick();
        desktop.GetViews().front()->GetPicture();
    }
    const auto picture = desktop.GetViews().front()->GetPicture();
    editor.Close(false);
    instance.reset(); // its canvas has windows until then
    Platform::Desktop::Replace(nullptr);
    return picture;
}

} // namespace Tools
