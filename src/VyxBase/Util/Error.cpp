#include "VyxBase/Util/Error.h"

namespace Util {

String Error::FormatDescription() const {
    String text = GetMessage();
    for (const String& argument : GetArguments())
        text = text.Arg(argument);
    return text;
}

} // namespace Util
