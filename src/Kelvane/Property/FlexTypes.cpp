/*
 * Turns flexbox lengths and sets of edge lengths into text and back. Reading works on a
 * string_view that is shortened from the front, so each step goes on where the last one stopped.
 * Writing prefers the short forms without names and falls back to named edges. The tables of names
 * and short forms serve both directions, so a change to either alters what is written and what is
 * read.
 */
#include "Kelvane/Property/FlexTypes.h"

#include "Kelvane/Property/NumberTypes.h"
#include "Platform/Base/Text.h"

#include <fmt/format.h>

#include <algorithm>
#include <vector>

namespace Kelvane {

using Platform::Take;
using TextForms::SkipBlanks;

namespace {

using enum FlexEdge;

struct NamedEdge {
    FlexEdge edge;
    std::string_view name;
};

// In the order in which they are written, not stored.
constexpr NamedEdge namedEdges[] = {{Top, "top"},           {Right, "right"},           {Bottom, "bottom"},
                                    {Left, "left"},         {Start, "start"},           {End, "end"},
                                    {Vertical, "vertical"}, {Horizontal, "horizontal"}, {All, "all"}};

// Which edges one to four lengths without names stand for.
const std::vector<FlexEdge> shorthands[] = {
    {All}, {Vertical, Horizontal}, {Top, Horizontal, Bottom}, {Top, Right, Bottom, Left}};

std::optional<FlexFloat> TakeLength(std::string_view& text) {
    if (const auto number = TextForms::TakeFloat(text)) {
        if (Take(text, "%"))
            return FlexFloat::Percent(*number);
        // The unit is optional here: "10" and "10px" both give 10 points.
        Take(text, "px");
        return FlexFloat::Points(*number);
    }
    return Take(text, "auto") ? std::optional(FlexFloat::Auto()) : std::nullopt;
}

// Works on a copy, so the caller's text moves on only once the closing bracket is read. After
// "left(" a bad length ends the search at once.
std::optional<std::pair<FlexEdge, FlexFloat>> TakeNamedEdge(std::string_view& text) {
    for (const auto& [edge, name] : namedEdges) {
        std::string_view rest = text;
        if (!Take(rest, name) || !Take(rest, "("))
            continue;
        const auto length = TakeLength(rest);
        if (!length || !Take(rest, ")"))
            return std::nullopt;
        text = rest;
        return std::pair(edge, *length);
    }
    return std::nullopt;
}

} // namespace

std::string FlexFloatPropertyType::ToString(const FlexFloat& value) {
    // Zero is written without its unit, so 0% becomes "0" and is read back as 0 points.
    if (value.value == 0)
        return "0";
    switch (value.unit) {
    case FlexUnit::Auto: return "auto";
    case FlexUnit::Percent: return fmt::format("{:g}%", value.value);
    case FlexUnit::Points: return fmt::format("{:g}px", value.value);
    default: return "";
    }
}

std::optional<FlexFloat> FlexFloatPropertyType::FromString(std::string_view text) { return TakeLength(text); }

// Auto counts as set whatever its number is; another unit needs a defined value too.
bool FlexEdgeValuesPropertyType::IsSet(const FlexFloat& edge) {
    return edge.unit == FlexUnit::Auto || (edge.unit != FlexUnit::Undefined && edge.value != UndefinedLength);
}

std::string FlexEdgeValuesPropertyType::ToString(const FlexEdgeValues& values) {
    const auto valueOf = [&](FlexEdge edge) -> const FlexFloat& {
        return values[static_cast<std::size_t>(edge)];
    };
    const auto setCount = static_cast<std::size_t>(std::ranges::count_if(values, IsSet));
    std::string text;
    const auto append = [&text](const std::string& piece) { text += (text.empty() ? "" : " ") + piece; };
    // A short form fits only if its edges are set and no others are. With just Top and Left set
    // the count is 2, but Vertical and Horizontal are unset, so the named form "top(1px)
    // left(2px)" is written.
    for (const auto& edges : shorthands)
        if (edges.size() == setCount && std::ranges::all_of(edges, IsSet, valueOf)) {
            for (const FlexEdge edge : edges)
                append(FlexFloatPropertyType::ToString(valueOf(edge)));
            return text;
        }
    for (const auto& [edge, name] : namedEdges)
        if (IsSet(valueOf(edge)))
            append(fmt::format("{}({})", name, FlexFloatPropertyType::ToString(valueOf(edge))));
    return text;
}

std::optional<FlexEdgeValues> FlexEdgeValuesPropertyType::FromString(std::string_view text) {
    FlexEdgeValues values;
    std::array<bool, 9> assigned{};
    // Returns false if the edge already had a length, which makes the callers give up.
    const auto assign = [&](FlexEdge edge, const FlexFloat& length) {
        const auto index = static_cast<std::size_t>(edge);
        values[index] = length;
        return !std::exchange(assigned[index], true);
    };
    for (SkipBlanks(text); !text.empty(); SkipBlanks(text)) {
        if (const auto named = TakeNamedEdge(text)) {
            if (!assign(named->first, named->second))
                return std::nullopt;
            continue;
        }
        std::vector<FlexFloat> run;
        while (const auto length = TakeLength(text)) {
            run.push_back(*length);
            SkipBlanks(text);
        }
        if (run.empty())
            break;
        // The number of lengths in a run picks the short form: "1px 2px 3px" uses entry 2, thus
        // Top 1, Horizontal 2 and Bottom 3. Five lengths have no entry and fail.
        if (run.size() > std::size(shorthands))
            return std::nullopt;
        for (std::size_t i = 0; i < run.size(); ++i)
            if (!assign(shorthands[run.size() - 1][i], run[i]))
                return std::nullopt;
    }
    return values;
}

} // namespace Kelvane
