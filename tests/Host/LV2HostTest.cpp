/*
 * Plays the plug-in's bundle through lilv as a plain LV2 host would and checks what such a host
 * sees: ports and their names, finite and bounded sound, the told latency, bypass without clicks,
 * and projects that load again. The fixture owns the host and a random generator. The tests make
 * instances on that host, write into their controls, run blocks and look at the buffers, which
 * come back processed in place. Controls are memory that test and plug-in share, so a value set by
 * a test counts from the next block. Time reaches the plug-in as the sequence that Events builds,
 * or not at all.
 */
#include "Host/LV2/Ports.h"
#include "Host/LV2Instance.h"

#include <gmock/gmock.h>
#include <lv2/atom/forge.h>
#include <lv2/port-groups/port-groups.h>
#include <lv2/time/time.h>

#include <algorithm>
#include <cctype>
#include <cmath>
#include <numbers>
#include <optional>
#include <random>
#include <set>
#include <sstream>
#include <string>
#include <utility>

using TestSupport::LV2Host;
using TestSupport::LV2Instance;
using TestSupport::Node;

namespace {

constexpr float loudest = 1000; // with all gains up

// The state of the host's transport after a jump.
struct Transport {
    // Sent as a 64-bit integer, into which even the 1e15 of the tests fits.
    double frame;
    float tempo;
    float speed;
};

// Holds a sequence with a single event, a time position at the first frame of a block. The
// sequence lies in this object's buffer, so the object has to outlive the blocks that are run with
// it.
class Events {
public:
    Events(LV2Host& host, const Transport& transport) {
        auto* const map = host.GetMap();
        const auto urid = [map](const char* uri) { return map->map(map->handle, uri); };
        LV2_Atom_Forge forge;
        lv2_atom_forge_init(&forge, map);
        lv2_atom_forge_set_buffer(&forge, buffer, sizeof(buffer));
        LV2_Atom_Forge_Frame sequence, position;
        lv2_atom_forge_sequence_head(&forge, &sequence, 0);
        lv2_atom_forge_frame_time(&forge, 0);
        lv2_atom_forge_object(&forge, &position, 0, urid(LV2_TIME__Position));
        lv2_atom_forge_key(&forge, urid(LV2_TIME__frame));
        lv2_atom_forge_long(&forge, static_cast<std::int64_t>(transport.frame));
        lv2_atom_forge_key(&forge, urid(LV2_TIME__beatsPerMinute));
        lv2_atom_forge_float(&forge, transport.tempo);
        lv2_atom_forge_key(&forge, urid(LV2_TIME__speed));
        lv2_atom_forge_float(&forge, transport.speed);
        // The forge adds what is written to the size of each open frame, so the inner one has to
        // be closed first.
        lv2_atom_forge_pop(&forge, &position);
        lv2_atom_forge_pop(&forge, &sequence);
    }

    LV2_Atom_Sequence* Get() { return reinterpret_cast<LV2_Atom_Sequence*>(buffer); }

private:
    // Atoms need an alignment of 8 bytes, which a plain byte array doesn't promise.
    alignas(8) std::uint8_t buffer[1024];
};

class LV2HostTest : public testing::Test {
protected:
    // Plays noise in blocks of random length. Returns the peak of what comes out, or NaN.
    float Play(LV2Instance& instance, std::uint32_t frames, LV2_Atom_Sequence* events = nullptr) {
        float peak = 0;
        std::vector<float> channels[2];
        while (frames > 0) {
            // Gives 1 to 20000 frames, but no more than are left, so no block is empty and the
            // loop ends exactly at zero.
            const auto count = std::min(frames, 1 + std::uint32_t(random() % 20000));
            for (auto& channel : channels) {
                channel.resize(count);
                std::generate(channel.begin(), channel.end(), [this] { return Random(-0.5f, 0.5f); });
            }
            instance.Run(count, channels[0].data(), channels[1].data(), events);
            // NaN stays once it is there: std::max returns its first argument when the comparison
            // fails, and with NaN it does. With the arguments swapped, the next finite sample
            // would hide the bad one.
            for (const auto& channel : channels)
                for (const float sample : channel)
                    peak = std::isfinite(sample) ? std::max(peak, std::fabs(sample)) : NAN;
            frames -= count;
        }
        return peak;
    }

    void MoveControls(LV2Instance& instance) {
        for (auto& control : instance.GetControls())
            if (control.isInput)
                control.value = Random(control.minimum, control.maximum);
    }

