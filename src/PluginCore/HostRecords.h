// The records that a host and the plug-in core exchange. Their layout is fixed: hosts are built against it.
#pragma once

#include <cstddef>
#include <cstdint>

// Little-endian; texts are UTF-8 with a terminating NUL; flags are 32-bit words.
// Fields that only hosts give a meaning to are named by their offsets.

struct PluginHookInstance; // the host's own object

// How the plug-in calls its host. 0 is success.
using HostHook = int (*)(unsigned magic, unsigned opcode, unsigned index, PluginHookInstance* instance,
                         void* record);

inline constexpr unsigned PluginCoreMagic = 1087;

// What a host asks of the plug-in. All but the first two are for an instance.
enum class HostOperation : unsigned {
    GetStaticInfo = 0,
    CreateInstance = 1,
    TakePendingChanges = 2,
    // The numbers are the contract. 3 and 4 are left out here and 35 to 37 further down, and
    // closing such a gap would turn one request into another.
    Start = 5,
    Stop = 6,
    DeleteInstance = 7,
    CountParameters = 8,
    DescribeParameters = 9,
    GetParameter = 10,
    SetParameter = 11,
    CountMeters = 12,
    DescribeMeters = 13,
    GetMeter = 14,
    SetMeter = 15,
    FindParameterAtPoint = 16,
    SetAudioConfiguration = 17,
    GetLatency = 18,
    GetTailSamples = 19,
    Reset = 20,
    SetProcessingActive = 21,
    PrepareProcessing = 22,
    Process = 23,
    ProcessOutOfPlace = 24,
    Request25 = 25,
    Request26 = 26,
    Request27 = 27,
    Request28 = 28,
    Editor = 29,
    KeyEvent = 30,
    MouseEvent = 31,
    State = 32,
    Request33 = 33,
    Programs = 34,
    Diagnostics = 38,
    StoreValue = 39,
    EmitHostSignal = 40,
    BindExtension = 41,
    Selector = 42,
};

// What the plug-in asks of its host.
enum class HostCall : unsigned {
    ParameterNotification = 1,
    LatencyChanged = 2,
    StateChanged = 3, // something saved that isn't a parameter
    UICodeLeft = 4,
    UICodeEntered = 5,
    CanResizeEditor = 10, // the record is one byte
    ResizeEditor = 11,
    QueryApplication = 13,
    QueryTrackName = 14,
    ParameterMouseEvent = 15,
    Request17 = 17, // the record is one byte
    // Asked each time the host starts the plug-in. If the hook returns anything but 0, the plug-in
    // goes on with an all-zero Transport.
    QueryTransport = 18,
    Message = 21,
};

struct CoreStaticInfoParams {
    char options[1024]; // entries with '|' between, such as "Lang:de"
    std::uint32_t hostFormat;
    // Fills the hole that the pointer's alignment would leave anyway, so that result visibly lies
    // at 0x408.
    std::uint32_t unused404;
    void* result; // the PluginStaticInfo to fill, or where the new instance's address goes
};

struct CreateInstanceRecord {
    HostHook hook;
    PluginHookInstance* hostInstance;
    char bundlePath[2048];
    CoreStaticInfoParams staticInfo;
    // Has to be finite and above 0; for anything else the instance starts at 44100.
    float sampleRate;
    // Turned into a DSP::ChannelConfig by its bare number, with no table between. Renumbering that
    // type would therefore change what hosts ask for.
    std::uint32_t channelConfig;
    std::uint32_t unusedC28;
    // Anything but 0 makes the constructor reserve room for pending changes: 100000 bytes at 8
    // bytes an entry, so 12500 entries. Without it the list still works, but grows as changes are
    // added.
    std::uint32_t reserveHostChanges;
};

