#include "Canvas/UI/Canvas.h"

#include "Canvas/UI/DesignTools.h"
#include "Canvas/UI/FakeWindowSystem.h"
#include "Canvas/UI/Window.h"
#include "Controller/FloatParamMemory.h"
#include "Controller/StringParamConfigFile.h"
#include "Platform/Base/Clock.h"
#include "Platform/Base/MainLock.h"
#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Property/StyleSheet.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/ResourceReader.h"
#include "support/RealtimeGuard.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <fstream>
#include <mutex>

namespace {

using namespace UI;
using testing::ElementsAre;

std::shared_ptr<Canvas> MakeCanvas(const char* name = "Test") {
    return std::make_shared<Canvas>(name, 10000, 0, String(), "UI/Layout", false, FontCacheOptions{});
}

class CanvasTest : public testing::Test {
protected:
    const std::lock_guard<Platform::MainLock> main{Platform::MainLock::Get()};
    const TemporaryFolder folder;
    FakeWindowSystem platform;
    Platform::Clock::Manual clock;
    std::shared_ptr<Canvas> canvas = MakeCanvas();
};

TEST_F(CanvasTest, FindsObjectsByKeyAndKeepsTheFirstOfEachName) {
    Controller::FloatParamMemory first("", 1, {0, 1}), second("", 2, {0, 2});
    canvas->AddKVCObject("size", Controller::MakeKVCAny(&first));
    canvas->AddKVCObject("size", Controller::MakeKVCAny(&second));
    EXPECT_EQ(canvas->GetFloatParam("size"), &first);
    EXPECT_THAT(canvas->GetKeys(), ElementsAre("size"));
    canvas->RemoveKVCObjects("size");
    canvas->RemoveKVCObjects("size");
    EXPECT_EQ(canvas->GetFloatParam("size"), nullptr);
}

TEST_F(CanvasTest, ReadsStylesFromTheOverrideFolderAndReloadsThem) {
    const auto save = [this](const std::string& width) {
        std::ofstream(folder / "UI/StyleSheet.json")
            << R"({"Classes":[{"ClassName":"Wide","Properties":[{"PropertyName":"Width","PropertyType":"Int",)"
            << R"("Value":")" << width << R"("}]}]})";
    };
    std::filesystem::create_directory(folder / "UI");
    canvas->GetResourceOverridePath().Set(String(folder.GetPath()));
    EXPECT_EQ(canvas->GetSettings()->GetString("ResourceOverridePath.Test", ""), String(folder.GetPath()));

    Frame* frame = canvas->GetOffscreenFrame();
    EXPECT_EQ(canvas->GetOffscreenFrame(), frame);
    auto* parent = new Window(frame, nullptr, "Parent");
    auto* window = new Window(frame, parent, "Child");
    window->AddProperty<int>("Width", "Int", 1);
    window->AddClass("Wide");
    save("20");
    canvas->ReloadStyleSheet();
    EXPECT_EQ(window->GetProperty<int>("Width"), 20);

    // A window may be deleted while the others get their new values.
    window->GetPropertyChangedSignal("Width").Connect(*canvas,
                                                      [&] { delete std::exchange(window, nullptr); });
    canvas->GetStyleSheet()->Clear();
    canvas->ReloadStyleSheet();
    EXPECT_EQ(window, nullptr);
    canvas->GetResourceOverridePath().Set("");
}

TEST_F(CanvasTest, GivesPropertyReadersTheirContext) {
    using Reader = std::function<std::optional<Util::PropertyDeserializationResult>(const std::string&,
                                                                                    const std::any&)>;
    auto& serializer = canvas->GetPropertySerializer();
    const auto read = [&](const char* type, std::type_index context, Reader reader) {
        Util::PropertySerializer::AdvancedTypeRegistrationInfo info;
        info.contextType = context;
        info.deserializer = std::move(reader);
        serializer.AddTypeRegistration(type, std::move(info));
        return serializer.DeserializeValue(type, "text").has_value();
    };
    EXPECT_TRUE(read("Path", typeid(Controller::KeyValueCoding*), [&](auto&, const std::any& context) {
        EXPECT_EQ(std::any_cast<Controller::KeyValueCoding*>(context), canvas.get());
        return Util::PropertyDeserializationResult{{}, 1};
    }));
    std::ofstream(folder / "picture") << "pixels";
    canvas->GetResourceOverridePath().Set(String(folder.GetPath()));
    EXPECT_TRUE(read("Picture", typeid(Util::ResourceReader), [](auto&, const std::any& context) {
        EXPECT_EQ(std::any_cast<Util::ResourceReader>(context)("picture").size(), 6u);
        return Util::PropertyDeserializationResult{{}, 1};
    }));
    canvas->GetResourceOverridePath().Set("");
}

TEST_F(CanvasTest, RunsItsHookOnceATickWhateverItDoes) {
    int calls = 0;
    canvas->SetTickHook([&, held = std::make_shared<int>(5)] {
        ++calls;
        canvas->Tick();
        canvas->SetTickHook([] { throw std::runtime_error("failed"); });
        EXPECT_EQ(*held, 5); // the hook outlives its replacement
    });
    canvas->Tick();
    EXPECT_EQ(calls, 1);
    EXPECT_THROW(canvas->Tick(), std::runtime_error);
    EXPECT_THROW(canvas->Tick(), std::runtime_error); // goes on after a failure

    const std::weak_ptr<Canvas> closed = canvas;
    canvas->SetTickHook([&] { canvas.reset(); });
    closed.lock()->Tick();
    EXPECT_TRUE(closed.expired());
}

TEST_F(CanvasTest, DoesNothingCostlyInATickWithNothingDue) {
    Frame frame(canvas.get(), {}, {0, 99, 0, 99});
    Window window(&frame, nullptr, "Window");
    canvas->SetTimer(&window, 1000, false);
    const std::array<char, 100> state{};
    int calls = 0;
    canvas->SetTickHook([&calls, state] { calls += 1 + state[0]; });
    canvas->Tick();

    const TestSupport::RealtimeGuard guard;
    for (int i = 0; i < 10; ++i)
        canvas->Tick();
    EXPECT_EQ(guard.Violation(), nullptr);
    EXPECT_EQ(calls, 11);
}

TEST_F(CanvasTest, EndsWhileWindowsStillUseIt) {
    struct Busy : Window {
        using Window::Window;

        ~Busy() override {
            Canvas* used = GetFrame()->GetCanvas();
            used->KillTimer(1);
            used->ToolTipWindowRemoved(this);
            used->SetTimer(this, 5, false);
        }
    };

    canvas->SetMasterUpdatePeriod(1000);
    canvas->CreateMasterUpdateTimer();
    EXPECT_TRUE(canvas->HasMasterUpdateTimer());
    new Busy(canvas->GetOffscreenFrame(), nullptr, "Busy");
    new Busy(canvas->GetToolTipHostWindow(), nullptr, "Tip");
    canvas.reset();
}

class FakeDesignTools final : public DesignTools {
public:
    FakeDesignTools() { Register(this); }

