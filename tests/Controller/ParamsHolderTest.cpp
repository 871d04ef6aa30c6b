/*
 * Covers two holders that give out parameters by name. The persistent one keeps a lasting
 * parameter for a name while the live ones bound to it come and go; the serialized one creates its
 * own parameters and reads or sets them together as one dictionary.
 */
#include "Controller/PersistentParamsHolder.h"
#include "Controller/SerializedParamsHolder.h"
#include "VyxBase/Util/TypedValue.h"

#include <gtest/gtest.h>

namespace Controller {

namespace {

TEST(PersistentParamsHolder, KeepsOneParameterForEachName) {
    PersistentParamsHolder holder;
    auto size = std::make_unique<FloatParamMemory>("", 3, value_range<float>{0, 10});
    EnumParamMemory type(0, {0, 1});
    holder.BindFloatParam("Tail.Size", size.get());
    holder.BindEnumParam("Type", &type);
    FloatParam* const param = holder.GetFloatParam("Tail.Size");
    ASSERT_NE(param, nullptr);
    // Unbinding before the live parameter dies lets the lasting one keep the value 3. A pointer
    // from GetFloatParam therefore stays usable across a rebinding.
    holder.BindFloatParam("Tail.Size", nullptr);
    size.reset();
    EXPECT_EQ(param->GetValue(), 3);
    FloatParamMemory reloaded("", 4, {0, 10});
    holder.BindFloatParam("Tail.Size", &reloaded);
    EXPECT_EQ(holder.GetFloatParam("Tail.Size"), param);
    EXPECT_EQ(param->GetValue(), 4);

    BoolParamMemory toggle(true);
    // The name belongs to an enum parameter, so the binding is ignored and the first one stays.
    holder.BindBoolParam("Type", &toggle); // another kind
    EXPECT_EQ(holder.GetBoolParam("Type"), nullptr);
    EXPECT_NE(holder.GetEnumParam("Type"), nullptr);
    EXPECT_EQ(holder.GetKeys(), (std::set<String>{"Tail.Size", "Type"}));
}

TEST(SerializedParamsHolder, TravelsAsOneDocument) {
    SerializedParamsHolder holder("assistant");
    BoolParam& open = holder.AddBoolParam("open", true);
    FloatParam& space = holder.AddFloatParam("space", 0.5f, {0, 1});
    EnumParam& tone = holder.AddEnumParam("tone", 1, {"Neutral", "Dark", "Bright"});
    holder.AddStringParam("name", "none");
    Tracker tracker;
    // The save signal comes before the values are collected, so a receiver can still bring them up
    // to date: GetValues below already returns 0.25.
    holder.GetSaveSignal().Connect(tracker, [&] { space.Set(0.25f); });

    const Util::TypedDictionary defaults = holder.GetDefaults();
    EXPECT_EQ(defaults, (Util::TypedDictionary{
                            {"open", true}, {"space", 0.5f}, {"tone", 1u}, {"name", String("none")}}));
    EXPECT_EQ(holder.GetValues().GetFloat("space"), 0.25f);

    // Entries are taken one by one: an unsigned number for the float "space" is skipped, as is an
    // unknown name, and tone 9 is clamped to 2, the last of three.
    holder.SetValues({{"open", false}, {"space", 1u}, {"tone", 9u}, {"name", "x"}, {"unknown", 1.f}});
    EXPECT_FALSE(open.GetValue());
    EXPECT_EQ(space.GetValue(), 0.25f);
    EXPECT_EQ(tone.GetValue(), 2u);
    EXPECT_EQ(holder.GetStringParam("name")->GetValue(), "x");
    // Setting values leaves the defaults as they were, so the dictionary from GetDefaults serves
    // as a reset.
    holder.SetValues(defaults);
    EXPECT_EQ(holder.GetDefaults(), defaults);
    EXPECT_EQ(space.GetValue(), 0.5f);
}

} // namespace

} // namespace Controller