struct PluginStaticInfo {
    char manufacturerName[64];
    char companyName[256];
    char bundleIdentifierPrefix[256];
    char productCode[64];
    char productName[64];
    char productFullName[256];
    std::uint32_t hasExtraBlock;
    // Together with the word before it this takes 128 bytes, which brings versionText from 0x3C0
    // to 0x440.
    std::uint8_t extraBlock[124];
    char versionText[64];
    std::uint32_t versionNumber;
    std::uint32_t buildNumber;
    std::uint32_t buildIdentifier;
    std::uint32_t stateVersion;
    // Offsets in names are hexadecimal here: versionText at 0x440, its 64 bytes and the four words
    // after it end at 0x490.
    std::uint32_t flags490[4];
    std::uint32_t counts4A0[3];
    std::uint32_t flags4AC[18];
    std::uint32_t isEditorResizable;
    std::int32_t reserved4F8;
    std::uint32_t flag4FC;
    std::uint32_t unused500;
    std::uint32_t mode504;
    std::uint32_t flag508;
    // A single byte among words. The three bytes after it are spelled out so that editorWidth
    // stays at 0x510.
    std::uint8_t canvasOption;
    std::uint8_t unused50D[3];
    std::uint32_t editorWidth;
    std::uint32_t editorHeight;
    char helpFilePath[1024];
    std::uint32_t number918;
    char text91C[64];
    char text95C[1024];
    std::uint8_t unusedD5C[52];
    std::uint32_t productFourCC;
    std::uint32_t numberD94;
    char manufacturerNames[1024]; // one per line, from the longest to the shortest
    std::uint32_t manufacturerFourCC;
    char productNames[1024]; // the same
    char text159C[1024];
    std::uint8_t unused199C[1024];
    std::uint32_t productFourCC1D9C;
    std::uint32_t number1DA0;
    std::uint32_t flags1DA4[2];
    std::uint32_t flag1DAC;
    std::uint32_t flags1DB0[8];
    std::uint32_t numbers1DD0[9];
    std::uint32_t unused1DF4;
    std::uint32_t numbers1DF8[6];
    std::uint32_t unused1E10[2];
    std::uint32_t flag1E18;
    char text1E1C[64];
    char productName1E5C[64];
    std::uint32_t componentType;
    std::uint32_t componentManufacturer;
    std::uint32_t componentSubtype;
    char componentName[64];
    std::uint32_t manufacturerFourCC1EE8;
    std::uint32_t productFourCC1EEC;
    std::uint32_t number1EF0;
    char text1EF4[1024];
};

struct HostParameterInfo {
    std::uint8_t unused0[256];
    char name[1024];
    char label[1024];
    // The order of the names is that of the values, since a choice crosses as its index: value 1
    // means the second name.
    char valueNames[2048]; // of a choice, with tabs between
    std::uint32_t kind;    // 0 float, 1 bool, 2 choice
    std::uint32_t infoKind;
    std::uint32_t always1[2];
    std::uint32_t always0;
    // The range is in the parameter's own unit, not scaled to 0 to 1, so 0.5 is the middle only of
    // a range such as 0 to 1. Values set from outside the range are clamped to it.
    float minimum;
    float maximum;
    float defaultValue;
    std::uint32_t infoFlag;
    std::uint32_t unitCode;
};

// Nearly the layout of HostParameterInfo, but one word longer, so neither can stand in for the
// other.
struct HostMeterInfo {
    std::uint8_t unused0[256];
    char name[1024];
    char label[1024];
    char valueNames[2048];
    std::uint32_t kind;
    std::uint32_t infoKind;
    std::uint32_t isHostParameter[2]; // both the same
    std::uint32_t always0;
    // Meters are numbered apart from parameters. An element parameter that the host can also
    // automate has an index in both lists, and this leads from the meter to the other one.
    std::uint32_t hostParameterIndex; // only if it is one
    // The word before moves all that follows by four bytes: minimum is at 4376 here and at 4372 in
    // HostParameterInfo.
    float minimum;
    float maximum;
    float defaultValue;
    std::uint32_t infoFlag;
    std::uint32_t unitCode;
};