    ~FakeDesignTools() override { Register(nullptr); }

    std::unique_ptr<FrameDesign> CreateFrameDesign(Frame&) override { return nullptr; }

    std::shared_ptr<DesignAid> CreateDesignAid(Frame&) override {
        return {std::make_shared<int>(++designAids), static_cast<DesignAid*>(nullptr)};
    }

    Window* CreatePaletteEditor(Frame& host, std::shared_ptr<Util::ConfigFile>) override {
        return new Window(&host, nullptr, "Palette");
    }

    int designAids = 0;
};

TEST_F(CanvasTest, OpensThePaletteEditorOnce) {
    Frame caller(canvas.get(), {}, {0, 99, 0, 99});
    canvas->ShowPaletteEditor(&caller);
    EXPECT_TRUE(platform.hostWindows.empty()); // no design tools
    const FakeDesignTools tools;
    for (int i = 0; i < 2; ++i) {
        canvas->ShowPaletteEditor(&caller);
        ASSERT_EQ(platform.hostWindows.size(), 1u);
        auto& window = *platform.hostWindows[0];
        EXPECT_TRUE(window.IsVisible());
        EXPECT_EQ(window.GetFrame()->GetRootWindow()->GetRect(), Rect::At(0, 0, 410, 400));
        window.Hide();
    }
    platform.hostWindows[0]->DetachNativeWindow();
    canvas->ShowPaletteEditor(&caller);
    EXPECT_EQ(platform.hostWindows.size(), 2u);
}

} // namespace
