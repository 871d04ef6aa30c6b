#include "Host/Editor/FakeCore.h"
#include "Host/LV2/Ports.h"
#include "support/XServer.h"

#include <dlfcn.h>
#include <gmock/gmock.h>
#include <lv2/atom/util.h>
#include <lv2/core/lv2.h>
#include <lv2/instance-access/instance-access.h>
#include <lv2/state/state.h>
#include <lv2/ui/ui.h>
#include <xcb/xcb.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <memory>
#include <optional>
#include <string>
#include <thread>

using HostRecords::EditorSize;
using HostRecords::ParameterNotification;
using testing::ElementsAre;
using testing::IsEmpty;

// Qt's symbols, where the editor looks for them. GTK's are at the end of this file.
extern "C" {
__attribute__((visibility("default")))
const void* qtApplication __asm__("_ZN16QCoreApplication4selfE") = nullptr;
__attribute__((visibility("default"))) double
GetQtRatio(const void*) __asm__("_ZNK15QGuiApplication16devicePixelRatioEv");
}

namespace {

template <typename Function>
Function* Find(const char* library, const char* name) {
    return reinterpret_cast<Function*>(dlsym(dlopen(library, RTLD_NOW), name));
}

double toolkitScale = 0; // 0 while no toolkit runs
int questions = 0;       // to the server, about the editor's place

int RoundedTimes(int extent, double factor) { return int(std::lround(extent * factor)); }

Platform::QuarterScale ToQuarters(double scale) { return Platform::QuarterScale(int(scale * 4)); }

std::chrono::milliseconds passed{};

// Moves the editor's clock, which stands still otherwise: tests needn't wait, and a busy machine doesn't
// matter.
void Pass(int milliseconds) { passed += std::chrono::milliseconds(milliseconds); }

// A host with a window, the plug-in in it, and what the editor has told it.
class EditorTest : public testing::Test {
protected:
    EditorTest() : connection(xcb_connect(nullptr, nullptr)), parent(xcb_generate_id(connection)) {
        toolkitScale = 0;
        CreateWindow(parent, {800, 600});
        xcb_map_window(connection, parent);
        Sync();
        plugin = descriptor.instantiate(&descriptor, 48000, FAKE_BUNDLE, noFeatures);
        for (std::uint32_t port = 0; port < 4; ++port)
            descriptor.connect_port(plugin, port, samples);
        for (std::uint32_t i = 0; i < 2; ++i)
            descriptor.connect_port(plugin, LV2Ports::FirstParameter + i, &ports[i]);
    }

    ~EditorTest() override {
        Close();
        if (plugin)
            descriptor.cleanup(plugin);
        xcb_disconnect(connection);
    }

    void CreateWindow(xcb_window_t window, const EditorSize& size) {
        xcb_create_window(connection, XCB_COPY_FROM_PARENT, window, GetScreen(), 0, 0,
                          static_cast<std::uint16_t>(size.width), static_cast<std::uint16_t>(size.height), 0,
                          XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, 0, nullptr);
    }

    xcb_window_t GetScreen() const { return xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root; }

    void Sync() {
        std::free(xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr));
    }

    // False when no editor opens.
    bool Open(bool isInHost = true) {
        const LV2_Feature all[] = {
            {LV2_INSTANCE_ACCESS_URI, plugin},
            {LV2_UI__parent, reinterpret_cast<void*>(std::uintptr_t(isInHost ? parent : 0))},
            {LV2_UI__resize, &resize},
            {LV2_UI__touch, &touch}};
        const LV2_Feature* const features[] = {&all[0], &all[1], &all[2], &all[3], nullptr};
        editor = ui.instantiate(&ui, LV2Ports::uri, FAKE_BUNDLE, Write, this, &widget, features);
        return editor;
    }

    void Close() {
        if (editor)
            ui.cleanup(std::exchange(editor, nullptr));
    }

    void Idle(int answer = 0) {
        const auto* idle = static_cast<const LV2UI_Idle_Interface*>(ui.extension_data(LV2_UI__idleInterface));
        EXPECT_EQ(idle->idle(editor), answer);
    }

    // Waits until what one side has changed counts for the other.
    void Settle() {
        Idle();
        Pass(250);
        Idle();
    }

    void Run(std::uint32_t blocks = 1) {
        for (std::uint32_t i = 0; i < blocks; ++i)
            descriptor.run(plugin, std::size(samples));
    }

    void TellPort(std::uint32_t port, float value) { ui.port_event(editor, port, sizeof(value), 0, &value); }