// Names with a number give decimal offsets in this record, unlike the hexadecimal ones elsewhere.
// A value may be used only if its own valid flag is set, or for the tempo if it is above 0.
struct HookMusicalContext {
    double tempo;                // beats per minute; valid above 0
    std::uint32_t transportCode; // 0 to 4
    std::uint32_t signatureNumerator;
    std::uint32_t signatureDenominator;
    // The words before it end at 20; the alignment of a double moves it to 24.
    double samplePosition; // of the block's first frame
    std::uint32_t samplePositionValid;
    double value40;
    // One byte in a slot of four. Only that byte is the flag, the rest is padding that may hold
    // anything, so it must not be read as a word.
    alignas(4) std::uint8_t value40Valid;
    double value56;
    double value64;
    double samplesToNextBeat;
    double value80;
    // These four flags keep the order of the four doubles above: value56, value64,
    // samplesToNextBeat, value80. They lie at 88, 92, 96 and 100.
    alignas(4) std::uint8_t value56Valid;
    alignas(4) std::uint8_t value64Valid;
    alignas(4) std::uint8_t samplesToNextBeatValid;
    alignas(4) std::uint8_t value80Valid;
    std::uint32_t flag104;
    alignas(4) std::uint8_t flag104Valid;
    float value112;
    // A float alone would follow at 116. The alignment puts it at 120 and the flag after it at
    // 128.
    alignas(8) float value120;
    alignas(8) std::uint8_t value112Valid;
    alignas(4) std::uint8_t value120Valid;
};

// The records of the single operations.
namespace HostRecords {

// The plug-in answers through the pointers, so the first three must be set even when the host only
// asks. PendingHostChanges::Take fills it under the processing lock.
struct PendingChanges {
    struct Entry {
        std::uint32_t index;
        float value;
    };

    // Goes up with each added change and back to 0 when the entries are taken, so it agrees with
    // count.
    std::uint32_t* counter;
    std::uint32_t* answer200;
    std::uint32_t* count;
    // Needs room for as many entries as count reports, as the copy has no other bound. Taking them
    // empties the list; asking without a buffer leaves it as it was.
    Entry* entries; // null when the host only asks
    std::uint64_t value20;
    std::uint64_t value28;
};

// The same shape serves parameters and meters. HostParameters::Describe wants exactly one entry
// for each, so the count must match the list's.
template <typename Info>
struct InfoList {
    std::uint32_t count;
    Info* infos;
};

// Used in both directions: a get reads the index and puts its answer into value, a set reads both.
struct Value {
    std::uint32_t index;
    float value;
};

struct ParameterAtPoint {
    std::int32_t x;
    std::int32_t y;
    std::uint32_t index;
    std::uint32_t found;
};

struct AudioConfiguration {
    float sampleRate;
    std::uint32_t channelConfig;
};

struct ProcessingActive {
    std::uint32_t active;
    std::uint32_t second;
};

struct Process {
    std::uint32_t frames;
    float* const* channels;
    const HookMusicalContext* context;
    // At most 16, the length of both arrays below. One index gives a bus's channel pointers in
    // extraBuses and their number in extraBusChannels.
    std::uint32_t extraBusCount;
    std::uint32_t value1C;
    std::uint8_t block20[128];
    float* const* extraBuses[16];
    std::uint32_t extraBusChannels[16];
    std::uint32_t flagA;
    std::uint32_t flagB;
};

// Unlike Process this carries no musical context and no extra buses.
struct ProcessOutOfPlace {
    std::uint32_t frames;
    float* const* inputs;
    float* const* outputs;
};

struct TransformRequest {
    std::uint32_t values0[3];
    std::uint64_t value10;
    std::uint32_t value18;
    std::uint32_t flag;
    std::uint32_t answer;
    std::uint32_t value24;
};

struct Editor {
    // The values come from the order alone, Open being 0 and Request11 being 11. A new request can
    // only go at the end.
    enum Request : std::uint32_t {
        Open,
        Close,
        Request2,
        Request3,
        Render,
        GetFlag,
        GetView,
        Request7,
        SetOrigin,
        SetSize,
        ConstrainSize,
        Request11
    };

