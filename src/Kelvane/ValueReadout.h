// How value controls show their parameter as text, read typed values and follow the keyboard.
#pragma once

#include "Kelvane/FloatScale.h"
#include "Kelvane/Property/ControllerTypes.h"
#include "Platform/Window/AccessibleControl.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <set>
#include <string>
#include <variant>
#include <vector>

namespace Kelvane {

class Event;

namespace Primitive {
class EditText;
class Label;
} // namespace Primitive

// Returns the whole text. The units begin with a space, if there is to be one.
using ReadoutFormatter = std::function<std::string(float value, const std::string& units, int decimalPlaces)>;

struct ReadoutFormat {
    bool displayLeadingPlus = false;
    bool showUnits = true;
    bool spaceBeforeUnits = true;
    int decimalPlaces = 2;
    std::optional<int> precision{}; // drops decimals beyond this many digits in all, not counting a leading 0
    FloatScale scale{};
    ReadoutFormatter formatter{}; // takes the place of the usual format
};

// With the user's decimal separator.
std::string FormatFixed(float value, int decimalPlaces);

// Returns the value's position, from 0 to 1. The readout may be null.
float UpdateReadout(const EnumOrFloatController& controller, Primitive::Label* readout,
                    const ReadoutFormat& format);

void ResetToDefault(const EnumOrFloatController& controller);

// As a part of the travel from 0 to 1; 0 for a number, which has no steps.
float GetStepBetweenChoices(const EnumOrFloatController& controller);

// For screen readers; nothing without a parameter.
std::optional<Platform::AccessibleControl::Range> DescribeRange(const EnumOrFloatController& controller);

// Typed values: a number, or the index of a choice.
using TypedValue = std::variant<float, unsigned>;

// What a text field starts with.
std::string GetTextForEditing(const EnumOrFloatController& controller, int decimalPlaces);
// The same for the ends of a number's range, or for all choices.
std::vector<std::string> GetTextsOfRange(const EnumOrFloatController& controller, int decimalPlaces);
// A number may also be the name of a choice, which then wins over the index.
std::optional<TypedValue> ReadTypedValue(const EnumOrFloatController& controller, const std::string& text);
// Within a gesture of its own. NaN changes nothing and opens no gesture.
void SetTypedValue(const EnumOrFloatController& controller, const TypedValue& value);
// Ignores spaces.
bool IsSameEntry(const std::string& a, const std::string& b);

// A number with its unit or with "k" for thousands; nothing for any other text.
std::optional<float> ParseReadoutText(const std::string& text, const std::string& unit);
// The whole text, with the user's decimal separator or a point.
std::optional<float> ParseNumber(std::string text);

// Arrows and page keys step, Home and End go to the highest and lowest value, F2 and the keypad's Enter open
// the text field at their release. The set keeps the keys that were taken.
bool HandleValueKeyDown(std::set<std::uint32_t>& handledKeys, const Event& event,
                        const EnumOrFloatController& controller);
bool HandleValueKeyUp(std::set<std::uint32_t>& handledKeys, const Event& event, Primitive::EditText* editor);

} // namespace Kelvane
