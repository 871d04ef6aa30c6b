// Asks the maker's web service whether there is a newer version.
#pragma once

#include "Platform/Base/RunLoop.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Types.h"

#include <memory>

namespace Network {
class Http;
}

namespace Platform {
class Timer;
}

namespace Util {

// [main thread]
class AsyncUpdateCheck : noncopyable {
public:
    // Names in the service's answer. A response without the first isn't an answer.
    struct Keys {
        std::string update = "updateAvailable";
        std::string upgrade = "upgradeAvailable";
        std::string upgradeURL = "upgradeURL";
        std::string data = "Data"; // holds the other three
    };

    // Kept between checks.
    struct Answer {
        bool isUpdateAvailable = false;
        bool isUpgradeAvailable = false;
        String upgradeURL;
    };

    // The answer is read under the guard, which may be null.
    AsyncUpdateCheck(Keys keyNames, std::shared_ptr<Platform::RunLoopGuard> runLoopGuard,
                     Platform::RunLoop& runLoop = Platform::RunLoop::Get());
    ~AsyncUpdateCheck();

    // Starts over if a request is still running. Any failure ends the request silently.
    void RequestAvailableUpdates(const String& url, const String& apiKey, unsigned timeoutMilliseconds);

    bool IsPending() const { return request != nullptr; }

    bool IsCompleted() const { return completed; }

    const Answer& GetAnswer() const { return answer; }

    // At most once for each request, when an answer has been read.
    Signal<> onCompleted;

private:
    void Poll();
    void ReadAnswer(const String& text);

    const Keys keys;
    const std::shared_ptr<Platform::RunLoopGuard> guard;
    Platform::RunLoop& loop;
    bool completed = false;
    Answer answer;
    std::unique_ptr<Network::Http> request;
    std::unique_ptr<Platform::Timer> pollTimer;
};

} // namespace Util
