// Typed documents: their exact text, and what the reader makes of other people's and of damaged texts.
#include "VyxBase/Util/TypedJSON.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace {

using Util::TypedDictionary;
using Util::TypedDictionaryFromJSON;
using Util::TypedDictionaryToJSON;
using Util::TypedValue;

// Puts the value unquoted and unchecked into a document with the single key "a", so a case can
// pass damaged JSON. Type Int and value 1 give {"a": {"Type": "Int", "Value": 1}}. The newline at
// the end matters, as the reader refuses "{}" without it.
std::optional<TypedDictionary> ReadRecord(const std::string& type, const std::string& value) {
    return TypedDictionaryFromJSON(R"({"a": {"Type": ")" + type + R"(", "Value": )" + value + "}}\n");
}

TEST(TypedJSON, WritesItsExactLayout) {
    EXPECT_EQ(TypedDictionaryToJSON({}), "{}\n");

    const TypedDictionary room{{"Width", 1.0f}, {"Name", "Großer \"Saal\"\n\x01\x1f\x7f"}};
    // The entries are out of order here, while the text has them sorted by key. -2147483648 is
    // written as a subtraction because the literal 2147483648 does not fit an int and would give
    // the expression a wider type. The text of Cut ends at its zero byte, so only "x" is written.
    const TypedDictionary dictionary{
        {"Rooms", TypedValue::Array{room, TypedDictionary()}},
        {"Gain", 0.1f},
        {"Empty", TypedValue::Array()},
        {"Data", TypedValue::Bytes{'a', 'b'}},
        {"Mode", 4294967295u},
        {"Offset", -2147483647 - 1},
        {"On", true},
        {"Cut", String(std::string("x\0y", 3))},
    };

    // Floats are written with the digits of their double value, so 0.1f becomes
    // 0.10000000149011612, while 1.0f is just 1. Control characters become escapes with upper-case
    // digits, but 0x7F stays as it is; the raw literal is interrupted for it, since raw text knows
    // no escapes.
    EXPECT_EQ(TypedDictionaryToJSON(dictionary), R"({
   "Cut" : {
      "Type" : "String",
      "Value" : "x"
   },
   "Data" : {
      "Type" : "Base64",
      "Value" : "YWI="
   },
   "Empty" : {
      "Type" : "Array",
      "Value" : []
   },
   "Gain" : {
      "Type" : "Float",
      "Value" : 0.10000000149011612
   },
   "Mode" : {
      "Type" : "UInt",
      "Value" : 4294967295
   },
   "Offset" : {
      "Type" : "Int",
      "Value" : -2147483648
   },
   "On" : {
      "Type" : "Bool",
      "Value" : true
   },
   "Rooms" : {
      "Type" : "Array",
      "Value" : [
         {
            "Type" : "Dictionary",
            "Value" : {
               "Name" : {
                  "Type" : "String",
                  "Value" : "Großer \"Saal\"\n\u0001\u001F)"
                                                 "\x7F"
                                                 R"("
               },
               "Width" : {
                  "Type" : "Float",
                  "Value" : 1
               }
            }
         },
         {
            "Type" : "Dictionary",
            "Value" : {}
         }
      ]
   }
}
)");
}

TEST(TypedJSON, ReadsBackWhatItWrites) {
    constexpr float infinity = std::numeric_limits<float>::infinity();
    // The values are extremes of their kind: 1e-40f is below the smallest normal float, and the
    // infinities have no JSON number of their own.
    const TypedDictionary room{{"Sizes", TypedValue::Array{1u, -1, 1e-40f, infinity, -infinity, false}}};
    const TypedDictionary dictionary{{"", TypedValue::Array{room, TypedValue::Array{room}, "\t\xC3\xA9/\\"}},
                                     {"Bytes", TypedValue::Bytes{0, 255, 10}},
                                     {"Null", String()}};
    const std::string text = TypedDictionaryToJSON(dictionary);
    const auto read = TypedDictionaryFromJSON(text);
    EXPECT_EQ(read, dictionary);
    // A null string comes back as an empty one that is not null. The comparison above still holds,
    // so the two count as equal.
    EXPECT_FALSE(read->GetString("Null")->IsNull());
    // NaN is read back as 0. It has a check of its own because NaN never equals itself.
    EXPECT_EQ(TypedDictionaryFromJSON(TypedDictionaryToJSON({{"a", std::nanf("")}}))->GetFloat("a"), 0.0f);

    // No shorter beginning of the text may pass, not even one that lacks just the last newline.
    // The loop starts at 1 because empty text is a valid empty dictionary.
    for (std::size_t length = 1; length < text.size(); ++length)
        ASSERT_FALSE(TypedDictionaryFromJSON(std::string_view(text).substr(0, length))) << length;
}

