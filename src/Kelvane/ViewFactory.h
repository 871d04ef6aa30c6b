// Lets layout files and design tools create toolkit views by the names of their classes.
#pragma once

#include "Canvas/UI/WindowFactory.h"
#include "Kelvane/View.h"

#include <functional>
#include <memory>
#include <string>
#include <typeindex>
#include <unordered_map>

namespace Kelvane {

// Its registrations outlive it.
class ViewFactory {
public:
    using Creator = std::function<std::shared_ptr<View>()>;

    // Registers most of the toolkit's widgets.
    explicit ViewFactory(UI::WindowFactory& canvasWindowFactory);

    // False when a class of that name was registered here before, which stays.
    template <typename T>
    bool Register(const std::string& className) {
        return Register(
            className, [] { return std::shared_ptr<View>(MakeView<T>(DefaultFrame)); }, typeid(T));
    }

    // Null for a class that isn't registered here.
    std::shared_ptr<View> Create(const std::string& className) const;

private:
    bool Register(const std::string& className, Creator creator, std::type_index type);

    UI::WindowFactory& windowFactory;
    std::unordered_map<std::string, Creator> creators;
};

} // namespace Kelvane
