/*
 * Turns lines of text into calls on the IPC layer and prints the outcome. Run looks up the first
 * word in a table of member functions, and the function found reads its arguments from the rest of
 * the same stream. What this instance offers hangs in root, a tree of key-value maps that ipc was
 * given; what it reads from others comes through the subscriber of ipc. Signal and message
 * handlers print on their own, between the answers to commands, when a value or message arrives.
 */
#include "ScriptedPeer.h"

#include "Controller/BoolParam.h"
#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"
#include "Controller/ParamMemoryStorage.h"
#include "DSP/Meter/MeterSubscriberSentry.h"
#include "IPC/RemoteKVC/Publisher.h"
#include "IPC/Transport/MessageClient_SharedDataMux.h"

#include <iomanip>
#include <iostream>
#include <sstream>

using Controller::KeyValueCodingMap;
using DSP::Meter::PowerSpectrumResult;
using RemoteKVC::IPCSubscription;
using SpectrumProvider = DSP::Meter::MeterResultProvider<PowerSpectrumResult>;

namespace {

std::string ReadRest(std::istream& arguments) {
    std::string text;
    std::getline(arguments >> std::ws, text);
    return text;
}

// A missing or malformed number gives 0 and a missing word an empty string; nothing is reported.
template <typename T>
T Read(std::istream& arguments) {
    T value{};
    arguments >> value;
    return value;
}

// A path may contain spaces when it is quoted.
std::string ReadPath(std::istream& arguments) {
    std::string path;
    arguments >> std::quoted(path);
    return path;
}

Util::VyxUUID ReadUUID(std::istream& arguments) {
    return Util::VyxUUID::FromText(String(Read<std::string>(arguments)));
}

std::string ToHex(IPC::BytesView bytes) {
    std::ostringstream text;
    // The unsigned type makes the stream print numbers instead of characters. The width applies to
    // one output only, so it is set for each byte: 10 becomes 0a.
    for (const unsigned byte : bytes)
        text << std::hex << std::setw(2) << std::setfill('0') << byte;
    return text.str();
}

IPC::Bytes FromHex(const std::string& text) {
    IPC::Bytes bytes;
    // Takes pairs of digits: 0a1 gives the single byte 10, because the last digit has no partner.
    // stoul throws on a pair such as zz.
    for (std::size_t i = 0; i + 1 < text.size(); i += 2)
        bytes.push_back(static_cast<std::uint8_t>(std::stoul(text.substr(i, 2), nullptr, 16)));
    return bytes;
}

constexpr const char* namePath = "Global UI.Plugin Name";

std::unique_ptr<Controller::KVCObject> MakeText(const std::string& text) {
    return std::make_unique<Controller::Param<String>>(Controller::MakeParamMemoryStorage(String(text)));
}

const std::map<std::string, IPCSubscription::Kind> kinds = {
    {"string", IPCSubscription::Kind::String},
    {"enum", IPCSubscription::Kind::Enum},
    {"float", IPCSubscription::Kind::Float},
    {"bool", IPCSubscription::Kind::Bool},
    {"spectrum", IPCSubscription::Kind::PowerSpectrum}};

} // namespace

// A spectrum without audio behind it. The format is fixed, subscribing only counts, and results
// leave when the emit command calls Emit.
class ScriptedPeer::SpectrumSource final : public SpectrumProvider {
public:
    ~SpectrumSource() override { AnnounceDestruction(); }

    std::int32_t AddSubscriber() override { return ++subscriberCount; }

    std::int32_t RemoveSubscriber() override { return --subscriberCount; }

    String GetName() const override { return "Spectrum"; }

    DSP::ChannelConfig GetChannelConfig() const override { return DSP::ChannelConfig::Stereo; }

    float GetSampleRate() const override { return 48000; }

    std::uint32_t GetDecimationFactor() const override { return 1; }

