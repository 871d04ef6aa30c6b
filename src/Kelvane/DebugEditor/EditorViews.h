// Controls and readouts for single values, by their type.
#pragma once

#include "Controller/KeyValueCoding.h"
#include "Kelvane/View.h"

#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

namespace KelvaneAudio {

// Null for a value of another type.
using EditorViewCreator = std::function<std::shared_ptr<Kelvane::View>(const Controller::KVCAny& value)>;

// Passes on the value's own object, which may be gone by the time the view is removed.
template <typename T>
EditorViewCreator MakeEditorViewCreator(std::function<std::shared_ptr<Kelvane::View>(T&)> make) {
    return [make = std::move(make)](const Controller::KVCAny& value) -> std::shared_ptr<Kelvane::View> {
        T* object = nullptr;
        if constexpr (std::is_base_of_v<Controller::KVCObject, T>)
            object = Controller::GetKVCObject<T>(value);
        else if (T* const* held = std::any_cast<T*>(&value))
            object = *held;
        return object ? make(*object) : nullptr;
    };
}

// For texts, numbers, switches, choices and actions. Later ones are asked first.
std::vector<EditorViewCreator> MakeStandardCreators();

} // namespace KelvaneAudio
