/*
 * Loads small JSON documents into a style sheet and checks what comes back: typed values by class
 * and property, and variables that refer to one another. The first test builds a StyledHolder for
 * each case, the others one for the whole test. Types are registered with the serializer before
 * the load that receives it, and the sheet is queried after the load.
 */
#include "VyxBase/Property/StyledHolder.h"

#include <gtest/gtest.h>

namespace Util {

namespace {

// A refused document is not rolled back: entries before the defect stay in the sheet, so the
// result and the content are checked apart. An entry whose Properties is a text passes, while one
// with no Properties or no ClassName ends the load.
TEST(StyleSheet, TakesADocumentUpToItsFirstDefect) {
    const std::string good = StyledHolder::Entry("good", "Size", "Int", "1");

    const struct {
        std::string document;
        bool accepted;
        bool hasGood;
    } cases[] = {
        {"{}", false, false},
        {"[", false, false},
        {"null", false, false},
        {R"({"Classes":[]})", true, false},
        {R"({"Classes":null})", true, false},
        {R"({"Classes":[)" + good + "]}", true, true},
        {R"({"Classes":{"any name":)" + good + "}}", true, true},
        {R"({"Classes":[)" + good + R"(,{"ClassName":"bad"}]})", false, true},
        {R"({"Classes":[{"ClassName":"c","Properties":"none"},)" + good + "]}", true, true},
        {R"({"Classes":[)" + good + R"(,{"Properties":[]},)" + good + "]}", false, true},
        {R"({"Classes":[)" + good + "," + StyledHolder::Entry("c", "", "Int", "1") + "]}", false, true},
        {R"({"Classes":[)" + good + "," + StyledHolder::Entry("c", "A", "Int", "var(none)") + "]}", false,
         true},
        {R"({"Classes":[)" + good + R"(,{"ClassName":{},"Properties":[]}]})", false, true},
        {R"({"Classes":[)" + good + R"(,7]})", false, true},
        {R"({"Classes":)" + std::string(2000, '[') + std::string(2000, ']') + "}", false, false},
    };

    for (const auto& [document, accepted, hasGood] : cases) {
        StyledHolder styled;
        EXPECT_EQ(styled.sheet->LoadFromJSON(String(document), &styled.serializer), accepted) << document;
        EXPECT_EQ(styled.sheet->GetProperty("good", "Size").has_value(), hasGood) << document;
    }
}

TEST(StyleSheet, FollowsUpToEightReferences) {
    StyledHolder styled;
    // The closing brace is left off, because the loop appends entries 1 to 9, each referring to
    // the one before; only 0 holds plain text.
    std::string variables = R"x({"0":"plain","loop":"var(loop)")x";
    for (int i = 1; i <= 9; ++i)
        variables += ",\"" + std::to_string(i) + "\":\"var(" + std::to_string(i - 1) + ")\"";
    ASSERT_TRUE(styled.Load("", variables + "}"));
    const auto resolve = [&](const char* text) {
        const auto resolved = styled.sheet->ResolveValue(text);
        return resolved ? resolved.Get().GetBytes() : "-";
    };
    // Eight lookups are needed here: 7, 6 and so on down to 0, which yields the text. Starting at
    // 8 takes nine and gives null, and the same limit ends the loop.
    EXPECT_EQ(resolve("var(7)"), "plain");
    EXPECT_EQ(resolve("var(8)"), "-");
    EXPECT_EQ(resolve("var(loop)"), "-");
    EXPECT_EQ(resolve("Var(7)"), "Var(7)");
    EXPECT_EQ(resolve("var(7) "), "var(7) ");
    // Still taken as a reference, but no variable has that name with the blank, so the result is
    // null instead of the unchanged text.
    EXPECT_EQ(resolve("var( 7)"), "-");
    EXPECT_EQ(styled.sheet->GetVariableNames().back(), "loop");
}

TEST(StyleSheet, ReadsATextOnceUnlessItNeedsAnObject) {
    StyledHolder styled;
    int reads = 0;
    PropertySerializer::AdvancedTypeRegistrationInfo info;
    // The running count is the value itself, so a repeated number shows that the earlier result
    // was reused.
    info.deserializer = [&](const std::string&, const std::any&) {
        return PropertyDeserializationResult{{}, ++reads};
    };
    styled.serializer.AddTypeRegistration("Plain", info);
    info.contextType = typeid(char);
    styled.serializer.AddTypeRegistration("Object", info);
    styled.serializer.SetContextObject('x');
    ASSERT_TRUE(styled.Load(StyledHolder::Entry("c", "A", "Plain", "1") + "," +
                            StyledHolder::Entry("d", "B", "Object", "1")));
    const auto read = [&](const char* styleClass, const char* property) {
        return std::any_cast<int>(styled.sheet->GetProperty(styleClass, property)->value);
    };
    // The first value is 1, so loading did not call the deserializer; the second query gets the
    // same 1. The type with a contextType is read anew on each query, giving 2 and then 3.
    EXPECT_EQ(read("c", "A"), 1);
    EXPECT_EQ(read("c", "A"), 1);
    EXPECT_EQ(read("d", "B"), 2);
    EXPECT_EQ(read("d", "B"), 3);
    EXPECT_EQ(styled.sheet->GetPropertyWithType("c", "A")->type, "Plain");
}

} // namespace

} // namespace Util