    float Random(float low, float high) { return std::uniform_real_distribution<float>(low, high)(random); }

    // The fixed seed, with a new fixture for each test, gives a test the same noise and controls
    // whenever it runs.
    std::minstd_rand random{1};
    LV2Host host;
};

// Hosts divide by the range.
TEST_F(LV2HostTest, OffersOnlyControlsThatCanMove) {
    LV2Instance instance(host, 48000);
    for (const auto& control : instance.GetControls())
        EXPECT_TRUE(!control.isInput || control.minimum < control.maximum);
}

// Projects keep automation by a port's index or symbol, and Audacity its presets by the names of controls: it
// refuses a preset with a name that it doesn't know. This list, with underscores for blanks, may only grow,
// and only at its end.
constexpr const char* ports = R"(
in_left in_right out_left out_right events latency Dry/Wet Output_Gain Bypass Chorus_Rate
Chorus_Depth Chorus_Type Pre-Delay Pre-Delay_Sync Pre-Delay_Note Reflections_Level
Reflections_Attack Reflections_Time Reflections_Slope Reflections_Size Reflections_Diffusion
Reflections_Bypass Medium_Tail_Type Medium_Tail_Level Medium_Tail_Envelope Medium_Tail_Decay
Medium_Tail_Decay_Sync Medium_Tail_Decay_Note Medium_Tail_Size Medium_Tail_Diffusion
Medium_Tail_Damping_Frequency Medium_Tail_Hi/Lo_Balance Medium_Tail_Crossover
Medium_Tail_Damping_Factor Medium_Tail_Bypass Large_Tail_Type Large_Tail_Level Large_Tail_Envelope
Large_Tail_Decay Large_Tail_Decay_Sync Large_Tail_Decay_Note Large_Tail_Size Large_Tail_Diffusion
Large_Tail_Damping_Frequency Large_Tail_Hi/Lo_Balance Large_Tail_Crossover Large_Tail_Damping_Factor
Large_Tail_Bypass Pre_EQ_Bypass Pre_EQ_Low_Gain Pre_EQ_Low_Frequency Pre_EQ_Low_Q Pre_EQ_Low_Shape
Pre_EQ_High_Gain Pre_EQ_High_Frequency Pre_EQ_High_Q Pre_EQ_High_Shape Pre_EQ_Mid_Gain
Pre_EQ_Mid_Frequency Pre_EQ_Mid_Q Reverb_EQ_Bypass Reverb_EQ_Low_Gain Reverb_EQ_Low_Frequency
Reverb_EQ_Low_Q Reverb_EQ_Low_Shape Reverb_EQ_High_Gain Reverb_EQ_High_Frequency Reverb_EQ_High_Q
Reverb_EQ_High_Shape Reverb_EQ_Mid_Gain Reverb_EQ_Mid_Frequency Reverb_EQ_Mid_Q Smooth_Bypass
Smooth_Amount notifications enabled
)";

TEST_F(LV2HostTest, KeepsThePortsOfOldProjects) {
    const LilvPlugin* const plugin = host.GetPlugin();
    std::istringstream names(ports);
    // A name's place in the list is its port's index. Ports behind the end of the list aren't
    // looked at, so the plug-in can gain some without failing here.
    std::uint32_t index = 0;
    for (std::string name; names >> name; ++index) {
        const LilvPort* const port = lilv_plugin_get_port_by_index(plugin, index);
        ASSERT_TRUE(port) << name;
        std::string symbol = name;
        // The symbol turns both characters into underscores, the name keeps them: Pre-Delay_Sync
        // stands for the symbol Pre_Delay_Sync and the name Pre-Delay Sync.
        std::ranges::replace_if(
            symbol, [](char character) { return character == '/' || character == '-'; }, '_');
        EXPECT_EQ(lilv_node_as_string(lilv_port_get_symbol(plugin, port)), symbol) << index;
        if (index < LV2Ports::Events) // audio
            continue;
        // Only the name gets a capital: the port with the symbol latency is called Latency.
        name[0] = static_cast<char>(std::toupper(name[0]));
        std::ranges::replace(name, '_', ' ');
        EXPECT_EQ(lilv_node_as_string(Node(lilv_port_get_name(plugin, port)).get()), name);
    }
}