    std::uint32_t request;
    void* parentView;
    std::int32_t x;
    std::int32_t y;
    std::int32_t width;
    std::int32_t height;
    std::uint32_t value20;
    std::uint32_t hostValue;
    std::uint32_t hostFlag;
    std::uint32_t unused2C[3];
    std::uint32_t value38;
    std::uint32_t answer;
    void* nativeView;
    std::uint32_t reserveHostChanges;
};

struct KeyEvent {
    std::uint32_t value0;
    std::uint32_t value4;
    std::int8_t value8;
    std::uint32_t valueC;
    std::uint32_t value10;
    std::uint32_t handled;
};

struct MouseEvent {
    std::int32_t x;
    std::int32_t y;
    float wheelX;
    float wheelY;
    std::uint32_t kind;
    std::uint32_t modifiers;
    std::uint32_t useCurrentPosition;
    std::uint32_t handled;
};

struct State {
    enum Request : std::uint32_t { GetSize, SaveAlternative, Save, Restore, Compare };

    std::uint32_t request;
    // Since it stays set once it is, the host has to zero it before each request to learn how that
    // one went.
    std::uint8_t failed; // never cleared by the plug-in
    std::uint32_t size;
    std::uint8_t* chunk;
    float tolerance;
    std::uint32_t version;
    std::uint32_t equal;
};

struct StateRequest {
    std::uint8_t failed;
    std::uint32_t value4;
    std::uint64_t value8;
};

struct Program {
    enum Request : std::uint32_t { GetCount, GetValue, Select, GetProgram, GetCurrent, GetCurrentName };

    std::uint32_t request;
    std::uint32_t unused4;
    std::uint32_t count;
    std::uint32_t index;
    std::uint32_t answer;
    char* name;
    std::uint8_t* data;
};

struct Diagnostics {
    enum Request : std::uint32_t {
        CountElements,
        DescribeElement,
        FollowResets,
        RedrawMode,
        RedrawFlag,
        RedrawText
    };

    std::uint32_t request;
    std::uint32_t elementCount;
    std::uint32_t elementIndex;
    char elementName[256];
    // The name before it ends at 0x10C; the pointer's alignment moves it to 0x110.
    void* element;
    void (*resetFunction)(void* context, void* element, int isBefore);
    void* resetContext;
    std::uint32_t forcesReset;
    std::uint32_t redrawMode;
    std::uint32_t redrawFlag;
    void (*redrawFunction)(void* context, const char* text, std::uint32_t length);
    void* redrawContext;
};

struct Selector {
    // These values are above the range of a signed int, so the unsigned underlying type matters.
    enum Known : std::uint32_t {
        Nothing = 0x8070A002,
        TextForEditor = 0x800523BC,
        Reinstantiate = 0x800523BB // to the host
    };

    std::uint32_t selector;
    std::uint32_t size;
    void* data;
};

// Records of the calls to the host.

struct ParameterNotification {
    // A gesture encloses its changes: begin, any number of values, end. The index is the host's
    // own, the same as in GetParameter.
    enum Kind : std::uint32_t { GestureBegins, ValueChanged, GestureEnds };

    std::uint32_t kind;
    std::uint32_t index;
    float value;
};

struct HostApplication {
    std::uint32_t nameLength;
    const char* name;
    float version;
};

struct TrackName {
    std::uint32_t present;
    std::uint32_t length;
    const char* name;
};

// Holds up to 32 parameter indices, of which the first count are meant.
struct ParameterMouseEvent {
    std::uint32_t event;
    std::uint32_t flag;
    std::uint32_t modifiers[4];
    std::uint32_t indices[32];
    std::uint32_t count;
    std::uint32_t handled;
};

struct EditorSize {
    std::int32_t width;
    std::int32_t height;

    bool operator==(const EditorSize&) const = default;
};

struct Transport {
    std::uint32_t state;
    std::uint32_t a;
    std::uint32_t b;
};

} // namespace HostRecords

// Belongs to the ARA binding. The two references are 64-bit integers rather than pointers, which
// keeps the record at 24 bytes whatever the pointer size.
struct ARABindPluginExtensionData {
    std::uint64_t extensionInstance;
    std::uint64_t documentController;
    std::uint32_t knownRoles;
    std::uint32_t assignedRoles;
};

