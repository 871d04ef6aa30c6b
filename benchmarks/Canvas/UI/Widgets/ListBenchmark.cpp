// Lists of many rows: the cost of each step should be proportional to their number.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Widgets/Lists/ListBox.h"
#include "Canvas/UI/Widgets/Lists/TreeList.h"

#include <benchmark/benchmark.h>

namespace UI {
namespace {

struct Editor {
    std::shared_ptr<Canvas> canvas = std::make_shared<Canvas>(
        "Benchmark", 0, 0, String(), "UI/Layout", false, FontCacheOptions{.enabled = false, .cacheFile{}});
    Frame frame{canvas.get(), {}, Rect::At(0, 0, 300, 300)};
};

void FillAndClearListBox(benchmark::State& state) {
    Editor editor;
    ListBox list(&editor.frame, nullptr, "List");
    for (auto _ : state) {
        // The rows are inserted within a single Fill. Clear is timed along with it and lets each
        // iteration start from an empty list.
        list.Fill([&] {
            for (int i = 0; i < state.range(0); ++i)
                list.InsertItem("Row");
        });
        list.Clear();
    }
    // Complexity() fits its curve to this number, so it has to be the row count.
    state.SetComplexityN(state.range(0));
}

void SearchTreeList(benchmark::State& state) {
    Editor editor;
    TreeList list(&editor.frame, nullptr, "Tree");
    list.SetWindowRect(0, 0, 300, 300);
    std::vector<std::unique_ptr<Window>> windows;
    for (int i = 0; i < state.range(0); ++i) {
        windows.push_back(std::make_unique<Window>(&editor.frame, nullptr, "Window"));
        // Every tenth item is a root and each other one hangs below its predecessor: 10 is a root,
        // 11 lies in 10, 12 in 11, down to 19. The tree thus consists of chains ten levels deep.
        list.AddItem(String::FromInt(i), windows.back()->GetDesignInterface(),
                     i % 10 ? windows[windows.size() - 2]->GetDesignInterface() : nullptr);
    }
    // One iteration is three filter changes. The last text differs from the first, so the first
    // call of the next iteration is a change too.
    for (auto _ : state)
        for (const char* text : {"1", "19", ""})
            list.SetFilterText(text);
    state.SetComplexityN(state.range(0));
}

BENCHMARK(FillAndClearListBox)
    ->RangeMultiplier(4)
    ->Range(64, 4096)
    ->Complexity()
    ->Unit(benchmark::kMillisecond);
BENCHMARK(SearchTreeList)->RangeMultiplier(4)->Range(64, 4096)->Complexity()->Unit(benchmark::kMillisecond);

} // namespace
} // namespace UI