    // Loads a project whose state has these values.
    void Restore(const std::array<float, 3>& values) {
        core().values = values;
        const auto* state =
            static_cast<const LV2_State_Interface*>(descriptor.extension_data(LV2_STATE__interface));
        const auto retrieve = [](LV2_State_Handle, std::uint32_t, std::size_t* size, std::uint32_t* type,
                                 std::uint32_t*) -> const void* {
            static constexpr std::int32_t anything = 1;
            *size = sizeof(anything);
            *type = 0; // without a map there are no other types
            return &anything;
        };
        EXPECT_EQ(state->restore(plugin, retrieve, nullptr, 0, noFeatures), LV2_STATE_SUCCESS);
    }

    void Save() {
        const auto* state =
            static_cast<const LV2_State_Interface*>(descriptor.extension_data(LV2_STATE__interface));
        const auto store = [](LV2_State_Handle, std::uint32_t, const void*, std::size_t, std::uint32_t,
                              std::uint32_t) { return LV2_STATE_SUCCESS; };
        EXPECT_EQ(state->save(plugin, store, nullptr, 0, noFeatures), LV2_STATE_SUCCESS);
    }

    void ResizeWindow(std::int32_t width, std::int32_t height, xcb_window_t window = core().window) {
        const std::int32_t values[] = {width, height};
        xcb_configure_window(connection, window, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, values);
        Sync();
        Sync(); // the server answers us before it tells the editor
    }

    // Sets the desktop's scale. The editor keeps its size in points.
    void SetScale(double scale) {
        core().scale = ToQuarters(scale);
        const std::int32_t quarters = core().scale.GetQuarters();
        xcb_change_property(connection, XCB_PROP_MODE_REPLACE, core().window, XCB_ATOM_RESOLUTION,
                            XCB_ATOM_CARDINAL, 32, 1, &quarters);
        const auto pixels = core().GetPixels(core().size);
        ResizeWindow(pixels.width, pixels.height);
    }

    EditorSize GetWindowSize() const { return GetWindowSize(core().window); }

    EditorSize GetWindowSize(xcb_window_t window) const {
        const std::unique_ptr<xcb_get_geometry_reply_t, decltype(&std::free)> reply(
            xcb_get_geometry_reply(connection, xcb_get_geometry(connection, window), nullptr), std::free);
        return {reply->width, reply->height};
    }

    static FakeCore& core() { return *Find<FakeCore*()>(FAKE_BUNDLE "Halvern.so", "GetFakeCore")(); }

    static void Write(LV2UI_Controller self, std::uint32_t port, std::uint32_t, std::uint32_t,
                      const void* value) {
        auto& host = *static_cast<EditorTest*>(self);
        host.log += std::to_string(port) + "=" + std::to_string(int(*static_cast<const float*>(value))) + " ";
    }

    static void Touch(LV2UI_Feature_Handle self, std::uint32_t port, bool grabbed) {
        auto& host = *static_cast<EditorTest*>(self);
        host.log += std::to_string(port) + (grabbed ? "+ " : "- ");
    }

    static int Resize(LV2UI_Feature_Handle self, int width, int height) {
        auto& host = *static_cast<EditorTest*>(self);
        host.sizes.push_back({width, height});
        Pass(host.resizingTime);
        return 0;
    }

    static constexpr const LV2_Feature* noFeatures[] = {nullptr};
    const LV2_Descriptor& descriptor =
        *Find<const LV2_Descriptor*(std::uint32_t)>(LV2_LIBRARY, "lv2_descriptor")(0);
    const LV2UI_Descriptor& ui =
        *Find<const LV2UI_Descriptor*(std::uint32_t)>(LV2_LIBRARY, "lv2ui_descriptor")(0);

    const TestSupport::XServer server;
    xcb_connection_t* const connection;
    const xcb_window_t parent;
    LV2UI_Resize resize{this, Resize};
    LV2UI_Touch touch{this, Touch};
    LV2_Handle plugin = nullptr;
    LV2UI_Handle editor = nullptr;
    LV2UI_Widget widget = nullptr;
    float samples[512]{};
    float ports[2]{};
    std::string log;               // ports touched, written and let go
    std::vector<EditorSize> sizes; // asked for
    int resizingTime = 0;          // ms
};

TEST_F(EditorTest, ShowsTheCoresWindow) {
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(Open());
        EXPECT_EQ(reinterpret_cast<std::uintptr_t>(widget), core().window);
        EXPECT_THAT(sizes, ElementsAre(FakeCore::initial));
        auto* const first = std::exchange(editor, nullptr);
        EXPECT_FALSE(Open()); // there is one editor per instance
        editor = first;
        sizes.clear();
        Close();
        EXPECT_EQ(core().window, 0u);
    }
    core().hasDeadWindow = true; // GTK hosts would exit over it
    EXPECT_FALSE(Open());
    EXPECT_EQ(core().window, 0u);
    core().hasEditor = false;
    EXPECT_FALSE(Open());
}

