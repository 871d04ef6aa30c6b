// A table read from tab-separated text without quoting.
#pragma once

#include "VyxBase/Util/Exception.h"

namespace Util {

namespace Exception {

class TabDelimitedValuesParse : public ::Exception::Base {
public:
    using Base::Base;
    String GetDescription() const override;
};

} // namespace Exception

struct TabDelimitedValues {
    unsigned rows = 0;
    unsigned columns = 0;
    std::vector<String> fields; // row after row

    // The first line fixes the number of columns. Throws TabDelimitedValuesParse when the text ends within
    // a record.
    static TabDelimitedValues Parse(std::string_view text);
};

} // namespace Util
