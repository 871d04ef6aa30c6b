#include "Canvas/UI/CanvasLayout.h"

#include "Canvas/UI/BuiltInResources.h"
#include "Canvas/UI/FrameFixture.h"
#include "Canvas/UI/WindowDesignInterface.h"
#include "Canvas/UI/WindowFactory.h"
#include "VyxBase/Property/StyleSheet.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/FullDisk.h"
#include "support/TemporaryFolder.h"

#include <filesystem>
#include <fstream>
#include <sstream>

namespace UI {
namespace {

struct Pane final : Window {
    using Window::Window;
};

class CanvasLayoutTest : public FrameFixture {
protected:
    CanvasLayoutTest() {
        std::filesystem::create_directories(folder / "UI/Layout");
        Util::ResourceRegistry::Instance().SetOverrideFolder(String(folder.GetPath()));
        canvas->GetWindowFactory().Register(
            "Pane",
            [](Frame* owner, Fennick::DesignInterface* parent, const String& name) {
                auto* known = dynamic_cast<WindowDesignInterface*>(parent);
                return (new Pane(owner, known ? known->GetWindow() : nullptr, name))->GetDesignInterface();
            },
            typeid(Pane));
        window = new Window(frame.get(), nullptr, "window");
        window->SetWindowRect(10, 10, 100, 50);
        window->layoutKey = "Main";
    }

    ~CanvasLayoutTest() override { Util::ResourceRegistry::Instance().SetOverrideFolder({}); }

    std::string GetPath(const std::string& key) const { return folder / ("UI/Layout/" + key + ".layout"); }

    void Write(const std::string& key, const std::string& content) const {
        std::ofstream(GetPath(key)) << "<?xml version=\"1.0\" standalone=\"yes\" ?>\n<VyxCanvasLayout-1>"
                                    << content << "</VyxCanvasLayout-1>";
    }

    std::string Read(const std::string& key) const {
        std::stringstream text;
        text << std::ifstream(GetPath(key)).rdbuf();
        return text.str();
    }

    std::vector<std::string> GetChildNames() const {
        std::vector<std::string> names;
        for (const Window* child : window->GetChildren())
            names.push_back(child->GetName().GetBytes());
        return names;
    }

    TemporaryFolder folder;
    Window* window;
};

TEST_F(CanvasLayoutTest, WritesWhatItReadsToTheByte) {
    new Window(frame.get(), window, "plain"); // says nothing, so it is left out
    const std::string main = R"(<?xml version="1.0" standalone="yes" ?>
<VyxCanvasLayout-1 X="1" Y="2" Width="300" Height="200">
    <Property Name="ToolTip" Type="String" Value='say &quot;&lt;hello&gt;&quot;' />
    <NewChild Name="box" Type="Pane" X="5" Y="6" Width="70" Height="20" Hidden="true">
        <Property Name="Alpha" Type="UInt" Value="100" />
        <Property Name="SaveProperties" Type="Bool" Value="true" />
        <NewChild Name="inner" Type="Pane" X="0" Y="0" Width="1" Height="1" />
    </NewChild>
    <Child Name="list" Layout="List" />
</VyxCanvasLayout-1>
)";
    const std::string list = R"(<?xml version="1.0" standalone="yes" ?>
<VyxCanvasLayout-1>
    <NewChild Name="row" Type="Pane" X="0" Y="0" Width="10" Height="10" />
</VyxCanvasLayout-1>
)";
    std::ofstream(GetPath("Main")) << main;
    std::ofstream(GetPath("List")) << list;
    auto* existing = new Window(frame.get(), window, "list");
    ASSERT_TRUE(window->LoadLayout("Main"));
    EXPECT_EQ(window->GetRect(), Rect::At(1, 2, 300, 200));
    EXPECT_EQ(GetChildNames(), (Names{"plain", "list", "box"}));
    const Window* box = window->GetChildren()[2];
    EXPECT_FALSE(box->IsVisible());
    EXPECT_EQ(box->GetAlpha(), 100);
    EXPECT_EQ(existing->GetChildren().size(), 1u);

    // The children keep their own order.
    existing->MoveInFrontOf(nullptr);
    existing->SetProperty<bool>("SaveProperties", true);
    existing->layoutSaveMode = LayoutSaveMode::SaveChildrenOnly;
    std::filesystem::remove(GetPath("List"));
    ASSERT_TRUE(window->SaveLayoutFile(true));
    EXPECT_EQ(Read("Main"), main);
    EXPECT_EQ(Read("List"), list);
}

TEST_F(CanvasLayoutTest, AppliesGeometryAndVisibility) {
    auto* child = new Window(frame.get(), window, "child");
    const std::pair<const char*, Rect> cases[] = {
        {R"(X="50")", Rect::At(50, 20, 30, 40)},
        {R"(Y="-5" Height="7")", Rect::At(10, -5, 30, 7)},
        {R"(Width="5")", Rect::At(10, 20, 5, 40)},
        {R"(X="nonsense")", Rect::At(0, 20, 30, 40)},
        {R"(X="2147483647" Width="2147483647")", Rect{2147483647, -3, 20, 59}},
    };
    for (const auto& [attributes, expected] : cases) {
        child->SetWindowRect(10, 20, 30, 40);
        Write("Main", std::string("<Child Name=\"child\" ") + attributes + "/>");
        ASSERT_TRUE(window->LoadLayout("Main"));
        EXPECT_EQ(child->GetRect(), expected) << attributes;
    }
    for (const auto& [hidden, isVisible] :
         {std::pair(R"(Hidden="true")", false), {R"(Hidden="false")", false}, {"", true}}) {
        Write("Main", std::string("<Child Name=\"child\" ") + hidden + "/>");
        window->LoadLayout("Main");
        EXPECT_EQ(child->IsVisible(), isVisible) << hidden;
    }
}

