// Comparison of typed values.
#include "VyxBase/Util/TypedValue.h"

namespace Util {

bool operator==(const TypedValue& a, const TypedValue& b) { return a.content == b.content; }

} // namespace Util