TEST_F(EditorTest, LeavesAWindowOfItsOwnToTheUser) {
    ASSERT_TRUE(Open(false));
    Idle();
    for (const auto& size : {EditorSize{900, 700}, FakeCore::initial}) { // dragged by the editor's corner
        auto request = size;
        core().CallHost(HostCall::ResizeEditor, &request);
        EXPECT_EQ(core().size, size);
        ResizeWindow(850, 650);
        Idle();
        EXPECT_EQ(core().size, size); // the core itself sees what the user does
    }
    EXPECT_THAT(sizes, IsEmpty());
    xcb_destroy_window(connection, core().window);
    Sync();
    Sync();
    Idle(1);
}

TEST_F(EditorTest, OutlivesItsPlugin) {
    Open();
    descriptor.cleanup(std::exchange(plugin, nullptr));
    Idle();
}

TEST_F(EditorTest, TellsTheHostWhatTheUserMoves) {
    using enum ParameterNotification::Kind;
    Open();
    for (const std::uint32_t parameter : {1, 2}) { // the first of them has no port
        core().Notify(GestureBegins, parameter);
        core().Notify(ValueChanged, parameter, 20);
        core().Notify(ValueChanged, parameter, 30);
        core().Notify(GestureEnds, parameter);
    }
    EXPECT_EQ(log, "");
    Idle();
    EXPECT_EQ(log, "7+ 7=30 7- ");
    log.clear();
    for (const float value : {40, 50}) // one pad moves both
        for (const std::uint32_t parameter : {0, 2})
            core().Notify(ValueChanged, parameter, value);
    Idle();
    EXPECT_THAT(log, testing::AllOf(testing::HasSubstr("6=50 "), testing::HasSubstr("7=50 ")));
    log.clear();
    core().Notify(ValueChanged, 0, 5);
    Close();
    EXPECT_EQ(log, "6=5 ");
}

// The host writes the editor's values to the port, but late.
TEST_F(EditorTest, IsNotSetBackByItsOwnValues) {
    using enum ParameterNotification::Kind;
    Open();
    core().Notify(GestureBegins, 0);
    core().Notify(ValueChanged, 0, 20);
    core().Notify(ValueChanged, 0, 30);
    for (const float echo : {0, 20}) {
        ports[0] = echo;
        Run();
    }
    core().Notify(GestureEnds, 0);
    Run(200); // as long as the host's own thread is busy
    Idle();
    Run();
    EXPECT_THAT(core().written, IsEmpty());
    for (const float value : {30, 40}) { // the last one, then automation
        ports[0] = value;
        Run(2);
    }
    EXPECT_EQ(core().written.back(), std::pair(0u, 40.0f));

    core().Notify(ValueChanged, 0, 50);
    Idle();
    ports[0] = 50.0001f; // hosts round
    Run(200);
    EXPECT_EQ(core().written.back(), std::pair(0u, 40.0f));
    core().Notify(GestureBegins, 0);
    Close(); // in the middle of a drag
    ports[0] = 10;
    Run(2);
    EXPECT_EQ(core().written.back(), std::pair(0u, 10.0f));
}

// For a host that plays a flat lane, or whose user moves the host's own control at once.
TEST_F(EditorTest, GivesWayToAHostThatKeepsItsValue) {
    Open();
    core().Notify(ParameterNotification::ValueChanged, 0, 20);
    Idle();
    Run(10);
    EXPECT_THAT(core().written, IsEmpty());
    Run(200);
    EXPECT_THAT(core().written, ElementsAre(std::pair(0u, 0.0f)));
}

// The last value has arrived before the mouse button goes up.
TEST_F(EditorTest, FollowsALaneAgainAfterADrag) {
    using enum ParameterNotification::Kind;
    Open();
    core().Notify(GestureBegins, 0);
    core().Notify(ValueChanged, 0, 20);
    Idle();
    ports[0] = 20;
    Run();
    core().Notify(GestureEnds, 0);
    ports[0] = 50;
    Run();
    EXPECT_THAT(core().written, ElementsAre(std::pair(0u, 50.0f)));
}

