// The report that exceptions derived from Base give.
#include "VyxBase/Util/Exception.h"

namespace Exception {

Base::Base(String message_, String sourceFile_, int line_)
    : message(std::move(message_)), sourceFile(std::move(sourceFile_)), line(line_) {}

Base::~Base() = default;

String Base::GetDescription() const {
    return "Base:\n\t" + message + "\n\t" +
           String("%1 (%2): Thrown, GetLastError(): %3\n")
               .Arg(sourceFile)
               .Arg(String::FromInt(line))
               .Arg("0");
}

} // namespace Exception
