/*
 * Checks how texts from a layout become property values and how they are written back. Read
 * applies a text to the holder and returns a PropertyChange, which holds back the announcement
 * until it is released; Write gives the text that would be saved. Texts of the form $react(path)
 * bind a property to a reporter found in the context object, and later tests end the reporter, the
 * binding or the holder in various orders. The fixture inherits its holder, serializer and change
 * counter from StyledHolder.
 */
#include "Controller/EnumParam.h"
#include "Controller/FloatParamMemory.h"
#include "Controller/KeyValueCodingMap.h"
#include "VyxBase/Property/StyledHolder.h"

#include <gtest/gtest.h>

namespace Util {

namespace {

class PropertySerializerTest : public testing::Test, protected StyledHolder {
protected:
    PropertySerializerTest() {
        // The order matters: "Class" comes first, so Gain has the creation index 2 that a test
        // expects.
        holder->AddProperty<float>("Gain", "Float", 0);
        holder->AddProperty<int>("Size", "Int", 0);
        holder->AddProperty<String>("alpha", "String", "");
        CountChanges("Gain");
        context.emplace("gain", Controller::KVCAny(static_cast<Controller::KVCObject*>(&gain)));
        // The serializer refers to this very map, so entries that a test adds later are found,
        // too.
        serializer.SetContextObject<Controller::KeyValueCoding*>(&context);
    }

    PropertyChange Read(const char* property, const char* type, const char* text) {
        return serializer.DeserializeProperty(*holder, property, type, text);
    }

    // Gives "-" if there is nothing to write. The property has to exist, as the result of find is
    // used unchecked.
    std::string Write(const char* property) {
        const auto text = serializer.SerializeProperty(*holder->GetProperties().find(property));
        return text ? text->text.GetBytes() : "-";
    }

