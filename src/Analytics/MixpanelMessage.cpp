/*
 * Builds the JSON of track and engage messages from property values, and packs finished JSON as
 * Base64 text. Both builders hand their values to PropertyValueToJSON, which visits the variant
 * and calls itself for the elements of a list, so lists may nest. Encoding is a separate last step
 * on the finished JSON. The functions share no state; a generator of insert IDs keeps its own
 * random engine.
 */
#include "Analytics/MixpanelMessage.h"

#include "VyxBase/Util/Base64.h"
#include "VyxBase/Util/JSONWriter.h"

#include <fmt/format.h>

#include <random>
#include <stdexcept>

// GCC 12 warns falsely of variants that are moved.
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"

namespace Analytics {

namespace {

using Util::JSONValue;

std::string FormatTime(TimePoint time) {
    // Truncated like this, times before 1970 move forward.
    const std::chrono::sys_seconds seconds(
        std::chrono::duration_cast<std::chrono::seconds>(time.time_since_epoch()));
    // Rounds towards the past, so that the rest of the day is never negative: -1 second gives
    // 1969-12-31 and a rest of 86399 seconds, which is 23:59:59.
    const auto day = std::chrono::floor<std::chrono::days>(seconds);
    constexpr std::chrono::sys_days first = std::chrono::year(1400) / 1 / 1;
    constexpr std::chrono::sys_days last = std::chrono::year(9999) / 12 / 31;
    // Checked before the date is made, as microseconds reach far beyond the years that a calendar
    // year can hold or four digits can show.
    if (day < first || day > last)
        throw std::out_of_range("A usage property holds a time that has no date");
    const std::chrono::year_month_day date(day);
    const std::chrono::hh_mm_ss clock(seconds - day);
    return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}", int(date.year()), unsigned(date.month()),
                       unsigned(date.day()), clock.hours().count(), clock.minutes().count(),
                       clock.seconds().count());
}

struct ValueConverter {
    JSONValue operator()(std::monostate) const { return {}; }

    JSONValue operator()(const PropertyList& values) const {
        JSONValue::Array elements;
        for (const PropertyValue& value : values)
            elements.push_back(PropertyValueToJSON(value));
        return JSONValue(std::move(elements));
    }

    JSONValue operator()(TimePoint time) const { return JSONValue(FormatTime(time)); }

    // Takes bool, double and std::string. For the other alternatives the overloads above win,
    // since a plain function is preferred to a template that fits equally well.
    template <typename Plain>
    JSONValue operator()(const Plain& value) const {
        return JSONValue(value);
    }
};

} // namespace

JSONValue PropertyValueToJSON(const PropertyValue& value) {
    return std::visit(ValueConverter(), static_cast<const PropertyValue::variant&>(value));
}

JSONValue BuildTrackEventJSON(const v2::Event& event) {
    JSONValue::Object properties;
    for (const auto& [name, value] : event.properties)
        properties.emplace(name, PropertyValueToJSON(value));
    return JSONValue(JSONValue::Object{{"event", JSONValue(event.name)},
                                       {"properties", JSONValue(std::move(properties))}});
}

JSONValue BuildEngageJSON(std::string_view distinctID, std::string_view token, const PropertyValue& value,
                          std::string_view operation, std::string_view name) {
    // With the operation "$set" and the name "Plan", the message ends up with "$set": {"Plan":
    // value}.
    JSONValue::Object change{{std::string(name), PropertyValueToJSON(value)}};
    return JSONValue(JSONValue::Object{{"$distinct_id", JSONValue(std::string(distinctID))},
                                       {"$token", JSONValue(std::string(token))},
                                       {std::string(operation), JSONValue(std::move(change))}});
}

MixpanelEncodedData EncodeMessage(const JSONValue& message) {
    const std::string text = Util::WriteStyledJSON(message);
    return {Util::Base64Encode({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()}).GetBytes()};
}

std::int64_t GetCurrentSeconds() {
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::seconds>(now).count();
}

std::function<std::string()> CreateMixpanelInsertIDGenerator() {
    // The engine lives in the closure, so a copy of the generator repeats what the original goes
    // on to return. Calls change it without a lock.
    return [engine = std::mt19937(std::random_device("/dev/urandom")())]() mutable {
        constexpr std::string_view alphabet =
            "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
        // Both ends are included: 62 characters give the indices 0 to 61.
        std::uniform_int_distribution<std::size_t> distribution(0, alphabet.size() - 1);
        std::string id(16, ' ');
        for (char& character : id)
            character = alphabet[distribution(engine)];
        return id;
    };
}

} // namespace Analytics
