// Writes the bundle's Turtle files from what the plug-in core says of itself. Run at build time.
#include "Host/LV2/CoreInstance.h"
#include "Host/LV2/Ports.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <cctype>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <set>
#include <sstream>
#include <string_view>
#include <utility>

namespace {

// A format string: {0} is the plug-in's URI and {1} the editor's. The same holds for the templates
// below: a brace meant for the Turtle itself would have to be doubled.
constexpr const char* manifest = R"(@prefix lv2: <http://lv2plug.in/ns/lv2core#> .
@prefix rdfs: <http://www.w3.org/2000/01/rdf-schema#> .
@prefix ui: <http://lv2plug.in/ns/extensions/ui#> .

<{0}>
    a lv2:Plugin ;
    lv2:binary <halvern_lv2.so> ;
    rdfs:seeAlso <halvern.ttl> .

<{1}>
    a ui:X11UI ;
    lv2:binary <halvern_lv2.so> ;
    rdfs:seeAlso <halvern.ttl> .
)";

// Filled in with the plug-in's URI, product name, company, minor and micro version, the list of
// ports and the editor's URI, in the order of their numbers. The groups prefix is built on the
// plug-in's URI, so groups:Input and groups:Output, which the audio ports refer to, are names of
// our own.
constexpr const char* plugin = R"(@prefix atom: <http://lv2plug.in/ns/ext/atom#> .
@prefix doap: <http://usefulinc.com/ns/doap#> .
@prefix foaf: <http://xmlns.com/foaf/0.1/> .
@prefix lv2: <http://lv2plug.in/ns/lv2core#> .
@prefix pg: <http://lv2plug.in/ns/ext/port-groups#> .
@prefix pprops: <http://lv2plug.in/ns/ext/port-props#> .
@prefix rdfs: <http://www.w3.org/2000/01/rdf-schema#> .
@prefix rdf: <http://www.w3.org/1999/02/22-rdf-syntax-ns#> .
@prefix state: <http://lv2plug.in/ns/ext/state#> .
@prefix time: <http://lv2plug.in/ns/ext/time#> .
@prefix ui: <http://lv2plug.in/ns/extensions/ui#> .
@prefix units: <http://lv2plug.in/ns/extensions/units#> .
@prefix urid: <http://lv2plug.in/ns/ext/urid#> .
@prefix groups: <{0}#> .

<{0}>
    a lv2:Plugin , lv2:ReverbPlugin , doap:Project ;
    doap:name "{1}" ;
    doap:maintainer [ foaf:name "{2}" ] ;
    lv2:minorVersion {3} ;
    lv2:microVersion {4} ;
    lv2:optionalFeature urid:map , lv2:hardRTCapable ;
    lv2:extensionData state:interface ;
    ui:ui <{6}> ;
    lv2:port {5} .

<{6}>
    a ui:X11UI ;
    lv2:requiredFeature <http://lv2plug.in/ns/ext/instance-access> , ui:idleInterface ;
    lv2:optionalFeature ui:parent , ui:resize , ui:noUserResize , ui:touch ;
    lv2:extensionData ui:idleInterface .

groups:Input
    a pg:StereoGroup , pg:InputGroup ;
    lv2:symbol "input" ;
    lv2:name "Input" .

groups:Output
    a pg:StereoGroup , pg:OutputGroup ;
    lv2:symbol "output" ;
    lv2:name "Output" .
)";

// Without groups hosts such as GStreamer take each port for a mono connection of its own.
constexpr const char* audioPort = R"([
        a lv2:{0}Port , lv2:AudioPort ;
        lv2:index {1} ;
        lv2:symbol "{2}" ;
        lv2:name "{3}" ;
        lv2:designation pg:{4} ;
        pg:group groups:{0}
    ])";

// Supporting time:Position is what makes hosts send the transport here, for TimePosition to read.
// As the connection is optional, the port's buffer may be null.
constexpr const char* eventPort = R"([
        a lv2:InputPort , atom:AtomPort ;
        atom:bufferType atom:Sequence ;
        atom:supports time:Position ;
        lv2:designation lv2:control ;
        lv2:portProperty lv2:connectionOptional ;
        lv2:index {0} ;
        lv2:symbol "events" ;
        lv2:name "Events"
    ])";