// Some hosts tell a screen reader nothing else of a control.
TEST_F(LV2HostTest, NamesEachControlInItsComment) {
    const LilvPlugin* const plugin = host.GetPlugin();
    const Node control(lilv_new_uri(host.GetWorld(), LV2_CORE__ControlPort));
    const Node comment(lilv_new_uri(host.GetWorld(), LILV_NS_RDFS "comment"));
    for (std::uint32_t i = 0; i < lilv_plugin_get_num_ports(plugin); ++i) {
        const LilvPort* const port = lilv_plugin_get_port_by_index(plugin, i);
        // Audio and event ports pass without a comment.
        if (!lilv_port_is_a(plugin, port, control.get()))
            continue;
        const Node name(lilv_port_get_name(plugin, port));
        const Node text(lilv_port_get(plugin, port, comment.get()));
        EXPECT_THAT(lilv_node_as_string(text.get()), testing::StartsWith(lilv_node_as_string(name.get())));
    }
}

// Without groups GStreamer offers no plug-in that has more than one port per side.
TEST_F(LV2HostTest, HasAStereoGroupOfPortsOnEachSide) {
    const auto node = [this](const char* uri) { return Node(lilv_new_uri(host.GetWorld(), uri)); };
    // Runs on over both sides: the inputs have to be ports 0 and 1, the outputs 2 and 3, left
    // before right.
    std::uint32_t index = 0;
    for (const char* const side : {LV2_CORE__InputPort, LV2_CORE__OutputPort}) {
        std::set<std::string> groups;
        for (const char* const channel : {LV2_PORT_GROUPS__left, LV2_PORT_GROUPS__right}) {
            const LilvPort* const port =
                lilv_plugin_get_port_by_designation(host.GetPlugin(), node(side).get(), node(channel).get());
            ASSERT_TRUE(port) << side << channel;
            EXPECT_EQ(lilv_port_get_index(host.GetPlugin(), port), index++);
            const Node group(lilv_port_get(host.GetPlugin(), port, node(LV2_PORT_GROUPS__group).get()));
            // A set keeps equal entries once, so a size of 1 at the end means that left and right
            // share their group.
            groups.insert(lilv_node_as_string(group.get()));
            EXPECT_TRUE(lilv_world_ask(host.GetWorld(), group.get(), node(LILV_NS_RDF "type").get(),
                                       node(LV2_PORT_GROUPS__StereoGroup).get()));
        }
        EXPECT_EQ(groups.size(), 1u);
    }
}

TEST_F(LV2HostTest, PlaysAtEveryRateWhileControlsAndTransportJump) {
    const Transport transports[] = {{0, 120, 1}, {1e15, 1000, 1}, {-48000, 0, 0}, {17, -5, -1}, {0, NAN, 2}};
    for (const double rate : {8000., 44100., 48000., 192000., 384000.}) {
        LV2Instance instance(host, rate);
        // With its defaults the plug-in has to be heard, since silence would pass the upper limit
        // below.
        EXPECT_GT(Play(instance, 20000), 0.1f) << rate;
        for (const auto& transport : transports) {
            MoveControls(instance);
            // Play hands the same event to each of its blocks, so the transport also jumps back
            // whenever a new block starts.
            Events events(host, transport);
            // A NaN from Play fails here too, as no comparison with it holds.
            EXPECT_LT(Play(instance, 30000, events.Get()), loudest) << rate << " " << transport.frame;
        }
    }
}

TEST_F(LV2HostTest, TellsHowLateTheSoundComes) {
    for (const double rate : {44100., 48000., 96000.}) {
        LV2Instance instance(host, rate);
        // Without wet sound the impulse comes out unchanged but later, so the index of the peak is
        // the delay in frames.
        instance.FindControl("Dry_Wet").value = 0;
        std::vector<float> left(2000), right(2000);
        left[0] = right[0] = 1;
        instance.Run(2000, left.data(), right.data());
        const auto peak = std::ranges::max_element(left) - left.begin();
        EXPECT_GT(peak, 0) << rate;
        EXPECT_EQ(float(peak), instance.FindControl("latency").value) << rate;
        EXPECT_EQ(left[peak], 1) << rate;
    }
}