    void Emit(std::int32_t position, float power) {
        PowerSpectrumResult result;
        result.uBins = 1025;
        result.uNumSamples = 512;
        result.nSampleIdx = position;
        // The bins in use are all alike, so the first one, which Follow prints, speaks for the
        // whole spectrum.
        std::fill_n(result.fPower.begin(), result.uBins, power);
        // The result lives on the stack: receivers get a pointer that is valid only during this
        // call.
        results({&result});
    }

    int subscriberCount = 0;
};

// Built on the first call and shared by all peers. A new command needs an entry here and a line in
// GetHelp; quit is absent because the loop in main handles it.
const std::map<std::string, ScriptedPeer::Command>& ScriptedPeer::GetCommands() {
    static const std::map<std::string, Command> commands = {
        {"publish", &ScriptedPeer::Publish},
        {"change", &ScriptedPeer::Change},
        {"emit", &ScriptedPeer::Emit},
        {"uuid", &ScriptedPeer::PrintUUID},
        {"partners", &ScriptedPeer::PrintPartners},
        {"report", &ScriptedPeer::PrintReport},
        {"get", &ScriptedPeer::Get},
        {"set", &ScriptedPeer::Set},
        {"subscribe", &ScriptedPeer::Subscribe},
        {"unsubscribe", &ScriptedPeer::Unsubscribe},
        {"listen", &ScriptedPeer::Listen},
        {"send", &ScriptedPeer::Send},
        {"ask", &ScriptedPeer::Ask},
    };
    return commands;
}

const char* ScriptedPeer::GetHelp() {
    return R"(Usage: peer [NAME]
Commands, one a line; a path with blanks is quoted:
  publish float|string|spectrum PATH [VALUE]   offer an item to the other instances
  change PATH VALUE                            change a published parameter
  emit PATH POSITION POWER                     send a power spectrum to its subscribers
  uuid                                         this instance's identity
  partners                                     who else has a name
  report                                       how many there were at the last change that was reported
  get UUID float|string PATH                   read another instance's parameter
  set PATH VALUE                               change it, once it is subscribed to
  subscribe UUID float|string|spectrum PATH    print every change from now on
  unsubscribe PATH
  listen NAME                                  print the messages of that name
  send NAME [HEX]                              send a message as it is
  ask COUNT                                    read all partners' names so often, and count the answers
  quit
)";
}

// Order counts: the name is in root before ipc is created around it, and the handler is connected
// before observing starts, so that the first report is counted too. An empty name publishes
// nothing.
ScriptedPeer::ScriptedPeer(std::ostream& output, const std::string& name)
    : out(output),
      client(std::make_shared<IPC::MessageClient_SharedDataMux>(2, std::nullopt, 44100.0f)),
      root(std::make_shared<KeyValueCodingMap>()) {
    if (!name.empty())
        Add(namePath, MakeText(name));
    ipc = std::make_unique<RemoteKVC::IPCInterface>(
        root, client, std::vector<String>{namePath, "maskingmeter.name"},
        [](RemoteKVC::IPCInterface&, const Util::VyxUUID&) { return true; });
    ipc->GetPublishersChangedSignal().Connect(
        tracker, [this] { reportedPartners = ipc->getConnectedPublishers().size(); });
    ipc->startObservingPublishers();
}

// Subscriptions and followers go while ipc still exists, and ipc goes before the members are
// destroyed, so the published objects, the maps and the client are still there when it ends.
ScriptedPeer::~ScriptedPeer() {
    subscriptions.clear();
    followers.clear();
    ipc.reset();
}

bool ScriptedPeer::Run(const std::string& line) {
    std::istringstream arguments(line);
    // Takes the command off the stream, which leaves just the arguments. An empty line gives an
    // empty word, which is no command.
    const auto command = GetCommands().find(Read<std::string>(arguments));
    if (command == GetCommands().end())
        return false;
    (this->*command->second)(arguments);
    return true;
}