TEST(TypedJSON, IsTolerantWhereItCan) {
    EXPECT_EQ(TypedDictionaryFromJSON(""), TypedDictionary());
    EXPECT_EQ(TypedDictionaryFromJSON("{}\n"), TypedDictionary());
    // Comments are skipped, and so is whatever follows the closing brace.
    EXPECT_EQ(TypedDictionaryFromJSON("// a\n{ /* b */ } and more\n"), TypedDictionary());

    const struct {
        const char *type, *value;
        TypedValue expected;
    } cases[] = {
        {"Float", "null", 0.0f},
        {"Float", "1e+9999", std::numeric_limits<float>::infinity()},
        {"Float", "2", 2.0f},
        {"UInt", "3.7", 3u},
        {"Int", "true", 1},
        {"Bool", "0.5", true},
        {"String", "12", "12"},
        {"String", "0.5", "0.5"},
        {"String", "true", "true"},
        {"String", R"("\u00e9\ud83c\udfb5\/")", "é\U0001F3B5/"},
        {"Base64", R"("YQ==")", TypedValue::Bytes{'a'}},
        {"Array", R"([{"Value": 5, "Type": "Int"}, {"Type": "Int"}])", TypedValue::Array{5, 0}},
    };

    for (const auto& c : cases)
        EXPECT_EQ(ReadRecord(c.type, c.value), (TypedDictionary{{"a", c.expected}})) << c.type << c.value;
}

TEST(TypedJSON, RefusesWhatIsNoDocument) {
    // "{}" fails here only for want of the newline. An entry of a dictionary needs both Type and
    // Value, unlike the array item above that does without its Value.
    for (const char* text : {"x", "{}", "[]\n", "1\n", "{\n",
                             R"({"a": 1})"
                             "\n",
                             R"({"a": {"Type": "Float"}})"
                             "\n",
                             R"({"a": {"Value": 1}})"
                             "\n",
                             R"({"a" {}})"
                             "\n",
                             R"({"a": {"Type": "Int", "Value": 1},})"
                             "\n"})
        EXPECT_FALSE(TypedDictionaryFromJSON(text)) << text;

    // Names of types are case-sensitive, array items must be records with a type, and half of a
    // surrogate pair is no character.
    const struct {
        const char *type, *value;
    } cases[] = {
        {"float", "1"},
        {"Array", "{}"},
        {"Array", "[1]"},
        {"Array", "[{}]"},
        {"Dictionary", "[]"},
        {"Int", "-"},
        {"Int", "+1"},
        {"Int", "1e"},
        {"Int", "tru"},
        {"String", R"("\x")"},
        {"String", R"("\ud83c")"},
        {"String", R"("\u12")"},
    };

    for (const auto& c : cases)
        EXPECT_FALSE(ReadRecord(c.type, c.value)) << c.type << c.value;
}

// Damaged text gives an empty optional, but sound JSON whose value does not suit its type throws,
// so callers must be ready for both.
TEST(TypedJSON, ThrowsForValuesThatTheirTypeCannotHold) {
    // 4294967296 and 2147483648 are each one above the largest UInt and Int.
    const struct {
        const char *type, *value;
    } cases[] = {
        {"UInt", "-1"},        {"UInt", "4294967296"}, {"Int", "2147483648"}, {"Int", "1e10"},
        {"Float", "\"loud\""}, {"Bool", "\"true\""},   {"String", "[1]"},     {"Int", "99999999999999999999"},
    };

    for (const auto& c : cases)
        EXPECT_THROW(ReadRecord(c.type, c.value), std::runtime_error) << c.type << c.value;
    // Nesting this deep must end in an exception rather than exhaust the stack. A thousand
    // balanced levels are still read, and then refused because the document is an array.
    EXPECT_THROW(TypedDictionaryFromJSON(std::string(100000, '[')), std::runtime_error);
    EXPECT_FALSE(TypedDictionaryFromJSON(std::string(1000, '[') + std::string(1000, ']') + "\n"));
}

} // namespace
