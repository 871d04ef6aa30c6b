/*
 * Turns events and user properties into encoded messages and hands them to a persistence layer,
 * which sends or stores them. The layer is shared within the process, while the user, the token
 * and the generator of insert IDs belong to each dispatcher.
 */
#include "Analytics/MixpanelAnalyticsDispatcher.h"

#include "Analytics/MixpanelPersistenceLayer.h"
#include "Analytics/ServiceSettings.h"

#include <mutex>

namespace Analytics {

namespace {

std::shared_ptr<MixpanelPersistenceLayer> SharePersistenceLayer(const std::optional<FilePath>& databasePath) {
    // Set by the first call only; later calls may pass another path, but it is ignored.
    static const std::optional<FilePath> firstPath = databasePath;
    static std::mutex mutex;
    // Weak, so the layer goes with its last dispatcher. The next one makes a new layer on the same
    // path.
    static std::weak_ptr<MixpanelPersistenceLayer> shared;
    // Without the lock, two threads could both find no layer and make one each.
    const std::lock_guard lock(mutex);
    auto layer = shared.lock();
    if (!layer) {
        layer = std::make_shared<MixpanelPersistenceLayer>(firstPath, GetServiceEndpoint(),
                                                           [] { return HasUserAgreed(); });
        shared = layer;
    }
    return layer;
}

} // namespace

MixpanelAnalyticsDispatcher::MixpanelAnalyticsDispatcher(const std::optional<FilePath>& databasePath,
                                                         std::string_view userID, std::string_view token)
    : persistenceLayer(SharePersistenceLayer(databasePath)),
      distinctID(userID),
      projectToken(token),
      makeInsertID(CreateMixpanelInsertIDGenerator()) {}

MixpanelAnalyticsDispatcher::~MixpanelAnalyticsDispatcher() = default;

void MixpanelAnalyticsDispatcher::Track(v2::Event event) {
    // These assignments replace properties of the same name that the caller has set.
    event.properties["$insert_id"] = makeInsertID();
    event.properties["time"] = static_cast<double>(GetCurrentSeconds());
    event.properties["distinct_id"] = distinctID;
    event.properties["token"] = projectToken;
    persistenceLayer->SendOrStoreMessage(MixpanelMessageType::Track,
                                         EncodeMessage(BuildTrackEventJSON(event)));
}

void MixpanelAnalyticsDispatcher::SetUserProperties(std::string_view name, const PropertyValue& value) {
    persistenceLayer->SendOrStoreMessage(
        MixpanelMessageType::Engage,
        EncodeMessage(BuildEngageJSON(distinctID, projectToken, value, "$set", name)));
}

void MixpanelAnalyticsDispatcher::DeleteStoredMessages() { persistenceLayer->DeleteAllStoredMessages(); }

} // namespace Analytics