// Every part of the path but the last leads to a map of its own.
void ScriptedPeer::Add(const std::string& path, std::unique_ptr<Controller::KVCObject> object) {
    // For Global UI.Plugin Name the dot is at 9: the map Global UI is found or made, start becomes
    // 10, no further dot follows, and the object is added to that map as Plugin Name.
    KeyValueCodingMap* map = root.get();
    std::size_t start = 0;
    for (auto dot = path.find('.'); dot != std::string::npos; dot = path.find('.', start)) {
        const String key(path.substr(start, dot - start));
        start = dot + 1;
        if (!map->contains(key)) {
            // The vector owns the maps and items, while the tree is handed plain pointers. Growth
            // moves the unique_ptrs but not what they point to, so those pointers stay valid.
            objects.push_back(std::make_unique<KeyValueCodingMap>());
            map->Add(key, static_cast<KeyValueCodingMap*>(objects.back().get()));
        }
        map = Controller::GetKVCObject<KeyValueCodingMap>(map->ValueForKey(key.GetView()));
    }
    map->Add(String(path.substr(start)), object.get());
    objects.push_back(std::move(object));
}

void ScriptedPeer::Publish(std::istream& arguments) {
    const auto type = Read<std::string>(arguments);
    const auto path = ReadPath(arguments);
    if (type == "float")
        Add(path, std::make_unique<Controller::FloatParamMemory>("dB", Read<float>(arguments),
                                                                 value_range<float>{-100, 100}));
    else if (type == "string")
        Add(path, MakeText(ReadRest(arguments)));
    else if (type == "spectrum")
        Add(path, std::make_unique<SpectrumSource>());
    out << "published " << path << std::endl;
}

void ScriptedPeer::Change(std::istream& arguments) {
    const auto path = ReadPath(arguments);
    if (auto* const number = root->GetFloatParam(path))
        number->Set(Read<float>(arguments));
    else if (auto* const text = root->GetStringParam(path))
        text->Set(String(ReadRest(arguments)));
    out << "changed " << path << std::endl;
}

void ScriptedPeer::Emit(std::istream& arguments) {
    const auto path = ReadPath(arguments);
    auto* const source = Controller::GetKVCObject<SpectrumSource>(root->ValueForKeyPath(path));
    if (!source)
        return;
    // Read in a statement of its own, because the order in which function arguments are evaluated
    // is unspecified.
    const auto position = Read<std::int32_t>(arguments);
    source->Emit(position, Read<float>(arguments));
    out << "emitted to " << source->subscriberCount << std::endl;
}

void ScriptedPeer::PrintUUID(std::istream&) {
    out << "uuid " << ipc->GetPublisher().GetUUID().ToString().GetBytes() << std::endl;
}

void ScriptedPeer::PrintPartners(std::istream&) {
    const auto partners = ipc->getConnectedPublishers();
    out << "partners " << partners.size();
    for (const auto& partner : partners)
        out << " [" << partner.name.GetBytes() << "]";
    out << std::endl;
}

// Unlike partners, this shows the count stored by the signal handler, so a script can tell whether
// a change was reported.
void ScriptedPeer::PrintReport(std::istream&) { out << "reported " << reportedPartners << std::endl; }

void ScriptedPeer::Get(std::istream& arguments) {
    const auto publisher = ReadUUID(arguments);
    const auto type = Read<std::string>(arguments);
    const String path(ReadPath(arguments));
    out << "got ";
    // The optional is tested and not the value, so 0 or an empty text still counts as an answer. A
    // wrong type leads to nothing without asking the publisher.
    if (const auto number = type == "float" ? ipc->GetSubscriber().get<float>(publisher, path) : std::nullopt)
        out << *number;
    else if (const auto text =
                 type == "string" ? ipc->GetSubscriber().get<String>(publisher, path) : std::nullopt)
        out << text->GetBytes();
    else
        out << "nothing";
    out << std::endl;
}

