/*
 * Pins down the text form of presets: the exact characters written, what reads back as the same
 * dictionary, and what is refused. Both tests use one serializer, through a helper that turns text
 * into the bytes it expects.
 */
#include "Presets/Preset/Serializer.h"

#include <gtest/gtest.h>

namespace Scrivane::Preset {

namespace {

using Util::TypedDictionary;

const auto serializer = MakeSerializer();

std::optional<TypedDictionary> Deserialize(std::string_view text) {
    return serializer.deserialize(std::vector<std::uint8_t>(text.begin(), text.end()));
}

TEST(PresetSerializer, WritesExactlyThisText) {
    // The version is given first but written last. Each value carries its type, so that Int 0 and
    // Float 0.5 come back as what they were.
    const TypedDictionary preset{
        {"version", 0}, {"data", TypedDictionary{{"dsp.Reverb.Size", 0.5f}, {"dsp.Reverb.Type", "Häll"}}}};
    const std::string text = R"({
   "data" : {
      "Type" : "Dictionary",
      "Value" : {
         "dsp.Reverb.Size" : {
            "Type" : "Float",
            "Value" : 0.5
         },
         "dsp.Reverb.Type" : {
            "Type" : "String",
            "Value" : "Häll"
         }
      }
   },
   "version" : {
      "Type" : "Int",
      "Value" : 0
   }
}
)";
    const auto bytes = serializer.serialize(preset);
    EXPECT_EQ(std::string(bytes.begin(), bytes.end()), text);
    EXPECT_EQ(Deserialize(text), preset);
    EXPECT_EQ(Deserialize(""), TypedDictionary());
    EXPECT_EQ(Deserialize(text.substr(0, text.size() - 1)), preset); // without the line feed
    // Every shorter beginning of the text has to be refused, as after an interrupted write. Length
    // 0 is left out because empty input reads as an empty dictionary.
    for (std::size_t length = 1; length < text.size() - 1; ++length)
        EXPECT_FALSE(Deserialize(text.substr(0, length))) << length;
}

TEST(PresetSerializer, RefusesDamagedFiles) {
    // In turn: no object at the top, a value without a type, an unknown type, a negative UInt, and
    // nesting so deep that a recursive parser could run out of stack.
    for (const std::string& text :
         {std::string("[]\n"), std::string("{\"a\" : 1}\n"),
          std::string(R"({"a" : {"Type" : "Double", "Value" : 1}})") + "\n",
          std::string(R"({"a" : {"Type" : "UInt", "Value" : -1}})") + "\n", std::string(100'000, '[')})
        EXPECT_FALSE(Deserialize(text)) << text.substr(0, 50);
}

} // namespace

} // namespace Scrivane::Preset