// Its index lies amid those of the parameters: 68 of them fit into ports 6 to 73, before this one
// at 74, and the others follow the Enabled port.
constexpr const char* eventOutputPort = R"([
        a lv2:OutputPort , atom:AtomPort ;
        atom:bufferType atom:Sequence ;
        atom:supports state:StateChanged ;
        lv2:portProperty lv2:connectionOptional ;
        lv2:index {0} ;
        lv2:symbol "notifications" ;
        lv2:name "Notifications"
    ])";

// The designation lets a host tie its own power button to this port. It has the opposite sense of
// a bypass: 1, the default, lets the effect work.
constexpr const char* enabledPort = R"([
        a lv2:InputPort , lv2:ControlPort ;
        lv2:designation lv2:enabled ;
        lv2:portProperty lv2:toggled ;
        lv2:index {0} ;
        lv2:symbol "enabled" ;
        lv2:name "Enabled" ;
        rdfs:comment "Enabled. When off, only the dry sound is heard." ;
        lv2:default 1 ;
        lv2:minimum 0 ;
        lv2:maximum 1
    ])";

// Hosts find this port by its designation. With the deprecated lv2:reportsLatency too, Debian 12's jalv
// passes the latency on to PipeWire, and then both hang, with all sound on the desktop.
constexpr const char* latencyPort = R"([
        a lv2:OutputPort , lv2:ControlPort ;
        lv2:designation lv2:latency ;
        lv2:portProperty lv2:connectionOptional , lv2:integer ;
        lv2:index {0} ;
        lv2:symbol "latency" ;
        lv2:name "Latency" ;
        rdfs:comment "Latency, in frames. How late the sound comes out." ;
        lv2:minimum 0 ;
        lv2:maximum 96000 ;
        units:unit units:frame
    ])";

// The last placeholder follows the maximum directly, so whatever goes there has to begin with its
// own semicolon, or be empty. Numbers get seven significant digits without trailing zeros:
// 0.123456789 becomes 0.1234568, and 1.0 becomes 1.
constexpr const char* parameterPort = R"([
        a lv2:InputPort , lv2:ControlPort ;
        lv2:index {0} ;
        lv2:symbol "{1}" ;
        lv2:name "{2}" ;
        rdfs:comment "{3}" ;
        lv2:default {4:.7g} ;
        lv2:minimum {5:.7g} ;
        lv2:maximum {6:.7g}{7}
    ])";

// The label is matched exactly against the one that the core gives a parameter. DescribeUnit uses
// the standard name, DescribeInWords the words.
struct Unit {
    std::string_view label;
    const char* standard; // what LV2 calls it, or null
    const char* words;
};

// The null for metres sends DescribeUnit on to a definition of its own, while the tip still says
// "in metres".
constexpr Unit units[] = {
    {"dB", "db", "decibels"}, {"Hz", "hz", "hertz"},  {"ms", "ms", "milliseconds"},
    {"s", "s", "seconds"},    {"%", "pc", "percent"}, {"m", nullptr, "metres"},
};

// Shared by the low and the high filter, whose rows below would otherwise repeat it.
constexpr const char* shelfGain = "A shelf reaches up to twice this gain. A pass filter has none.";
constexpr const char* slope =
    "A shelf gets steeper up to 1. A pass filter's slope per octave: 6 dB up to 1, 12 from 1.1, 24 from 3.6, "
    "48 from 8.7.";

