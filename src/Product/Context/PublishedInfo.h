// What an instance tells the others about itself: maps that the maker's products look for by name.
#pragma once

#include "Controller/EnumParamMemory.h"
#include "Controller/KeyValueCodingMap.h"

#include <deque>

namespace OrvelReverb {

// Adds the maps to the context's values, which must already hold what the maps refer to. [main thread]
class PublishedInfo : public noncopyable {
public:
    PublishedInfo(Controller::KeyValueCodingMap& contextValues, Controller::Param<String>& trackName);

    // Publishes the elements' streams. Without an audio stream, the maps about it are withdrawn.
    void SetupMeterStreams();
    // To be called before the elements change.
    void ReleaseMeterStreams();

private:
    Controller::KVCObject* AddText(const char* initial);

    Controller::KeyValueCodingMap& values;
    std::deque<Controller::Param<String>> texts;
    Controller::EnumParamMemory spectrumType;

    // Named as they are published.
    Controller::KeyValueCodingMap maskingmeter;
    Controller::KeyValueCodingMap spectrogram;
    Controller::KeyValueCodingMap plugininfo;
    Controller::KeyValueCodingMap quorlane2;
};

} // namespace OrvelReverb
