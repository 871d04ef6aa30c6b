// A plug-in instance's way to report usage: silent until the user agrees.
#pragma once

#include "Analytics/AnalyticsBackend.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/Types.h"

#include <functional>
#include <memory>

class FilePath;

namespace Util {
class ConfigFile;
}

namespace Analytics {

// Has a backend only while switched on; otherwise it drops everything. [one thread at a time]
class AnalyticsManager final : public AnalyticsDispatcher, public noncopyable {
public:
    using BackendFactory = std::function<std::shared_ptr<AnalyticsBackend>()>;

    explicit AnalyticsManager(BackendFactory factory) : makeBackend(std::move(factory)) {}

    // Switching off deletes what has not been sent yet.
    void SetEnabled(bool enable);

    bool IsEnabled() const { return backend != nullptr; }

    // Emitted after it was switched on or off, perhaps on behalf of another instance.
    Connectable<>& GetEnabledChangedSignal() { return enabledChanged; }

    void Track(v2::Event event) override;
    void SetUserProperties(std::string_view name, const PropertyValue& value) override;

private:
    const BackendFactory makeBackend;
    std::shared_ptr<AnalyticsBackend> backend;
    Signal<> enabledChanged;
};

// Switched on when the user has agreed in the settings and the product allows it. Messages wait in the
// database.
std::shared_ptr<AnalyticsManager> CreateAnalyticsManager(const Util::ConfigFile& settings,
                                                         bool analyticsAllowed, const FilePath& databasePath);

} // namespace Analytics