// What parameters do, and the editor's names for them. Each row is for all whose names end like this. The
// names stay as they are, since hosts save them.
constexpr std::pair<std::string_view, const char*> purposes[] = {
    {"Dry/Wet", "Blends from the dry sound to the reverb alone."},
    {"Output Gain", "Adjusts the level of the output."},
    {"Bypass", "When on, the effect is off."},
    {"Chorus Rate", R"(How fast the tails waver. Under "Mod" in the editor.)"},
    {"Chorus Depth", R"(How far the tails waver. Under "Mod" in the editor.)"},
    {"Chorus Type",
     R"(The tails waver evenly with Pitch, at random with RandomFat. Under "Mod" in the editor.)"},
    {"Pre-Delay", "The time before the reverb begins. Used while Pre-Delay Sync is off."},
    {"Pre-Delay Note", "The time before the reverb begins. Used while Pre-Delay Sync is on."},
    {"Sync", "Follows the song's tempo."},
    {"Level", "How loud this part of the reverb is. Moves with the big pad in the editor."},
    {"Size", R"(How large the space is. Moves with "Space" in the editor.)"},
    {"Diffusion", "How dense the first echoes are."},
    {"Reflections Attack", "At 0 the first reflections are the loudest, at 100 the last."},
    {"Reflections Time", R"(How long the reflections go on. Moves with "Space" in the editor.)"},
    {"Reflections Slope", R"(The last reflections are damped above it. "Damp Freq" in the editor.)"},
    {"Medium Tail Type", R"(The kind of reverb. The editor calls the medium tail by it, such as "Plate".)"},
    {"Large Tail Type", R"(The kind of reverb. The editor calls the large tail by it, such as "Hall".)"},
    {"Tail Envelope", "How slowly the tail builds up."},
    {"Tail Decay",
     R"(How long the tail rings. Used while Decay Sync is off. Moves with "Space" in the editor.)"},
    {"Tail Decay Note",
     R"(How long the tail rings. Used while Decay Sync is on. Moves with "Space" in the editor.)"},
    {"Damping Frequency", R"(The tail is damped above it. "Damp Freq" in the editor.)"},
    {"Hi/Lo Balance", "Below 0.5 the highs fade sooner, above 0.5 the lows."},
    {"Crossover", "The frequency between the lows and highs of Hi/Lo Balance."},
    {"Damping Factor", R"(Higher is brighter. "Brightness" in the editor.)"},
    {"Low Gain", shelfGain},
    {"Low Frequency", "The filter works below it."},
    {"Low Q", slope},
    {"Low Shape", "A shelf boosts or cuts the lows, a pass filter removes them."},
    {"High Gain", shelfGain},
    {"High Frequency", "The filter works above it."},
    {"High Q", slope},
    {"High Shape", "A shelf boosts or cuts the highs, a pass filter removes them."},
    {"Mid Gain", "Boosts or cuts around Mid Frequency."},
    {"Mid Frequency", "The filter works around it."},
    {"Mid Q", "Higher is narrower."},
    {"Smooth Amount", "Shortens the notes that go into the reverb. Used while Smooth Bypass is off."},
};

// Compared with the kind that the core reports, so the order and the numbers 0, 1 and 2 must stay.
// DescribeParameter treats a kind other than Switch and Choice as a continuous value.
enum Kind : std::uint32_t { Float, Switch, Choice };

// Escapes text for a Turtle string in double quotes, which a bare quote would end too soon. The
// tips need it, since they cite the editor's names in quotes.
std::string Quote(const std::string& text) {
    std::string quoted;
    for (const char character : text) {
        if (character == '"' || character == '\\')
            quoted += '\\';
        quoted += character;
    }
    return quoted;
}

// Makes a symbol of letters, digits and underscores, unlike any other.
std::string MakeSymbol(const std::string& name, std::set<std::string>& taken) {
    // "Dry/Wet" becomes "Dry_Wet". The casts to unsigned char matter, as the character functions
    // are undefined for negative values, which bytes beyond ASCII can have.
    std::string symbol;
    for (const char character : name)
        symbol += std::isalnum(static_cast<unsigned char>(character)) ? character : '_';
    // An LV2 symbol may not be empty or begin with a digit.
    if (symbol.empty() || std::isdigit(static_cast<unsigned char>(symbol[0])))
        symbol = "_" + symbol;
    // Kept apart so that numbers don't pile up: a second and third "Low_Q" become "Low_Q_2" and
    // "Low_Q_3", not "Low_Q_2_3".
    const auto stem = symbol;
    // The insertion is both the test and the reservation: it fails while the symbol is taken, and
    // the one that ends the loop is already in the set. Which of two equal names gets the number
    // thus depends on their order.
    for (int number = 2; !taken.insert(symbol).second; ++number)
        symbol = fmt::format("{}_{}", stem, number);
    return symbol;
}

