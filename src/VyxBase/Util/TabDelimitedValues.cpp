// The parser of tab-separated tables.
#include "VyxBase/Util/TabDelimitedValues.h"

#include <algorithm>

namespace Util {

namespace {

constexpr std::string_view LineEnds = "\r\n";
constexpr const char* SourceFile = "VyxBase/Util/TabDelimitedValues";

String MakeField(std::string_view bytes) { return String(bytes.substr(0, bytes.find('\0'))); }

} // namespace

String Exception::TabDelimitedValuesParse::GetDescription() const {
    return Base::GetDescription() + "\nTabDelimitedValuesParse\n";
}

TabDelimitedValues TabDelimitedValues::Parse(std::string_view text) {
    TabDelimitedValues table;
    if (text.empty())
        return table;
    const std::string_view firstLine = text.substr(0, text.find_first_of(LineEnds));
    table.columns = static_cast<unsigned>(std::count(firstLine.begin(), firstLine.end(), '\t')) + 1;

    while (!text.empty()) {
        for (unsigned column = 0; column + 1 < table.columns; ++column) {
            const std::size_t tab = text.find('\t');
            if (tab == std::string_view::npos)
                throw Exception::TabDelimitedValuesParse("Expected tab, hit end of data", SourceFile, 60);
            table.fields.push_back(MakeField(text.substr(0, tab)));
            text.remove_prefix(tab + 1);
            if (text.empty())
                throw Exception::TabDelimitedValuesParse(
                    "Last record did not contain the right amount of fields", SourceFile, 92);
        }
        const std::size_t end = std::min(text.find_first_of(LineEnds), text.size());
        table.fields.push_back(MakeField(text.substr(0, end)));
        text.remove_prefix(std::min(text.find_first_not_of(LineEnds, end), text.size()));
        ++table.rows;
    }
    return table;
}

} // namespace Util
