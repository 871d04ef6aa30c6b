/*
 * Checks how a property table shows and changes one property for several windows together, with no
 * editor view around it. Rows are collected from the targets for one of two columns, the saved
 * value or the live one, and a row is then handed back with the targets to set a text, bind a
 * variable or clear an own value. A small style sheet supplies the class and the variable that
 * values can come from.
 */
#include "Canvas/UI/Design/PropertyTable.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/KeyPathMenu.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/Menu.h"
#include "Canvas/UI/Window.h"
#include "Controller/BoolParamMemory.h"
#include "Controller/FloatParamMemory.h"
#include "Controller/KeyValueCodingMap.h"
#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Property/StyleSheet.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

using namespace UI;
using Column = PropertyTable::Column;

class PropertyTableTest : public testing::Test {
protected:
    PropertyTableTest() {
        // Class "Wide" sets Margin to 20, a number that no test enters itself, so a 20 can come
        // from the class alone.
        canvas->GetStyleSheet()->LoadFromJSON(
            R"({"Classes": [{"ClassName": "Wide", "Properties": [
                    {"PropertyName": "Margin", "PropertyType": "Int", "Value": "20"}]}],
                "Variables": {"Accent": "EF5B5F"}})",
            &canvas->GetPropertySerializer());
        for (auto* const window : {&first, &second})
            window->AddProperty<int>("Margin", "Int", 4);
        // Just one of the two windows has this property, so a row for both must not offer it.
        second.AddProperty<int>("Only Here", "Int", 0);
        // A change made by the program: the live value becomes 5 while the saved one stays 4.
        second.SetProperty<int>("Margin", 5);
    }

    // Collects the rows anew on each call, so it sees the latest change. A missing name gives a
    // default row, whose name is empty.
    PropertyRow Find(const char* name, Column column = Column::Serialized) const {
        const auto rows = table.CollectRows(targets, column);
        const auto found = std::ranges::find(rows, String(name), &PropertyRow::name);
        return found == rows.end() ? PropertyRow() : *found;
    }

    // Stands before the windows and the table because they are built from it; being destroyed in
    // reverse order, they are gone before this reference to the canvas is dropped.
    const std::shared_ptr<Canvas> canvas =
        std::make_shared<Canvas>("Test", 0, 0, String(), String(), false, FontCacheOptions{});
    Window first{canvas->GetOffscreenFrame(), nullptr, "First"},
        second{canvas->GetOffscreenFrame(), nullptr, "Second"};
    PropertyTable table{*canvas};
    PropertyTable::Targets targets{first.GetDesignInterface(), second.GetDesignInterface()};
};

TEST_F(PropertyTableTest, ChangesAllWindowsAtOnce) {
    EXPECT_EQ(Find("Only Here").name, String());
    // The live margins are 4 and 5, which no single text can show.
    EXPECT_EQ(Find("Margin", Column::Live).value, PropertyTable::mixed);
    EXPECT_EQ(Find("Margin").value, "4"); // the program's own value isn't saved
    const PropertyRow row = Find("Margin");
    // Neither the placeholder for differing values nor a text that isn't a number may be written;
    // the first window stays at 4.
    table.SetText(targets, row, PropertyTable::mixed, Column::Live);
    table.SetText(targets, row, "wide", Column::Live);
    EXPECT_EQ(first.GetProperty<int>("Margin"), 4);
    // The row was collected once and serves for the later changes too, although the value in it is
    // out of date by now.
    table.SetText(targets, row, "7", Column::Live);
    EXPECT_EQ(Find("Margin", Column::Live).value, "7");
    // A live change reaches both windows but doesn't count as a value of their own; the saved 8
    // below does.
    EXPECT_FALSE(Find("Margin").hasOwnValue);
    table.SetText(targets, row, "8", Column::Serialized);
    EXPECT_EQ(Find("Margin").value, "8");
    EXPECT_TRUE(Find("Margin").hasOwnValue);
    table.ClearOwnValue(targets, row); // the style sheet has nothing for it
    EXPECT_TRUE(Find("Margin").hasOwnValue);
    // With the class there is something to fall back on, so the same call now removes the 8 and
    // the class's 20 shows.
    for (auto* const window : {&first, &second})
        window->AddClass("Wide");
    table.ClearOwnValue(targets, row);
    EXPECT_FALSE(Find("Margin").hasOwnValue);
    EXPECT_EQ(Find("Margin").value, "20");
}

