/*
 * Checks how a palette is written to settings, read back, removed and exported as code. Each entry
 * is a value in the Palette group whose key starts with its kind, and CustomPaletteEnable decides
 * whether Load takes them at all. The settings are real and outlast a test, so the fixture clears
 * the group before and after.
 */
#include "Canvas/UI/Design/PaletteStore.h"

#include "Canvas/UI/Palette.h"
#include "VyxBase/Util/ConfigFile.h"

#include <gtest/gtest.h>

namespace UI {

namespace {

class PaletteStoreTest : public testing::Test {
protected:
    PaletteStoreTest() { Forget(); }

    ~PaletteStoreTest() override { Forget(); }

    // Clears the whole group and not just what PaletteStore::Remove knows, since some tests add
    // keys that Remove leaves alone. The names come without their group, which is therefore put in
    // front again.
    void Forget() {
        for (const String& name : settings.GetValueNames("Palette"))
            settings.Remove(String("Palette/") + name);
    }

    Util::ConfigFile settings{"PaletteStoreTest"};
    Palette palette;
};

} // namespace

TEST_F(PaletteStoreTest, SavesAndLoadsAllKinds) {
    palette.colors = {{"Ground", 0xFF102030}, {"Glass", 0x80A0B0C0}};
    palette.alphas = {{"Shade", 200}};
    palette.switches = {{"Flat", true}};
    palette.integers = {{"Margin", -7}};
    PaletteStore::Save(palette, settings);
    EXPECT_EQ(settings.GetString("Palette/Color.Ground", ""), "#102030");
    // The alpha follows as two hex digits after a dot, and only when the colour is not opaque:
    // 0x80A0B0C0 becomes #A0B0C0.80.
    EXPECT_EQ(settings.GetString("Palette/Color.Glass", ""), "#A0B0C0.80");

    Palette loaded;
    loaded.colors = {{"Ground", 0}, {"Other", 1}};
    // Load merges: Ground is overwritten, Glass is added and Other stays.
    PaletteStore::Load(loaded, settings);
    EXPECT_EQ(loaded.colors,
              (std::map<String, std::uint32_t>{{"Glass", 0x80A0B0C0}, {"Ground", 0xFF102030}, {"Other", 1}}));
    EXPECT_EQ(loaded.alphas, palette.alphas);
    EXPECT_EQ(loaded.switches, palette.switches);
    EXPECT_EQ(loaded.integers, palette.integers);
}

TEST_F(PaletteStoreTest, LeavesOutWhatItDoesNotKnow) {
    // Eight digits are not a colour in this format, and the lower-case prefix in the next line is
    // not the one for colours. The third entry is well-formed and is the only one taken.
    settings.SetString("Palette/Color.Wrong", "#11223344");
    settings.SetString("Palette/color.Lower", "#112233");
    settings.SetString("Palette/Color.", "#112233");
    settings.SetBool("Palette/CustomPaletteEnable", false);
    PaletteStore::Load(palette, settings);
    EXPECT_TRUE(palette.colors.empty());
    settings.SetBool("Palette/CustomPaletteEnable", true);
    PaletteStore::Load(palette, settings);
    EXPECT_EQ(palette.colors, (std::map<String, std::uint32_t>{{"", 0xFF112233}}));
    // The enabling value lies in the same group and must not be mistaken for a switch of the
    // palette.
    EXPECT_TRUE(palette.switches.empty());
}

TEST_F(PaletteStoreTest, RemovesOnlyItsOwnValues) {
    palette.colors = {{"Ground", 0xFF102030}};
    PaletteStore::Save(palette, settings);
    settings.SetInt("Palette/int.Other", 3);
    PaletteStore::Remove(settings);
    // The default passed here is true, so false shows that Remove stores the switch as off instead
    // of deleting it.
    EXPECT_FALSE(settings.GetBool("Palette/CustomPaletteEnable", true));
    EXPECT_EQ(settings.GetString("Palette/Color.Ground", "none"), "none");
    EXPECT_EQ(settings.GetInt("Palette/int.Other", 0), 3);
}

TEST_F(PaletteStoreTest, WritesCode) {
    // The parts are written in hex with two digits, hence 0x0B, while the alpha 0x80 appears as
    // the decimal 128.
    palette.colors = {{"Glass", 0x80A00BC0}};
    palette.alphas = {{"Shade", 200}};
    palette.switches = {{"Flat", true}};
    palette.integers = {{"Margin", -7}};
    const std::string line = "\t//- " + std::string(73, '-') + ";\n";
    EXPECT_EQ(PaletteStore::ExportAsCode(palette).GetBytes(),
              line + "\t//\tBegin pasted code from palette editor\n" + line +
                  "\t// Colors\n\tSetColor( \"Glass\", MakePixel(0xA0,0x0B,0xC0,128) );\n\t\n"
                  "\t// Alphas\n\tSetAlpha( \"Shade\", 200 );\n\t\n"
                  "\t// Bools\n\tSetBool( \"Flat\", true );\n\t\n"
                  "\t// Ints\n\tSetInt( \"Margin\", -7 );\n\t\n" +
                  line + "\t//\tEnd pasted code from palette editor\n" + line);
}

} // namespace UI
