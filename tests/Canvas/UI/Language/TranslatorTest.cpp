/*
 * Checks how a text finds its translation and how a language code becomes an index. The text is
 * looked up as it stands or with its one number replaced by %1, joined to its context by a bar,
 * and comes back unchanged when the table has no row for it.
 */
#include "Canvas/UI/Language/Translator.h"

#include <gtest/gtest.h>

namespace {

using namespace Language;

TEST(TranslatorTest, GeneralisesOneNumberAndFallsBackToTheText) {
    Translator translator;
    EXPECT_EQ(translator.GetLocalizedString("Band 1\nGain", "EQ"), "Band 1\nGain");
    // The strings of a row follow the order of LanguageIndex, with Japanese second and German
    // third. The row "Size" ends before German.
    translator.table = {{"Band %1 Gain", {"Band %1 Gain", "", "Pegel\\nBand %1"}},
                        {"Take 5", {"", "", "%1 Fünf"}},
                        {"Two\\nLines|Help", {"", "", "Zwei\nZeilen"}},
                        {"Gain|EQ %1", {"", "", "Pegel %1"}},
                        {"Size", {"Size", "サイズ"}}};
    translator.language = LanguageIndex::German;

    struct Case {
        const char* text;
        const char* context;
        const char* translation;
    };

    // "Band 12 Gain" is found as "Band %1 Gain"; 12 then replaces %1 and the written \n becomes a
    // line break. "Take 5" has a row of its own, so its %1 stays.
    for (const auto& [text, context, translation] : {
             Case{"Band 12 Gain", "", "Pegel\nBand 12"},
             Case{"Band 1 Gain 2", "", "Band 1 Gain 2"},
             Case{"Take 5", "", "%1 Fünf"},
             Case{"Take 6", "", "Take 6"},
             Case{"Two\nLines", "Help", "Zwei\nZeilen"},
             Case{"Two\nLines", "", "Two\nLines"},
             Case{"Gain", "EQ 7", "Pegel 7"},
             Case{"Size", "", "Size"},
         })
        EXPECT_EQ(translator.GetLocalizedString(text, context), translation);
    translator.language = LanguageIndex::Japanese;
    EXPECT_EQ(translator.GetLocalizedString("Size"), "サイズ");
    // An empty entry in a row that exists is returned as it is, unlike a missing row.
    EXPECT_EQ(translator.GetLocalizedString("Band 1 Gain"), "");
}

TEST(TranslatorTest, KnowsLanguagesByTheirCodes) {
    for (const auto& [code, index] : {std::pair("DE", LanguageIndex::German),
                                      {"ko", LanguageIndex::Korean},
                                      {"de-DE", LanguageIndex::None},
                                      {"", LanguageIndex::None}})
        EXPECT_EQ(GetLanguageIndex(code), index);
}

} // namespace
