#include "Kelvane/ButtonInteraction.h"

#include "Controller/EnumToBool.h"

#include <fmt/format.h>

#include <charconv>
#include <string_view>

namespace Kelvane {

using namespace ButtonInteractions;

namespace {

const RegisterPropertyTypes<ButtonInteractionPropertyType, OptionalProperty<ButtonInteractionPropertyType>>
    registration;

using Result = std::optional<Parsed<ButtonInteraction>>;

template <typename Interaction>
Result ReadSwitch(const std::string& text, std::string_view path, Controller::KeyValueCoding& root) {
    auto* param = Controller::GetKVCObject<Controller::BoolParam>(root.ValueForKeyPath(path));
    return param ? Result({Interaction{param}, SourceText{text, {}}}) : std::nullopt;
}

Result ReadRadio(const std::string&, std::string_view choice, Controller::KeyValueCoding& root) {
    unsigned index = 0;
    const auto [end, error] = std::from_chars(choice.data(), choice.data() + choice.size(), index);
    choice.remove_prefix(static_cast<std::size_t>(end - choice.data()));
    if (error != std::errc() || !choice.starts_with('@'))
        return std::nullopt;
    const auto path = choice.substr(1);
    auto* param = Controller::GetKVCObject<Controller::EnumParam>(root.ValueForKeyPath(path));
    if (!param)
        return std::nullopt;
    return Parsed<ButtonInteraction>{Radio{std::make_shared<Controller::EnumToBool>(param, index)},
                                     SourceText{fmt::format("radio: {}@{}", index, path), {}}};
}

Result ReadPush(const std::string& text, std::string_view path, Controller::KeyValueCoding& root) {
    const auto found = root.ValueForKeyPath(path);
    const std::function<void()>* function = nullptr;
    if (auto* const* changeable = std::any_cast<std::function<void()>*>(&found))
        function = *changeable;
    else if (auto* const* constant = std::any_cast<const std::function<void()>*>(&found))
        function = *constant;
    if (!function)
        return std::nullopt;
    const auto act = [function] {
        if (*function)
            (*function)();
    };
    return Parsed<ButtonInteraction>{PushButton{act}, SourceText{text, {}}};
}

struct Form {
    std::string_view prefix;
    Result (*read)(const std::string& text, std::string_view rest, Controller::KeyValueCoding& root);
};

constexpr Form forms[] = {
    {"toggle: ", ReadSwitch<Toggle>},
    {"momentary: ", ReadSwitch<Momentary>},
    {"radio: ", ReadRadio},
    {"push: ", ReadPush},
};

} // namespace

std::optional<std::string> ButtonInteractionPropertyType::Write(const ButtonInteraction&,
                                                                const SourceText* source) {
    return source ? std::optional(source->text) : std::nullopt;
}

Result ButtonInteractionPropertyType::Read(const std::string& text, const Context* context) {
    if (context && *context)
        for (const auto& [prefix, read] : forms)
            if (text.starts_with(prefix))
                return read(text, std::string_view(text).substr(prefix.size()), **context);
    return std::nullopt;
}

} // namespace Kelvane