TEST_F(EditorTest, WaitsForThePortsOfARestoredState) {
    Run();
    Restore({30, 0, 40});
    Run(10);
    EXPECT_THAT(core().written, IsEmpty());
    ports[0] = 30;
    ports[1] = 60; // automation
    Run();
    EXPECT_THAT(core().written, ElementsAre(std::pair(2u, 60.0f)));
    ports[0] = 0;
    Run();
    EXPECT_EQ(core().written.back(), std::pair(0u, 0.0f));

    Restore({50, 0, 60}); // by a host that keeps its ports
    Run(200);
    EXPECT_EQ(core().written.size(), 3u);
    EXPECT_EQ(core().written.back(), std::pair(0u, 0.0f));
}

// For programs that render with a new instance, and for lanes that begin at a control's default.
TEST_F(EditorTest, HardlyWaitsForThePortsBeforeTheFirstBlock) {
    Restore({30, 0, 40});
    ports[1] = 40;
    Run();
    EXPECT_THAT(core().written, IsEmpty());
    Run();
    EXPECT_THAT(core().written, ElementsAre(std::pair(0u, 0.0f)));
}

TEST_F(EditorTest, TellsTheHostByEventsWhatThereIsToSave) {
    struct {
        LV2_Atom_Sequence sequence;
        std::uint8_t space[100];
    } events{};

    const auto countEvents = [&] {
        events.sequence.atom.size = sizeof(events) - sizeof(LV2_Atom); // the room that there is
        Run();
        int count = 0;
        LV2_ATOM_SEQUENCE_FOREACH(&events.sequence, event) { ++count; }
        return count;
    };
    core().CallHost(HostCall::StateChanged, nullptr);
    Run(); // without the port
    descriptor.connect_port(plugin, LV2Ports::Notifications, &events);
    EXPECT_EQ(countEvents(), 1);
    EXPECT_EQ(countEvents(), 0);
    core().CallHost(HostCall::StateChanged, nullptr);
    Save();
    EXPECT_EQ(countEvents(), 0);

    // lv2apply takes the port for a control.
    std::array<float, 6> values{0, 1, 1, 1, 1, 1};
    descriptor.connect_port(plugin, LV2Ports::Notifications, values.data());
    Run();
    EXPECT_THAT(values, ElementsAre(0, 1, 1, 1, 1, 1));
}

TEST_F(EditorTest, TellsAHostWithoutAudioWhatThereIsToSave) {
    core().values[0] = 20; // the host's new value hasn't got there yet
    Open();
    TellPort(LV2Ports::FirstParameter, 30);
    TellPort(LV2Ports::Latency, 100);
    TellPort(LV2Ports::Enabled, 0);
    core().CallHost(HostCall::StateChanged, nullptr);
    Idle();
    Idle();
    EXPECT_EQ(log, "6=30 ");
}

// As in Audacity, which plays with other instances than the one behind the editor.
TEST_F(EditorTest, ListensToTheHostWhileNoAudioRuns) {
    Open();
    TellPort(LV2Ports::FirstParameter, 30);
    EXPECT_THAT(core().written, ElementsAre(std::pair(0u, 30.0f)));
    core().Notify(ParameterNotification::ValueChanged, 0, 20);
    for (int i = 0; i < 2; ++i) { // before the host knows, and as long as it may still speak of the old one
        TellPort(LV2Ports::FirstParameter, 30);
        Idle();
    }
    Run();
    TellPort(LV2Ports::FirstParameter + 1, 50);
    EXPECT_EQ(core().written.size(), 1u);
}

TEST_F(EditorTest, HasTheSizeOfItsPlace) {
    Open();
    // A busy host has its window ready too late for the size that it was asked for.
    ResizeWindow(40, 30);
    Settle();
    EXPECT_EQ(core().size, FakeCore::initial);
    EXPECT_THAT(sizes, ElementsAre(FakeCore::initial, FakeCore::initial));
    sizes.clear();
    std::uint8_t canResize = 0;
    core().CallHost(HostCall::CanResizeEditor, &canResize);
    EXPECT_EQ(canResize, 1);

    // The editor's wish: at once on its side, on the host's when that is idle.
    EditorSize wanted{900, 700};
    std::thread([&] { EXPECT_EQ(core().CallHost(HostCall::ResizeEditor, &wanted), 0); }).join();
    EXPECT_EQ(core().size, wanted);
    EXPECT_THAT(sizes, IsEmpty());
    for (int i = 0; i < 2; ++i) {
        core().CallHost(HostCall::ResizeEditor, &wanted); // has it already
        Idle();
        EXPECT_THAT(sizes, ElementsAre(wanted));
    }

    // The host's: it resizes the window, also beyond what the editor can fill.
    Pass(1000); // until the editor's own change has settled
    ResizeWindow(950, 650);
    Idle();
    EXPECT_EQ(core().size, (EditorSize{950, 650}));
    ResizeWindow(1500, 650);
    Idle();
    Idle();
    EXPECT_EQ(core().size, (EditorSize{1000, 650}));
    EXPECT_EQ(sizes.size(), 1u);

    // Too small only counts when the window stays so.
    Pass(1000); // until the opening is over
    ResizeWindow(40, 30);
    Idle();
    EXPECT_EQ(core().size, (EditorSize{1000, 650}));
    Pass(2250);
    Idle();
    EXPECT_EQ(core().size, core().smallest);
}