TEST_F(LV2HostTest, IsDryWhileTheHostOrTheUserBypassesIt) {
    constexpr std::uint32_t blockSize = 480;
    // A sine with a period of 480 frames, and silence before time 0, which is what a delay lets
    // out first. isDry can compare without tolerance because both the input and the expected
    // output are calculated here.
    const auto getInput = [](int time) {
        return time < 0 ? 0 : 0.5f * std::sin(2 * std::numbers::pi_v<float> * float(time % 480) / 480);
    };
    std::optional<LV2Instance> instance;
    int now = 0;
    // Kept from block to block, so that a click between two blocks is found too.
    float last = 0;
    // Whether the last of these blocks is the input alone.
    const auto isDry = [&](int blocks) {
        bool dry = false;
        float steepest = 0;
        while (blocks-- > 0) {
            std::vector<float> left(blockSize);
            // Works on a copy of now, which itself moves on only while the output is compared
            // below.
            std::ranges::generate(left, [&, time = now]() mutable { return getInput(time++); });
            auto right = left;
            instance->Run(blockSize, left.data(), right.data());
            // Starts anew with each block, so those before the last may still fade. The steepness
            // counts for all of them.
            dry = true;
            for (const float sample : left) {
                steepest = std::max(steepest, std::fabs(sample - std::exchange(last, sample)));
                dry &= sample == getInput(now++ - int(instance->FindControl("latency").value));
            }
        }
        // The sine's own steepest step is about 0.5 * 2 * pi / 480 = 0.0065. A limit of 0.008
        // leaves hardly any room for a jump on top, so switching has to fade.
        EXPECT_LT(steepest, 0.008f);
        return dry;
    };

    // A 0 that stands here from the start must not silence the reverb, nor must it after the
    // instance has restored its own state. In the steps below, where enabled has been 1 before, a
    // 0 does bypass.
    instance.emplace(host, 48000).FindControl("enabled").value = 0; // as GStreamer starts it
    EXPECT_FALSE(isDry(50));
    instance->Restore(instance->Save()); // as it loads a preset
    EXPECT_FALSE(isDry(50));
    // From each pair to the next just one control changes, and each of the eight possible changes
    // occurs. Only enabled without bypass may sound wet. The last pair leaves the plug-in
    // disabled, and so the project saved below holds that.
    constexpr std::pair<float, float> steps[]{{1, 0}, {0, 0}, {0, 1}, {1, 1}, {1, 0},
                                              {1, 1}, {0, 1}, {0, 0}, {1, 0}, {0, 0}};
    for (const auto& [enabled, bypass] : steps) {
        instance->FindControl("enabled").value = enabled;
        instance->FindControl("Bypass").value = bypass;
        EXPECT_EQ(isDry(50), !enabled || bypass) << enabled << bypass;
    }

    const auto project = instance->Save();
    auto damaged = project;
    damaged.replace(project.find("\"\"\"") + 3, 4, "////"); // the length of the state's text
    // The other key is just as long, 7 characters, so the rest of the text stays as it was and
    // only the state's key is unknown.
    auto withoutState = project;
    withoutState.replace(project.find("#state>"), 7, "#other>");
    for (const auto& text : {project, damaged, withoutState}) {
        instance.emplace(host, 48000).Restore(text);
        // A new instance has nothing in its delay yet, so input and expectation start again at
        // time 0.
        now = 0;
        last = 0;
        // The very first block has to be dry: a project saved as disabled may not begin with a
        // fade from wet sound, even if its state is damaged or absent.
        EXPECT_TRUE(isDry(1)) << text;
        instance->FindControl("enabled").value = 1;
        EXPECT_FALSE(isDry(50)) << text;
    }
}

// UserFoldersTest runs this test by its name in processes of its own, so a new name has to go in
// there too.
TEST_F(LV2HostTest, ReloadsAProject) {
    std::optional<LV2Instance> instance(std::in_place, host, 48000);
    MoveControls(*instance);
    Play(*instance, 2000);
    const auto reload = [&](const std::string& project) {
        // The project's text is a finished copy by now, so emplace may destroy the instance that
        // it came from.
        instance.emplace(host, 48000).Restore(project);
        EXPECT_GT(Play(*instance, 2000), 1e-4f);
        return instance->Save();
    };
    // This text has already been through one reload, so the comparison at the end is between the
    // first round and the second.
    const auto saved = reload(instance->Save());
    for (const char* key : {"urn:quellmark:halvern#state>", "urn:quellmark:halvern#stateVersion>"})
        EXPECT_NE(saved.find(key), std::string::npos) << key; // in every old project
    // The host library's text rounds the values of the ports, but only once.
    EXPECT_TRUE(reload(saved) == saved);
}

} // namespace
