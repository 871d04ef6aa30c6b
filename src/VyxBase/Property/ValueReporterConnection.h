// Lets a property follow a live value.
#pragma once

#include "Controller/ReporterFunctions.h"
#include "VyxBase/Property/PropertyHolder.h"

#include <memory>
#include <string>

namespace Util {

// The property takes the reporter's value now and after every change, until the result is destroyed. That may
// outlive holder and reporter, and the property's observers may destroy it.
template <typename T>
std::unique_ptr<Object> ConnectValueReporterToProperty(Controller::ValueReporter<T>& reporter,
                                                       PropertyHolder* holder, const std::string& name) {
    return Controller::ApplyFunctionToReporters(
        [holder, alive = holder->GetHolderToken(), name](T value) {
            if (!alive.expired())
                holder->SetProperty<T>(name, std::move(value));
        },
        &reporter);
}

} // namespace Util
