// One parameter of an element: typed access to both of its sides, and what is known of it.
#pragma once

#include "DSP/Element/Params/ParamInfo.h"
#include "DSP/Element/Params/ParamValue.h"
#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>

namespace DSP {

class Element;
class ElementDispatcher;

// Not to be used once its element is gone.
template <typename T>
class ElementDispatcherParam : public noncopyable {
public:
    ElementDispatcherParam(String paramID, ElementDispatcher* owner, std::uint32_t paramIndex,
                           value_range<T> paramRange, T paramDefault, ParamInfo paramInfo);

    // [the thread of the side]
    T Get(ElementThreadID side) const;
    void Set(ElementThreadID side, T value, ParamValueSource source) const;

    const value_range<T>& GetRange() const { return range; }

    T GetDefault() const { return defaultValue; }

    const ParamInfo& GetInfo() const { return info; }

    ParamInfo& GetInfo() { return info; }

    // A gesture of the user, for the host's automation. [main thread]
    void BeginGrab() const;
    void EndGrab() const;

    ElementDispatcher* GetElement() const { return element; }

    const String& GetID() const { return id; }

    std::uint32_t GetIndex() const { return index; }

private:
    const String id;
    ElementDispatcher* const element;
    const std::uint32_t index;
    const value_range<T> range;
    const T defaultValue;
    ParamInfo info;
};

} // namespace DSP
