// Writes JSON texts in the layout of our stored files: one member per line, indented three spaces.
// Hand-written, since no library writes these files' bytes, nor infinities.
#pragma once

#include "VyxBase/Util/JSONValue.h"

namespace Util {

// Appends to one text, without a tree in between. Members must come in the order of their names' bytes.
class JSONWriter {
public:
    void BeginObject() { Begin('{'); }

    void EndObject() { End('}'); }

    void BeginArray() { Begin('['); }

    void EndArray() { End(']'); }

    // The next value belongs to this name.
    void AddName(std::string_view name);

    void AddNull() { AddRaw("null"); }

    void AddBool(bool value) { AddRaw(value ? "true" : "false"); }

    void AddInteger(std::int64_t value);
    void AddUnsigned(std::uint64_t value);
    // With up to 17 digits; NaN becomes null, and infinity a number that is read back as infinity.
    void AddReal(double value);
    void AddString(std::string_view value);

    // Adds a finished JSON text.
    void AddRaw(std::string_view json);

    // The whole text, with a line feed at its end. The writer is empty afterwards.
    std::string Finish();

private:
    void Begin(char bracket);
    void End(char bracket);
    void StartValue();
    void StartLine();
    void AddQuoted(std::string_view value);

    std::string text;
    unsigned depth = 0;
    bool hasName = false;
};

// Short arrays of plain values take one line.
std::string WriteStyledJSON(const JSONValue& value);

} // namespace Util
