// The property types that every canvas knows, such as "Int", "Rect" and "Checked Color".
#pragma once

namespace Util {
class PropertySerializer;
}

namespace UI {

// Call this before registering other types: the first registration of a name counts.
void RegisterBuiltInPropertyTypes(Util::PropertySerializer& serializer);

} // namespace UI
