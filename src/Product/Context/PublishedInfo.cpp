/*
 * Fills four maps that describe the instance and enters them into the context's values under their
 * own names. The constructor looks up the shared parameters, fills the fixed entries once and then
 * calls SetupMeterStreams for the entries that depend on the elements. When the elements change,
 * ReleaseMeterStreams has to come first and SetupMeterStreams afterwards; the fixed entries stay
 * as they are. Two of the maps are published only if an audio stream is found.
 */
#include "Product/Context/PublishedInfo.h"

#include "Controller/FloatParam.h"
#include "Controller/ParamMemoryStorage.h"
#include "DSP/Meter/DataStreamResult.h"
#include "DSP/Meter/MeterResultProvider.h"
#include "DSP/Meter/PowerSpectrumResult.h"
#include "Product/Context/DSPKeyPaths.h"

#include <initializer_list>

namespace OrvelReverb {

namespace {

using Controller::KeyValueCodingMap;
using Controller::KVCObject;

constexpr char productName[] = "Halvern";
constexpr char color[] = "ef5b5f"; // red, green and blue

void Fill(KeyValueCodingMap& map, std::initializer_list<std::pair<const char*, KVCObject*>> entries) {
    for (const auto& [key, object] : entries)
        map.Add(key, object);
}

// Null when there is no such stream.
template <typename Result>
KVCObject* FindStream(KeyValueCodingMap& values, std::string_view path) {
    return Controller::GetKVCObject<DSP::Meter::MeterResultProvider<Result>>(values.ValueForKeyPath(path));
}

} // namespace

PublishedInfo::PublishedInfo(KeyValueCodingMap& contextValues, Controller::Param<String>& trackName)
    : values(contextValues), spectrumType(0, std::vector<String>()) {
    // The maps refer to the context's own parameters by pointer, so a new name needs no refill.
    // These parameters must therefore exist before this constructor runs.
    KVCObject* const name = values.GetStringParam("Global UI.PluginName");
    KVCObject* const channelConfig = values.GetEnumParam("channelConfig");
    KVCObject* const samplingRate = values.GetFloatParam("samplingRate");

    Fill(maskingmeter, {{"version", AddText("1.0.0")}, {"name", name}});
    Fill(spectrogram, {{"version", AddText("1.0.0")},
                       {"name", name},
                       {"channelConfig", channelConfig},
                       {"samplingRate", samplingRate},
                       {"userVisiblePluginType", AddText(productName)}});
    Fill(plugininfo, {{"version", AddText("1.0.0")},
                      {"color", AddText(color)},
                      {"name", name},
                      {"channelConfig", channelConfig},
                      {"plugininfo.pluginFamily", AddText(productName)},
                      {"userVisiblePluginType", AddText(productName)},
                      {"shortName", AddText("VYHL")},
                      {"trackname", &trackName}});
    // The same name parameter appears under two keys here. Key spellings differ between the maps
    // and have to stay so for their readers: "trackname" above, "trackName" here.
    Fill(quorlane2, {{"version", AddText("2.0.1")},
                     {"name", name},
                     {"mothershipName", name},
                     {"mothershipUUID", AddText("")},
                     {"trackName", &trackName},
                     {"channelConfig", channelConfig},
                     {"samplingRate", samplingRate},
                     {"spectrumColor", AddText(color)},
                     {"spectrumType", &spectrumType}});
    // The lookup already yields a value that the map can hold, so it's assigned directly instead
    // of going through Fill, which takes object pointers.
    quorlane2["outputGain"] = values.ValueForKeyPath(GetDSPKeyPath("OutputElement", "OutputGain"));

    // Only these two are published unconditionally. The other two wait for SetupMeterStreams,
    // which must run last because it may publish them at once and they should be filled by then.
    Fill(values, {{"maskingmeter", &maskingmeter}, {"plugininfo", &plugininfo}});
    SetupMeterStreams();
}

void PublishedInfo::SetupMeterStreams() {
    // Without a spectrum stream the entry is made from a null pointer, yet the map stays published
    // for its name and version.
    maskingmeter["powerSpectrum"] = Controller::MakeKVCAny(
        FindStream<DSP::Meter::PowerSpectrumResult>(values, "meter.MaskingMeter.Power Spectrum Stream"));

    KVCObject* const audio =
        FindStream<DSP::Meter::DataStreamResult>(values, "meter.SmoothAudioStreamer.SmoothAudioDataStream");
    for (const auto& [key, map] : {std::pair("spectrogram", &spectrogram), {"quorlane2", &quorlane2}}) {
        (*map)["audio"] = Controller::MakeKVCAny(audio);
        // The stream's entry is set before this, so a map added here already has its audio. Once
        // the stream is gone, the key is removed from the context's values while the map itself
        // lives on for a later return.
        if (audio)
            values.Add(key, map);
        else
            values.erase(key);
    }
}

// Clears the references to streams that belong to the elements, so that none is left when those
// go. The maps remain published with empty entries until SetupMeterStreams decides again.
void PublishedInfo::ReleaseMeterStreams() {
    maskingmeter["powerSpectrum"] = {};
    spectrogram["audio"] = {};
    quorlane2["audio"] = {};
}

KVCObject* PublishedInfo::AddText(const char* initial) {
    // Adding to the end of a deque leaves its existing elements in place, so pointers handed out
    // earlier stay valid. A vector could move them as it grows.
    return &texts.emplace_back(Controller::MakeParamMemoryStorage(String(initial)));
}

} // namespace OrvelReverb
