// An element's saved state in memory, as an element may upgrade it before it is applied.
#pragma once

#include "DSP/Element/Params/ParamValue.h"
#include "VyxBase/Util/TypedDictionary.h"

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

namespace DSP {

class ElementParamData {
public:
    using Params = std::map<String, ParamValueVariant>; // by ID
    using Bytes = std::vector<std::uint8_t>;

    // Skips whatever no element can have written.
    explicit ElementParamData(const Util::TypedDictionary& state);

    const String& GetElementName() const { return elementName; }

    // Without one the record belongs to no element and is never applied.
    std::optional<std::uint32_t> GetParamVersion() const { return paramVersion; }

    const Params& GetParams() const { return params; }

    // Nothing when the ID is absent; throws when it holds another kind.
    std::optional<float> GetFloat(const String& id) const { return Get<float>(id); }

    std::optional<bool> GetBool(const String& id) const { return Get<bool>(id); }

    std::optional<unsigned> GetUInt(const String& id) const { return Get<unsigned>(id); }

    void SetFloat(const String& id, float value) { params[id] = value; }

    void SetBool(const String& id, bool value) { params[id] = value; }

    void SetUInt(const String& id, unsigned value) { params[id] = value; }

    void Remove(const String& id) { params.erase(id); }

    const Bytes& GetExtraBytes() const { return extraBytes; }

    void SetExtraBytes(Bytes bytes) { extraBytes = std::move(bytes); }

private:
    template <typename T>
    std::optional<T> Get(const String& id) const {
        const auto found = params.find(id);
        return found != params.end() ? std::optional<T>(std::get<T>(found->second)) : std::nullopt;
    }

    Params params;
    String elementName;
    std::optional<std::uint32_t> paramVersion;
    Bytes extraBytes;
};

} // namespace DSP
