// A thousand windows with the properties that each of them has, made and deleted. Opening the editor does it
// once.
#include "VyxBase/Property/Color.h"
#include "VyxBase/Property/PropertyHolder.h"
#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Property/StyleSheet.h"
#include "support/AllocationCounter.h"

#include <benchmark/benchmark.h>

#include <memory>

namespace {

constexpr int windows = 1000;

class Window : public Util::PropertyHolder {
public:
    // The sheet and the class are set first, so every property is added to a holder that already
    // has its style.
    explicit Window(const std::shared_ptr<Util::StyleSheet>& sheet) {
        SetStyleSheet(sheet);
        AddClass("Window");
        for (const char* name : {"ToolTip", "UndoPrefix", "UndoUnits", "HelpLayoutKey"})
            AddProperty<String>(name, "String", "");
        AddProperty<unsigned>("Color", "Color", 0);
        AddProperty<unsigned>("Alpha", "UInt", 255);
        for (const char* name : {"SaveXPosition", "SaveYPosition", "SaveWidth", "SaveHeight",
                                 "SaveProperties", "Invert Enable/Disable Controller"})
            AddProperty<bool>(name, "Bool", true);
        AddProperty<String>("Enable/Disable Controller", "KeyPath", "");
        AddProperty<int>("Cursor", "Cursor", 0);
        AddProperty<checked_value<std::array<int, 4>>>("Focus Rect Override", "Checked Rect", {});
        // The lambda captures this, so a window must stay at its address; makeWindows holds each
        // by unique_ptr. The tracker is a member and is therefore destroyed before the base class.
        for (const char* name : {"ToolTip", "Color", "Alpha", "HelpLayoutKey", "Enable/Disable Controller"})
            GetPropertyChangedSignal(name).Connect(tracker, [this] { changed = true; });
    }

private:
    Tracker tracker;
    bool changed = false;
};

// The style class decides whether the sheet's one rule applies: "Window" matches the class that
// each window adds, "Other" doesn't.
void makeWindows(benchmark::State& state, const char* styleClass) {
    Util::PropertySerializer serializer;
    // The sheet has a property of type "Color", so the serializer has to know that type before the
    // JSON is loaded.
    serializer.RegisterType<unsigned>("Color", Util::serializeColor, Util::deserializeColor);
    const auto sheet = std::make_shared<Util::StyleSheet>();
    sheet->LoadFromJSON(String(R"({"Classes":[{"ClassName":"%1","Properties":[
        {"PropertyName":"Color","PropertyType":"Color","Value":"ff8000"}]}]})")
                            .Arg(styleClass),
                        &serializer);
    // Read after the sheet is loaded, so that its allocations don't count. With 60000 more after
    // three iterations, the result is 60000 / 3000 = 20 per window.
    const std::size_t before = TestSupport::allocations;
    for (auto _ : state) {
        // Lives inside the loop, so deleting the windows is timed as well. The vector's own growth
        // is counted too, but is spread over a thousand windows.
        std::vector<std::unique_ptr<Window>> all;
        for (int i = 0; i < windows; ++i)
            all.push_back(std::make_unique<Window>(sheet));
    }
    state.counters["allocations per window"] = static_cast<double>(TestSupport::allocations - before) /
                                               static_cast<double>(state.iterations() * windows);
}

// The difference between these two is the price of a style that applies.
BENCHMARK_CAPTURE(makeWindows, plain, "Other")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(makeWindows, styled, "Window")->Unit(benchmark::kMillisecond);

} // namespace
