// Reports the usage of one plug-in instance to the analytics service.
#pragma once

#include "Analytics/AnalyticsBackend.h"
#include "VyxBase/Util/Types.h"

#include <functional>
#include <memory>
#include <optional>

class FilePath;

namespace Analytics {

class MixpanelPersistenceLayer;

// A process's dispatchers share one queue of messages, in the database of the first. [one thread at a time]
class MixpanelAnalyticsDispatcher final : public AnalyticsBackend, public noncopyable {
public:
    MixpanelAnalyticsDispatcher(const std::optional<FilePath>& databasePath, std::string_view distinctID,
                                std::string_view projectToken);
    ~MixpanelAnalyticsDispatcher() override;

    // Track and SetUserProperties throw for a value that no message can hold.
    void Track(v2::Event event) override;
    void SetUserProperties(std::string_view name, const PropertyValue& value) override;

    void DeleteStoredMessages() override;

private:
    const std::shared_ptr<MixpanelPersistenceLayer> persistenceLayer;
    const std::string distinctID;
    const std::string projectToken;
    const std::function<std::string()> makeInsertID;
};

} // namespace Analytics
