/*
 * Turns a parameter into text and a position, and typed text or keys back into a value, with one
 * set of functions for numbers and choices. GetFloat and GetEnum tell which kind the controller
 * holds; a null parameter fails both tests and is left alone. Typed text goes through
 * ReadTypedValue to SetTypedValue, which the range for screen readers uses too. A key press is
 * remembered in the caller's set, so that only its own release is answered.
 */
#include "Kelvane/ValueReadout.h"

#include "Canvas/UI/KeyCode.h"
#include "Kelvane/Event.h"
#include "Kelvane/Primitive/EditText.h"
#include "Kelvane/Property/NumberTypes.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <ranges>
#include <string_view>

namespace Kelvane {

namespace {

namespace Key = UI::KeyCode;

// Null for a parameter of the other kind.
Controller::FloatParam* GetFloat(const EnumOrFloatController& controller) {
    auto* const* param = std::get_if<Controller::FloatParam*>(&controller);
    return param ? *param : nullptr;
}

Controller::EnumParam* GetEnum(const EnumOrFloatController& controller) {
    auto* const* param = std::get_if<Controller::EnumParam*>(&controller);
    return param ? *param : nullptr;
}

// Clamped while still a double: -1, one step below the first choice, becomes the minimum, where an
// unsigned would have wrapped around. A fraction is dropped, so 2.7 means index 2.
unsigned ClampIndex(const Controller::EnumParam& param, double index) {
    const auto range = param.GetRange();
    return static_cast<unsigned>(std::clamp<double>(index, range.minimum, range.maximum));
}

// The range of a choice that isn't filled yet is upside down.
auto GetChoices(const Controller::EnumParam& param) {
    const auto range = param.GetRange();
    constexpr unsigned most = 1000; // that anybody could have named
    // The end is one past the last index: a range from 0 to 3 gives iota(0, 4). A longer range
    // stops after 1001 choices, and an upside-down one is empty.
    return std::views::iota(range.minimum,
                            range.minimum <= range.maximum
                                ? range.minimum + std::min(range.maximum - range.minimum, most) + 1
                                : range.minimum);
}

std::string FormatNumber(const Controller::FloatParam& param, float value, const ReadoutFormat& format) {
    std::string units = format.showUnits ? param.GetLabel().GetBytes() : std::string();
    if (!units.empty() && format.spaceBeforeUnits)
        units.insert(0, 1, ' ');
    int decimals = format.decimalPlaces;
    if (format.precision) {
        int digits = 0;
        // Counts the digits before the point: 123.4 has 3, 0.5 has none. Infinity stays infinite
        // however often it is divided, so isfinite ends the loop.
        for (double whole = std::trunc(std::abs(value)); whole >= 1 && std::isfinite(whole); whole /= 10)
            ++digits;
        // With a precision of 4 and 2 decimal places, 123.4 keeps one decimal, 0.5 keeps both, and
        // 12345.6 has none, since 4 - 5 counts as 0.
        decimals = std::min(decimals, std::max(0, std::max(0, *format.precision) - digits));
    }
    if (format.formatter)
        return format.formatter(value, units, decimals);
    return fmt::format("{}{}{}", format.displayLeadingPlus && value > 0 ? "+" : "",
                       FormatFixed(value, decimals), units);
}

// How far a key goes: in steps of a number, or of a choice.
struct KeyStep {
    std::uint32_t key;
    float number;
    int index;
};

constexpr KeyStep keySteps[] = {{Key::Up, 1, 1},           {Key::Right, 1, 1},      {Key::Left, -1, -1},
                                {Key::Down, -1, -1},       {Key::PageUp, 10, 2},    {Key::PageDown, -10, -2},
                                {Key::End, -INFINITY, -1}, {Key::Home, INFINITY, 1}};

std::uint32_t GetKey(const Event& event) {
    const auto* key = event.Get<KeyboardEvent>();
    return key ? key->keyCode : 0;
}

float GetStepFactor(const Event& event) {
    return (HasModifier(event, Modifiers::Shift) ? 10.f : 1.f) *
           (HasModifier(event, Modifiers::CommandOrControl) ? 0.1f : 1.f);
}

} // namespace

std::string FormatFixed(float value, int decimalPlaces) {
    return String::FromDouble(value, static_cast<unsigned>(std::max(decimalPlaces, 0))).GetBytes();
}

float UpdateReadout(const EnumOrFloatController& controller, Primitive::Label* readout,
                    const ReadoutFormat& format) {
    if (const auto* param = GetFloat(controller)) {
        const float value = param->GetValue();
        const float position = format.scale.ToLogical(value, param->GetRange());
        if (readout)
            readout->SetText(FormatNumber(*param, value, format));
        return position;
    }
    const auto* param = GetEnum(controller);
    if (!param)
        return 0;
    const auto range = param->GetRange();
    const auto index = param->GetValue();
    if (readout)
        readout->SetText(param->GetValueName(index).GetBytes());
    // Index 2 in a range from 0 to 4 is at 0.5. The conversion comes before the subtraction
    // because unsigned numbers would wrap around in an upside-down range; a single choice would
    // divide by 0.
    return range.minimum == range.maximum
               ? 0
               : (static_cast<float>(index) - static_cast<float>(range.minimum)) /
                     (static_cast<float>(range.maximum) - static_cast<float>(range.minimum));
}

void ResetToDefault(const EnumOrFloatController& controller) {
    if (auto* param = GetFloat(controller))
        param->ResetToDefault();
    else if (auto* choice = GetEnum(controller))
        choice->ResetToDefault();
}

float GetStepBetweenChoices(const EnumOrFloatController& controller) {
    const auto* choice = GetEnum(controller);
    const auto range = choice ? choice->GetRange() : value_range<unsigned>{0, 0};
    // Five choices from 0 to 4 are 0.25 apart, in line with the positions from UpdateReadout. The
    // test keeps out a single choice and a range that isn't filled yet.
    return range.minimum < range.maximum ? 1 / static_cast<float>(range.maximum - range.minimum) : 0;
}

std::optional<Platform::AccessibleControl::Range> DescribeRange(const EnumOrFloatController& controller) {
    constexpr double steps = 100; // from one end to the other
    return std::visit(
        [&controller](auto* param) -> std::optional<Platform::AccessibleControl::Range> {
            if (!param)
                return std::nullopt;
            using T = std::decay_t<decltype(param->GetValue())>;
            const double low = param->GetRange().minimum, high = param->GetRange().maximum;
            // The caller keeps this function, so it owns copies of the controller and the limits.
            // The parameter itself is only pointed to and has to outlive it.
            const auto set = [controller, low, high](double value) {
                if (!std::isnan(value) && low <= high)
                    SetTypedValue(controller, static_cast<T>(std::clamp(value, low, high)));
            };
            return {{low, high, static_cast<double>(param->GetValue()), set,
                     std::is_floating_point_v<T> ? (high - low) / steps : 1}};
        },
        controller);
}

std::string GetTextForEditing(const EnumOrFloatController& controller, int decimalPlaces) {
    if (const auto* param = GetFloat(controller))
        return FormatFixed(param->GetValue(), decimalPlaces);
    const auto* choice = GetEnum(controller);
    return choice ? choice->GetValueName(choice->GetValue()).GetBytes() : std::string();
}

std::vector<std::string> GetTextsOfRange(const EnumOrFloatController& controller, int decimalPlaces) {
    if (const auto* param = GetFloat(controller))
        return {FormatFixed(param->GetRange().minimum, decimalPlaces),
                FormatFixed(param->GetRange().maximum, decimalPlaces)};
    std::vector<std::string> names;
    if (const auto* choice = GetEnum(controller))
        for (const unsigned index : GetChoices(*choice))
            names.push_back(choice->GetValueName(index).GetBytes());
    return names;
}

std::optional<TypedValue> ReadTypedValue(const EnumOrFloatController& controller, const std::string& text) {
    std::optional<float> number;
    // Units come first, since ParseNumber refuses a text with something after the number: with the
    // unit "Hz", "2 kHz" is read here as 2000.
    if (const auto* param = GetFloat(controller))
        number = ParseReadoutText(text, param->GetLabel().GetBytes());
    if (!number)
        number = ParseNumber(text);
    if (!number)
        return std::nullopt;
    // With the choices "1", "2" and "4" from index 0, the text "4" gives index 2. "3" names none
    // of them and stays a number, which SetTypedValue takes as an index and clamps to 2.
    if (const auto* choice = GetEnum(controller))
        for (const unsigned index : GetChoices(*choice))
            if (ParseNumber(choice->GetValueName(index).GetBytes()) == number)
                return index;
    return *number;
}

void SetTypedValue(const EnumOrFloatController& controller, const TypedValue& value) {
    const double number = std::visit([](auto typed) { return static_cast<double>(typed); }, value);
    if (std::isnan(number))
        return;
    if (auto* param = GetFloat(controller))
        param->Set(static_cast<float>(number));
    else if (auto* choice = GetEnum(controller))
        choice->Set(ClampIndex(*choice, number));
}

bool IsSameEntry(const std::string& a, const std::string& b) {
    const auto strip = [](std::string text) {
        std::erase(text, ' ');
        return text;
    };
    return strip(a) == strip(b);
}

std::optional<float> ParseNumber(std::string text) {
    std::ranges::replace(text, String::DecimalSeparator, '.');
    std::string_view rest = text;
    const auto number = TextForms::TakeFloat(rest);
    // TakeFloat shortens the view by what it has read; a rest such as " dB" means that the text is
    // more than a number.
    return rest.empty() ? number : std::nullopt;
}

std::optional<float> ParseReadoutText(const std::string& text, const std::string& unit) {
    const String typed = String(text).ToLower().Simplified();
    const String lowerUnit = String(unit).ToLower();
    const auto read = [&typed](const String& ending, float factor) -> std::optional<float> {
        const auto number = typed.ReplaceAll(ending, "").Trimmed().ToDouble(); // ToDouble reads a blank as 0
        return number ? std::optional(static_cast<float>(*number) * factor) : std::nullopt;
    };
    if (typed.EndsWith("k"))
        return read("k", 1000);
    if (lowerUnit.IsEmpty())
        return std::nullopt;
    // Has to come before the unit alone: "2 khz" ends with "hz" too, and without that ending "2 k"
    // would be left, which isn't a number.
    if (typed.EndsWith("k" + lowerUnit))
        return read("k" + lowerUnit, 1000);
    return typed.EndsWith(lowerUnit) ? read(lowerUnit, 1) : std::nullopt;
}

bool HandleValueKeyDown(std::set<std::uint32_t>& handledKeys, const Event& event,
                        const EnumOrFloatController& controller) {
    const auto key = GetKey(event);
    const auto* step = std::ranges::find(keySteps, key, &KeyStep::key);
    const bool isStep = step != std::end(keySteps);
    if (!isStep && key != Key::F2 && key != Key::Enter)
        return false;
    // Remembered even when the controller has no parameter, so that the release is taken as well.
    handledKeys.insert(key);
    if (!isStep)
        return true;
    if (auto* param = GetFloat(controller)) {
        const auto range = param->GetRange();
        // From -60 to 12 an arrow moves by 1; from 0 to 1 it moves by 0.01, and with Shift by 0.1.
        const float unit = range.maximum - range.minimum > 1 ? 1 : 0.01f; // else one step would reach the end
        param->Set(range.Clamp(param->GetValue() + step->number * unit * GetStepFactor(event)));
    } else if (auto* choice = GetEnum(controller)) {
        // Home and End have an infinite number, which clamping turns into the last or first
        // choice. For the other keys, double arithmetic lets index 0 go down to -1, which becomes
        // the minimum again.
        const double wanted =
            std::isinf(step->number) ? step->number : choice->GetValue() + double(step->index);
        choice->Set(ClampIndex(*choice, wanted));
    }
    return true;
}

bool HandleValueKeyUp(std::set<std::uint32_t>& handledKeys, const Event& event, Primitive::EditText* editor) {
    const auto key = GetKey(event);
    // The press may have gone elsewhere, as when the focus came here with the key still down; such
    // a release isn't for this control.
    if (!handledKeys.erase(key))
        return false;
    if (key != Key::F2 && key != Key::Enter)
        return true;
    if (editor)
        editor->BeginEditing();
    return false;
}

} // namespace Kelvane