void ScriptedPeer::Subscribe(std::istream& arguments) {
    const auto publisher = ReadUUID(arguments);
    const auto kind = kinds.find(Read<std::string>(arguments));
    const auto path = ReadPath(arguments);
    const auto subscription =
        kind == kinds.end()
            ? nullptr
            : IPCSubscription::subscribe(ipc->GetSubscriber(), publisher, {kind->second, String(path)});
    if (subscription) {
        // The path alone is the key: subscribing to the same path of another instance replaces the
        // entry that set and unsubscribe use.
        subscriptions[path] = subscription;
        Follow(path, *subscription);
    }
    out << (subscription ? "subscribed " : "refused ") << path << std::endl;
}

// Connects a printing handler to whichever kind of item the subscription holds. The handlers copy
// the path, as the argument may be gone when they run.
void ScriptedPeer::Follow(const std::string& path, const IPCSubscription& subscription) {
    const auto follower = std::make_shared<Tracker>();
    // A shared_ptr to void still destroys its object by the real type, so trackers and sentries
    // can share one list.
    followers.push_back(follower);
    if (auto* const number = subscription.Get<Controller::FloatParam>())
        number->GetValueSignal().Connect(
            *follower, [this, path](float value) { out << path << " = " << value << std::endl; });
    if (auto* const text = subscription.Get<Controller::Param<String>>())
        text->GetValueSignal().Connect(*follower, [this, path](const String& value) {
            out << path << " = " << value.GetBytes() << std::endl;
        });
    if (auto* const spectrum = subscription.Get<SpectrumProvider>()) {
        spectrum->GetResultsSignal().Connect(
            *follower, [this, path](const std::vector<PowerSpectrumResult*>& batch) {
                for (const auto* const result : batch)
                    out << path << " at " << result->nSampleIdx << ": " << result->fPower[0] << std::endl;
            });
        followers.push_back(std::make_shared<DSP::Meter::MeterSubscriberSentry>(spectrum));
    }
}

void ScriptedPeer::Set(std::istream& arguments) {
    const auto subscription = subscriptions.find(ReadPath(arguments));
    if (subscription == subscriptions.end())
        return;
    if (auto* const number = subscription->second->Get<Controller::FloatParam>()) {
        number->Set(Read<float>(arguments));
        // Prints what the parameter holds now, which need not be what was asked for.
        out << "now " << number->GetValue() << std::endl;
    } else if (auto* const text = subscription->second->Get<Controller::Param<String>>()) {
        text->Set(String(ReadRest(arguments)));
        out << "now " << text->GetValue().GetBytes() << std::endl;
    }
}

void ScriptedPeer::Unsubscribe(std::istream& arguments) {
    const auto path = ReadPath(arguments);
    subscriptions.erase(path);
    // Said for an unknown path as well, for which erase does nothing.
    out << "unsubscribed " << path << std::endl;
}

void ScriptedPeer::Listen(std::istream& arguments) {
    const auto name = Read<std::string>(arguments);
    client->RegisterMessageHandler(String(name), &listener,
                                   [this, name](IPC::BytesView payload, IPC::ClientID) {
                                       out << name << " " << ToHex(payload) << std::endl;
                                   });
    out << "listening to " << name << std::endl;
}

void ScriptedPeer::Send(std::istream& arguments) {
    const String name(Read<std::string>(arguments));
    // The temporary bytes live until the end of this statement, so the view holds during Send.
    // Without digits the payload is empty.
    const bool sent = client->Send(name, IPC::BytesView(FromHex(Read<std::string>(arguments))));
    out << (sent ? "sent" : "no channel") << std::endl;
}

void ScriptedPeer::Ask(std::istream& arguments) {
    const auto partners = ipc->getConnectedPublishers();
    std::size_t answers = 0;
    const auto count = Read<std::size_t>(arguments);
    // Each comparison adds 1 or 0, and a missing answer equals no name. With 3 partners, a count
    // of 100 and 298 matches, 100 * 3 - 298 = 2 are missed.
    for (std::size_t i = 0; i < count; ++i)
        for (const auto& partner : partners)
            answers += ipc->GetSubscriber().get<String>(partner.uuid, namePath) == partner.name;
    out << "asked " << partners.size() << ", missed " << count * partners.size() - answers << std::endl;
}