// Not every host makes its place as its toolkit says, or at once.
TEST_F(EditorTest, AsksInTheHostsUnits) {
    constexpr auto initial = FakeCore::initial;
    constexpr EditorSize twice{initial.width * 2, initial.height * 2};
    constexpr EditorSize half{initial.width / 2, initial.height / 2};

    const struct {
        double scale, told, used; // told is 0 without a toolkit
        std::vector<EditorSize> requests;
    } hosts[] = {
        {1, 0, 1, {initial}},
        {1, 1, 1, {initial}},
        {1, 2, 2, {half}},
        {1, 2, 1, {half, initial}},
        {2, 0, 1, {twice}},
        {2, 0, 2, {twice, initial}},
        {2, 1, 1, {twice}},
        {2, 2, 2, {initial}},
        {2, 2, 1, {initial, twice}},
        {1.25, 0, 1, {{985, 758}}},
        {1.25, 1.25, 1.25, {initial}},
        {1.25, 2, 2, {{493, 379}}},
        {1.5, 1.5, 1, {initial, {1182, 909}}},
        {1.75, 1.25, 1.25, {{1103, 849}}},
    };

    const struct {
        int beforeIdle, afterIdle; // in ms
    } delays[] = {{0, 0}, {500, 0}, {2500, 0}, {0, 500}, {0, 2500}, {2500, 2500}};

    for (const auto& [scale, told, used, requests] : hosts) {
        for (const auto& [beforeIdle, afterIdle] : delays) {
            SCOPED_TRACE(testing::Message() << scale << ", told " << told << ", used " << used << ", after "
                                            << beforeIdle << " and " << afterIdle << " ms");
            toolkitScale = told;
            qtApplication = told > int(told) ? &toolkitScale : nullptr; // GTK has no fractions
            core().scale = ToQuarters(scale);
            sizes.clear();
            ResizeWindow(100, 100, parent);
            Open();
            if (beforeIdle + afterIdle > 0) {
                Pass(beforeIdle);
                Idle();
                Pass(afterIdle);
                Idle();
            }
            for (int i = 0; i < 4; ++i) {
                ResizeWindow(RoundedTimes(sizes.back().width, used), RoundedTimes(sizes.back().height, used),
                             parent);
                Idle();
            }
            sizes.erase(std::unique(sizes.begin(), sizes.end()), sizes.end()); // late hosts are asked again
            EXPECT_EQ(sizes, requests);
            EXPECT_EQ(core().size, initial);
            EXPECT_EQ(GetWindowSize(), core().GetPixels(initial));
            Close();
        }
    }
    qtApplication = nullptr;
}

// The editor's questions can take longer than the host waits between two calls, and the toolkit would never
// get to resize the place.
TEST_F(EditorTest, LeavesTheHostTimeOverASlowLine) {
    constexpr auto initial = FakeCore::initial;
    ResizeWindow(initial.width, initial.height, parent);
    Open();
    Settle();
    EditorSize larger{initial.width + 100, initial.height + 50};
    core().CallHost(HostCall::ResizeEditor, &larger);
    resizingTime = 1500;
    Idle();
    ResizeWindow(initial.width, initial.height, parent); // all the room that the editor gets
    Idle();
    EXPECT_EQ(core().size, larger);
    Pass(1500);
    Idle();
    EXPECT_EQ(core().size, initial);
}

TEST_F(EditorTest, KeepsTheSizeOfADragThatABusyHostFollowsLate) {
    constexpr auto initial = FakeCore::initial;
    ResizeWindow(initial.width, initial.height, parent);
    Open();
    Settle();
    for (int i = 1; i <= 3; ++i) {
        EditorSize larger{initial.width + 20 * i, initial.height + 10 * i};
        core().CallHost(HostCall::ResizeEditor, &larger);
        Idle();
    }
    const EditorSize last = sizes.back();
    for (const auto& size : std::vector(sizes)) {
        ResizeWindow(size.width, size.height, parent);
        ResizeWindow(size.width, size.height);
        Pass(220);
        Idle();
        EXPECT_EQ(core().size, last);
    }
    Pass(1000);
    ResizeWindow(initial.width, initial.height, parent); // by the user
    ResizeWindow(initial.width, initial.height);
    Idle();
    EXPECT_EQ(core().size, initial);
}

