/*
 * Sorts a saved dictionary into parameters, name, version and extra bytes, by the kind of each
 * value and by its key.
 */
#include "DSP/Element/State/ElementParamData.h"

#include "DSP/Element/State/ElementStateKeys.h"

namespace DSP {

ElementParamData::ElementParamData(const Util::TypedDictionary& state) {
    for (const auto& [key, value] : state) {
        if (const auto number = value.GetUInt()) {
            // An unsigned value under any other key is taken for a parameter, whether or not an
            // element knows it.
            if (key == ElementStateKeys::paramVersion)
                paramVersion = number;
            else
                params[key] = *number;
        } else if (const auto real = value.GetFloat()) {
            params[key] = *real;
        } else if (const auto flag = value.GetBool()) {
            params[key] = *flag;
        } else if (const auto text = value.GetString(); text && key == ElementStateKeys::elementName) {
            // Text counts only under this key; under others it is dropped.
            elementName = *text;
        } else if (const auto* bytes = value.GetBytes(); bytes && key == ElementStateKeys::extraBytes) {
            extraBytes = *bytes;
        }
    }
}

} // namespace DSP