// The property holds just a weak pointer, so its number can be read as long as somebody keeps the
// owner that the deserializer returned beside it. The test checks that the right owner is kept
// through saved and live changes.
TEST_F(PropertyTableTest, KeepsWhatAValueNeeds) {
    using Owned = std::shared_ptr<int>;
    Util::PropertySerializer::AdvancedTypeRegistrationInfo type;
    type.serializer = [](const std::any&, const std::any&) { return std::optional<std::string>(); };
    type.deserializer = [](const std::string& text, const std::any&) {
        const auto owner = std::make_shared<int>(std::stoi(text));
        // The owner comes first, then the value that depends on it. Without the owner the number
        // would be gone as soon as this function returns.
        return std::optional(Util::PropertyDeserializationResult{owner, std::weak_ptr<int>(owner)});
    };
    canvas->GetPropertySerializer().AddTypeRegistration("Owned", type);
    first.AddProperty<std::weak_ptr<int>>("Number", "Owned", {});
    // Gives 0 once the owner has gone; the entered numbers start at 1, so a lost owner can't be
    // mistaken for one of them.
    const auto getNumber = [this] {
        const Owned number = first.GetProperty<std::weak_ptr<int>>("Number").lock();
        return number ? *number : 0;
    };
    // Written by hand because Find asks for both windows, and the second doesn't have this
    // property.
    const PropertyRow row{.name = "Number", .typeName = "Owned", .value = ""};
    const auto enter = [&](const char* text, Column column) {
        table.SetText({targets.front()}, row, text, column);
        return getNumber();
    };
    EXPECT_EQ(enter("1", Column::Serialized), 1);
    EXPECT_FALSE(first.SetProperty<int>("Number", 2)); // of another type
    // The live value stays 1 although 3 is entered for saving. Were the owner of 3 to take the
    // place of the owner of 1, the weak pointer would expire and give 0.
    EXPECT_EQ(enter("3", Column::Serialized), 1);
    EXPECT_EQ(enter("4", Column::Live), 4);
    EXPECT_EQ(enter("5", Column::Serialized), 4);
}

TEST_F(PropertyTableTest, BindsVariablesOfTheStyleSheet) {
    const PropertyRow row = Find("Color");
    table.SetVariable(targets, row, "Accent");
    // The variable's text "EF5B5F" has no alpha, so the color gets FF in front.
    EXPECT_EQ(first.GetColor(), 0xFFEF5B5F);
    EXPECT_EQ(Find("Color").variable, "Accent");
    EXPECT_EQ(Find("Color").value, "EF5B5F");
    // Unbinds the first window alone; as the second is still bound to "Accent", the row for both
    // is mixed.
    table.SetVariable({targets.front()}, row, std::nullopt);
    EXPECT_EQ(Find("Color").variable, PropertyTable::mixed);
    // A name that the style sheet lacks leaves no binding behind, and the second window keeps the
    // color it had last.
    table.SetVariable(targets, row, "Missing");
    EXPECT_EQ(Find("Color").variable, std::nullopt);
    EXPECT_EQ(second.GetColor(), 0xFFEF5B5F);
}

TEST_F(PropertyTableTest, LeavesOutWindowsThatHaveGone) {
    auto doomed = std::make_unique<Window>(canvas->GetOffscreenFrame(), nullptr, "Doomed");
    auto* const design = doomed->GetDesignInterface();
    // Compares pointers and doesn't look into the target, which may already be deleted. For the
    // doomed window it answers yes while the window lives; for others, yes at any time.
    table.isTarget = [&](auto* target) { return target != design || doomed; };
    // Writing into the first target deletes the second in the middle of SetText, so the table has
    // to ask about a target again right before touching it.
    first.GetPropertyChangedSignal("Alpha").Connect(first, [&] { doomed.reset(); });
    table.SetText({targets.front(), design},
                  {.name = "Alpha", .typeName = Find("Alpha").typeName, .value = ""}, "100",
                  Column::Serialized);
    EXPECT_FALSE(doomed);
    EXPECT_EQ(first.GetAlpha(), 100);
}

TEST_F(PropertyTableTest, OffersTheValuesThatFit) {
    Controller::BoolParamMemory mute(false);
    Controller::FloatParamMemory gain("dB", 0, {-10, 10});
    Controller::KeyValueCodingMap dsp, empty;
    dsp.Add("Gain", &gain);
    dsp.Add("Mute", &mute);
    // An object that contains itself: a search that followed this entry without a stop would not
    // end.
    dsp.Add("Self", &dsp);
    dsp.Add("Nothing", &empty);
    canvas->AddKVCObject("dsp", Controller::MakeKVCAny(&dsp));
    for (auto* const window : {&first, &second}) {
        // Both targets require a float parameter. Of the four entries that leaves "Gain": "Mute"
        // is a bool, and "Self" and "Nothing" lead to no further match.
        window->AddProperty<String>("Value", "KeyPath", "");
        window->SetPropertyRequiredValueType<Controller::FloatParam*>("Value");
    }
    const auto filter =
        MakeValueFilter(canvas->GetPropertySerializer(), targets, "Value", BindingKind::KeyPath);
    const auto entries = FindKeyPaths(*canvas, filter);
    ASSERT_EQ(entries.size(), 1u);
    ASSERT_EQ(entries[0].children.size(), 1u);
    EXPECT_EQ(entries[0].children[0].path, "dsp.Gain");

    String chosen;
    const auto menu = MakeKeyPathMenu(
        entries, [&chosen](const String& path) { chosen = GetBindingText(path, BindingKind::Reporter); });
    // The menu is nested like the entries: item 0 is "dsp" and item 0 of its submenu is "Gain".
    // Emitting the signal stands for the user's click and passes "dsp.Gain" to the callback.
    menu->GetItems()[0].submenu->GetItems()[0].signal->Emit();
    EXPECT_EQ(chosen, "$react(dsp.Gain)");
}

} // namespace
