/*
 * Runs the compositor's drawing on a thread of its own, while the object itself stays on the main
 * thread. The two share the RenderChannel from GetChannel, and besides it only the size and
 * refresh rate, which UpdateView stores in atomics for the next frame. InitializeSwirlentOnView
 * starts the thread and waits until it has opened OpenGL or failed, so it hands out only an engine
 * that can draw. Destroying the engine stops the thread.
 */
#include "Canvas/UI/Native/Desktop/SwirlentOnView.h"

#include "Canvas/UI/SimpleTimer.h"
#include "Canvas/UI/Swirlent/GL/LayerRenderer.h"
#include "Platform/Window/GLView.h"
#include "Platform/Window/View.h"
#include "VyxBase/Util/Thread.h"

#include <atomic>
#include <chrono>
#include <cmath>
#include <future>
#include <semaphore>
#include <utility>

namespace Swirlent {

namespace {

using SteadyClock = std::chrono::steady_clock;

constexpr float UsualRate = 60;

float GetRefreshRate(const Platform::View& view) {
    // Replaces a missing, infinite, NaN or non-positive rate, because Draw divides by it.
    const float rate = view.GetRefreshRate().value_or(UsualRate);
    return std::isfinite(rate) && rate > 0 ? rate : UsualRate;
}

Platform::Size GetPixelSize(const Platform::View& view) {
    const Platform::Rect rect = view.GetRectOnScreen();
    const UI::Size pixels = UI::Size{rect.width, rect.height}.Scaled(view.GetScale());
    return {pixels.m_xWidth, pixels.m_yHeight};
}

double GetSeconds() { return std::chrono::duration<double>(SteadyClock::now().time_since_epoch()).count(); }

} // namespace

// Takes no lock of the editor, which waits for its end.
class SwirlentOnView::RenderThread final : public Util::Thread {
public:
    // Copies what it needs from the view here, on the caller's thread, so that the drawing thread
    // doesn't touch the view.
    RenderThread(std::shared_ptr<RenderChannel> renderChannel, const Platform::View& view, float rate)
        : Thread("Swirlent"),
          channel(std::move(renderChannel)),
          window(view.GetNativeHandle()),
          size(::Swirlent::GetPixelSize(view)),
          refreshRate(rate) {}

    ~RenderThread() override {
        // Comes before Stop, as it wakes Draw from its wait for the next frame.
        stop.release();
        Stop();
    }

    // Returns when it draws, or can't.
    bool StartDrawing(bool software) {
        // A plain bool is enough, since it is written before the thread starts. The future can be
        // fetched only once, so this may be called once per object.
        allowSoftware = software;
        std::future<bool> result = started.get_future();
        Start();
        return result.get();
    }

    void SetView(Platform::Size newSize, float rate) {
        size = newSize;
        refreshRate = rate;
    }

private:
    void Run() override {
        // Opened, used and destroyed on this thread, since an OpenGL context is current for one
        // thread at a time.
        const auto view = Platform::GLView::Open(window, size, {.allowSoftware = allowSoftware});
        GL::Functions functions;
        if (!view || !functions.Load(Platform::GLView::FindFunction))
            return started.set_value(false);
        GL::LayerRenderer renderer(channel, functions, refreshRate);
        // Must come before Draw, which returns only at the end: StartDrawing is blocked until
        // then. Each path through Run sets the value exactly once.
        started.set_value(renderer.IsValid());
        if (renderer.IsValid())
            Draw(*view, renderer);
    }

    // Swaps don't always wait for the screen, so the steps are timed here.
    void Draw(Platform::GLView& view, GL::LayerRenderer& renderer) {
        auto next = SteadyClock::now();
        auto last = next;
        // The wait for the next frame is also the wait for the end. The first deadline has already
        // been reached, so the first frame is drawn at once.
        while (view.IsAlive() && !stop.try_acquire_until(next)) {
            const auto now = SteadyClock::now();
            const double measuredRate =
                1 / std::chrono::duration<double>(now - std::exchange(last, now)).count();
            // Counted from now and not from the last deadline, so a late frame isn't followed by a
            // burst to catch up. At 60 Hz the step is about 16.7 ms.
            next = now + std::chrono::duration_cast<SteadyClock::duration>(
                             std::chrono::duration<float>(1 / refreshRate));
            const Platform::Size pixels = size;
            view.SetSize(pixels);
            // Render is told of exposures, and the buffers are swapped only if it reports true.
            if (renderer.Render({pixels.width, pixels.height}, view.TakeExposure(), measuredRate))
                view.Swap();
        }
    }

    const std::shared_ptr<RenderChannel> channel;
    const std::uintptr_t window;
    bool allowSoftware = false;
    std::promise<bool> started;
    std::binary_semaphore stop{0};
    std::atomic<Platform::Size> size;
    std::atomic<float> refreshRate;
};

SwirlentOnView::SwirlentOnView(Platform::View& shownView, std::shared_ptr<UI::CanvasUICodeToken> token,
                               float rate)
    : SwirlentImpl(
          [&token](std::function<void()> function, float period) {
              // The period comes in seconds and is cut to whole milliseconds: 1/60 s becomes 16.
              return std::make_shared<UI::SimpleTimer>(
                  std::move(function), static_cast<std::uint32_t>(period * 1000), true, token);
          },
          GetSeconds, rate),
      view(shownView),
      thread(std::make_unique<RenderThread>(GetChannel(), shownView, rate)) {}

SwirlentOnView::~SwirlentOnView() = default;

void SwirlentOnView::UpdateView() {
    const float rate = view.GetRefreshRate().value_or(GetRefreshRate()); // without one, go on as before
    // An unusable rate is ignored and the previous one stays, so the thread still gets a positive
    // one below.
    if (std::isfinite(rate) && rate > 0)
        SetRefreshRate(rate);
    thread->SetView(GetPixelSize(view), GetRefreshRate());
}

std::unique_ptr<SwirlentOnView> InitializeSwirlentOnView(Platform::View& view,
                                                         std::shared_ptr<UI::CanvasUICodeToken> token,
                                                         bool allowSoftware) {
    std::unique_ptr<SwirlentOnView> engine(new SwirlentOnView(view, std::move(token), GetRefreshRate(view)));
    // On failure the engine is destroyed on return, which also ends its thread.
    return engine->thread->StartDrawing(allowSoftware) ? std::move(engine) : nullptr;
}

} // namespace Swirlent
