/*
 * Sends one web request at a time and looks once a second whether it has finished. A usable
 * response is parsed into the stored answer, and then the listeners are told. The request exists
 * only while a check is running, which is what IsPending relies on.
 */
#include "VyxBase/Network/AsyncUpdateCheck.h"

#include "Platform/Base/Timer.h"
#include "VyxBase/Network/ConnectionError.h"
#include "VyxBase/Network/Http.h"
#include "VyxBase/Util/JSONReader.h"

namespace Util {

namespace {

template <typename Kind>
const Kind* GetMember(const JSONValue& object, const std::string& name) {
    // Null when the value has another type, so callers need no separate check.
    return std::get_if<Kind>(&object[name].GetContent());
}

} // namespace

AsyncUpdateCheck::AsyncUpdateCheck(Keys keyNames, std::shared_ptr<Platform::RunLoopGuard> runLoopGuard,
                                   Platform::RunLoop& runLoop)
    : keys(std::move(keyNames)), guard(std::move(runLoopGuard)), loop(runLoop) {}

// Defined here because the header only declares the request and timer types, and deleting them
// needs their definitions.
AsyncUpdateCheck::~AsyncUpdateCheck() = default;

void AsyncUpdateCheck::RequestAvailableUpdates(const String& url, const String& apiKey,
                                               unsigned timeoutMilliseconds) {
    // Stopped before the request is replaced, as Poll uses the request without checking it for
    // null.
    pollTimer.reset();
    request = std::make_unique<Network::Http>();
    try {
        request->Get(url, {{"x-api-key", apiKey}}, static_cast<int>(timeoutMilliseconds));
    } catch (const Network::Exception::ConnectionError&) {
        request.reset();
        return;
    }
    pollTimer = std::make_unique<Platform::Timer>([this] { Poll(); }, std::chrono::seconds(1), guard,
                                                  Platform::Timer::WhenBusy::Retry, loop);
}

void AsyncUpdateCheck::Poll() {
    if (!request->WaitForCompletion())
        return;
    // Both texts are fetched now, because the request is about to be destroyed.
    const String error = request->GetErrorString();
    const String text = request->GetResponseString();
    // Released first, since a listener may ask again or destroy this object.
    request.reset();
    pollTimer.reset();
    if (!error.IsEmpty() || !text.Find(keys.update.c_str(), 0, false))
        return;
    ReadAnswer(text);
    completed = true;
    // Must stay last: a listener may have destroyed this object by the time it returns.
    onCompleted.Emit();
}

void AsyncUpdateCheck::ReadAnswer(const String& text) {
    std::optional<JSONValue> root;
    try {
        root = ParseJSON(text.GetView());
    } catch (const std::runtime_error&) {
    }
    // Text that can't be parsed leaves the previous answer untouched.
    if (!root)
        return;
    const JSONValue& data = (*root)[keys.data];
    // Each value is replaced only if it has the expected type. A "true" in quotes is a string, for
    // instance, and changes nothing here.
    if (const bool* value = GetMember<bool>(data, keys.update))
        answer.isUpdateAvailable = *value;
    if (const bool* value = GetMember<bool>(data, keys.upgrade))
        answer.isUpgradeAvailable = *value;
    if (const std::string* value = GetMember<std::string>(data, keys.upgradeURL))
        answer.upgradeURL = String(*value);
}

} // namespace Util