// A member that moves breaks every host.
static_assert(sizeof(CoreStaticInfoParams) == 1040 && sizeof(CreateInstanceRecord) == 3120);
// The two pointers and the path give 16 + 2048 = 0x810, and the 1040 bytes of staticInfo lead to
// 0xC20. This holds only with 8-byte pointers, so a 32-bit build stops here.
static_assert(offsetof(CreateInstanceRecord, staticInfo) == 0x810 &&
              offsetof(CreateInstanceRecord, sampleRate) == 0xC20);
// The last text starts at 0x1EF4 and takes 0x400 bytes, which makes 8948. No member needs more
// than 4-byte alignment, so nothing is added at the end.
static_assert(sizeof(PluginStaticInfo) == 8948);
static_assert(offsetof(PluginStaticInfo, versionText) == 0x440 &&
              offsetof(PluginStaticInfo, isEditorResizable) == 0x4F4 &&
              offsetof(PluginStaticInfo, editorWidth) == 0x510 &&
              offsetof(PluginStaticInfo, productFourCC) == 0xD90 &&
              offsetof(PluginStaticInfo, number1DA0) == 0x1DA0 &&
              offsetof(PluginStaticInfo, numbers1DD0) == 0x1DD0 &&
              offsetof(PluginStaticInfo, flag1E18) == 0x1E18 &&
              offsetof(PluginStaticInfo, componentName) == 0x1EA8 &&
              offsetof(PluginStaticInfo, text1EF4) == 0x1EF4);
static_assert(sizeof(HostParameterInfo) == 4392 && sizeof(HostMeterInfo) == 4396);
// The size alone would miss two members of equal size that trade places, so offsets after each gap
// are checked as well.
static_assert(sizeof(HookMusicalContext) == 136 && offsetof(HookMusicalContext, samplePosition) == 24 &&
              offsetof(HookMusicalContext, value56) == 56 &&
              offsetof(HookMusicalContext, value80Valid) == 100 &&
              offsetof(HookMusicalContext, value112) == 112 &&
              offsetof(HookMusicalContext, value120) == 120 &&
              offsetof(HookMusicalContext, value120Valid) == 132);
// Four pointers and one 64-bit value lie before it: 5 times 8 is 0x28.
static_assert(offsetof(HostRecords::PendingChanges, value28) == 0x28);
static_assert(offsetof(HostRecords::Process, extraBuses) == 0xA0 &&
              offsetof(HostRecords::Process, extraBusChannels) == 0x120 &&
              offsetof(HostRecords::Process, flagB) == 0x164);
static_assert(offsetof(HostRecords::TransformRequest, value24) == 0x24);
static_assert(offsetof(HostRecords::Editor, hostValue) == 0x24 &&
              offsetof(HostRecords::Editor, answer) == 0x3C &&
              offsetof(HostRecords::Editor, reserveHostChanges) == 0x48);
static_assert(offsetof(HostRecords::KeyEvent, handled) == 20 &&
              offsetof(HostRecords::MouseEvent, handled) == 28);
static_assert(offsetof(HostRecords::State, chunk) == 0x10 && offsetof(HostRecords::State, equal) == 0x20);
static_assert(offsetof(HostRecords::Program, name) == 0x18);
static_assert(offsetof(HostRecords::Diagnostics, element) == 0x110 &&
              offsetof(HostRecords::Diagnostics, forcesReset) == 0x128 &&
              offsetof(HostRecords::Diagnostics, redrawFunction) == 0x138);
// HostApplication has only 20 bytes of members up to its version; the pointer in it rounds the
// size up to 24.
static_assert(sizeof(HostRecords::ParameterNotification) == 12 &&
              sizeof(HostRecords::HostApplication) == 24 && sizeof(HostRecords::TrackName) == 16 &&
              sizeof(HostRecords::ParameterMouseEvent) == 160 && sizeof(HostRecords::Selector) == 16 &&
              sizeof(ARABindPluginExtensionData) == 24);
