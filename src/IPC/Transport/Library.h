// The library through which instances exchange data. It lies outside the plug-in's bundle, serves other
// products, too, and may be missing or an older version.
#pragma once

#include "SharedData/SharedDataFunctions.h"
#include "VyxBase/Util/String.h"

#include <optional>

namespace SharedDataMux {

// Null where the library doesn't have the function, or isn't there.
struct Functions {
    SharedData::CreateRegistry* createRegistry = nullptr;
    SharedData::GetSources* getSources = nullptr;
    SharedData::RegisterSource* registerSource = nullptr;
    SharedData::UnregisterSource* unregisterSource = nullptr;
    SharedData::RegisterSink* registerSink = nullptr;
    SharedData::UnregisterSink* unregisterSink = nullptr;
    SharedData::Subscribe* subscribe = nullptr;
    SharedData::GetDataInput* getDataInput = nullptr;
    SharedData::PostMessageData* postMessageData = nullptr;
    SharedData::SendMessageData* sendMessageData = nullptr;
    SharedData::WaitForMessages* waitForMessages = nullptr;
    SharedData::ReceiveMessages* receiveMessages = nullptr;
    SharedData::PostAudioData* postAudioData = nullptr;
    SharedData::EnterMainThread* enterMainThread = nullptr;
    SharedData::LeaveMainThread* leaveMainThread = nullptr;

    // Nothing here calls these, nor knows their arguments.
    using Unused = void();
    Unused* getProperties = nullptr;
    Unused* setProperty = nullptr;
    Unused* getSamplingRate = nullptr;
    Unused* getChannelCount = nullptr;
    Unused* unsubscribe = nullptr;
    Unused* postSettle = nullptr;
};

// Loaded by the first call, for the rest of the process, from its usual place unless a path is given. [any
// thread]
const Functions& LoadBundle(const std::optional<String>& path = {});

// Whether the library was found.
bool IsBundleLoaded();

} // namespace SharedDataMux
