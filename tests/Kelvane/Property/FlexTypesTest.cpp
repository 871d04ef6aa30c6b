/*
 * Checks how flex lengths, edge lists and enumerators are read from text and written back. Refused
 * text yields no value. Written text has a normal form, so it can differ from what was read.
 */
#include "Kelvane/Property/FlexTypes.h"

#include <gtest/gtest.h>

namespace Kelvane {

namespace {

TEST(FlexTypesTest, ReadsAndWritesLengths) {
    const std::pair<const char*, std::optional<FlexFloat>> cases[] = {{"10", FlexFloat::Points(10)},
                                                                      {"-2.5px", FlexFloat::Points(-2.5f)},
                                                                      {"1e2%", FlexFloat::Percent(100)},
                                                                      {"auto", FlexFloat::Auto()},
                                                                      {"10 px", FlexFloat::Points(10)},
                                                                      {"10pxabc", FlexFloat::Points(10)},
                                                                      {"AUTO", {}},
                                                                      {"px", {}},
                                                                      {" 10px", {}},
                                                                      {"", {}}};
    // A number without a unit means points. Reading stops after the unit, so pxabc passes, while a
    // leading space, a missing number or AUTO in capitals is refused.
    for (const auto& [text, value] : cases)
        EXPECT_EQ(FlexFloatPropertyType::FromString(text), value) << text;
    EXPECT_EQ(FlexFloatPropertyType::ToString(FlexFloat::Points(0.1f)), "0.1px");
    // Zero is written without its unit, so the percent sign is lost.
    EXPECT_EQ(FlexFloatPropertyType::ToString(FlexFloat::Percent(0)), "0");
    EXPECT_EQ(FlexFloatPropertyType::ToString(FlexFloat::Auto()), "auto");
}

// Each text, and how it is written again.
TEST(FlexTypesTest, ReadsAndWritesEdges) {
    const std::pair<const char*, const char*> cases[] = {
        {"10px", "10px"},
        {"1 2", "1px 2px"},
        {"0 auto", "0 auto"},
        {"1 2 3", "1px 2px 3px"},
        {"1 2 3 4", "1px 2px 3px 4px"},
        {"left(10) right(20%)", "right(20%) left(10px)"},
        {"1 2 3 left(4)", "top(1px) bottom(3px) left(4px) horizontal(2px)"},
        {"  top(5px)  ", "top(5px)"},
        {"top(5px) 10px 20px", "top(5px) vertical(10px) horizontal(20px)"},
        {"10px, 20px", "10px"},
        {"top( 5px)", ""},
        {"", ""}};
    // Plain values go by their count: one for all edges, two for vertical and horizontal, three
    // for top, horizontal and bottom. Named edges may stand before or after them, and right is
    // written before left whatever the order read. Reading stops without an error at what it can't
    // use, so top( 5px) gives edges with nothing set.
    for (const auto& [text, written] : cases) {
        const auto edges = FlexEdgeValuesPropertyType::FromString(text);
        ASSERT_TRUE(edges) << text;
        EXPECT_EQ(FlexEdgeValuesPropertyType::ToString(*edges), written) << text;
    }
    // Refused are a fifth plain value and a name that is set twice: 1 alone already sets all, and
    // 1 2 sets vertical and horizontal.
    for (const char* refused : {"1 2 3 4 5", "top(1) top(2)", "1 all(2)", "1 2 vertical(3)"})
        EXPECT_FALSE(FlexEdgeValuesPropertyType::FromString(refused)) << refused;
}

TEST(FlexTypesTest, ReadsEnumeratorsInAnyCase) {
    using Type = EnumPropertyType<FlexDirection>;
    EXPECT_EQ(Type::Key(), "Enum: FlexDirection");
    EXPECT_EQ(Type::FromString("rowReverse"), FlexDirection::RowReverse);
    EXPECT_FALSE(Type::FromString("row-reverse"));
    EXPECT_EQ(Type::ToString(FlexDirection::Column), "Column");
    // No enumerator has the value 9, so there is no name to write.
    EXPECT_FALSE(Type::ToString(static_cast<FlexDirection>(9)));
}

} // namespace

} // namespace Kelvane