// Ardour knows LV2's metre only where Debian's lv2-dev is installed, so ours is defined here.
std::string DescribeUnit(const std::string& label) {
    // "Hz" gives units:hz. A label whose standard name is null finds no match here.
    for (const auto& unit : units)
        if (unit.standard && unit.label == label)
            return fmt::format(" ;\n        units:unit units:{}", unit.standard);
    // Without a label there is nothing to add, and the port's description ends with its maximum or
    // its scale.
    if (label.empty())
        return {};
    // The %f is for the host, which puts the value in its place: for "m" the pattern is "%f m".
    return fmt::format(" ;\n        units:unit [ a units:Unit ; rdfs:label \"{0}\" ; units:symbol \"{0}\" ; "
                       "units:render \"%f {0}\" ]",
                       Quote(label));
}

// Ardour takes names for the same when one ends with the number after which the other goes on, as "1/2" and
// "1/2.".
std::string SpellOutNote(const std::string& name) {
    // Cuts off the mark for dotted or triplet. A name without one stays whole, as substr then gets
    // npos for its length.
    const auto number = name.substr(0, name.find_first_of(".T"));
    const bool isWhole = number.find('/') == std::string::npos;
    // The marks are tested before the count. So "1/2." becomes "1/2 dotted", "1/4T" "1/4 triplet",
    // "1/8" "1/8 note", "1" "1 whole note" and "2" "2 whole notes".
    const char* const kind = name.ends_with('.')        ? "dotted"
                             : name.ends_with('T')      ? "triplet"
                             : isWhole && number != "1" ? "notes"
                                                        : "note";
    return number + (isWhole ? " whole " : " ") + kind;
}

std::string DescribeChoices(const HostParameterInfo& info) {
    std::string points;
    std::istringstream names(info.valueNames);
    // A single fraction marks the whole list as note lengths, so that a plain "2" in it is spelled
    // out too. Other lists keep their names as they are.
    const bool areNotes = std::strstr(info.valueNames, "1/") != nullptr;
    // The names are separated by tabs and stand for consecutive values from the minimum up: with a
    // minimum of 0, the third name gets 2. An empty name between two tabs still uses up its value.
    auto value = info.minimum;
    for (std::string name; std::getline(names, name, '\t'); ++value)
        points += fmt::format("{}[ rdfs:label \"{}\" ; rdf:value {} ]", points.empty() ? "" : " , ",
                              Quote(areNotes ? SpellOutNote(name) : name), value);
    return " ;\n        lv2:portProperty lv2:integer , lv2:enumeration ;\n        lv2:scalePoint " + points;
}

// On a linear slider the bass and most decays would lie in the first few percent.
std::string DescribeScale(const HostParameterInfo& info) {
    // A logarithmic scale can't reach 0, so ranges that begin at 0 or below stay linear.
    return info.minimum > 0 ? " ;\n        lv2:portProperty pprops:logarithmic" : "";
}

// Hosts show this as a tip. Some tell a screen reader nothing else, neither name nor unit.
std::string DescribeInWords(const HostParameterInfo& info) {
    // A parameter called "Mid Gain" with the label "dB" gives "Mid Gain, in decibels. Boosts or
    // cuts around Mid Frequency." An unknown label adds no words.
    std::string text = info.name;
    for (const auto& unit : units)
        if (unit.label == info.label)
            text += fmt::format(", in {}", unit.words);
    text += '.';
    // The loop goes on after a match, yet adds one sentence at most, because no row's ending is
    // itself the end of another row's. A new row has to keep to that: one for "Gain" alone would
    // add a second sentence to all the gains.
    for (const auto& [ending, purpose] : purposes)
        if (std::string_view(info.name).ends_with(ending))
            text += fmt::format(" {}", purpose);
    return text;
}

std::string DescribeParameter(const HostParameterInfo& info, std::uint32_t port,
                              std::set<std::string>& symbols) {
    // Collects the clauses that only some ports have. Units and the logarithmic scale are for
    // continuous values alone; a choice shows its names instead.
    std::string more;
    if (info.kind == Switch)
        more = " ;\n        lv2:portProperty lv2:toggled";
    else if (info.kind == Choice)
        more = DescribeChoices(info);
    else
        more = DescribeScale(info) + DescribeUnit(info.label);
    // The name and the tip are escaped here, once they are complete. The clauses in more are
    // Turtle already, with their labels escaped where they were made, so escaping them again would
    // break them.
    return fmt::format(fmt::runtime(parameterPort), port, MakeSymbol(info.name, symbols), Quote(info.name),
                       Quote(DescribeInWords(info)), info.defaultValue, info.minimum, info.maximum, more);
}

