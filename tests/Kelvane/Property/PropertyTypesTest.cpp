/*
 * Runs property texts through a PropertySerializer and compares what comes back. The fixture fills
 * a tree with three parameters and two function entries, hands it to the serializer as context and
 * installs the types; controller and interaction texts are then resolved as paths in that tree.
 * Rewrite does the round trip for the table tests, while other tests look at the values
 * themselves: who owns a parameter, what an interaction does, what an editor is offered. The
 * vector tests at the end call the vector functions directly and need no serializer.
 */
#include "Controller/BoolParamMemory.h"
#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"
#include "Controller/KeyValueCodingMap.h"
#include "Kelvane/ButtonInteraction.h"
#include "Kelvane/ImageOrColor.h"
#include "Kelvane/Property/CodeOnlyType.h"
#include "Kelvane/Property/ControllerTypes.h"
#include "Kelvane/Property/EnumTypes.h"
#include "Kelvane/Property/IntervalTypes.h"
#include "Kelvane/Property/VectorType.h"

#include <gtest/gtest.h>

#include <functional>

namespace Kelvane {

namespace {

class PropertyTypesTest : public testing::Test {
protected:
    PropertyTypesTest() {
        // The list converts three different pointer types to their common base, so one loop can
        // add them; comparing addresses then picks the path.
        for (Controller::KVCObject* const param :
             std::initializer_list<Controller::KVCObject*>{&onOff, &choice, &gain})
            tree.Add(param == &onOff ? "switch" : param == &choice ? "choice" : "gain", param);
        tree.emplace("function", &function);
        tree.emplace("constant", &std::as_const(function));
        serializer.SetContextObject<Controller::KeyValueCoding*>(&tree);
        // Every resource reads as empty, so an image text such as none.png finds no data and is
        // rejected.
        serializer.SetContextObject<Util::ResourceReader>(
            [](const String&) { return std::span<const std::uint8_t>(); });
        PropertyTypes::InstallInto(serializer);
    }

    // What a text is written as after it was read; "-" when it is rejected.
    std::string Rewrite(const char* type, const char* text) {
        const auto read = serializer.DeserializeValue(type, text);
        if (!read)
            return "-";
        // The scratch data from reading goes back in with the value. A value that can't be written
        // gets a text of its own, so that it isn't mistaken for a rejected one.
        const auto written = serializer.SerializeValue(type, read->value, read->scratch);
        return written ? written->GetBytes() : "not written";
    }