    // Both are destroyed before the inherited holder, so a binding left at the end of a test loses
    // its reporter first.
    Controller::FloatParamMemory gain{"", 1, {0, 10}};
    Controller::KeyValueCodingMap context;
};

TEST_F(PropertySerializerTest, TheFirstRegistrationOfANameStays) {
    EXPECT_FALSE(serializer.RegisterType<float>("Int", serializeFloat, deserializeFloat));
    EXPECT_EQ(serializer.SerializeValue("Int", 5, {}), String("5"));
    // The value has to be of exactly the registered type; an unsigned is not taken for an int.
    // Type names are case-sensitive as well.
    EXPECT_FALSE(serializer.SerializeValue("Int", 5u, {}));
    EXPECT_FALSE(serializer.SerializeValue("int", 5, {}));
    EXPECT_FALSE(serializer.DeserializeValue("Int", "x"));

    PropertySerializer::AdvancedTypeRegistrationInfo needsObject;
    // No context object of this type has been set, which is reported by an exception and not by an
    // empty result.
    needsObject.contextType = typeid(char);
    serializer.AddTypeRegistration("Object", needsObject);
    EXPECT_THROW(serializer.DeserializeValue("Object", ""), std::out_of_range);
}

TEST_F(PropertySerializerTest, EnumerationsAreTheirNames) {
    enum class Side { Left, Center, Right };
    // The position is the value, so the names have to be in the order of the enumerators.
    const char* const names[] = {"Left", "Center", "Right"};
    ASSERT_TRUE(serializer.RegisterNamedEnumType<Side>("Side", names));
    // Reading ignores case but not blanks, and writing gives the registered spelling.
    const auto result = serializer.DeserializeValue("Side", "CENTER");
    ASSERT_TRUE(result);
    EXPECT_EQ(std::any_cast<Side>(result->value), Side::Center);
    EXPECT_EQ(serializer.SerializeValue("Side", Side::Center, {}), String("Center"));
    EXPECT_FALSE(serializer.DeserializeValue("Side", " Center"));
    // One past the last name, so there is no text for it.
    EXPECT_FALSE(serializer.SerializeValue("Side", Side(3), {}));
    EXPECT_EQ(std::get<PropertySerializer::DesignAidEnumInfo>(
                  serializer.FindTypeRegistration("Side")->designAidInfo)
                  .names,
              (std::vector<std::string>{"Left", "Center", "Right"}));
}

TEST_F(PropertySerializerTest, ClassListsLoseSuperfluousBlanks) {
    const auto result = serializer.DeserializeValue("Class", "  a \t b  ");
    ASSERT_TRUE(result);
    EXPECT_EQ(serializer.SerializeValue("Class", result->value, {}), String("a b"));
    EXPECT_EQ(serializer.SerializeValue("Class", ClassList({String("a"), String("b")}), {}), String("a b"));
}

TEST_F(PropertySerializerTest, ATextIsAppliedSilentlyAndAnnouncedLater) {
    EXPECT_FALSE(Read("Gain", "float", "2"));
    EXPECT_FALSE(Read("None", "Float", "2"));
    // The whole text has to be a number. A failed change has the highest index, may be released
    // without effect, and leaves nothing to be written.
    auto failed = Read("Gain", "Float", "2 dB");
    EXPECT_EQ(failed.GetCreationIndex(), ~0u);
    failed.Release();
    EXPECT_TRUE(serializer.SerializeProperties(*holder).empty());

    // The value is in place at once, but observers hear of it only at the first Release; the
    // second does nothing.
    auto change = Read("Gain", "Float", "2");
    EXPECT_EQ(change.GetCreationIndex(), 2u);
    EXPECT_EQ(holder->GetProperty<float>("Gain"), 2);
    EXPECT_EQ(changes, 0);
    change.Release();
    change.Release();
    EXPECT_EQ(changes, 1);

    // What a layout has set is written, sorted by name.
    EXPECT_TRUE(Read("alpha", "String", " a,\"b "));
    EXPECT_TRUE(Read("Size", "Int", "7"));
    // A stored text is written in place of the value, here var(Big) and not 7.
    holder->GetProperties().find("Size")->storedText = "var(Big)";
    std::string written;
    for (const auto& [name, type, text] : serializer.SerializeProperties(*holder))
        written += name.GetBytes() + "=" + text.GetBytes() + ";";
    // Capitals sort before small letters, so alpha comes last; its blanks, comma and quote are
    // kept as they are.
    EXPECT_EQ(written, "Gain=2.000000;Size=var(Big);alpha= a,\"b ;");

    change = Read("Gain", "Float", "3");
    // The pending change has to keep the signal alive, since it is released after the holder has
    // gone.
    holder.reset();
    change.Release();
    EXPECT_EQ(changes, 2) << "the observers live on";
}

TEST_F(PropertySerializerTest, APropertyFollowsAReporter) {
    ASSERT_FALSE(Read("Size", "Int", "$react(gain)")) << "another type";
    EXPECT_FALSE(holder->GetProperties().find("Size")->setExplicitly);
    EXPECT_FALSE(Read("Gain", "Float", "$react()"));
    // The blank counts as part of the path, which is then not found.
    EXPECT_FALSE(Read("Gain", "Float", "$react( gain)"));
    // The same parameter under a second name, this time as a plain reporter; both kinds can be
    // bound.
    context.emplace("reporter", static_cast<Controller::ValueReporter<float>*>(&gain));
    for (const auto* text : {"$react(gain)", "$react(reporter)"}) {
        ASSERT_TRUE(Read("Gain", "Float", text));
        // Goes from 1 to 2 in the first round and to 3 in the second. What is written remains the
        // binding, not the number.
        gain.Set(gain.GetValue() + 1);
        EXPECT_EQ(holder->GetProperty<float>("Gain"), gain.GetValue());
        EXPECT_EQ(Write("Gain"), text);
    }
    // A value from the program lasts until the next change.
    holder->SetProperty<float>("Gain", 9);
    gain.Set(4);
    EXPECT_EQ(holder->GetProperty<float>("Gain"), 4);

    // A plain text ends the binding, though the live value stays as it was.
    ASSERT_TRUE(Read("Gain", "Float", "8"));
    gain.Set(5);
    EXPECT_EQ(holder->GetProperty<float>("Gain"), 4);
    // The layout's text is kept apart from the live value, so 8 is written while the property
    // still has 4.
    EXPECT_EQ(Write("Gain"), "8.000000");
}

TEST_F(PropertySerializerTest, ABindingBearsTheEndOfAllWhoShareIt) {
    auto reporter = std::make_unique<Controller::FloatParamMemory>("", 1, value_range<float>{0, 10});
    context.emplace("short", static_cast<Controller::ValueReporter<float>*>(reporter.get()));
    ASSERT_TRUE(Read("Gain", "Float", "$react(short)"));
    // The property keeps the reporter's last value and its binding text. The context still holds
    // the pointer, so "short" must not be looked up again.
    reporter.reset();
    EXPECT_EQ(holder->GetProperty<float>("Gain"), 1);
    EXPECT_EQ(Write("Gain"), "$react(short)");

    // The change that a binding makes may end it.
    ASSERT_TRUE(Read("Gain", "Float", "$react(gain)"));
    // The plain text replaces the binding while the binding is still delivering its change.
    holder->GetPropertyChangedSignal("Gain").Connect(tracker, [this] { Read("Gain", "Float", "1"); });
    gain.Set(2);

    // A copy of the binding's data outlives the holder.
    ASSERT_TRUE(Read("Gain", "Float", "$react(gain)"));
    // Shares the binding's data, which thus still exists when the holder is destroyed inside the
    // next change.
    const std::any copy = holder->GetProperties().find("Gain")->bindingData;
    holder->GetPropertyChangedSignal("Gain").Connect(tracker, [this] { holder.reset(); });
    gain.Set(3);
    EXPECT_FALSE(holder);
    // Nothing is left to compare; the call only has to return with the holder gone.
    gain.Set(4);
}

TEST_F(PropertySerializerTest, EditorsOfferOnlyFittingKeyPaths) {
    holder->AddProperty<String>("Path", "KeyPath", "");
    const auto found = context.ValueForKeyPath("gain");
    // Nothing fits as long as no required type has been named.
    EXPECT_FALSE(holder->IsKeyPathValueAccepted(found, "Path"));
    holder->SetPropertyRequiredValueType<Controller::FloatParam>("Path");
    // Required types add up, and one match is enough: the parameter is no EnumParam but is still
    // accepted.
    holder->SetPropertyRequiredValueType<Controller::EnumParam>("Path");
    EXPECT_TRUE(holder->IsKeyPathValueAccepted(found, "Path"));
    EXPECT_FALSE(holder->IsKeyPathValueAccepted({}, "Path"));
    EXPECT_TRUE(serializer.FindTypeRegistration("Float")->valueReporterTypeTest(found));
    EXPECT_FALSE(serializer.FindTypeRegistration("Int")->valueReporterTypeTest(found));
}

} // namespace

} // namespace Util
