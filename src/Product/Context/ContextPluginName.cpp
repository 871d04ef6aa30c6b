// The name of an instance, as the user, the host and the other instances see it.
#include "Controller/SerializedParamsHolder.h"
#include "IPC/RemoteKVC/PublisherDirectory.h"
#include "PluginCore/Plugin.h"
#include "Product/Context/OrvelReverbContext.h"
#include "Product/DSP/DSPSet.h"
#include "VyxBase/Util/UniqueName.h"

#include <fmt/format.h>

#include <set>

namespace OrvelReverb {

// Origins are ranked by their numeric value: a name is refused if the present one has a higher
// origin. An equal origin may replace it, so one track name can follow another.
void OrvelReverbContext::SetPluginName(const String& name, PluginNameOrigin origin) {
    auto& namedBy = *globalUI->GetEnumParam("Who set the Plugin Name");
    if (namedBy.GetValue() > static_cast<unsigned>(origin))
        return;
    globalUI->GetStringParam("PluginName")->Set(MakeUniqueName(name, GetOtherPluginNames()));
    namedBy.Set(static_cast<unsigned>(origin));
}

std::vector<String> OrvelReverbContext::GetOtherPluginNames() {
    const auto& client = set->GetMessageClient();
    client->Receive();
    const auto others = RemoteKVC::PublisherDirectory::Get();
    const auto paths = {"quorlane2.name", "maskingmeter.name", "spectrogram.name"};
    // An instance may publish its name under more than one of these paths, or share it with
    // another instance. The set below keeps one copy of each text, in sorted order.
    others->FollowTexts(paths);
    std::set<String> names;
    for (const auto& uuid : others->GetOthers(client->GetID()))
        for (const char* path : paths)
            if (const auto name = others->GetText(uuid, path))
                names.insert(*name);
    return {names.begin(), names.end()};
}

void OrvelReverbContext::UpdatePluginName() {
    // Hosts may restore a state before they start the instance.
    const auto track = ipcInterface ? GetPlugin()->GetHostTrackName() : std::nullopt;
    // Without a track name from the host, the present name stays.
    if (!track)
        return;
    // Stored even if SetPluginName then refuses the derived name. For a track called "Vocals" that
    // name is "Vocals - Halvern", before it is made unique.
    trackName.Set(*track);
    SetPluginName(String(fmt::format("{} - Halvern", track->GetView())), PluginNameOrigin::DAWTrackName);
}

} // namespace OrvelReverb
