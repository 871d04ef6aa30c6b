// A thousand windows with their properties, as an editor makes them when it opens and deletes them when it
// closes.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"
#include "support/AllocationCounter.h"

#include <benchmark/benchmark.h>

namespace UI {
namespace {

// 20 panels with 49 controls each make 20 * (49 + 1) = 1000 windows.
constexpr int Parents = 20, ChildrenOfEach = 49;

struct Editor {
    std::shared_ptr<Canvas> canvas = std::make_shared<Canvas>(
        "Benchmark", 0, 0, String(), "UI/Layout", false, FontCacheOptions{.enabled = false, .cacheFile{}});
    Frame frame{canvas.get(), {}, Rect::At(0, 0, 1000, 700)};

    // Returns the panels only; the controls are reached through their parents. The panels are 35
    // high and fill the frame's height, 20 * 35 = 700, while the controls take up 49 * 20 = 980 of
    // its width of 1000.
    std::vector<Window*> Open() {
        std::vector<Window*> parents;
        for (int i = 0; i < Parents; ++i) {
            parents.push_back(new Window(&frame, nullptr, "Panel"));
            parents.back()->SetWindowRect(0, i * 35, 1000, 35);
            for (int j = 0; j < ChildrenOfEach; ++j)
                (new Window(&frame, parents.back(), "Control"))->SetWindowRect(j * 20, 0, 20, 35);
        }
        return parents;
    }
};

void makeAndDelete(benchmark::State& state) {
    Editor editor;
    const auto before = TestSupport::allocations;
    // Only the panels are deleted here; their controls are left to them. The allocations counted
    // include those of the vector that Open returns.
    for (auto _ : state)
        for (const Window* parent : editor.Open())
            delete parent;
    state.counters["allocations a window"] =
        static_cast<double>(TestSupport::allocations - before) /
        static_cast<double>(state.iterations() * Parents * (ChildrenOfEach + 1));
}

void tickWithNothingDue(benchmark::State& state) {
    Editor editor;
    editor.Open();
    // The first tick after opening may have work left to do, so it runs before the count begins.
    editor.canvas->Tick();
    const auto before = TestSupport::allocations;
    for (auto _ : state)
        editor.canvas->Tick();
    state.counters["allocations"] = static_cast<double>(TestSupport::allocations - before);
}

void moveTheMouse(benchmark::State& state) {
    Editor editor;
    editor.Open();
    editor.frame.SetHostWindow(&editor.frame, nullptr);
    // Moves 7 to the right each time, along the top edge of the eleventh panel (350 / 35 = 10).
    // With controls 20 wide, about every third message reaches another one. The modulus is the
    // width of the 49 controls, so the pointer never leaves them, and it is back at 0 after 140
    // moves.
    for (int x = 0; auto _ : state)
        editor.frame.deliverMouseMessageToPoint(MouseMessage::Move, {x = (x + 7) % 980, 350}, 0);
}

BENCHMARK(makeAndDelete)->Unit(benchmark::kMillisecond);
BENCHMARK(tickWithNothingDue);
BENCHMARK(moveTheMouse);

} // namespace
} // namespace UI
