// The named properties of a hierarchy browser.
#pragma once

#include "Kelvane/Audio/HierarchyBrowser/HierarchyPropertyTypes.h"
#include "Kelvane/Property/ColorType.h"
#include "Kelvane/Property/FontType.h"
#include "Kelvane/Property/HasProperties.h"
#include "Kelvane/Property/NumberTypes.h"
#include "Kelvane/Property/TextTypes.h"

namespace KelvaneAudio {

// The definitions here take the browser only by reference, and the bodies merely pass that
// reference on, so a declaration is enough and the class need not be included.
class HierarchyBrowser;

namespace HierarchyBrowserProperties {

using Kelvane::Color;
using Kelvane::PropertyText;

// Second bases of properties whose changes rebuild the header or the list.
struct HeaderProperty {
    // Properties inherit this as a static member, so it is found by name at compile time. A
    // property with this base must not get a second Changed from its other base, or the name would
    // be ambiguous.
    static void Changed(HierarchyBrowser& browser);
};

// Separate from HeaderProperty, so that a change to the list leaves the header alone and the
// reverse.
struct ItemProperty {
    static void Changed(HierarchyBrowser& browser);
};

// A new font shows with the next change of the path or the selection.
template <typename P, PropertyText name, int size, bool bold = false, bool italic = false>
struct Font : Kelvane::PropertyDefinition<P, Kelvane::FontPropertyType, name> {
    // Size, weight and slant come from the template arguments, and the rest of the typeface keeps
    // its own initial values. The arguments 12, false, true give size 12, not bold, italic.
    static Kelvane::Parsed<Kelvane::Typeface> Default() {
        Kelvane::Typeface font;
        font.size = size;
        font.bold = bold;
        font.style = italic;
        return {font, {}};
    }
};

// Red, green and blue come first, on a scale from 0 to 1. These must stay constexpr because they
// are passed as template arguments below.
inline constexpr Color White{1, 1, 1, 1}, LightGrey{0.75f, 0.75f, 0.75f, 1}, Grey{0.5f, 0.5f, 0.5f, 1},
    DarkGrey{0.25f, 0.25f, 0.25f, 1}, Blue{0, 0, 1, 1}, Red{1, 0, 0, 1};

// Type decides whether the value may be empty. The default colour is converted to that type's
// value, so one template serves plain and optional colours.
template <typename P, PropertyText name, Color color, typename Type = Kelvane::ColorPropertyType>
struct PlainColor : Kelvane::PropertyDefinition<P, Type, name> {
    static Kelvane::Parsed<typename Type::Value> Default() { return {color, {}}; }
};

// Without a colour there is no border or background, and text is white.
template <typename P, PropertyText name, Color color>
using OptionalColor = PlainColor<P, name, color, Kelvane::OptionalProperty<Kelvane::ColorPropertyType>>;

// The template argument is a whole number, which Default turns into a float: 15 becomes 15.0. A
// fractional argument such as 7.5 would not compile.
template <typename P, PropertyText name, int length>
struct Length : Kelvane::PropertyDefinition<P, Kelvane::FloatPropertyType, name> {
    static Kelvane::Parsed<float> Default() { return {static_cast<float>(length), {}}; }
};

// What is shown.
struct HierarchyProvider
    : Kelvane::PropertyDefinition<HierarchyProvider, HierarchyProviderPropertyType, "HierarchyProvider"> {
    // Unlike the fonts, colours and lengths, this definition gives no Default of its own.
    static void Changed(HierarchyBrowser& browser);
};

// The value is a shared pointer and keeps the delegate alive, whereas the provider above is a raw
// pointer and keeps nothing alive.
struct SelectionDelegate
    : Kelvane::PropertyDefinition<SelectionDelegate, HierarchySelectionDelegatePropertyType,
                                  "SelectionDelegate"> {
    static void Changed(HierarchyBrowser& browser);
};

struct RootFolderName
    : Kelvane::PropertyDefinition<RootFolderName, Kelvane::StringPropertyType, "RootFolderName">,
      HeaderProperty {
    static Kelvane::Parsed<std::string> Default() { return {"Root", {}}; }
};

// How it looks.
struct HeaderFont : Font<HeaderFont, "HierarchyBrowserHeaderFont", 10> {};

// Has the same size as HeaderFont and differs from it only in weight.
struct CurrentHeaderFont : Font<CurrentHeaderFont, "HierarchyBrowserCurrentDirectoryHeaderFont", 10, true> {};

struct MenuFont : Font<MenuFont, "HierarchyMenuFont", 12> {};

// The false for bold has to be spelled out to reach the italic argument after it.
struct MenuFontItalic : Font<MenuFontItalic, "HierarchyMenuFontItalic", 12, false, true> {};

// Starts with a grey border; only an explicitly empty value takes the border away.
struct PaneBorderColor : OptionalColor<PaneBorderColor, "PaneBorderColor", Grey> {
    static void Changed(HierarchyBrowser& browser);
};

struct ButtonHoverColor : OptionalColor<ButtonHoverColor, "HierarchyButtonHoverColor", Grey>, ItemProperty {};

struct ButtonSelectedColor : OptionalColor<ButtonSelectedColor, "HierarchyButtonSelectedColor", Blue>,
                             ItemProperty {};

struct ButtonModifiedColor : OptionalColor<ButtonModifiedColor, "HierarchyButtonModifiedColor", Red>,
                             ItemProperty {};

// The default equals the white used when there is no colour, so clearing this property looks the
// same as never setting it.
struct ButtonTextColor : OptionalColor<ButtonTextColor, "HierarchyButtonTextColor", White>, ItemProperty {};

// The header colours are plain ones, so they can't be cleared as the button colours can.
struct HeaderUnselectedColor : PlainColor<HeaderUnselectedColor, "HeaderButtonUnselectedColor", LightGrey>,
                               HeaderProperty {};

struct HeaderHoverColor : PlainColor<HeaderHoverColor, "HeaderButtonHoverColor", White>, HeaderProperty {};

struct HeaderSelectedColor : PlainColor<HeaderSelectedColor, "HeaderButtonSelectedColor", Blue>,
                             HeaderProperty {};

// Heights and margins in points.
struct HeaderHeight : Length<HeaderHeight, "HeaderHeight", 15> {
    // Also runs for both header margins, so it must cope with a change of any of the three
    // lengths.
    static void Changed(HierarchyBrowser& browser);
};

struct ItemHeight : Length<ItemHeight, "ItemHeight", 18>, ItemProperty {};

struct HeaderTopMargin : Length<HeaderTopMargin, "HeaderTopMargin", 11> {
    static void Changed(HierarchyBrowser& browser) { HeaderHeight::Changed(browser); }
};

struct HeaderBottomMargin : Length<HeaderBottomMargin, "HeaderBottomMargin", 7> {
    static void Changed(HierarchyBrowser& browser) { HeaderHeight::Changed(browser); }
};

struct ScrollBarColor : PlainColor<ScrollBarColor, "ScrollBarColor", DarkGrey> {
    static void Changed(HierarchyBrowser& browser);
};

using All = Kelvane::PropertyList<HierarchyProvider, SelectionDelegate, RootFolderName, HeaderFont,
                                  CurrentHeaderFont, MenuFont, MenuFontItalic, PaneBorderColor,
                                  ButtonHoverColor, ButtonSelectedColor, ButtonModifiedColor, ButtonTextColor,
                                  HeaderUnselectedColor, HeaderHoverColor, HeaderSelectedColor, HeaderHeight,
                                  ItemHeight, HeaderTopMargin, HeaderBottomMargin, ScrollBarColor>;

} // namespace HierarchyBrowserProperties

} // namespace KelvaneAudio
