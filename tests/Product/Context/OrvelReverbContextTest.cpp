/*
 * Checks an OrvelReverbContext from the outside: the values it offers by key path, the states it
 * saves and restores, and its dealings with the host, the store and the editor's canvas. The
 * fixture gives every test a new ProductHost and keeps references to its context and value map. A
 * test changes something through one of these and reads the effect through another. Two tests do
 * without the fixture: one builds a context with no plugin, the other a host that has not started.
 * The user's options outlive an instance, so a test that changes them must put them back.
 */
#include "Product/Context/OrvelReverbContext.h"

#include "Canvas/UI/Canvas.h"
#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "DSP/Meter/DataStreamResult.h"
#include "DSP/Meter/MeterResultProvider.h"
#include "DSP/Meter/PowerSpectrumResult.h"
#include "IPC/Interface/IPCInterface.h"
#include "Platform/Base/MainLock.h"
#include "Platform/Base/RunLoop.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/Trackers/Actions.h"
#include "Product/Context/MaskingSource.h"
#include "Product/Context/ProductHost.h"
#include "Product/DSP/Transform.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/TypedJSON.h"
#include "support/RecordingElementHost.h"

#include <gmock/gmock.h>

namespace OrvelReverb {

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class OrvelReverbContextTest : public testing::Test {
protected:
    // Tries the float, enum and bool parameters in turn and turns the first match into a float, so
    // one table can hold a sampling rate, a choice's index and a flag. An unknown path fails the
    // test instead of dereferencing null.
    float GetNumber(const char* path) {
        if (const auto* number = values.GetFloatParam(path))
            return number->GetValue();
        if (const auto* choice = values.GetEnumParam(path))
            return static_cast<float>(choice->GetValue());
        if (const auto* flag = values.GetBoolParam(path))
            return flag->GetValue();
        ADD_FAILURE() << "There is no " << path;
        return -1;
    }

    // A missing path gives "nothing", which differs from the empty text that some parameters
    // rightly hold.
    std::string GetText(const char* path) {
        const auto* text = values.GetStringParam(path);
        return text ? text->GetValue().GetBytes() : "nothing";
    }

    template <typename Result>
    auto* FindStream(const char* path) {
        return Controller::GetKVCObject<DSP::Meter::MeterResultProvider<Result>>(
            values.ValueForKeyPath(path));
    }

    // The order matters: the loop has to exist before the host and outlive it, and both references
    // are taken from the finished host.
    Platform::RunLoop::Manual loop;
    ProductHost host;
    OrvelReverbContext& context = host.GetContext();
    Controller::KeyValueCodingMap& values = host.GetValues();
};

TEST_F(OrvelReverbContextTest, HasAllValuesByKeyPath) {
    // ElementsAre also checks the order. The keys are sorted by their bytes, so "Global UI" with
    // its capital comes before all the lowercase names, and a new key has to be added at its
    // sorted place.
    EXPECT_THAT(values.GetKeys(),
                ElementsAre("Global UI", "assistant", "channelConfig", "dsp", "feature", "kvctool",
                            "loadedPreset", "macro", "maskingmeter", "meter", "options", "plugininfo",
                            "quorlane2", "remote", "samplingRate", "spectrogram"));
    // The last four rows compare two paths with each other instead of with a constant: the output
    // gain and the three macros must start at the value of the DSP parameter behind them, whatever
    // its default is.
    const std::pair<const char*, float> numbers[] = {
        {"Global UI.PluginWidth", 788},
        {"Global UI.PluginHeight", 606},
        {"Global UI.Advanced Panel Visible", 0},
        {"Global UI.Who set the Plugin Name", 0},
        {"Global UI.SelectedEQModule", 0},
        {"samplingRate", 48000},
        {"channelConfig", 1},
        {"options.tooltipsEnabled", 1},
        {"options.analyticsEnabled", 0},
        {"feature.presets", 0},
        {"assistant.space", 0.5f},
        {"assistant.size", 2},
        {"assistant.tone", 0},
        {"assistant.state", 0},
        {"quorlane2.spectrumType", 0},
        {"quorlane2.outputGain", GetNumber("dsp.OutputElement.OutputGain")},
        {"macro.EarlySize", GetNumber("dsp.Reverb.ReverbEarlyOneReverbSize")},
        {"macro.TailSize", GetNumber("dsp.Reverb.ReverbTailOneReverbSize")},
        {"macro.DistanceSize", GetNumber("dsp.Reverb.ReverbTailTwoReverbSize")},
    };
    for (const auto& [path, number] : numbers)
        EXPECT_EQ(GetNumber(path), number) << path;

    const std::pair<const char*, const char*> texts[] = {
        {"Global UI.PluginName", "Halvern"},
        {"maskingmeter.version", "1.0.0"},
        {"maskingmeter.name", "Halvern"},
        {"spectrogram.userVisiblePluginType", "Halvern"},
        {"plugininfo.color", "ef5b5f"},
        {"plugininfo.shortName", "VYHL"},
        {"plugininfo.trackname", ""},
        {"quorlane2.version", "2.0.1"},
        {"quorlane2.mothershipName", "Halvern"},
        {"quorlane2.mothershipUUID", ""},
        {"quorlane2.trackName", ""},
        {"quorlane2.spectrumColor", "ef5b5f"},
    };
    for (const auto& [path, text] : texts)
        EXPECT_EQ(GetText(path), text) << path;

    const auto& configs = *values.GetEnumParam("channelConfig");
    // The range includes both ends, so 36 is itself a valid choice; its name is checked below.
    EXPECT_EQ(configs.GetRange(), (value_range<unsigned>{0, 36}));
    const std::pair<unsigned, const char*> names[] = {
        {8, "5.1"}, {14, "7.1.2"}, {15, "3->3"}, {36, "24->24"}};
    for (const auto& [index, name] : names)
        EXPECT_EQ(configs.GetValueName(index), name);
}

// Without a plugin, five of the sixteen top-level keys remain. Whatever needs product settings,
// presets or other instances has to be left out rather than fail on the null pointer.
TEST(OrvelReverbContextWithoutPluginTest, HasOnlyWhatNeedsNone) {
    // A state can be asked for before OnPostInit has supplied a DSP set, and the context can be
    // destroyed right afterwards.
    OrvelReverbContext(nullptr).GetState();
    TestSupport::RecordingElementHost host;
    Transform transform(&host, DSP::ChannelConfig::Mono, 44100);
    Util::ConfigFile settings("test");
    OrvelReverbContext context(nullptr);
    // Comes once before OnPostInit and once after it, since a configuration may change while there
    // is no DSP set to read from yet.
    context.OnAudioConfigurationChanged();
    context.OnPostInit(transform.GetDSPSet(), settings);
    context.OnAudioConfigurationChanged();
    context.OnIdle();
    EXPECT_THAT(context.GetValues().GetKeys(),
                ElementsAre("Global UI", "channelConfig", "dsp", "meter", "samplingRate"));
    // There is nothing to compare here; both round trips merely have to get through without a
    // plugin.
    context.SetState(context.GetState());
    context.SetAltState(context.GetAltState());
}

TEST(OrvelReverbContextBeforeStartTest, IsReadyForAnythingButEmpty) {
    ProductHost host(false);
    // The track name and the sampling rate change before the host makes its call 5. Both have to
    // survive the saving, restoring and idling in between, as the last two lines check.
    host.trackName = "Vox";
    host.SetSampleRate(96000);
    EXPECT_TRUE(host.Restore(host.Save()));
    host.GetContext().SetAltState({});
    ProductHost::Idle();
    host.Call(5, ProductHost::ui);
    EXPECT_EQ(host.GetValues().GetFloatParam("samplingRate")->GetValue(), 96000);
    EXPECT_EQ(host.GetValues().GetStringParam("Global UI.PluginName")->GetValue(), "Vox - Halvern");
}

TEST_F(OrvelReverbContextTest, FollowsTheAudioConfiguration) {
    const Tracker tracker;
    // The stream must already be gone when the setup starts, because the setup replaces what it
    // reads from. A stream still published at that moment could be read while its source
    // disappears.
    host.GetPlugin().GetTransform().GetSetupStartedSignal().Connect(tracker, [this] {
        EXPECT_FALSE(FindStream<DSP::Meter::PowerSpectrumResult>("maskingmeter.powerSpectrum"));
    });
    host.SetSampleRate(96000);
    EXPECT_EQ(GetNumber("samplingRate"), 96000);
    // Looked up only after the change: the path led nowhere during the setup, so a pointer from
    // before could not be used any more.
    auto* const spectrum = FindStream<DSP::Meter::PowerSpectrumResult>("maskingmeter.powerSpectrum");
    ASSERT_TRUE(spectrum);
    EXPECT_EQ(spectrum->GetSampleRate(), 96000);
    for (const char* path : {"spectrogram.audio", "quorlane2.audio"}) {
        auto* const audio = FindStream<DSP::Meter::DataStreamResult>(path);
        ASSERT_TRUE(audio) << path;
        EXPECT_EQ(audio->GetSampleRate(), 96000);
    }
    EXPECT_EQ(GetText("maskingmeter.name"), "Halvern");
}

TEST_F(OrvelReverbContextTest, SavesStateExactly) {
    // Moves values away from their defaults so that the state shows what it really stores. The
    // preset flag is changed as well but has no entry in the expected state, so it must not be
    // saved.
    values.GetFloatParam("assistant.space")->Set(0.25f);
    values.GetEnumParam("assistant.tone")->Set(3);
    values.GetBoolParam("feature.presets")->Set(true);
    context.GetMaskingSource().GetSelection().Set("DryVsWetUUID");
    auto state = context.GetState();
    // The identity belongs to this instance and can't be written into the expected state. It is
    // checked by itself, by reading it as a UUID and writing it again, and then removed so that
    // the rest can be compared exactly.
    const auto identity = state.GetString("PluginUUID");
    ASSERT_TRUE(identity);
    EXPECT_EQ(Util::VyxUUID::FromText(*identity).ToString(), *identity);
    state.erase("PluginUUID");

    const Util::TypedDictionary ui{{"Advanced Panel Visible", false}, {"PluginHeight", 606.0f},
                                   {"PluginName", "Halvern"},         {"PluginWidth", 788.0f},
                                   {"SelectedEQModule", 0u},          {"Who set the Plugin Name", 0u}};
    const Util::TypedDictionary assistant{{"size", 2u}, {"space", 0.25f}, {"state", 0u}, {"tone", 3u}};
    const Util::TypedDictionary expected{{"AreWeSubscribingToAnyone", true},
                                         {"Global UI", ui},
                                         {"SourcePluginUUID", "DryVsWetUUID"},
                                         {"assistant", assistant}};
    EXPECT_EQ(Util::TypedDictionaryToJSON(state), Util::TypedDictionaryToJSON(expected));

    // The alternative state holds the assistant's defaults, 0.5 and 0, although the current values
    // are 0.25 and 3. It also carries neither an identity nor a masking source.
    auto defaults = assistant;
    defaults["space"] = 0.5f;
    defaults["tone"] = 0u;
    const Util::TypedDictionary alternative{{"Global UI", ui}, {"assistant", defaults}};
    EXPECT_EQ(Util::TypedDictionaryToJSON(context.GetAltState()), Util::TypedDictionaryToJSON(alternative));
}

TEST_F(OrvelReverbContextTest, RestoresWhateverFits) {
    const String peer = "0123abcd-4567-89ab-cdef-0123456789ab";
    // Each entry is judged alone. The width 5000 is limited to 1000; the height has the wrong
    // type, unsigned instead of float, and leaves 606 in place; a text where the assistant's
    // dictionary belongs changes nothing. The identity and the source after them are still taken.
    context.SetState({{"Global UI", Util::TypedDictionary{{"PluginWidth", 5000.0f}, {"PluginHeight", 600u}}},
                      {"assistant", "text"},
                      {"Current Preset", Util::TypedValue::Bytes{0x93}},
                      {"PluginUUID", "11111111-2222-3333-4444-55555555555f"},
                      {"AreWeSubscribingToAnyone", true},
                      {"SourcePluginUUID", peer}});
    EXPECT_EQ(GetNumber("Global UI.PluginWidth"), 1000);
    EXPECT_EQ(GetNumber("Global UI.PluginHeight"), 606);
    EXPECT_EQ(GetNumber("assistant.size"), 2);
    EXPECT_EQ(GetNumber("dsp.OutputElement.ProcessDryPowerSpectrum"), 0);

    // The chosen source may come later, or in another session.
    const auto state = context.GetState();
    // UUIDs are accepted in lowercase and saved in uppercase.
    EXPECT_EQ(state.GetString("PluginUUID"), String("11111111-2222-3333-4444-55555555555F"));
    EXPECT_EQ(state.GetString("SourcePluginUUID"), String("0123ABCD-4567-89AB-CDEF-0123456789AB"));
    EXPECT_EQ(state.GetBool("AreWeSubscribingToAnyone"), true);

    // Three ways of naming no source: no entries at all, an empty identity, and a flag that is
    // off, which counts more than the identity beside it. None of them may clear the earlier
    // choice.
    const Util::TypedDictionary withoutSource[] = {
        {},
        {{"AreWeSubscribingToAnyone", true}, {"SourcePluginUUID", ""}},
        {{"AreWeSubscribingToAnyone", false}, {"SourcePluginUUID", "DryVsWetUUID"}},
    };
    for (const auto& each : withoutSource) {
        context.SetState(each);
        // The selection still has the lowercase text it was given; only the saved state has it in
        // uppercase.
        EXPECT_EQ(context.GetMaskingSource().GetSelection().GetValue(), peer);
    }
    // The selection accepts a text that is no UUID, but saving turns it into an empty identity and
    // switches the flag off, so the two entries agree.
    context.GetMaskingSource().GetSelection().Set("nonsense");
    EXPECT_EQ(context.GetState().GetString("SourcePluginUUID"), String(""));
    EXPECT_EQ(context.GetState().GetBool("AreWeSubscribingToAnyone"), false);
}

TEST_F(OrvelReverbContextTest, KeepsItsFixedSettingsWhateverAStateHolds) {
    constexpr const char* inversion = "dsp.MaskingMeter.Invert Source & Masker";
    constexpr const char* mode = "dsp.DryPowerSpectrum.Compute power spectrum mode";
    // Both parameters can be changed and are then saved with the other values, so restoring has to
    // set them to 1 again after it has applied the state.
    values.GetBoolParam(inversion)->Set(false);
    values.GetEnumParam(mode)->Set(0);
    EXPECT_TRUE(host.Restore(host.Save()));
    EXPECT_EQ(GetNumber(inversion), 1);
    EXPECT_EQ(GetNumber(mode), 1);
}

TEST_F(OrvelReverbContextTest, IsNamedByWhoeverRanksHighest) {
    host.trackName = "Vox";
    host.Call(40, ProductHost::ui);
    EXPECT_EQ(GetText("Global UI.PluginName"), "Vox - Halvern");
    EXPECT_EQ(GetText("plugininfo.trackname"), "Vox");
    // A default name ranks below one made from the track, so this call has no effect.
    context.SetPluginName("Halvern", PluginNameOrigin::DefaultName);
    EXPECT_EQ(GetText("Global UI.PluginName"), "Vox - Halvern");
    context.SetPluginName("Mine", PluginNameOrigin::UserSetName);
    host.trackName = "Drums";
    // Even an empty state makes the context fetch the track's name again. "Drums" therefore
    // arrives as the track name, while the plugin keeps the name that the user gave it.
    context.SetAltState({});
    EXPECT_EQ(GetText("Global UI.PluginName"), "Mine");
    EXPECT_EQ(GetText("quorlane2.trackName"), "Drums");
    // An empty track name from the host is ignored, and the last known one stays.
    host.trackName.clear();
    host.Call(40, ProductHost::ui);
    EXPECT_EQ(GetText("quorlane2.trackName"), "Drums");
}

// States come from projects, from copied tracks, and from the host's presets, also into several instances.
TEST_F(OrvelReverbContextTest, KeepsItsNameWhenAnotherInstanceHasTheStatesIdentity) {
    // While the source exists, the restored instance needs an identity of its own: it keeps a name
    // given by hand, otherwise takes a saved one given by hand, otherwise keeps its automatic
    // name. Without the source it simply takes the saved name. The fixture's host is "Halvern", so
    // the source becomes "Halvern 2" and the other "Halvern 3".
    const struct {
        bool isSourceThere;
        const char *saved, *own; // given by hand; otherwise automatic
        const char* expected;
    } cases[] = {
        {true, nullptr, nullptr, "Halvern 3"},  {true, nullptr, "Drums", "Drums"},
        {true, "Vocals", nullptr, "Vocals"},    {true, "Vocals", "Drums", "Drums"},
        {false, nullptr, "Drums", "Halvern 2"}, {false, "Vocals", "Drums", "Vocals"},
    };

    for (const auto& [isSourceThere, saved, own, expected] : cases) {
        // Created before the other instance, which settles the numbers in the automatic names, and
        // optional so that it can be destroyed while its state lives on.
        std::optional<ProductHost> source(std::in_place);
        ProductHost other;
        const auto name = [](ProductHost& instance, const char* text) {
            if (text)
                instance.GetContext().SetPluginName(text, PluginNameOrigin::UserSetName);
        };
        name(*source, saved);
        name(other, own);
        const auto state = source->Save();
        if (!isSourceThere)
            source.reset();
        for (int i = 0; i < 2; ++i) { // a second time changes nothing
            EXPECT_TRUE(other.Restore(state));
            const auto& param = *other.GetValues().GetStringParam("Global UI.PluginName");
            EXPECT_EQ(param.GetValue().GetBytes(), expected) << isSourceThere;
        }
    }
}

TEST_F(OrvelReverbContextTest, PassesTheUsersOptionsOn) {
    std::vector<std::string> actions;
    // Listens to the store of the fixture's context alone. The option is shared by all instances,
    // but the two changes made through the other one must not arrive here as further actions.
    context.GetStore().AddListener([&](const std::any& action, VyxPluginCore::State) {
        actions.push_back(action.type() == typeid(Analytics::EnableAnalytics)    ? "on"
                          : action.type() == typeid(Analytics::DisableAnalytics) ? "off"
                                                                                 : "other");
    });
    auto& analytics = *values.GetBoolParam("options.analyticsEnabled");
    analytics.Set(true);
    ProductHost other;
    auto& others = *other.GetValues().GetBoolParam("options.analyticsEnabled");
    EXPECT_TRUE(others.GetValue());
    analytics.Set(false); // for all instances
    EXPECT_FALSE(others.GetValue());
    others.Set(true);
    others.Set(false);
    EXPECT_THAT(actions, ElementsAre("on", "off"));

    values.GetBoolParam("options.tooltipsEnabled")->Set(false);
    // The fallback is true, so a false result proves that the setting was really written.
    EXPECT_FALSE(host.GetPlugin().GetProductSettings().GetBool("Show Tooltips", true));
    EXPECT_FALSE(ProductHost().GetValues().GetBoolParam("options.tooltipsEnabled")->GetValue());
    // New instances read this setting, as the line above shows, so later tests would otherwise
    // start with tooltips off. The analytics option has been switched off again for the same
    // reason.
    values.GetBoolParam("options.tooltipsEnabled")->Set(true);
}

TEST_F(OrvelReverbContextTest, ChangesSizeAndTimeTogether) {
    auto& size = *values.GetFloatParam("dsp.Reverb.ReverbTailOneReverbSize");
    auto& time = *values.GetFloatParam("dsp.Reverb.ReverbTailOneReverbTime");
    auto& macro = *values.GetFloatParam("macro.TailSize");
    EXPECT_EQ(macro.GetLabel(), "s");
    EXPECT_EQ(macro.GetRange(), size.GetRange());
    const float half = size.GetRange().maximum / 2;
    // The size starts at a quarter of its maximum and the macro moves it to half. That doubles the
    // size, so the time has to double too, from 2 to 4.
    size.Set(half / 2);
    time.Set(2);
    macro.Set(half);
    EXPECT_EQ(size.GetValue(), half);
    EXPECT_EQ(time.GetValue(), 4);

    // With host sync on, the macro moves the note instead of the time. Doubling the size once more
    // takes the note three steps on, from 13 to 16, and the time in seconds stays at 4.
    values.GetBoolParam("dsp.Reverb.ReverbTailOneHostSyncReverbTimeEnabled")->Set(true);
    auto& note = *values.GetEnumParam("dsp.Reverb.ReverbTailOneHostSyncReverbTime");
    note.Set(13);
    macro.Set(half * 2);
    EXPECT_EQ(note.GetValue(), 16u);
    EXPECT_EQ(time.GetValue(), 4);
}

TEST_F(OrvelReverbContextTest, LetsTheAssistantStartAfresh) {
    const std::map<const char*, float> changed{{"dsp.Reverb.ReverbTailOneReverbSize", 12},
                                               {"dsp.PreEqualizer.User Band 0 Gain", 3},
                                               {"dsp.PostEqualizer.User Band 1 Gain", -3},
                                               {"dsp.OutputElement.DryWetMix", 70}};
    std::map<const char*, float> defaults;
    for (const auto& [path, value] : changed) {
        ASSERT_TRUE(values.GetFloatParam(path)) << path;
        // The default is read from the parameter itself, before the new value is set.
        defaults[path] = values.GetFloatParam(path)->GetDefault();
        values.GetFloatParam(path)->Set(value);
    }
    defaults["dsp.OutputElement.DryWetMix"] = 70; // the assistant leaves it to the user
    // The backup has to come before the reset, or there would be nothing left to return to.
    context.BackupAssistantElements();
    context.ResetAssistantElements();
    for (const auto& [path, value] : defaults)
        EXPECT_EQ(GetNumber(path), value) << path;
    auto& mix = *values.GetFloatParam("dsp.OutputElement.DryWetMix");
    mix.Set(20); // in the assistant
    const auto project = host.Save();
    // The backup has to survive a new audio configuration between the reset and the restoring.
    host.SetSampleRate(96000);
    // Brings back the mix of 70 as well, over the 20 set since: the reset leaves the mix alone,
    // but the backup includes it.
    context.RestoreAssistantElements();
    for (const auto& [path, value] : changed)
        EXPECT_EQ(GetNumber(path), value) << path;

    // Restoring a project drops the backup. If it were still there, the next call would turn the
    // project's 20 into 70 again.
    host.Restore(project); // has a sound of its own
    context.RestoreAssistantElements();
    EXPECT_EQ(mix.GetValue(), 20);
}

TEST_F(OrvelReverbContextTest, TellsTheHostOfSavedValuesThatAreNoParameters) {
    // Plays three blocks with an idle pass after each, so that a change has time to reach the
    // host. The result counts all calls since the host was created, so an unchanged 1 means that
    // nothing new was reported.
    const auto countCalls = [this] {
        for (int i = 0; i < 3; ++i) {
            host.Play(i * 512);
            ProductHost::Idle();
        }
        return host.GetCalls(static_cast<unsigned>(HostCall::StateChanged));
    };
    EXPECT_EQ(countCalls(), 0);
    const auto saved = host.Save();
    // The host knows its own parameters, whether they are changed here or by its automation, and
    // needs no further notice. The amount of learned bands below is saved but is no parameter, so
    // the host would not notice that its project has changed.
    values.GetFloatParam("dsp.PreEqualizer.User Band 0 Gain")->Set(3);
    host.SetValue(ProductHost::audio, 0, 20);
    EXPECT_EQ(countCalls(), 0);
    values.GetFloatParam("dsp.PreEqualizer.LearnedBandsAmount")->Set(50);
    EXPECT_EQ(countCalls(), 1);
    // The host has supplied this state itself, so it isn't told of a change.
    host.Restore(saved);
    EXPECT_EQ(countCalls(), 1);
}

TEST_F(OrvelReverbContextTest, ShowsItsValuesToTheEditor) {
    HostRecords::Editor request{}; // without a window here, but with a canvas
    EXPECT_EQ(host.Call(29, ProductHost::ui, &request), HostStatusOk);
    // Held to the end of the test, since everything below touches the canvas.
    const std::lock_guard lock(Platform::MainLock::Get());
    auto& canvas = *host.GetPlugin().GetEditor().GetCanvas();
    EXPECT_THAT(canvas.GetKeys(), IsEmpty());
    context.OnEditorOpened();
    auto keys = values.GetKeys();
    keys.erase("dsp"); // comes with the window
    EXPECT_EQ(canvas.GetKeys(), keys);
    const Tracker tracker;
    // The canvas has to be empty before the setup replaces the objects it shows. Afterwards the
    // same keys are back, now leading to the new objects.
    host.GetPlugin().GetTransform().GetSetupStartedSignal().Connect(
        tracker, [&canvas] { EXPECT_THAT(canvas.GetKeys(), IsEmpty()); });
    host.SetSampleRate(96000); // replaces some of them
    EXPECT_EQ(canvas.GetKeys(), keys);
    // Compares pointers: the canvas shows the very parameters of the context, not copies.
    EXPECT_EQ(canvas.GetStringParam("plugininfo.shortName"), values.GetStringParam("plugininfo.shortName"));
    context.OnEditorClosed();
    EXPECT_THAT(canvas.GetKeys(), IsEmpty());
}

} // namespace

} // namespace OrvelReverb