// The editor's corner and that of the host's window are next to each other.
TEST_F(EditorTest, KeepsTheSizeOfAHostsWindowDraggedSoonAfterTheEditor) {
    ResizeWindow(FakeCore::initial.width, FakeCore::initial.height, parent);
    Open();
    Settle();
    EditorSize size{850, 650};
    core().CallHost(HostCall::ResizeEditor, &size);
    Idle();
    for (const EditorSize& next : {size, EditorSize{900, 700}}) {
        ResizeWindow(next.width, next.height, parent);
        ResizeWindow(next.width, next.height);
        for (int i = 0; i < 2; ++i) {
            Idle();
            Pass(210);
        }
    }
    Pass(1000);
    Idle();
    EXPECT_EQ(core().stored, (EditorSize{900, 700}));
}

// The scale changes while the editor is open. Toolkits such as GTK 3 follow it, too.
TEST_F(EditorTest, FollowsTheDesktopsScale) {
    constexpr auto initial = FakeCore::initial;

    enum Toolkit { None, Same, New };

    const struct {
        const char* name;
        Toolkit toolkit;
        bool countsPixels, followsWindow, makesRoom;
    } hosts[] = {
        {"plain", None, true, false, true},
        {"place follows the editor's window", Same, false, true, true},
        {"toolkit scales anew", New, false, false, true},
        {"toolkit keeps its scale", Same, false, false, true},
        {"counts in pixels although it scales", Same, true, false, true},
        {"makes no room", None, true, false, false},
    };

    for (const auto& host : hosts) {
        for (const int first : {1, 2}) {
            SCOPED_TRACE(testing::Message() << host.name << ", opened at " << first);
            std::size_t answered = 0;
            const auto settle = [&] {
                for (int i = 0; i < 20; ++i) {
                    Idle();
                    if (std::exchange(answered, sizes.size()) < sizes.size()) {
                        const int unit = host.countsPixels ? 1 : toolkitScale;
                        if (host.makesRoom)
                            ResizeWindow(sizes.back().width * unit, sizes.back().height * unit, parent);
                        else // but puts the editor into what there is
                            ResizeWindow(initial.width * first, initial.height * first);
                    }
                    Pass(150);
                }
            };
            toolkitScale = host.toolkit == None ? 0 : first;
            core().scale = ToQuarters(first);
            sizes.clear();
            if (host.makesRoom)
                ResizeWindow(100, 100, parent);
            else
                ResizeWindow(initial.width * first, initial.height * first, parent);
            Open();
            settle();
            for (const double scale : {3.0 - first, 1.0 * first}) {
                SetScale(scale);
                const EditorSize pixels = core().GetPixels(initial);
                if (host.toolkit == New) {
                    toolkitScale = scale;
                    ResizeWindow(pixels.width, pixels.height, parent);
                }
                if (host.followsWindow)
                    ResizeWindow(pixels.width, pixels.height, parent);
                settle();
                EXPECT_EQ(core().size, initial);
                EXPECT_EQ(GetWindowSize(), pixels);
                if (host.makesRoom) {
                    EXPECT_EQ(GetWindowSize(parent), pixels);
                }
            }
            Close();
        }
    }

    // Another monitor has come, on which the host isn't.
    toolkitScale = 1;
    core().scale = {};
    Open();
    ResizeWindow(initial.width, initial.height, parent);
    Settle();
    toolkitScale = 2;
    Settle();
    EXPECT_EQ(sizes.back(), initial);
    toolkitScale = 1;

    // The user makes the host's window just as large.
    for (const auto window : {parent, core().window})
        ResizeWindow(initial.width * 2, initial.height * 2, window);
    Settle();
    EXPECT_EQ(GetWindowSize(), FakeCore::largest);
}

