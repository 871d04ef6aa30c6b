/*
 * Drives a TextField with made-up input, without a window or a server, and looks at its result,
 * its place and its pictures. Keys go through Press, the mouse straight to OnInput. A field gives
 * its result once a key such as Tab or Return has ended it.
 */
#include "Platform/Window/TextField.h"

#include "Platform/Base/Pasteboard.h"

#include <gtest/gtest.h>
#include <support/PictureFile.h>
#include <support/ProjectFolder.h>

#include <cmath>

namespace Platform {
namespace {

using Kind = Input::Kind;

class TextFieldTest : public testing::Test {
protected:
    static void Press(TextField& field, char16_t character, std::uint32_t flags = 0) {
        // Only printable ASCII without modifiers carries text. A command such as Ctrl+X, or a key
        // such as Home, comes with its character alone.
        const bool types = character >= 0x20 && character < 0x7F && flags == 0;
        field.OnInput({.kind = Kind::KeyDown,
                       .flags = flags,
                       .character = character,
                       .text = types ? std::string(1, char(character)) : std::string()});
    }

    const Graphics::Font font{Graphics::Typeface::FromName("sans-serif"), 12};
};

TEST_F(TextFieldTest, EditsItsText) {
    using namespace KeyCharacters;
    constexpr std::uint32_t none = 0, shift = InputFlags::Shift, command = InputFlags::Command;

    // The field begins with all of its text selected, so a lone 5 replaces everything, while a
    // refused z leaves even the selection's text alone. One Backspace removes the ü, which is two
    // bytes long.
    const struct {
        std::vector<std::pair<char16_t, std::uint32_t>> keys;
        std::string result;
    } cases[] = {
        {{{'5', none}}, "5"},
        {{{End, none}, {Backspace, none}, {'!', none}}, "grün bla!"},
        {{{Left, none}, {'-', none}}, "-grün blau"}, // from the selected text to its start
        {{{Home, none}, {Right, none}, {Right, none}, {Right, none}, {Backspace, none}}, "grn blau"},
        {{{Home, none}, {Right, command}, {'-', none}}, "grün- blau"},
        {{{End, none}, {Backspace, command}}, "grün "},
        {{{End, none}, {Left, shift | command}, {'x', command}, {Home, none}, {'v', command}}, "blaugrün "},
        {{{'a', command}, {'c', command}, {Right, none}, {'v', command}}, "grün blaugrün blau"},
        {{{'z', none}, {'q', command}}, "grün blau"}};

    for (const auto& test : cases) {
        TextField field({.text = "grün blau", .refusedCharacters = "z"}, font);
        for (const auto& [character, flags] : test.keys)
            Press(field, character, flags);
        EXPECT_FALSE(field.IsDone());
        Press(field, Tab);
        EXPECT_EQ(field.GetResult(), test.result);
    }
    TextField cancelled({.text = "a"}, font);
    Press(cancelled, 'b');
    Press(cancelled, Escape);
    // Escape leaves the typed text visible in the description, but there is no result.
    EXPECT_EQ(cancelled.Describe().valueText, "b");
    EXPECT_TRUE(cancelled.IsDone());
    EXPECT_EQ(cancelled.GetResult(), std::nullopt);
}

TEST_F(TextFieldTest, StandsCentredAndFollowsTheMouse) {
    TextField field({.text = "one two three four five", .centre = {50, 40}, .width = 61}, font);
    // Half of 61 is 30 in whole numbers, and 50 - 30 is 20.
    EXPECT_EQ(field.GetRect().x, 20);
    EXPECT_EQ(field.GetRect().y, 40 - field.GetRect().height / 2);
    // The double click selects the word, so that the 6 replaces it.
    field.OnInput({.kind = Kind::Down, .at = {40, 5}, .clicks = 2}); // "five", since the end shows
    Press(field, '6');
    const Pixels pixels = field.Paint({});
    TestSupport::WritePicture("long-text", {pixels.data, pixels.width, pixels.height, pixels.stride});
    Press(field, KeyCharacters::Return);
    EXPECT_EQ(field.GetResult(), "one two three four 6");
}

TEST_F(TextFieldTest, ShowsWhatItsFontLacks) {
    const Graphics::Font roboto{
        Graphics::Typeface::FromFile(TestSupport::GetResourcesFolder() + "/UI/fonts/Roboto-Regular.ttf"), 12};
    // Copies the pixels, since the field that they belong to ends with the call.
    const auto getPicture = [&](const std::string& text) {
        TextField field({.text = text}, roboto);
        const Pixels pixels = field.Paint({});
        TestSupport::WritePicture("other-font", {pixels.data, pixels.width, pixels.height, pixels.stride});
        return std::vector(pixels.data, pixels.data + pixels.stride * pixels.height);
    };
    EXPECT_NE(getPicture("한국어"), getPicture("국어한")); // boxes for missing characters would look alike

    const std::string text = "Saal 한국어";
    // The last syllable takes three bytes in UTF-8, so this is the byte offset before it.
    const std::size_t place = text.size() - 3;
    TextField field({.text = text}, roboto);
    // Measured with the font that ForText gives for this text, since Roboto has no widths for
    // Korean. The click then falls between the two last syllables, where the hyphen must appear.
    const float end = roboto.ForText(text).MeasureText(text.substr(0, place));
    constexpr int padding = 6;
    field.OnInput({.kind = Kind::Down, .at = {padding + int(std::lround(end)), 5}, .clicks = 1});
    Press(field, '-');
    Press(field, KeyCharacters::Return);
    EXPECT_EQ(field.GetResult(), "Saal 한국-어");
}

} // namespace
} // namespace Platform
