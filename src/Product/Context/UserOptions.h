// What the user can choose for all instances. Other running ones follow only a refusal to share usage data.
#pragma once

#include "Controller/BoolParamConfigFile.h"
#include "Controller/BoolParamMemory.h"
#include "Controller/KeyValueCodingMap.h"

namespace OrvelReverb {

// By name: "tooltipsEnabled" and "analyticsEnabled". [main thread]
class UserOptions : public noncopyable {
public:
    UserOptions(Util::ConfigFile& settings, bool isAnalyticsEnabled);

    Controller::KeyValueCodingMap& GetValues() { return values; }

    // Only shows the user's decision: whoever listens carries it out.
    Controller::BoolParam& GetAnalytics() { return analytics; }

private:
    Controller::BoolParamConfigFile tooltips;
    Controller::BoolParamMemory analytics;
    Controller::KeyValueCodingMap values;
};

} // namespace OrvelReverb
