/*
 * Splits the text of a list into the texts of its elements and joins them again, and registers the
 * list of floats with its optional form. Turning the pieces into values is left to the element
 * type, so this code handles only the prefix, the parenthesis and the commas.
 */
#include "Kelvane/Property/VectorType.h"

#include "Kelvane/Property/NumberTypes.h"
#include "VyxBase/Util/String.h"

namespace Kelvane {

namespace {

constexpr std::string_view Start = "vector(";

using FloatVectorProperty = VectorProperty<FloatPropertyType>;

const RegisterPropertyTypes<FloatVectorProperty, OptionalProperty<FloatVectorProperty>> registration;

} // namespace

namespace Private {

std::optional<std::vector<std::string>> parseSerializedVectorProperty(std::string_view text) {
    std::string content(text);
    const auto start = content.find(Start);
    if (start == std::string::npos)
        return std::nullopt;
    content.erase(start, Start.size());
    // The first closing parenthesis ends the list, and whatever follows it is dropped.
    const auto end = content.find(')');
    if (end == std::string::npos)
        return std::nullopt;
    content.erase(end);

    std::vector<String> pieces;
    String(std::move(content)).Split(',', pieces);
    std::vector<std::string> elements;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        std::string element = pieces[i].GetBytes();
        // Takes off the one space that the writer puts after each comma.
        if (element.starts_with(' '))
            element.erase(0, 1);
        // The split has also cut at escaped commas, so such pieces are joined here. "vector(a\,b,
        // c)" arrives as "a\", "b" and " c"; the first loses its backslash and takes in the
        // second, which gives "a,b" and then "c". The increment of i keeps the joined piece from
        // being read again.
        if (const auto escape = element.find('\\'); escape != std::string::npos) {
            element.erase(escape, 2);
            if (i + 1 < pieces.size())
                element += "," + pieces[++i].GetBytes();
        }
        elements.push_back(std::move(element));
    }
    return elements;
}

std::string SerializeVectorProperty(const std::vector<std::string>& elements) {
    std::string text(Start);
    for (const auto& element : elements) {
        // Compares addresses, not texts, so a later element equal to the first still gets its
        // separator.
        if (&element != &elements.front())
            text += ", ";
        for (const char c : element)
            text += c == ',' ? "\\," : std::string(1, c);
    }
    return text + ")";
}

} // namespace Private

} // namespace Kelvane