    // The parameters and the function come before the tree that points to them, and the tree
    // before the serializer that is given its address. Members are destroyed in reverse order, so
    // each user goes before what it points to; keep this order.
    Controller::BoolParamMemory onOff{false};
    Controller::EnumParamMemory choice{0, {"a", "b", "c"}};
    Controller::FloatParamMemory gain{"", 1, {0, 10}};
    std::function<void()> function = [this] { ++calls; };
    int calls = 0;
    Controller::KeyValueCodingMap tree;
    Util::PropertySerializer serializer;
};

struct TextCase {
    const char* type;
    const char* read;
    const char* written;
};

TEST_F(PropertyTypesTest, TextsAreReadAndWrittenAgain) {
    // Expected texts show normalisation as well as acceptance. In ff8000.80 the alpha is
    // hexadecimal, 128 / 255 = 0.502, and by the same rule 0.5 is the colour 0 with alpha 5 / 255
    // = 0.0196. Four comma-separated numbers are channels, and colours outside 0 to 1 wrap instead
    // of being clamped: 1.5 * 255 rounds to 383, whose low byte is 7f, and -0.1 * 255 rounds to
    // -26, which is e6. The number of a radio button must fit in 32 bits, hence the refusal of
    // 4294967296.
    const TextCase cases[] = {
        {"Bool", "1", "true"},
        {"std::string", " a, #b ", " a, #b "},
        {"Optional: Int", "nullopt", "nullopt"},
        {"Optional: Int", "ff", "255"},
        {"Optional: Int", " nullopt", "-"},
        {"Optional: std::string", "", ""},
        {"Kelvane::Point", "  1.234567#0.000001 ", "1.23457 0"},
        {"Kelvane::Point", "1,5 2,5", "1.5 2.5"},
        {"Kelvane::Point", "1,5 2", "-"},
        {"Kelvane::Point", "10  20", "-"},
        {"Kelvane::Point", "10, ", "10 0"},
        {"Kelvane::Size", "10,", "-"},
        {"Kelvane::Rect", "0, -0, 100, 20.5", "0.000000 0.000000 100.000000 20.500000"},
        {"Kelvane::Color", "#ff8000", "ff8000"},
        {"Kelvane::Color", "ff8000.80", "ff8000 0.502"},
        {"Kelvane::Color", "ff8000, 0.96", "ff8000 0.96"},
        {"Kelvane::Color", "1, 0.5, 0, 1", "ff8000"},
        {"Kelvane::Color", "1.5, -0.1, 0, 2", "7fe600"},
        {"Kelvane::Color", "0.5", "000000 0.0196"},
        {"Kelvane::Color", "1 0.5 0 1", "-"},
        {"Kelvane::Color", "1, 0.5, 0", "-"},
        {"FloatInterval", "0#1", "0 1"},
        {"FloatInterval", "1 1", "-"},
        {"DirectionalFloatInterval", "1 0", "1 0"},
        {"DirectionalFloatInterval", "0  1", "-"},
        {"Kelvane::Font", " bolditalic12ptserif monospace", "italic bold 12pt serif monospace"},
        {"Kelvane::Font", "10.5pt Arial \"Gill Sans\" \"a/b.ttf\"", "10.5pt Arial \"Gill Sans\" \"a/b.ttf\""},
        {"Kelvane::Font", "+.5pt serifs, Arial", "0.5pt serif"},
        {"Kelvane::Font", "italic italic 12pt serif", "-"},
        {"Kelvane::Font", "12 pt serif", "-"},
        {"Kelvane::Font", "12pt \"Arial", "-"},
        {"Kelvane::Font", "12pt ", "-"},
        {"Optional: Kelvane::Font", "nullopt", "nullopt"},
        {"FloatScale", "power_2", "power_2.000000"},
        {"FloatScale", "linearly", "linear"},
        {"FloatScale", "log_", "-"},
        {"FloatScale", "piecewise[linear,(0.25,1,equal_octave)]", "piecewise[linear,(0.25,1,equal_octave)]"},
        {"FloatScale", "piecewise[linear]", "-"},
        {"FloatScale", "power_piecewise[linear,(0.25,1,linear)]", "-"},
        {"FloatScale", "piecewise[linear,(0.25,0.25,linear), ", "-"},
        {"vector<Float>", "vector( 1.5f, 2,0.25) x", "vector(1.5, 2, 0.25)"},
        {"vector<Float>", "vector()", "vector()"},
        {"vector<Float>", "vector(1,,2)", "-"},
        {"vector<Float>", "vector(1", "-"},
        {"vector<Float>", "x vector(1)", "-"},
        {"Optional: vector<Float>", "nullopt", "nullopt"},
        {"Enum: Orientation", "VERTICAL", "vertical"},
        {"Enum: RulerViewOrientation", "left", "Left"},
        {"Enum: ButtonTextPosition", "Left ", "-"},
        {"Enum: JustifyContent", "1", "-"},
        {"Optional: Enum: TextTruncationMode", "ellipsizeend", "EllipsizeEnd"},
        {"BoolController", "switch", "switch"},
        {"BoolController", "choice", "-"},
        {"BoolController", " switch", "-"},
        {"Optional: EnumController", "nullopt", "nullopt"},
        {"Optional: EnumController", "choice", "choice"},
        {"FloatController", "gain", "gain"},
        {"FloatController", "choice", "-"},
        {"FloatController", "range(-1.5e2,.5)abc", "range(-1.5e2,.5)abc"},
        {"FloatController", "range(0, 1)", "-"},
        {"EnumOrFloatController", "choice", "choice"},
        {"Kelvane::ButtonInteraction", "toggle: switch", "toggle: switch"},
        {"Kelvane::ButtonInteraction", "momentary: switch ", "-"},
        {"Kelvane::ButtonInteraction", "radio: 007@choice", "radio: 7@choice"},
        {"Kelvane::ButtonInteraction", "radio: 4294967296@choice", "-"},
        {"Kelvane::ButtonInteraction", "radio: 1@switch", "-"},
        {"Kelvane::ButtonInteraction", "push: function", "push: function"},
        {"Kelvane::ButtonInteraction", "push: switch", "-"},
        {"Optional: Kelvane::ButtonInteraction", "nullopt", "nullopt"},
        {"Image Or Color", "ff8000", "ff8000"},
        {"Kelvane::Image", "none.png", "-"},
    };
    for (const auto& [type, read, written] : cases)
        EXPECT_EQ(Rewrite(type, read), written) << type << " '" << read << "'";
}

TEST_F(PropertyTypesTest, OnlyRectanglesFollowTheLocale) {
    // The separator is shared by the whole program, so a destructor puts the point back when the
    // test ends, before other tests can see the comma.
    struct Comma {
        Comma() { String::DecimalSeparator = ','; }

        ~Comma() { String::DecimalSeparator = '.'; }
    } comma;

    // A rectangle reads and writes decimal commas here, and its own output reads back to the same
    // text. The other types in the table keep writing the point.
    const TextCase cases[] = {
        {"Kelvane::Rect", "0 0 1,5 2", "0,000000 0,000000 1,500000 2,000000"},
        {"Kelvane::Rect", "0,000000 0,000000 1,500000 2,000000", "0,000000 0,000000 1,500000 2,000000"},
        {"Kelvane::Point", "1.5 2", "1.5 2"},
        {"Kelvane::Color", "ff8000 0.5", "ff8000 0.5"},
        {"FloatScale", "exp_0.5", "exp_0.500000"},
    };
    for (const auto& [type, read, written] : cases)
        EXPECT_EQ(Rewrite(type, read), written) << type;
}

TEST_F(PropertyTypesTest, AControllerPropertyOwnsTheParameterOfARange) {
    Util::PropertyHolder holder;
    // A range text makes its own parameter and needs no tree, so the context may be null here.
    const auto initial = EnumOrFloatControllerPropertyType::Read("range(0,100)", nullptr);
    ASSERT_TRUE(initial);
    holder.AddProperty("Controller", EnumOrFloatControllerPropertyType::Key(), initial->value,
                       *initial->source);
    // Watches the parameter without keeping it alive. The property's value is a raw pointer, so
    // the source stored beside it has to own the parameter.
    const std::weak_ptr<void> owner = initial->source->owner;
    auto* const param =
        std::get<Controller::FloatParam*>(holder.GetProperty<EnumOrFloatController>("Controller"));
    EXPECT_EQ(param->GetRange().maximum, 100);
    EXPECT_EQ(param->GetDefault(), 0);

    // The next text releases the parameter, which only this test then holds.
    ASSERT_TRUE(serializer.DeserializeProperty(holder, "Controller", "EnumOrFloatController", "choice"));
    // The one owner left is initial; a count of 2 would mean that the holder still kept the old
    // source after switching to choice.
    EXPECT_EQ(owner.use_count(), 1);
    EXPECT_EQ(holder.GetProperty<EnumOrFloatController>("Controller"), EnumOrFloatController(&choice));
}

TEST_F(PropertyTypesTest, InteractionsActOnWhatTheirPathNames) {
    const auto read = [this](const char* text) {
        return std::any_cast<ButtonInteraction>(
            serializer.DeserializeValue("Kelvane::ButtonInteraction", text)->value);
    };
    // The source text is gone by now, but the value still works.
    std::get<ButtonInteractions::Radio>(read("radio: 2@choice")).param->Set(true);
    // The interaction carries a parameter that is bound to one choice: setting it to true selects
    // index 2, the number in front of the @.
    EXPECT_EQ(choice.GetValue(), 2u);
    std::get<ButtonInteractions::PushButton>(read("push: function")).action();
    std::get<ButtonInteractions::PushButton>(read("push: constant")).action();
    EXPECT_EQ(calls, 2);
    // An empty std::function throws when it is called, so the next line passes only if the action
    // copes with that.
    function = nullptr;
    std::get<ButtonInteractions::PushButton>(read("push: function")).action();
}

TEST_F(PropertyTypesTest, EditorsAreToldWhatFits) {
    const auto names = [this](const char* type) {
        const auto* info = std::get_if<Util::PropertySerializer::DesignAidEnumInfo>(
            &serializer.FindTypeRegistration(type)->designAidInfo);
        return info ? info->names : std::vector<std::string>();
    };
    using Names = std::vector<std::string>;
    EXPECT_EQ(names("Enum: ModalViewAlignedEdge"), (Names{"Top", "Bottom", "Left", "Right"}));
    // The optional type still reads enum names, yet it offers no list, unlike the plain enum type
    // above.
    EXPECT_EQ(names("Optional: Enum: TextTruncationMode"), Names());
    EXPECT_EQ(names("FloatScale"),
              (Names{"linear", "equal_octave", "power_2.000000", "power_0.500000", "exp_10.000000",
                     "log_10.000000", "piecewise[linear,(0.25,0.25,equal_octave)]"}));
    for (const char* type : {"BoolController", "Optional: BoolController"}) {
        const auto& accepts = std::get<Util::PropertySerializer::DesignAidKVCPathInfo>(
                                  serializer.FindTypeRegistration(type)->designAidInfo)
                                  .accepts;
        EXPECT_TRUE(accepts(tree.ValueForKey("switch")));
        EXPECT_FALSE(accepts(tree.ValueForKey("choice")));
    }
}

TEST(VectorTypeTest, ABackslashKeepsACommaInItsElement) {
    using Texts = std::vector<std::string>;
    EXPECT_EQ(Private::parseSerializedVectorProperty("vector(a\\, b, c)"), (Texts{"a, b", "c"}));
    // One blank after the comma belongs to the separator, a second one to the element. The closing
    // parenthesis ends the list even after a backslash, which is then dropped.
    EXPECT_EQ(Private::parseSerializedVectorProperty("vector(a,  b\\)"), (Texts{"a", " b"}));
    EXPECT_EQ(Private::SerializeVectorProperty({"a, b", "c"}), "vector(a\\, b, c)");
}

// Its elements have an empty text, so a vector of them can't be told from an empty one once it is
// written.
struct Silent : CodeOnlyType<Silent, int, CodeOnlyText::Empty> {
    static std::string Key() { return "Silent"; }
};

TEST(VectorTypeTest, ConfirmingATextLosesNoElements) {
    EXPECT_EQ(VectorProperty<Silent>::ToString({1}), "vector()");
    // Accepting this text would replace the one element with none, so it is refused, although
    // vector<Float> does read vector().
    EXPECT_EQ(VectorProperty<Silent>::FromString("vector()"), std::nullopt);
}

} // namespace

} // namespace Kelvane
