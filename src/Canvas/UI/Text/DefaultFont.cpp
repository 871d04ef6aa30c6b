/*
 * Gives each DefaultFont value the name that stands for it in properties, and hands the list to a
 * serializer as the enum type "Font".
 */
#include "Canvas/UI/Text/DefaultFont.h"

#include "VyxBase/Property/PropertySerializer.h"

namespace UI {

// A name belongs to the value equal to its position: number 9 is NormalItalic. Nothing checks
// this, so a new font must go to the same place here and in the enum, and the array's length in
// both files must grow with it. Too few names would still compile and leave null pointers at the
// end.
const std::array<const char*, 17> defaultFontNames = {"DEFAULTFONT_NORMAL",
                                                      "DEFAULTFONT_SMALL",
                                                      "DEFAULTFONT_SMALLER",
                                                      "DEFAULTFONT_TINY",
                                                      "DEFAULTFONT_LARGE",
                                                      "DEFAULTFONT_LARGER",
                                                      "DEFAULTFONT_EVEN_LARGER",
                                                      "DEFAULTFONT_HUGE",
                                                      "DEFAULTFONT_SUPER_HUGE",
                                                      "DEFAULTFONT_NORMAL_ITALIC",
                                                      "DEFAULTFONT_NORMAL_BOLD",
                                                      "DEFAULTFONT_LARGER_BOLD",
                                                      "DEFAULTFONT_NORMAL_UNDERLINE",
                                                      "DEFAULTFONT_NARROW",
                                                      "DEFAULTFONT_UNICODE",
                                                      "DEFAULTFONT_UNICODE_ITALIC",
                                                      "DEFAULTFONT_MONOSPACE"};

void RegisterDefaultFontType(Util::PropertySerializer& serializer) {
    serializer.RegisterNamedEnumType<DefaultFont>("Font", defaultFontNames);
}

} // namespace UI