std::string DescribePorts(const std::vector<HostParameterInfo>& parameters) {
    using namespace LV2Ports;
    // The unary plus turns each enumerator into a plain integer for fmt. Hosts go by lv2:index,
    // not by the place in this list.
    std::vector<std::string> ports{
        fmt::format(fmt::runtime(audioPort), "Input", +InputLeft, "in_left", "Input Left", "left"),
        fmt::format(fmt::runtime(audioPort), "Input", +InputRight, "in_right", "Input Right", "right"),
        fmt::format(fmt::runtime(audioPort), "Output", +OutputLeft, "out_left", "Output Left", "left"),
        fmt::format(fmt::runtime(audioPort), "Output", +OutputRight, "out_right", "Output Right", "right"),
        fmt::format(fmt::runtime(eventPort), +Events),
        fmt::format(fmt::runtime(latencyPort), +Latency)};
    // The symbols of the fixed ports, taken in advance: a parameter named "latency" would get
    // "latency_2". A fixed port that is added or renamed needs its symbol changed here too.
    std::set<std::string> symbols{"in_left", "in_right", "out_left",      "out_right",
                                  "events",  "latency",  "notifications", "enabled"};
    // Counts only the parameters that get a port, as GetParameterPort expects. Position 67 gives
    // port 73, and position 68 skips the two fixed ports to 76. If a parameter gained or lost its
    // range, the ports of all later ones would move, and with them the automation in saved
    // projects.
    std::uint32_t position = 0;
    for (const auto& parameter : parameters)
        if (HasPort(parameter))
            ports.push_back(DescribeParameter(parameter, GetParameterPort(position++), symbols));
    ports.push_back(fmt::format(fmt::runtime(eventOutputPort), +Notifications));
    ports.push_back(fmt::format(fmt::runtime(enabledPort), +Enabled));
    // In Turtle, commas separate several objects of one property, here those of lv2:port.
    return fmt::format("{}", fmt::join(ports, " , "));
}

PluginStaticInfo GetStaticInfo(const CoreLibrary& core) {
    PluginStaticInfo info{};
    CoreStaticInfoParams params{};
    // The answer comes back through this pointer, so info has to outlive the call.
    params.result = &info;
    core.Call(HostOperation::GetStaticInfo, CoreInstance::UI, nullptr, &params);
    return info;
}

bool Write(const std::string& path, const std::string& text) {
    std::ofstream file(path);
    // A file that couldn't be opened fails here as well. The flush brings out errors such as a
    // full disk now; left to the destructor, they would go unnoticed and the build would go on
    // with half a file.
    if (file << text << std::flush)
        return true;
    std::perror(path.c_str());
    return false;
}

} // namespace

int main(int count, char** arguments) {
    // Exit codes: 2 for wrong usage, 1 when loading or writing fails, 0 when both files are
    // written.
    if (count != 2) {
        std::fprintf(stderr, "Usage: %s BUNDLE/\n", arguments[0]);
        return 2;
    }
    // Has to end with a slash, since the file names are appended to it directly.
    const std::string bundle = arguments[1];
    const auto* core = CoreLibrary::Load(bundle);
    if (!core)
        return 1;
    const auto info = GetStaticInfo(*core);
    // Unlike the static info, the parameters come from an instance. It is a temporary that is gone
    // after this line, so the list is held by value.
    const auto parameters = CoreInstance(*core, bundle, 48000).GetParameters();
    // The second file is written only if the first succeeded. The version number is split at its
    // last two digits and both parts are doubled: 123 gives minor version 2 and micro version 46.
    // In LV2 odd numbers mark development versions, and doubled ones are always even. The division
    // has to come before the multiplication, or the digits would mix.
    const bool isWritten =
        Write(bundle + "manifest.ttl",
              fmt::format(fmt::runtime(manifest), LV2Ports::uri, LV2Ports::editorUri)) &&
        Write(bundle + "halvern.ttl",
              fmt::format(fmt::runtime(plugin), LV2Ports::uri, info.productName, info.companyName,
                          info.versionNumber / 100 * 2, info.versionNumber % 100 * 2,
                          DescribePorts(parameters), LV2Ports::editorUri));
    return isWritten ? 0 : 1;
}