// Some scaled hosts, such as Qtractor 0.9, take the first size from the editor's window, and late.
TEST_F(EditorTest, KeepsItsFirstSizeUntilAScaledHostHasMadeItsPlace) {
    constexpr EditorSize first{FakeCore::initial.width / 2, FakeCore::initial.height / 2};
    EditorSize wanted{901, 701};
    toolkitScale = 2;
    Open();
    EXPECT_EQ(core().CallHost(HostCall::ResizeEditor, &wanted), 1);
    Idle();
    EXPECT_EQ(GetWindowSize(), first);
    EXPECT_THAT(sizes, ElementsAre(first));
    ResizeWindow(FakeCore::initial.width, FakeCore::initial.height, parent);
    Idle();
    EXPECT_EQ(core().CallHost(HostCall::ResizeEditor, &wanted), 0);
    Idle();
    EXPECT_THAT(sizes, ElementsAre(first, EditorSize{451, 351}));

    // The host's units are larger than the editor's.
    ResizeWindow(902, 702, parent);
    ResizeWindow(902, 702);
    Pass(1000);
    Idle();
    EXPECT_EQ(core().size, wanted);
    EXPECT_EQ(GetWindowSize(), wanted);
}

// As in a window that is maximised, or cut by the screen.
TEST_F(EditorTest, FillsAPlaceThatAHostMakesItsOwnWay) {
    const struct {
        double toolkit, scale;
        EditorSize place, found;
    } hosts[] = {
        {2, 1, {950, 650}, {950, 650}},
        {2, 2, {1576, 1140}, {788, 570}},
        {2, 2, {1576, 1000}, FakeCore::smallest}, // too short for any editor, but holds more than a quarter
        {1, 1.5, {1182, 870}, {788, 580}},
    };

    for (const auto& [toolkit, scale, place, found] : hosts) {
        toolkitScale = toolkit;
        core().scale = ToQuarters(scale);
        ResizeWindow(place.width, place.height, parent);
        Open();
        Idle();
        EXPECT_EQ(core().size, FakeCore::initial);
        for (int i = 0; i < 11; ++i) {
            Pass(210);
            Idle();
        }
        EXPECT_EQ(core().size, found);
        EXPECT_EQ(GetWindowSize(), core().GetPixels(found));
        Close();
    }
}

// After the desktop's scale has left the editor too little room.
TEST_F(EditorTest, ReturnsToTheSizeThatTheUserChose) {
    constexpr EditorSize chosen{900, 700}, screen{1700, 1300};
    const auto settle = [&] {
        for (int i = 0; i < 15; ++i) {
            Idle();
            const EditorSize room{std::min(sizes.back().width, screen.width),
                                  std::min(sizes.back().height, screen.height)};
            ResizeWindow(room.width, room.height, parent);
            Pass(210);
        }
    };
    Open();
    settle();
    for (const auto window : {parent, core().window})
        ResizeWindow(chosen.width, chosen.height, window);
    Idle();
    EXPECT_EQ(core().size, chosen);
    SetScale(2);
    settle();
    EXPECT_EQ(core().size, (EditorSize{850, 650}));
    EXPECT_EQ(core().stored, chosen);
    EXPECT_EQ(GetWindowSize(), screen);
    SetScale(1.25);
    settle();
    EXPECT_EQ(sizes.back(), (EditorSize{1125, 875}));
    EXPECT_EQ(core().size, chosen);

    // In a maximised window there is more room than that.
    ResizeWindow(1600, 1000, parent);
    SetScale(1);
    for (int i = 0; i < 15; ++i) {
        Pass(210);
        Idle();
        ResizeWindow(1600, 1000);
    }
    Idle();
    EXPECT_EQ(core().size, chosen);
    EXPECT_EQ(GetWindowSize(), chosen);

    // The user drags the corner beyond the screen.
    SetScale(2);
    settle();
    auto larger = FakeCore::largest;
    core().CallHost(HostCall::ResizeEditor, &larger);
    settle();
    EXPECT_EQ(core().size, (EditorSize{850, 650}));
    SetScale(1);
    settle();
    EXPECT_EQ(core().size, FakeCore::largest);
}

// Whatever the host makes of the editor's own window.
TEST_F(EditorTest, FillsItsPlace) {
    constexpr EditorSize larger{950, 650};
    Open();
    ResizeWindow(sizes[0].width, sizes[0].height, parent);
    Idle();
    Pass(250); // until the opening has settled
    ResizeWindow(larger.width, larger.height, parent);
    ResizeWindow(larger.width / 2, larger.height / 2);
    Idle();
    EXPECT_EQ(core().size, larger);
    EXPECT_EQ(GetWindowSize(), larger);

    // Some hosts leave the editor's own window alone.
    Settle();
    ResizeWindow(900, 700, parent);
    Idle();
    EXPECT_EQ(core().size, (EditorSize{900, 700}));
    Close();

    // A host such as MusE 4.1, whose toolkit scales, but which itself counts in pixels.
    constexpr EditorSize twice{FakeCore::initial.width * 2, FakeCore::initial.height * 2};
    toolkitScale = 2;
    core().scale = ToQuarters(2);
    Open();
    for (int i = 0; i < 2; ++i) {
        ResizeWindow(sizes.back().width, sizes.back().height, parent);
        Idle();
    }
    Pass(250);
    ResizeWindow(twice.width / 2, twice.height / 2);
    Idle();
    EXPECT_EQ(sizes.back(), twice);
    EXPECT_EQ(GetWindowSize(), twice);
}

