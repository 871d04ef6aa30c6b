// One error out of several kinds, behind the common interface.
#pragma once

#include "VyxBase/Util/Error.h"

#include <concepts>
#include <variant>

namespace Util {

template <std::derived_from<Error>... Kinds>
class ErrorVariant : public Error {
public:
    template <typename Kind>
        requires(std::same_as<Kind, Kinds> || ...)
    ErrorVariant(Kind error) : held(std::move(error)) {}

    String GetCategory() const override { return Get().GetCategory(); }

    int GetCode() const override { return Get().GetCode(); }

    String GetMessage() const override { return Get().GetMessage(); }

    std::span<const String> GetArguments() const override { return Get().GetArguments(); }

    String GetDescription() const override { return Get().GetDescription(); }

    // Calls the visitor with the error as the kind that it is.
    template <typename Visitor>
    decltype(auto) Visit(const Visitor& visitor) const {
        return std::visit(visitor, held);
    }

private:
    const Error& Get() const {
        return std::visit([](const Error& error) -> const Error& { return error; }, held);
    }

    std::variant<Kinds...> held;
};

} // namespace Util
