// Reads and writes any value that the editor publishes, by its key path.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Console/Commands.h"
#include "Canvas/UI/Console/Manager.h"
#include "Canvas/UI/Console/Tokenize.h"
#include "Canvas/UI/Native/MessageBox.h"
#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "Controller/StringParam.h"

#include <fmt/format.h>

namespace ConsoleCommand {

namespace {

using Controller::GetKVCObject;
using Controller::ValueReporter;

// The message is known only at run time, so fmt can't check it when compiling. Each placeholder
// needs a matching argument, or fmt::format throws.
template <typename... Arguments>
void Tell(const char* message, const Arguments&... arguments) {
    const std::string text = fmt::format(fmt::runtime(message), arguments...);
    UI::Native::ShowMessageBox(String(text), UI::Native::MessageStyle::Plain);
}

// The arguments after "set " or "get ".
std::vector<std::string> GetArguments(const String& line) {
    const auto text = line.GetView();
    // "set " and "get " both have 4 characters. The start is clamped because substr throws past
    // the end: a bare "get" has only 3. A line that Tokenize rejects becomes an empty list, which
    // then fails the callers' size checks.
    return Tokenize(text.substr(std::min<std::size_t>(4, text.size()))).value_or(std::vector<std::string>());
}

// Any other word leaves the parameter as it was and brings up a message.
void SetBool(Controller::BoolParam& param, const std::string& path, const String& value) {
    const String word = value.ToLower();
    const bool isTrue = word == "1" || word == "yes" || word == "true";
    if (isTrue || word == "0" || word == "no" || word == "false")
        param.Set(isTrue);
    else
        Tell("{} requires a true or false value, buid I don't know whether `{}` is true or false.  Try "
             "something like `true` or `false`.",
             path, value.GetBytes());
}

// Text that ReadNumber can't read leaves the parameter unchanged.
void SetFloat(Controller::FloatParam& param, const std::string& path, const String& value) {
    if (const auto number = ReadNumber(value))
        param.Set(static_cast<float>(*number));
    else
        Tell("{} requires a numeric value, but don't understand `{}` as a number.  Try something like `3.3` "
             "or `8`.",
             path, value.GetBytes());
}

// Tries the names in order, without regard to case, and sets the first that matches; if two differ
// only in case, the lower index wins. The names gathered on the way make up the list in the
// message when none fits.
void SetEnum(Controller::EnumParam& param, const std::string& path, const String& value) {
    const auto range = param.GetRange();
    std::vector<String> names;
    // The index has 64 bits so that the loop ends even if the maximum is the largest unsigned
    // value, where an unsigned index would wrap to 0 and never pass it.
    for (std::uint64_t index = range.minimum; index <= range.maximum; ++index) {
        names.push_back(param.GetValueName(static_cast<unsigned>(index)));
        if (names.back().ToLower() == value.ToLower()) {
            param.Set(static_cast<unsigned>(index));
            return;
        }
    }
    Tell("`{}` isn't an allowed value for `{}`. Possible values are `{}`", value.GetBytes(), path,
         String::Join("`, `", names).GetBytes());
}

// The value as text; nothing if it can't be shown.
std::optional<std::string> GetText(const Controller::KVCAny& found) {
    // Reading mostly asks for reporters while RunSet asks for parameters, so a value that only
    // reports can be shown but not set.
    if (auto* flag = GetKVCObject<ValueReporter<bool>>(found))
        return flag->GetValue() ? "true" : "false";
    // Gives six decimals: 0.5 is shown as 0.500000.
    if (auto* number = GetKVCObject<ValueReporter<float>>(found))
        return fmt::format("{:f}", number->GetValue());
    // Comes before the unsigned reporter, so that a choice that would match both is shown by its
    // name and not its index.
    if (auto* choice = GetKVCObject<Controller::EnumParam>(found))
        return choice->GetValueName(choice->GetValue()).GetBytes();
    if (auto* number = GetKVCObject<ValueReporter<unsigned>>(found))
        return std::to_string(number->GetValue());
    if (auto* text = GetKVCObject<ValueReporter<String>>(found))
        return text->GetValue().GetBytes();
    return {};
}

} // namespace

void RunSet(Manager& console, const String& line) {
    const auto arguments = GetArguments(line);
    if (arguments.size() != 2)
        return Tell("Expected something like `set dsp.processor.param 3`, got `{}`", line.GetBytes());
    const std::string& path = arguments[0];
    const String value(arguments[1]);
    const auto found = console.GetCanvas().ValueForKeyPath(path);
    if (auto* flag = GetKVCObject<Controller::BoolParam>(found))
        SetBool(*flag, path, value);
    else if (auto* number = GetKVCObject<Controller::FloatParam>(found))
        SetFloat(*number, path, value);
    else if (auto* choice = GetKVCObject<Controller::EnumParam>(found))
        SetEnum(*choice, path, value);
    else if (auto* text = GetKVCObject<Controller::Param<String>>(found))
        text->Set(value);
    else
        Tell("I couldn't find a value to set at path `{}`", path);
}

// A value whose type GetText can't show is reported as not found too.
void RunGet(Manager& console, const String& line) {
    const auto arguments = GetArguments(line);
    if (arguments.size() != 1)
        return Tell("Expected something like `get dsp.processor.param`, got `{}`", line.GetBytes());
    if (const auto text = GetText(console.GetCanvas().ValueForKeyPath(arguments[0])))
        Tell("`{}` is `{}`", arguments[0], *text);
    else
        Tell("I couldn't find a value to get at path `{}`", arguments[0]);
}

} // namespace ConsoleCommand
