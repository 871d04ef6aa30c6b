/*
 * Checks how PropertyHolder stores typed properties and combines the values that come from the
 * program, from style classes and from variables. The tests load a small style sheet through
 * StyledHolder, give the holder classes, and compare the live value with the style value kept
 * beside it. Changes are counted through the signal of each property, and the last test lets an
 * observer destroy the holder in the middle of an announcement.
 */
#include "VyxBase/Property/StyledHolder.h"

#include <gtest/gtest.h>

namespace Util {

namespace {

TEST(PropertyHolder, KeepsTheTypeOfAProperty) {
    PropertyHolder holder;
    const auto* width = holder.AddProperty<unsigned>("Width", "UInt", 7);
    ASSERT_TRUE(width);
    EXPECT_EQ(width->creationIndex, 2u); // after "Class"
    // A name can be added only once: the second call gives null and leaves the first property as
    // it is.
    EXPECT_FALSE(holder.AddProperty<int>("Width", "Int", 8));
    int changes = 0;
    const Tracker tracker;
    holder.GetPropertyChangedSignal("Width").Connect(tracker, [&] { ++changes; });
    // A signal can be had for a property that does not exist; here it must stay quiet.
    holder.GetPropertyChangedSignal("Height").Connect(tracker, [&] { ++changes; });

    EXPECT_TRUE(width->followsStyle);
    EXPECT_FALSE(holder.SetProperty<int>("Width", 9));
    EXPECT_FALSE(width->followsStyle) << "a refused value counts as the program's own, too";
    EXPECT_FALSE(holder.SetProperty<int>("Height", 9));
    EXPECT_EQ(changes, 0);
    EXPECT_TRUE(holder.SetProperty<unsigned>("Width", 7));
    EXPECT_TRUE(holder.SetAnyProperty("Width", {{}, 7u}));
    EXPECT_EQ(changes, 2) << "an equal value is announced";
    EXPECT_EQ(holder.GetProperty<unsigned>("Width"), 7u);
    // Asking for the wrong type gives the fallback, not a converted 7.
    EXPECT_EQ(holder.GetProperty<int>("Width", 3), 3);
}

TEST(PropertyHolder, LaterClassesGoFirst) {
    StyledHolder styled;
    auto& holder = *styled.holder;
    // Each class sets the same property to a different number, so the value tells which class has
    // won.
    const auto entry = [](const char* styleClass, const char* value) {
        return StyledHolder::Entry(styleClass, "Size", "Int", value);
    };
    ASSERT_TRUE(
        styled.Load(entry("x", "1") + "," + entry("y", "2") + "," + entry("p", "3") + "," + entry("q", "4")));
    holder.SetStyleSheet(styled.sheet);
    holder.AddClass("x");
    // A name that the sheet does not know has no effect and is missing from ClassNames() below.
    holder.AddClass("no class");
    holder.AddProperty<int>("Size", "Int", 0);
    EXPECT_EQ(holder.GetProperty<int>("Size"), 1) << "the sheet's value in place of the initial one";
    // The classes of this property rank after those of AddClass, and the last one wins, here q
    // with 4.
    holder.SetProperty<ClassList>("Class", ClassList("p q"));
    EXPECT_EQ(holder.GetProperty<int>("Size"), 4);
    // Although added last, y joins the classes of AddClass and so stays behind p and q.
    holder.AddClass("y");
    EXPECT_EQ(holder.GetProperty<int>("Size"), 4);
    EXPECT_EQ(holder.ClassNames(), (std::vector<String>{"x", "y", "p", "q"}));
    // Replaces p and q but not x and y; p still ranks last and gives 3.
    holder.SetProperty<ClassList>("Class", ClassList({String("p")}));
    EXPECT_EQ(holder.GetProperty<int>("Size"), 3);

    // The program's value stays, and so does one that a layout has given.
    holder.SetProperty<int>("Size", 9);
    // The class still updates the style value to 1, while the live value remains 9.
    holder.ApplyClass("x");
    auto& size = *holder.GetProperties().find("Size");
    EXPECT_EQ(std::any_cast<int>(size.styleValue), 1);
    // From here on not even the style value follows: it stays 1, although y would give 2.
    size.setExplicitly = true;
    holder.ApplyClass("y");
    EXPECT_EQ(std::any_cast<int>(size.styleValue), 1);
    EXPECT_EQ(holder.GetProperty<int>("Size"), 9);
}

TEST(PropertyHolder, AnEntryOfAnotherTypeHarmsOnlyItself) {
    StyledHolder styled;
    auto& holder = *styled.holder;
    // The sheet has a text for A, which is an int in the holder. A is skipped, and B still gets
    // its 5.
    ASSERT_TRUE(styled.Load(StyledHolder::Entry("c", "A", "String", "text") + "," +
                            StyledHolder::Entry("c", "B", "Int", "5")));
    holder.AddProperty<int>("A", "Int", 1);
    holder.AddProperty<int>("B", "Int", 1);
    holder.SetStyleSheet(styled.sheet);
    holder.AddClass("c");
    EXPECT_EQ(holder.GetProperty<int>("A"), 1);
    EXPECT_EQ(holder.GetProperty<int>("B"), 5);

    // The same in the other order: the class is there before the property, which must still be
    // added as an int and accept new values.
    styled.holder = std::make_unique<PropertyHolder>();
    styled.holder->SetStyleSheet(styled.sheet);
    styled.holder->AddClass("c");
    styled.holder->AddProperty<int>("A", "Int", 1);
    EXPECT_TRUE(styled.holder->SetProperty<int>("A", 2));
}

TEST(PropertyHolder, KeepsTheVariableThatAValueCameFrom) {
    StyledHolder styled;
    ASSERT_TRUE(styled.Load(StyledHolder::Entry("c", "Size", "Int", "1"), R"({"Big":"20"})"));
    auto& holder = *styled.holder;
    holder.SetStyleSheet(styled.sheet);
    holder.AddClass("c");
    auto& size = *holder.AddProperty<int>("Size", "Int", 0);
    // The variable goes before the class, so the value becomes 20 and not 1.
    size.storedText = "var(Big)";
    styled.CountChanges("Size");
    EXPECT_TRUE(holder.UpdatePropertiesFromStyleSheet(size));
    EXPECT_EQ(holder.GetProperty<int>("Size"), 20);
    EXPECT_EQ(styled.changes, 1);

    // Without the variable the class counts again.
    styled.sheet->Clear();
    ASSERT_TRUE(styled.Load(StyledHolder::Entry("c", "Size", "Int", "2")));
    EXPECT_TRUE(holder.UpdatePropertiesFromStyleSheet(size));
    EXPECT_FALSE(size.storedText);
    EXPECT_EQ(holder.GetProperty<int>("Size"), 2);
    styled.sheet->Clear();
    EXPECT_FALSE(holder.UpdatePropertiesFromStyleSheet(size));
    // With the sheet empty, the call above had nothing to do; a stored reference alone is enough
    // to make it return true.
    size.storedText = "var(Big)";
    EXPECT_TRUE(holder.UpdatePropertiesFromStyleSheet(size));
}

TEST(PropertyHolder, ObserversMayAddPropertiesOrDestroyTheHolder) {
    StyledHolder styled;
    ASSERT_TRUE(styled.Load(StyledHolder::Entry("c", "A", "Int", "5") + "," +
                            StyledHolder::Entry("c", "B", "Int", "5")));
    // Each entry makes the holder announce "A" by another route.
    const std::vector<std::function<void(PropertyHolder&)>> changes{
        [&](PropertyHolder& holder) { holder.SetStyleSheet(styled.sheet); },
        [&](PropertyHolder& holder) { holder.AddClass("c"); },
        [](PropertyHolder& holder) { holder.SetProperty<ClassList>("Class", ClassList("c c")); },
        [](PropertyHolder& holder) { holder.SetProperty<int>("A", 5); },
    };
    for (const auto& change : changes) {
        styled.holder = std::make_unique<PropertyHolder>();
        auto& holder = *styled.holder;
        holder.SetStyleSheet(styled.sheet);
        holder.AddProperty<int>("A", "Int", 0);
        // Setting the sheet again touches "A" only if a class is present, so the first case gets
        // its class before the observer is connected.
        if (&change == &changes.front())
            holder.AddClass("c");
        holder.GetPropertyChangedSignal("A").Connect(styled.tracker, [&] {
            // Adding this many properties disturbs the container while the holder may be walking
            // through it. The reset then destroys the holder while its own method is still
            // running, so that method must not touch its members afterwards.
            for (int i = 0; i < 100; ++i)
                holder.AddProperty<int>("New " + std::to_string(i), "Int", 0);
            styled.holder.reset();
        });
        change(holder);
        EXPECT_FALSE(styled.holder);
    }
}

} // namespace

} // namespace Util
