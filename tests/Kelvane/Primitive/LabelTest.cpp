/*
 * Checks how a label shortens text that is too wide, and when it resizes itself. The first test
 * uses a fixed-pitch font, so that widths can be given in letters.
 */
#include "Kelvane/Primitive/Label.h"

#include <gtest/gtest.h>

namespace Kelvane::Primitive {

namespace {

Typeface GetFixedPitch() {
    Typeface typeface;
    typeface.families = {GenericFamily::Monospace};
    return typeface;
}

TEST(PrimitiveLabelTest, ShortensWhatDoesNotFit) {
    const auto label = MakeView<Label>();
    label->SetFont(GetFixedPitch());
    label->SetText("abcd\u00e9f");
    // Six letters, though the accented one takes two bytes in UTF-8; a cut has to fall between
    // characters.
    const float whole = label->MeasureContent().width, letter = whole / 6;
    EXPECT_EQ(label->GetShownText(letter), "abcd\u00e9f");

    const struct {
        TextTruncationMode mode;
        float letters;
        const char* drawn;
    } cases[] = {
        {TextTruncationMode::EllipsizeEnd, 4.5f, "abc\u2026"},
        {TextTruncationMode::EllipsizeBeginning, 4.5f, "\u2026d\u00e9f"},
        {TextTruncationMode::EllipsizeCenter, 4.5f, "ab\u2026f"},
        {TextTruncationMode::EllipsizeEnd, 7, "abcd\u00e9f"},
        {TextTruncationMode::EllipsizeEnd, 1.5f, "\u2026"},
        {TextTruncationMode::EllipsizeEnd, 0.5f, ""},
    };

    // In 4.5 letters the ellipsis takes one and leaves room for three; at the centre, two of them
    // go before it and one after. In 0.5 not even the ellipsis fits, so the text is empty.
    for (const auto& [mode, letters, drawn] : cases) {
        label->SetTruncationMode(mode);
        EXPECT_EQ(label->GetShownText(letter * letters), drawn) << letters;
    }
}

TEST(PrimitiveLabelTest, TakesTheSizeOfItsTextOutsideAParent) {
    const auto label = MakeView<Label>(Rect{10, 20, 100, 100});
    label->SetText("Room");
    // The new text alone leaves the frame as it is. The new font then fits it to the text and
    // keeps its corner.
    EXPECT_EQ(label->GetFrame().width, 100);
    label->SetFont(GetFixedPitch());
    EXPECT_EQ(label->GetFrame(), Rect::At({10, 20}, label->MeasureContent()));
}

} // namespace

} // namespace Kelvane::Primitive