// Hosts such as MusE 4.1 put the editor's window into another one, and on the screen before they close it.
TEST_F(EditorTest, FollowsItsWindowToAnotherPlace) {
    constexpr EditorSize size{900, 700};
    ResizeWindow(FakeCore::initial.width, FakeCore::initial.height, parent);
    Open();
    Settle();
    const auto other = xcb_generate_id(connection);
    CreateWindow(other, size);
    for (const auto place : {other, GetScreen()}) {
        xcb_reparent_window(connection, core().window, place, 0, 0);
        Sync();
        Settle();
        EXPECT_EQ(core().size, size);
    }
}

// Some hosts have a bar of their own in the window that the editor is in.
TEST_F(EditorTest, SharesItsPlaceWithAHostsBar) {
    constexpr int bar = 30;
    const auto settle = [&] {
        for (int i = 0; i < 15; ++i) {
            Idle();
            Pass(210);
        }
    };
    for (const int unit : {1, 2}) {
        SCOPED_TRACE(unit);
        toolkitScale = unit;
        Open();
        for (const EditorSize& size : {FakeCore::largest, {1000, 570}, {1000, 640}, {900, 700}}) {
            ResizeWindow(size.width, size.height + bar, parent);
            Idle(); // between the two
            ResizeWindow(size.width, size.height);
            settle();
            EXPECT_EQ(core().size, size);
            EXPECT_EQ(GetWindowSize(), size);
            questions = 0;                              // each keeps the host waiting
            const char moved[32]{XCB_CONFIGURE_NOTIFY}; // as window managers send it
            xcb_send_event(connection, false, parent, XCB_EVENT_MASK_STRUCTURE_NOTIFY, moved);
            Sync();
            Idle();
            EXPECT_EQ(questions, 0);
        }
        ResizeWindow(850, 650, parent);
        settle();
        EXPECT_EQ(core().size, (EditorSize{850, 650}));
        Close();

        // Other hosts count the bar as part of the size that was asked for.
        constexpr EditorSize rest{FakeCore::initial.width, FakeCore::initial.height - bar};
        ResizeWindow(rest.width, rest.height + bar, parent);
        Open();
        ResizeWindow(rest.width, rest.height);
        settle();
        EXPECT_EQ(core().size, rest);
        Close();
    }
}

// The drag comes on the core's own thread.
TEST_F(EditorTest, KeepsTheSizeOfADragWhileTheHostGivesItAnother) {
    constexpr EditorSize cut{788, 580};
    for (const EditorSize& wanted : {cut, {850, 650}}) {
        ResizeWindow(cut.width, cut.height, parent);
        Open();
        Idle();
        core().beforeSize = [wanted] {
            std::thread([size = wanted]() mutable { core().CallHost(HostCall::ResizeEditor, &size); }).join();
        };
        Pass(2250);
        Idle();
        ResizeWindow(wanted.width, wanted.height, parent);
        Settle();
        EXPECT_EQ(core().size, wanted);
        EXPECT_EQ(core().stored, wanted);
        Close();
    }
}

} // namespace

std::chrono::steady_clock::time_point std::chrono::steady_clock::now() noexcept {
    return time_point(hours(1) + passed);
}

double GetQtRatio(const void*) { return toolkitScale; }

extern "C" __attribute__((visibility("default"))) xcb_query_tree_reply_t*
xcb_query_tree_reply(xcb_connection_t* connection, xcb_query_tree_cookie_t cookie,
                     xcb_generic_error_t** error) {
    ++questions;
    static auto* const ask =
        reinterpret_cast<decltype(&xcb_query_tree_reply)>(dlsym(RTLD_NEXT, "xcb_query_tree_reply"));
    return ask(connection, cookie, error);
}

extern "C" __attribute__((visibility("default"))) void* gdk_screen_get_default() {
    return toolkitScale ? &toolkitScale : nullptr;
}

extern "C" __attribute__((visibility("default"))) int gdk_screen_get_monitor_scale_factor(void*, int) {
    return int(toolkitScale);
}
