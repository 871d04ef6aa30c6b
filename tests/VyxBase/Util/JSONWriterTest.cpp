// The layout of arrays of plain values.
#include "VyxBase/Util/JSONWriter.h"

#include "VyxBase/Util/JSONReader.h"

#include <gtest/gtest.h>

namespace {

// The parsed result is dereferenced unchecked, so the text must be valid JSON.
std::string Restyle(std::string_view text) { return Util::WriteStyledJSON(*Util::ParseJSON(text)); }

TEST(JSONWriter, PutsShortArraysOnOneLine) {
    EXPECT_EQ(Restyle("null"), "null\n");
    EXPECT_EQ(Restyle("[1,-2.5,\"x\",null,[],{}]"), "[ 1, -2.5, \"x\", null, [], {} ]\n");
    // Keys come out sorted, and an array that holds a non-empty array is spread over several
    // lines.
    EXPECT_EQ(Restyle("{\"b\":[1],\"a\":[[1]]}"),
              "{\n   \"a\" : [\n      [ 1 ]\n   ],\n   \"b\" : [ 1 ]\n}\n");

    // With 67 letters the line has 3 + 67 + 3 = 73 characters and stays whole; one more letter
    // makes 74 and breaks it.
    const std::string fits = "[ \"" + std::string(67, 'x') + "\" ]\n";
    EXPECT_EQ(Restyle(fits), fits);
    const std::string element = "\"" + std::string(68, 'x') + "\"";
    EXPECT_EQ(Restyle("[" + element + "]"), "[\n   " + element + "\n]\n");
}

} // namespace
