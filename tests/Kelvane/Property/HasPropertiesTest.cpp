/*
 * Checks how properties declared as types are registered with an object, set, reported and styled.
 * Thing takes its properties from two HasProperties bases and hears of changes in two ways:
 * through its didSet member for Length, and through the static Changed of Weight. Its public
 * fields record these calls for the tests.
 */
#include "Kelvane/Property/HasProperties.h"

#include "Kelvane/Property/NumberTypes.h"
#include "Kelvane/Property/TextTypes.h"
#include "VyxBase/Property/StyleSheet.h"

#include <gtest/gtest.h>

namespace Kelvane {

namespace {

struct Length : PropertyDefinition<Length, FloatPropertyType, "Length"> {
    static Parsed<float> Default() { return {2, {}}; }
};

struct Caption : PropertyDefinition<Caption, StringPropertyType, "Caption"> {};

struct Weight : PropertyDefinition<Weight, OptionalProperty<FloatPropertyType>, "Weight"> {
    template <typename Owner>
    static void Changed(Owner& owner, const std::optional<float>& value) {
        owner.weight = value;
    }
};

// Names a property that is there already.
struct OtherLength : PropertyDefinition<OtherLength, StringPropertyType, "Length"> {};

// HasPropertiesBase is listed first, so it is built before the two bases that are given *this.
// These follow in order, so the name Length belongs to the float property by the time OtherLength
// comes.
class Thing : public HasPropertiesBase,
              public HasProperties<Thing, PropertyList<Length, Caption, Weight>>,
              public HasProperties<Thing, PropertyList<OtherLength>> {
public:
    Thing()
        : HasProperties<Thing, PropertyList<Length, Caption, Weight>>(*this),
          HasProperties<Thing, PropertyList<OtherLength>>(*this) {}

    void didSet(Length) { heard.push_back(GetProperty<Length>(*this)); }

    // Built after the bases, so a default reported from a base's constructor would arrive before
    // this vector exists.
    std::vector<float> heard;
    std::optional<float> weight;
};

TEST(HasPropertiesTest, AddsTheLastPropertyFirstAndHearsOfNoDefault) {
    Thing thing;
    std::vector<std::string> names;
    for (const auto& property : thing.GetPropertyHolder().GetProperties())
        names.push_back(property.name.GetBytes());
    EXPECT_EQ(names, (std::vector<std::string>{"Class", "Weight", "Caption", "Length"}));
    EXPECT_EQ(GetProperty<Length>(thing), 2);
    EXPECT_TRUE(thing.heard.empty());
}

TEST(HasPropertiesTest, HearsOfEveryChangeOfTheRightType) {
    Thing thing;
    EXPECT_TRUE(SetProperty<Length>(thing, 5));
    // The same value is reported again; being equal to the old one doesn't silence it.
    EXPECT_TRUE(SetProperty<Length>(thing, 5));
    // Length holds a float, so setting it as a string is refused and nothing is heard.
    EXPECT_FALSE(SetProperty<OtherLength>(thing, "long"));
    EXPECT_EQ(thing.heard, (std::vector<float>{5, 5}));
    SetProperty<Weight>(thing, 3);
    EXPECT_EQ(thing.weight, 3);
}

TEST(HasPropertiesTest, FollowsTheStyleSheetUntilSet) {
    Util::PropertySerializer serializer;
    // The sheet names its types as text, so the serializer has to know them before the sheet is
    // loaded.
    PropertyTypes::InstallInto(serializer);
    const auto sheet = std::make_shared<Util::StyleSheet>();
    ASSERT_TRUE(sheet->LoadFromJSON(R"({"Classes": [{"ClassName": "Big", "Properties": [
        {"PropertyName": "Length", "PropertyType": "Float", "Value": "9"},
        {"PropertyName": "Weight", "PropertyType": "Optional: Float", "Value": "nullopt"}]}]})",
                                    &serializer));
    Thing thing, own;
    // A value set on the object wins over the sheet: own keeps 4, while thing takes 9.
    SetProperty<Length>(own, 4);
    for (Thing* styled : {&thing, &own}) {
        // The field is empty from the start, so it is filled by hand to make the sheet's nullopt
        // visible as a call of Changed.
        styled->weight = 1;
        styled->GetPropertyHolder().AddClass("Big");
        styled->SetStyleSheet(sheet);
        EXPECT_EQ(styled->weight, std::nullopt);
    }
    EXPECT_EQ(GetProperty<Length>(thing), 9);
    EXPECT_EQ(GetProperty<Length>(own), 4);
}

} // namespace

} // namespace Kelvane
