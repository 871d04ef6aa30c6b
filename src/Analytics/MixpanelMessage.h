// Turns usage into the messages of the analytics service.
#pragma once

#include "Analytics/Event.h"
#include "VyxBase/Util/JSONValue.h"

#include <cstdint>
#include <functional>
#include <string_view>

namespace Analytics {

// The values are stored.
enum class MixpanelMessageType : std::int64_t { Track = 0, Engage = 1 };

// Base64 of the message's JSON text, as it is stored and sent.
struct MixpanelEncodedData {
    std::string data;
};

// A time becomes UTC text in full seconds. Throws std::out_of_range for one outside the years 1400 to 9999.
Util::JSONValue PropertyValueToJSON(const PropertyValue& value);

Util::JSONValue BuildTrackEventJSON(const v2::Event& event);
// The operation, such as "$set", says what happens to the user's property of that name.
Util::JSONValue BuildEngageJSON(std::string_view distinctID, std::string_view token,
                                const PropertyValue& value, std::string_view operation,
                                std::string_view name);

MixpanelEncodedData EncodeMessage(const Util::JSONValue& message);

// Since 1970, as in messages and their storage.
std::int64_t GetCurrentSeconds();

// The generator returns 16 random letters and digits, by which the service recognises a repeated message.
std::function<std::string()> CreateMixpanelInsertIDGenerator();

} // namespace Analytics