TEST_F(CanvasLayoutTest, SetsAllPropertiesBeforeAnyoneHears) {
    ASSERT_TRUE(canvas->GetStyleSheet()->LoadFromJSON(R"({"Classes":[],"Variables":{"Shade":"200"}})",
                                                      &canvas->GetPropertySerializer()));
    auto* child = new Window(frame.get(), window, "child");
    std::vector<unsigned> heard;
    child->GetPropertyChangedSignal("Color").Connect(
        *canvas, [&] { heard.push_back(child->GetProperty<unsigned>("Alpha")); });
    Write("Main", R"x(<Child Name="child"><Property Name="Color" Type="Color" Value="102030"/>
        <Property Name="Nothing" Type="UInt" Value="1"/><Property Name="Alpha" Type="Int" Value="1"/>
        <Property Name="Alpha" Type="UInt" Value="var(Nowhere)"/>
        <Property Name="Alpha" Type="UInt" Value="var(Shade)"/></Child>)x");
    ASSERT_TRUE(window->LoadLayout("Main"));
    EXPECT_EQ(child->GetColor(), 0xFF102030);
    EXPECT_EQ(heard, (std::vector<unsigned>{200u}));
    EXPECT_EQ(child->GetProperties().find("Alpha")->storedText, String("var(Shade)"));
}

TEST_F(CanvasLayoutTest, LeavesTheWindowAloneWhenTheFileIsBad) {
    Write("Main", R"(<NewChild Name="made" Type="Pane"/><NewChild Name="unknown" Type="Nobody"/>)"
                  R"(<Child Name="missing"/><Noise/>)");
    window->ReloadLayout();
    EXPECT_EQ(GetChildNames(), (Names{"made"}));
    const std::string good = Read("Main");
    for (const std::string& damaged :
         {std::string(), good.substr(0, good.size() / 2), std::string("<Other/>"),
          std::string("<VyxCanvasLayout/>"), std::string(100, '\0')}) {
        std::ofstream(GetPath("Main"), std::ios::trunc) << damaged;
        window->ReloadLayout();
        EXPECT_FALSE(window->LoadLayout("Main")) << damaged;
        EXPECT_EQ(GetChildNames(), (Names{"made"})) << damaged;
    }
    window->layoutKey = {};
    window->ReloadLayout();
    EXPECT_EQ(GetChildNames(), Names());
}

TEST_F(CanvasLayoutTest, TakesTheBuiltInLayoutForADamagedOne) {
    LocateBuiltInResources();
    Write("BuiltIn", R"(<NewChild Name="changed" Type="Pane"/>)");
    ASSERT_TRUE(window->LoadLayout("BuiltIn"));
    EXPECT_EQ(GetChildNames(), (Names{"changed"}));
    std::ofstream(GetPath("BuiltIn"), std::ios::trunc) << "<VyxCanvasLayout-1><NewChild";
    Write("Main", R"(<NewChild Name="outer" Type="Pane" Layout="BuiltIn"/>)");
    window->ReloadLayout();
    ASSERT_EQ(GetChildNames(), (Names{"outer"}));
    ASSERT_EQ(window->GetChildren()[0]->GetChildren().size(), 1u);
    EXPECT_EQ(window->GetChildren()[0]->GetChildren()[0]->GetName(), "standard");
}

TEST_F(CanvasLayoutTest, KeepsTheTopLevelWindowsOfAFrame) {
    struct Dialog final : Window {
        using Window::Window;

        bool IsDialog() const override { return true; }
    };

    EXPECT_FALSE(frame->SaveLayout()); // without a name
    frame->layoutKey = "Frame";
    Window* dialog = new Dialog(frame.get(), nullptr, "dialog"); // left out of the layout
    for (Window* saved : {window, dialog})
        saved->layoutSaveMode = LayoutSaveMode::Save;
    window->layoutKey = {};
    ASSERT_TRUE(frame->SaveLayout());
    for (Window* moved : {window, dialog})
        moved->SetWindowRect(1, 2, 3, 4);
    ASSERT_TRUE(frame->ReloadLayout());
    EXPECT_EQ(window->GetRect(), Rect::At(10, 10, 100, 50));
    EXPECT_EQ(dialog->GetRect(), Rect::At(1, 2, 3, 4));
}

TEST_F(CanvasLayoutTest, SkipsALayoutWithinItself) {
    Write("Main", R"(<NewChild Name="a" Type="Pane" Layout="Other"/>)");
    Write("Other", R"(<NewChild Name="b" Type="Pane" Layout="Main"/><NewChild Name="c" Type="Pane"/>)");
    ASSERT_TRUE(window->LoadLayout("Main"));
    ASSERT_EQ(GetChildNames(), (Names{"a"}));
    EXPECT_EQ(window->GetChildren()[0]->GetChildren().size(), 2u);
}

TEST_F(CanvasLayoutTest, SaysWhenAFileWasNotWritten) {
    Write("Main", "<!-- old -->");
    const std::string old = Read("Main");
    window->hiddenByLayout = true;
    {
        const FullDisk disk(20);
        EXPECT_FALSE(window->SaveLayoutFile(true));
    }
    EXPECT_EQ(Read("Main"), old);

    auto* list = new Window(frame.get(), window, "list");
    list->layoutKey = "List";
    std::filesystem::create_directories(GetPath("List")); // in the way of the nested file
    EXPECT_FALSE(window->SaveLayoutFile(true));
    EXPECT_NE(Read("Main"), old);
    Util::ResourceRegistry::Instance().SetOverrideFolder({});
    EXPECT_FALSE(window->SaveLayoutFile(true));
}

} // namespace
} // namespace UI
