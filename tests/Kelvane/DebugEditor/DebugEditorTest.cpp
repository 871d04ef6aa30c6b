/*
 * Checks that values registered with a canvas can be listed as a tree, named by key paths in text,
 * and shown in a debug editor with a control that suits their type. The fixture registers a map
 * with three parameters, an action and a string. The tests then look values up by path, and the
 * last one goes the whole way from a click in the tree to the control.
 */
#include "Kelvane/DebugEditor/DebugEditor.h"

#include "Controller/BoolParamMemory.h"
#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"
#include "Controller/KeyValueCodingMap.h"
#include "Kelvane/Button.h"
#include "Kelvane/DebugEditor/DebugEditorWindow.h"
#include "Kelvane/DebugEditor/KVCHierarchyProvider.h"
#include "Kelvane/Knob.h"
#include "Kelvane/PopUpButton.h"
#include "Kelvane/ViewPicture.h"
#include "Platform/Window/MemoryView.h"
#include "support/Editor.h"

#include <gtest/gtest.h>

namespace KelvaneAudio {

namespace {

using namespace VyxBase::Hierarchy;

class DebugEditorTest : public testing::Test {
protected:
    DebugEditorTest() {
        dsp.Add("Gain", gain.get());
        dsp.Add("Mute", &mute);
        dsp.Add("Mode", &mode);
        auto& canvas = editor.GetCanvas();
        canvas.AddKVCObject("dsp", Controller::MakeKVCAny(&dsp));
        canvas.AddKVCObject("action", &action);
        canvas.AddKVCObject("Name", &name);
    }

    // Puts the value at the path into the editor, replacing what was there, and tells whether
    // exactly one child of type T results.
    template <typename T>
    bool Shows(const char* path) {
        view->SetValue(editor.GetCanvas().ValueForKeyPath(path));
        const auto children = view->GetChildren();
        return children.size() == 1 && std::dynamic_pointer_cast<T>(children.front());
    }

    // Held by pointer so that a test can destroy it while the editor shows it.
    std::unique_ptr<Controller::FloatParam> gain =
        std::make_unique<Controller::FloatParamMemory>("dB", 0, value_range<float>{-10, 10});
    Controller::BoolParamMemory mute{false};
    Controller::EnumParamMemory mode{0, {0, 2}};
    Controller::KeyValueCodingMap dsp;
    std::string name = "Halvern";
    int calls = 0;
    std::function<void()> action = [this] { ++calls; };
    // Declared after the values whose addresses its canvas receives, so it is destroyed before
    // them.
    TestSupport::Editor editor;
    std::shared_ptr<DebugEditor> view = Kelvane::MakeView<DebugEditor>();
};

TEST_F(DebugEditorTest, HasAControlForEachKindOfValue) {
    EXPECT_TRUE(Shows<Kelvane::Knob>("dsp.Gain"));
    EXPECT_TRUE(Shows<Kelvane::PopUpButton>("dsp.Mode"));
    EXPECT_TRUE(Shows<Kelvane::Button>("dsp.Mute"));
    EXPECT_TRUE(Shows<Kelvane::Button>("action"));
    EXPECT_TRUE(Shows<Kelvane::Primitive::Label>("Name"));
    // Every child is a View, so this fails for lack of a single child: a map has no control of its
    // own.
    EXPECT_FALSE(Shows<Kelvane::View>("dsp"));

    // The knob has to be shown again, as the map took its place.
    EXPECT_TRUE(Shows<Kelvane::Knob>("dsp.Gain"));
    gain.reset();
    // The editor must drop the control as soon as its parameter is gone.
    EXPECT_TRUE(view->GetChildren().empty());
}

TEST_F(DebugEditorTest, TextsNameValuesByTheirKeyPath) {
    auto& serializer = editor.GetCanvas().GetPropertySerializer();
    Kelvane::PropertyTypes::InstallInto(serializer);
    const String type = "Optional: Controller::KVCAny";
    // Both a path and the empty value have to come back as the same text.
    for (const char* text : {"dsp.Gain", "nullopt"}) {
        const auto read = serializer.DeserializeValue(type, text);
        ASSERT_TRUE(read) << text;
        EXPECT_EQ(serializer.SerializeValue(type, read->value, read->scratch), String(text));
    }
    // An unknown path is an error and does not turn into the empty value.
    EXPECT_FALSE(serializer.DeserializeValue(type, "dsp.Missing"));
    // Only the optional form of the type is registered.
    EXPECT_FALSE(serializer.FindTypeRegistration("Controller::KVCAny"));
}

TEST_F(DebugEditorTest, ListsValuesAsATree) {
    KVCHierarchyProvider provider(editor.GetCanvas());
    // Entries are sorted by name with capitals first, whatever the order in which they were added.
    EXPECT_EQ(provider.GetEntries({}), (EntryList{Leaf{"Name"}, Leaf{"action"}, Directory{"dsp"}}));
    EXPECT_EQ(provider.GetEntries({"dsp"}), (EntryList{Leaf{"Gain"}, Leaf{"Mode"}, Leaf{"Mute"}}));
    // A leaf gives no list at all, which differs from an empty one.
    EXPECT_EQ(provider.GetEntries({"dsp", "Gain"}), std::nullopt);
}

TEST_F(DebugEditorTest, PutsTreeAndControlIntoOneWindow) {
    // Only its address is used, as a parent handle that is not null.
    int parent = 0;
    const auto window = MakeDebugEditorWindow(editor.GetCanvas().shared_from_this(), nullptr,
                                              static_cast<void*>(&parent), {}, {0, 0, 300, 500});
    const auto& content = window->GetContentView();
    ASSERT_EQ(content->GetChildren().size(), 2u);
    Kelvane::Primitive::Button* row = nullptr;
    // Finds the tree's row by its label, since the test has no other way to reach it.
    Kelvane::VisitHierarchy(*content, [&](Kelvane::View& each) {
        auto* const button = dynamic_cast<Kelvane::Primitive::Button*>(&each);
        if (button && button->GetLabel().GetText() == "Name")
            row = button;
    });
    // Has to stop the test here, as the next line uses the pointer.
    ASSERT_TRUE(row);
    row->Click();
    // The first child is the editor, which now holds the control for the clicked value.
    EXPECT_EQ(content->GetChildren().front()->GetChildren().size(), 1u);
    Kelvane::ViewPicture(*content, 2).Write("debug-editor");
}

} // namespace

} // namespace KelvaneAudio
