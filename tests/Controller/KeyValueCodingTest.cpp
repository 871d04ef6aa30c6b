/*
 * Builds a tree of three key-value maps, root over dsp over reverb, hangs parameters and a string
 * into it, and then looks them up from the root by dotted path. Each segment selects an entry in
 * the map reached so far, and a typed getter decides whether the last entry fits.
 */
#include "Controller/BoolParamMemory.h"
#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"
#include "Controller/KeyValueCodingMap.h"

#include <gtest/gtest.h>

namespace Controller {

namespace {

TEST(KeyValueCoding, WalksDownThePath) {
    FloatParamMemory size("", 1, {0, 2});
    BoolParamMemory bypass(false);
    EnumParamMemory type(0, {0, 1});
    KeyValueCodingMap root, dsp, reverb;
    EXPECT_TRUE(root.GetKeys().empty());
    EXPECT_TRUE(root.Add("dsp", &dsp));
    // A key that is taken refuses a second entry and keeps the first, so "dsp" still leads to dsp
    // below.
    EXPECT_FALSE(root.Add("dsp", &reverb));
    dsp["Reverb"] = static_cast<KeyValueCoding*>(&reverb);
    dsp[""] = static_cast<KVCObject*>(&reverb);
    reverb.Add("Size", &size);
    reverb["Type"] = static_cast<EnumParam*>(&type);
    reverb["Plain"] = &type; // held as another type than it is asked for
    reverb[""] = String("text");
    root.Add("bypass", &bypass);

    EXPECT_EQ(root.GetFloatParam("dsp.Reverb.Size"), &size);
    // The empty segment between the dots is a key like another, here the one that also holds
    // reverb.
    EXPECT_EQ(root.GetFloatParam("dsp..Size"), &size);
    EXPECT_EQ(root.GetEnumParam("dsp.Reverb.Type"), &type);
    EXPECT_EQ(root.GetBoolParam("bypass"), &bypass);
    EXPECT_EQ(root.GetNestedKeyValueCoding("dsp.Reverb"), &reverb);
    EXPECT_EQ(root.GetStringValue("dsp.Reverb."), String("text"));
    // Failures give null: a path that ends on a map, a key in other case, or a step below a
    // parameter.
    for (const char* path :
         {"", ".", "dsp", "dsp.Reverb.size", "dsp.Reverb.Size.x", "bypass.x", "dsp.Reverb.Plain"})
        EXPECT_EQ(root.GetFloatParam(path), nullptr) << path;
    EXPECT_EQ(root.GetEnumParam("dsp.Reverb.Plain"), nullptr);
    EXPECT_EQ(root.GetKeys(), (std::set<String>{"bypass", "dsp"}));
}

} // namespace

} // namespace Controller
