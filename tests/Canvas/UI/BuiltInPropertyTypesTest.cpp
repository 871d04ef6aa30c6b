#include "Canvas/UI/BuiltInPropertyTypes.h"

#include "Canvas/UI/Geometry.h"
#include "VyxBase/Property/PropertySerializer.h"

#include <gtest/gtest.h>

namespace {

using Util::PropertySerializer;

TEST(BuiltInPropertyTypesTest, ReadAndWriteEachTypeAsItsText) {
    PropertySerializer serializer;
    UI::RegisterBuiltInPropertyTypes(serializer);

    struct Case {
        const char* type;
        const char* text;
        const char* written; // null when the text is refused
    };

    for (const auto& [type, text, written] : {
             Case{"Int", "-5", "-5"},
             Case{"UInt", "4279246896", "4279246896"},
             Case{"Point", " 3 , -4", "3, -4"},
             Case{"Point", ",", "0, 0"},
             Case{"Point", "3", nullptr},
             Case{"Size", "100,20", "100, 20"},
             Case{"Size", "1, 2, 3", nullptr},
             Case{"Rect", "10, 20, 10, 0", "10, 20, 10, 0"},
             Case{"Rect", "2147483647, 0, 2147483647, 1", "2147483647, 0, 2147483647, 1"},
             Case{"Checked Rect", "1, 2, 3", "invalid"},
             Case{"Checked Rect", "1, 2, 3, 4", "1, 2, 3, 4"},
             Case{"String", " a,b ", " a,b "},
             Case{"KeyPath", "invalid", "invalid"},
             Case{"Image", "", ""},
             Case{"CommandID", "Go", "Go"},
             Case{"Float", "0.5", "0.500000"},
             Case{"Checked UInt", "", "invalid"},
             Case{"Checked Int", "", "0"},
             Case{"Checked Point", "3, 4", "3, 4"},
             Case{"Checked Float", "x", "invalid"},
             Case{"Bool", "TRUE", "true"},
             Case{"Float Range", "1, 0", "0.000000, 1.000000"},
             Case{"UInt Range", "1, 16", "1, 16"},
             Case{"Color", "#102030", "102030"},
             Case{"Checked Color", "ff0000.80", "FF0000.80"},
             Case{"Checked Color", "red", "invalid"},
         }) {
        const auto read = serializer.DeserializeValue(type, text);
        ASSERT_EQ(read.has_value(), written != nullptr) << type << ": " << text;
        if (read) {
            EXPECT_EQ(serializer.SerializeValue(type, read->value, {}), String(written)) << type;
        }
    }
    EXPECT_FALSE(serializer.FindTypeRegistration("Checked Size"));
}

} // namespace
