/*
 * Checks how values become readout text and how typed text and keys become values again.
 * ParseReadoutText wants a number with its unit, ParseNumber a number alone, and ReadTypedValue
 * first looks for the name of a choice; SetTypedValue brings a number into the parameter's range.
 * Some tests change String::DecimalSeparator, which the whole program shares, so they put the
 * point back before they end.
 */
#include "Kelvane/ValueReadout.h"

#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"
#include "Controller/LoggedParam.h"
#include "Kelvane/ControlPosition.h"
#include "Kelvane/Primitive/EditText.h"

#include <gtest/gtest.h>

#include <climits>
#include <cmath>

namespace Kelvane {

namespace {

TEST(ValueReadoutTest, ReadsNumbersWithTheirUnits) {
    // A unit or a k is required: 440 alone is rejected for Hz, and so is 5 where the unit is
    // empty. The k multiplies by 1000, and letter case doesn't matter. The comma is a decimal
    // mark, so 1,000 Hz is 1, not 1000.
    const struct {
        const char* text;
        const char* unit;
        std::optional<float> value;
    } cases[] = {
        {"440", "Hz", {}},       {"  440   HZ ", "Hz", 440.f}, {"2,5 kHz", "Hz", 2500.f},
        {"0.5k", "Hz", 500.f},   {"abc Hz", "Hz", {}},         {"k k", "Hz", {}},
        {"1 000 Hz", "Hz", {}},  {"-1o dB", "dB", {}},         {"1k5", "Hz", {}},
        {"5", "", {}},           {"-3 dB", "dB", -3.f},        {"5k", "", 5000.f},
        {"1,000 Hz", "Hz", 1.f}, {"2khz", "Hz", 2000.f},       {"Hz", "Hz", {}},
    };

    for (const auto& [text, unit, value] : cases)
        EXPECT_EQ(ParseReadoutText(text, unit), value) << text;
}

TEST(ValueReadoutTest, TakesAPlainNumberAlone) {
    // The point is accepted under both separators, but the comma only when it is the user's own,
    // so 1,000 is either rejected or 1.
    const struct {
        const char* text;
        std::optional<float> withPoint, withComma; // as the user's separator
    } cases[] = {{"-.5e1", -5.f, -5.f}, {"2.5", 2.5f, 2.5f}, {"2,5", {}, 2.5f}, {"1,000", {}, 1.f}};

    for (const char separator : {'.', ','}) {
        String::DecimalSeparator = separator;
        for (const auto& [text, withPoint, withComma] : cases)
            EXPECT_EQ(ParseNumber(text), separator == '.' ? withPoint : withComma) << text << separator;
        for (const char* text : {"", " 1", "1 ", "1e", "0x10", "1Hz", "1,234.5", "1.234,5"})
            EXPECT_EQ(ParseNumber(text), std::nullopt) << text << separator;
    }
    String::DecimalSeparator = '.';
}

TEST(ValueReadoutTest, WritesValues) {
    Controller::FloatParamMemory param("dB", 0, {-2000, 2000});
    const auto label = MakeView<Primitive::Label>();
    const auto write = [&](float value, const ReadoutFormat& format) {
        param.Set(value);
        UpdateReadout(&param, label.get(), format);
        return label->GetText();
    };
    EXPECT_EQ(write(2.5f, {.displayLeadingPlus = true}), "+2.50 dB");
    EXPECT_EQ(write(0, {.displayLeadingPlus = true, .showUnits = false}), "0.00");
    EXPECT_EQ(write(-12.345f, {.spaceBeforeUnits = false, .decimalPlaces = 1}), "-12.3dB");
    // Precision counts digits in total: 5 leaves one decimal for 1234.5. With 3 there is none
    // left, but the digits before the point are kept.
    EXPECT_EQ(write(1234.5f, {.showUnits = false, .precision = 5}), "1234.5");
    EXPECT_EQ(write(1234.5f, {.showUnits = false, .precision = 3}), "1234");
    EXPECT_EQ(write(10.5f, {.showUnits = false, .precision = 3}), "10.5");
    // The smallest int would overflow if the count of leading digits were simply subtracted from
    // it.
    EXPECT_EQ(write(1234.5f, {.showUnits = false, .precision = INT_MIN}), "1234");
    // The formatter receives the unit with its leading space, and decimalPlaces unchanged even
    // when negative.
    EXPECT_EQ(write(3, {.decimalPlaces = -1,
                        .formatter =
                            [](float value, const std::string& units, int decimals) {
                                return std::to_string(int(value)) + units + std::to_string(decimals);
                            }}),
              "3 dB-1");
}

TEST(ValueReadoutTest, WritesTheUsersDecimalSeparator) {
    Controller::FloatParamMemory param("dB", -2.5f, {-10, 10});
    const auto label = MakeView<Primitive::Label>();
    String::DecimalSeparator = ',';
    UpdateReadout(&param, label.get(), {});
    EXPECT_EQ(label->GetText(), "-2,50 dB");
    EXPECT_EQ(GetTextForEditing(&param, 1), "-2,5");
    String::DecimalSeparator = '.';
}

TEST(ValueReadoutTest, TypedValuesStayWithinTheirRange) {
    Controller::LoggedFloat param("", 1, value_range<float>{0, 10});
    // NaN is dropped without even opening a gesture, while infinity is clamped to the maximum.
    SetTypedValue(&param, NAN);
    EXPECT_EQ(param.TakeLog(), "");
    SetTypedValue(&param, INFINITY);
    EXPECT_EQ(param.TakeLog(), "[10 ]");
    Controller::EnumParamMemory choice(1, {"a", "b", "c"});
    // A number typed for a choice is an index that is truncated and kept in range, so 1.9 gives 1
    // and 7 gives 2.
    for (const auto& [typed, index] : {std::pair(-1.f, 0u), {1.9f, 1u}, {7.f, 2u}}) {
        SetTypedValue(&choice, typed);
        EXPECT_EQ(choice.GetValue(), index);
    }
    // Three choices lie two steps apart, so this is 0.74 * 2 = 1.48 and ends at index 1.
    SetPosition(&choice, 0.74f, {});
    EXPECT_EQ(choice.GetValue(), 1u);
}

TEST(ValueReadoutTest, ReadsANumberAsTheNameOfAChoiceFirst) {
    Controller::EnumParamMemory numbered(3, {"1", "2", "3", "4"}), named(1, {"Hall", "Plate", "Room"});

    // 1u is an index and 2.f a plain number, which are different alternatives of the result. In
    // numbered, the text 2 is a name and gives index 1, while 0 names nothing and stays a number.
    const struct {
        Controller::EnumParam* choice;
        const char* text;
        std::optional<TypedValue> value;
    } cases[] = {{&numbered, "2", 1u}, {&numbered, "4", 3u}, {&numbered, "0", 0.f}, {&numbered, "9", 9.f},
                 {&numbered, "x", {}}, {&named, "2", 2.f},   {&named, "Hall", {}}};

    for (const auto& [choice, text, value] : cases)
        EXPECT_EQ(ReadTypedValue(choice, text), value) << text;
}

TEST(ValueReadoutTest, KeysStepTheValue) {
    using Input = CompositeEvent<KeyboardEvent, ModifierEvent>;
    std::set<std::uint32_t> handled;
    Controller::FloatParamMemory param("", 50, {0, 100});

    // Each row starts from the value that the previous one left. A plain step is a hundredth of
    // the range, Shift makes it ten times larger and Command ten times smaller: 50, 51, 41, 40.9.
    // The last rows end at the limits.
    const struct {
        std::uint32_t key;
        std::uint64_t modifiers;
        float value;
    } steps[] = {{38, 0, 51},
                 {37, Modifiers::Shift, 41},
                 {40, Modifiers::Command, 40.9f},
                 {33, 0, 50.9f},
                 {36, 0, 100},
                 {39, 0, 100},
                 {35, Modifiers::Shift, 0}};

    for (const auto& [key, modifiers, value] : steps) {
        EXPECT_TRUE(HandleValueKeyDown(handled, Input({key}, {modifiers}), &param));
        EXPECT_FLOAT_EQ(param.GetValue(), value) << key;
        // A release counts as handled once, after a press that was handled. The set alone decides
        // this, so null will do for the parameter.
        EXPECT_TRUE(HandleValueKeyUp(handled, Input({key}, {}), nullptr));
        EXPECT_FALSE(HandleValueKeyUp(handled, Input({key}, {}), nullptr));
    }
    EXPECT_FALSE(HandleValueKeyDown(handled, Input({65}, {}), &param));

    Controller::FloatParamMemory part("", 0.5f, {0, 1});
    HandleValueKeyDown(handled, Input({38}, {}), &part);
    EXPECT_FLOAT_EQ(part.GetValue(), 0.51f);

    Controller::EnumParamMemory choice(1, {"a", "b", "c"});
    HandleValueKeyDown(handled, Input({34}, {}), &choice);
    EXPECT_EQ(choice.GetValue(), 0u);
    HandleValueKeyDown(handled, Input({36}, {}), &choice);
    EXPECT_EQ(choice.GetValue(), 2u);
}

} // namespace

} // namespace Kelvane
