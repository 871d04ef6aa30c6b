#include "PluginCore/PluginCoreCallback.h"

#include "DSP/Set/Transform/TransformBase.h"
#include "Platform/Base/RunLoop.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/HostApplication.h"
#include "PluginCore/HostLocks.h"
#include "PluginCore/HostParameters/HostParameters.h"
#include "PluginCore/Plugin.h"
#include "PluginCore/PluginFactory.h"
#include "PluginCore/ProgramList.h"
#include "PluginCore/StaticInfo.h"

#include <algorithm>
#include <concepts>
#include <functional>
#include <iterator>

namespace {

using Side = Plugin::Side;
using LockKind = HostLocks::Kind;

Side ToSide(unsigned index) { return index == 0 ? Side::Audio : Side::UI; }

// How one of the host's operations is checked, locked and carried out.
struct Operation {
    enum class Record { Ignored, First, UnderLock }; // when a missing one is noticed
    enum class Index { Any, ZeroOrOne, Zero, One };
    enum class Lock { None, ByIndex, UI, Processing, All };

    Record record;
    Index index;
    Lock lock;
    unsigned (*run)(Plugin& plugin, unsigned index, void* record);
};

// Calls the function with the record typed, and with the index or the side if it takes one.
template <typename Record, auto function>
unsigned With(Plugin& plugin, unsigned index, void* record) {
    auto& typed = *static_cast<Record*>(record);
    if constexpr (std::invocable<decltype(function), Plugin&, unsigned, Record&>)
        return std::invoke(function, plugin, index, typed);
    else if constexpr (std::invocable<decltype(function), Plugin&, Side, Record&>)
        return std::invoke(function, plugin, ToSide(index), typed);
    else
        return std::invoke(function, plugin, typed);
}

// Writes the function's result to the record, a number.
template <auto function>
unsigned Answer(Plugin& plugin, unsigned index, void* record) {
    *static_cast<std::uint32_t*>(record) = (plugin.*function)(index);
    return HostStatusOk;
}

template <auto function>
unsigned Tell(Plugin& plugin, unsigned, void*) {
    (plugin.*function)();
    return HostStatusOk;
}

unsigned DoNothing(Plugin&, unsigned, void*) { return HostStatusOk; }

unsigned Refuse(Plugin&, unsigned, void*) { return HostStatusNotServed; }

unsigned TakePendingChanges(Plugin& plugin, unsigned, HostRecords::PendingChanges& changes) {
    if (!changes.counter || !changes.answer200 || !changes.count)
        return HostStatusNoRecord;
    plugin.GetPendingHostChanges().Take(changes);
    return HostStatusOk;
}

unsigned CountParameters(Plugin& plugin, unsigned, std::uint32_t& count) {
    count = static_cast<std::uint32_t>(plugin.GetHostParameters().GetParameterCount());
    return HostStatusOk;
}

unsigned CountMeters(Plugin& plugin, unsigned, std::uint32_t& count) {
    count = static_cast<std::uint32_t>(plugin.GetHostParameters().GetMeterCount());
    return HostStatusOk;
}

template <typename Info>
unsigned Describe(Plugin& plugin, std::size_t count, const HostRecords::InfoList<Info>& list) {
    if (list.count != count)
        return HostStatusNotServed;
    if (count != 0 && !list.infos)
        return HostStatusNoRecord;
    plugin.GetHostParameters().Describe(std::span(list.infos, count),
                                        [&plugin](const String& name) { return plugin.Localize(name); });
    return HostStatusOk;
}

unsigned DescribeParameters(Plugin& plugin, unsigned, HostRecords::InfoList<HostParameterInfo>& list) {
    return Describe(plugin, plugin.GetHostParameters().GetParameterCount(), list);
}

unsigned DescribeMeters(Plugin& plugin, unsigned, HostRecords::InfoList<HostMeterInfo>& list) {
    return Describe(plugin, plugin.GetHostParameters().GetMeterCount(), list);
}

unsigned GetMeter(Plugin& plugin, unsigned index, HostRecords::Value& value) {
    auto& parameters = plugin.GetHostParameters();
    if (value.index >= parameters.GetMeterCount())
        return HostStatusNotServed;
    const auto current = parameters.GetMeter(ToSide(index), value.index);
    if (!current)
        return HostStatusNotServed;
    value.value = *current;
    return HostStatusOk;
}

unsigned FindParameterAtPoint(Plugin& plugin, unsigned, HostRecords::ParameterAtPoint& point) {
    plugin.GetEditor().FindParameterAtPoint(point);
    return HostStatusOk;
}

unsigned SetAudioConfiguration(Plugin& plugin, unsigned index,
                               HostRecords::AudioConfiguration& configuration) {
    const auto& locks = plugin.GetThreadController();
    const auto config = DSP::ChannelConfig{configuration.channelConfig};
    {
        // Some hosts set the same one again and again, from the audio thread too: that must not wait.
        const HostLocks own(locks, index == 0 ? LockKind::Processing : LockKind::UI);
        if (plugin.GetSampleRate() == configuration.sampleRate && plugin.GetChannelConfig() == config)
            return HostStatusOk;
    }
    {
        // Questions to the user may need the processing lock before they can end.
        const HostLocks own(locks, LockKind::UI);
        plugin.GetEditor().EndQuestions();
    }
    const HostLocks all(locks, LockKind::All);
    plugin.SetAudioConfiguration(configuration.sampleRate, config);
    return HostStatusOk;
}

unsigned SetProcessingActive(Plugin& plugin, unsigned index, HostRecords::ProcessingActive& flags) {
    plugin.SetProcessingActive(ToSide(index), flags.active != 0, flags.second != 0);
    return HostStatusOk;
}

unsigned Process(Plugin& plugin, unsigned, HostRecords::Process& block) {
    if (block.frames == 0)
        return HostStatusOk;
    if (!block.channels)
        return HostStatusNoRecord;
    auto& transform = plugin.GetTransform();
    transform.OnBlockBegin(block.value1C, std::span(block.block20));
    plugin.Process(block);
    transform.OnBlockEnd();
    return HostStatusOk;
}

unsigned ProcessOutOfPlace(Plugin& plugin, unsigned, HostRecords::ProcessOutOfPlace& block) {
    if (block.frames == 0)
        return HostStatusOk;
    if (!block.inputs || !block.outputs)
        return HostStatusNoRecord;
    plugin.ProcessOutOfPlace(block);
    return HostStatusOk;
}

unsigned AnswerZero(Plugin&, unsigned, std::uint32_t& answer) {
    answer = 0;
    return HostStatusOk;
}

// What follows is for the transform.
unsigned HandleRequest25(Plugin& plugin, unsigned, std::uint32_t& value) {
    value = plugin.GetTransform().HandleRequest25(value);
    return HostStatusOk;
}

unsigned HandleRequest26(Plugin& plugin, unsigned, const float& value) {
    plugin.GetTransform().HandleRequest26(value);
    return HostStatusOk;
}

unsigned HandleRequest27(Plugin& plugin, unsigned, void*) {
    plugin.GetTransform().HandleRequest27();
    return HostStatusOk;
}

unsigned HandleRequest28(Plugin& plugin, unsigned, HostRecords::TransformRequest& record) {
    DSP::TransformBase::Request28 request{{record.values0[0], record.values0[1], record.values0[2]},
                                          record.value10,
                                          record.value18,
                                          record.flag != 0,
                                          record.value24};
    record.answer = plugin.GetTransform().HandleRequest28(request);
    record.value18 = request.answer;
    record.flag = request.flag;
    record.value24 = request.secondAnswer;
    return HostStatusOk;
}

unsigned HandleRequest33(Plugin& plugin, unsigned, HostRecords::StateRequest& request) {
    auto& transform = plugin.GetTransform();
    if (!transform.HandleRequest33(request.value4, request.value8))
        request.failed = 1;
    transform.OnStateChanged();
    return HostStatusOk;
}

void ConstrainEditorSize(const PluginDefinition& definition, HostRecords::Editor& request) {
    const auto size = definition.GetMaxEditorSize().Lower(
        definition.GetMinEditorSize().Raise({request.width, request.height}));
    request.width = size.width;
    request.height = size.height;
}

unsigned HandleEditor(Plugin& plugin, unsigned, HostRecords::Editor& request) {
    using enum HostRecords::Editor::Request;
    auto& editor = plugin.GetEditor();
    auto* window = editor.GetWindow();
    switch (request.request) {
    case Open:
        if (request.reserveHostChanges) {
            const HostLocks locks(plugin.GetThreadController(), LockKind::Processing);
            plugin.GetPendingHostChanges().Reserve();
        }
        return editor.Open({.parentView = request.parentView,
                            .hostValue = request.hostValue,
                            .hostFlag = request.hostFlag != 0})
                   ? HostStatusOk
                   : HostStatusNoEditor;
    case Close: editor.Close(true); return HostStatusOk;
    case Request2:
    case Request3: return HostStatusOk;
    case Render:
        if (window)
            window->RenderNow();
        return HostStatusOk;
    case GetFlag: request.answer = 1; return HostStatusOk;
    case GetView: request.nativeView = window ? window->GetNativeView() : nullptr; return HostStatusOk;
    case Request7: request.value38 = 0; return HostStatusOk;
    case SetOrigin:
        if (window)
            window->SetOrigin(request.x, request.y);
        return HostStatusOk;
    case SetSize:
        if (window)
            window->SetSize(request.width, request.height);
        return HostStatusOk;
    case ConstrainSize: ConstrainEditorSize(plugin.GetDefinition(), request); return HostStatusOk;
    case Request11:
        request.value20 = 2;
        request.answer = 1;
        return HostStatusOk;
    default: return HostStatusNotServed;
    }
}

unsigned DeliverKey(Plugin& plugin, unsigned, HostRecords::KeyEvent& event) {
    auto* window = plugin.GetEditor().GetWindow();
    event.handled = window && window->DeliverKey(event);
    return HostStatusOk;
}

unsigned DeliverMouse(Plugin& plugin, unsigned, HostRecords::MouseEvent& event) {
    auto* window = plugin.GetEditor().GetWindow();
    event.handled = window && window->DeliverMouse(event);
    return HostStatusOk;
}

unsigned HandleState(Plugin& plugin, unsigned, HostRecords::State& request) {
    using enum HostRecords::State::Request;
    auto& state = plugin.GetState();
    bool succeeded = true;
    switch (request.request) {
    case GetSize: request.size = state.GetStateChunkSize(); break;
    case SaveAlternative: succeeded = state.GetAltStateChunk(request.size, request.chunk); break;
    case Save:
        succeeded = state.GetStateChunk(request.size, request.chunk);
        plugin.LeaveDefaultState();
        break;
    case Restore:
        plugin.LeaveDefaultState();
        succeeded = state.SetStateChunk(request.size, request.chunk, request.version);
        break;
    case Compare: {
        const auto isEqual = state.CompareStateChunk(request.size, request.chunk, request.tolerance);
        succeeded = isEqual.has_value();
        if (isEqual)
            request.equal = *isEqual;
        break;
    }
    default: return HostStatusNotServed;
    }
    if (!succeeded)
        request.failed = 1;
    return HostStatusOk;
}

// The host provides buffers that are large enough.
void WriteProgramName(char* buffer, const String& name) {
    const auto text = name.GetView();
    text.copy(buffer, text.size());
    buffer[text.size()] = 0;
}

unsigned HandlePrograms(Plugin& plugin, unsigned, HostRecords::Program& request) {
    using enum HostRecords::Program::Request;
    auto* const programs = plugin.GetDefinition().programs.get();
    const bool exists = programs && request.index < programs->GetCount();
    switch (request.request) {
    case GetCount: request.count = programs ? programs->GetCount() : 0; return HostStatusOk;
    case GetValue: request.answer = exists ? programs->GetValue(request.index) : 0; return HostStatusOk;
    case Select: request.answer = exists ? programs->Select(request.index) : 0; return HostStatusOk;
    case GetProgram: {
        if (!request.name || !request.data)
            return HostStatusNoRecord;
        const auto program = exists ? programs->GetProgram(request.index) : ProgramList::Program();
        WriteProgramName(request.name, program.name);
        std::copy(program.data.begin(), program.data.end(), request.data);
        return HostStatusOk;
    }
    case GetCurrent: request.answer = programs ? programs->GetCurrent() : 0; return HostStatusOk;
    case GetCurrentName:
        if (!request.name)
            return HostStatusNoRecord;
        WriteProgramName(request.name, programs ? programs->GetCurrentName() : String(""));
        return HostStatusOk;
    default: return HostStatusNotServed;
    }
}

unsigned EmitHostSignal(Plugin& plugin, unsigned, void*) {
    plugin.GetHostSignal()();
    return HostStatusOk;
}

unsigned StoreValue(Plugin& plugin, unsigned, const std::uint32_t& value) {
    plugin.StoreHostValue(value);
    return HostStatusOk;
}

using enum Operation::Record;
using enum Operation::Index;
using Lock = Operation::Lock;

// By HostOperation, from 2 on. The first two need no instance, and 7 deletes it.
constexpr Operation operations[] = {
    /*  2 */ {UnderLock, ZeroOrOne, Lock::Processing, With<HostRecords::PendingChanges, TakePendingChanges>},
    /*  3 */ {Ignored, ZeroOrOne, Lock::ByIndex, DoNothing},
    /*  4 */ {Ignored, ZeroOrOne, Lock::ByIndex, DoNothing},
    /*  5 */ {Ignored, ZeroOrOne, Lock::UI, Tell<&Plugin::OnHostStarted>},
    /*  6 */ {Ignored, ZeroOrOne, Lock::UI, Tell<&Plugin::OnHostStopped>},
    /*  7 */ {Ignored, Any, Lock::None, DoNothing},
    /*  8 */ {First, ZeroOrOne, Lock::ByIndex, With<std::uint32_t, CountParameters>},
    /*  9 */
    {First, ZeroOrOne, Lock::ByIndex, With<HostRecords::InfoList<HostParameterInfo>, DescribeParameters>},
    /* 10 */ {First, ZeroOrOne, Lock::ByIndex, With<HostRecords::Value, &Plugin::GetParameterValue>},
    /* 11 */ {First, ZeroOrOne, Lock::ByIndex, With<HostRecords::Value, &Plugin::SetParameterValue>},
    /* 12 */ {First, ZeroOrOne, Lock::ByIndex, With<std::uint32_t, CountMeters>},
    /* 13 */ {First, ZeroOrOne, Lock::ByIndex, With<HostRecords::InfoList<HostMeterInfo>, DescribeMeters>},
    /* 14 */ {First, ZeroOrOne, Lock::ByIndex, With<HostRecords::Value, GetMeter>},
    /* 15 */ {First, ZeroOrOne, Lock::ByIndex, With<HostRecords::Value, &Plugin::SetMeterValue>},
    /* 16 */ {First, ZeroOrOne, Lock::UI, With<HostRecords::ParameterAtPoint, FindParameterAtPoint>},
    /* 17 */ {First, ZeroOrOne, Lock::None, With<HostRecords::AudioConfiguration, SetAudioConfiguration>},
    /* 18 */ {First, ZeroOrOne, Lock::ByIndex, Answer<&Plugin::GetLatency>},
    /* 19 */ {First, ZeroOrOne, Lock::ByIndex, Answer<&Plugin::GetTailSamples>},
    /* 20 */ {First, ZeroOrOne, Lock::ByIndex, Answer<&Plugin::ResetDSP>},
    /* 21 */ {First, ZeroOrOne, Lock::ByIndex, With<HostRecords::ProcessingActive, SetProcessingActive>},
    /* 22 */ {Ignored, Zero, Lock::ByIndex, Tell<&Plugin::PrepareProcessing>},
    /* 23 */ {UnderLock, Zero, Lock::ByIndex, With<HostRecords::Process, Process>},
    /* 24 */ {UnderLock, Zero, Lock::ByIndex, With<HostRecords::ProcessOutOfPlace, ProcessOutOfPlace>},
    /* 25 */ {UnderLock, Any, Lock::ByIndex, With<std::uint32_t, HandleRequest25>},
    /* 26 */ {First, Any, Lock::ByIndex, With<float, HandleRequest26>},
    /* 27 */ {Ignored, Any, Lock::ByIndex, HandleRequest27},
    /* 28 */ {UnderLock, Any, Lock::ByIndex, With<HostRecords::TransformRequest, HandleRequest28>},
    /* 29 */ {First, One, Lock::ByIndex, With<HostRecords::Editor, HandleEditor>},
    /* 30 */ {First, One, Lock::ByIndex, With<HostRecords::KeyEvent, DeliverKey>},
    /* 31 */ {First, One, Lock::ByIndex, With<HostRecords::MouseEvent, DeliverMouse>},
    /* 32 */ {First, One, Lock::ByIndex, With<HostRecords::State, HandleState>},
    /* 33 */ {First, One, Lock::ByIndex, With<HostRecords::StateRequest, HandleRequest33>},
    /* 34 */ {First, ZeroOrOne, Lock::ByIndex, With<HostRecords::Program, HandlePrograms>},
    /* 35 */ {First, ZeroOrOne, Lock::ByIndex, With<std::uint32_t, AnswerZero>},
    /* 36 */ {First, ZeroOrOne, Lock::ByIndex, Refuse},
    /* 37 */ {First, ZeroOrOne, Lock::ByIndex, Refuse},
    /* 38 */ {First, ZeroOrOne, Lock::All, With<HostRecords::Diagnostics, &Plugin::HandleDiagnostics>},
    /* 39 */ {First, ZeroOrOne, Lock::UI, With<std::uint32_t, StoreValue>},
    /* 40 */ {Ignored, Any, Lock::UI, EmitHostSignal},
    /* 41 */ {First, Any, Lock::All, With<ARABindPluginExtensionData, &Plugin::BindARAExtension>},
    /* 42 */ {First, ZeroOrOne, Lock::ByIndex, With<HostRecords::Selector, &Plugin::HandleSelector>},
};

constexpr unsigned firstOperation = 2;
constexpr unsigned lastOperation = 42;
static_assert(std::size(operations) == lastOperation - firstOperation + 1);

bool IsAccepted(Operation::Index rule, unsigned index) {
    switch (rule) {
    case ZeroOrOne: return index <= 1;
    case Zero: return index == 0;
    case One: return index == 1;
    default: return true;
    }
}

LockKind ChooseLocks(Lock rule, unsigned index) {
    switch (rule) {
    case Lock::ByIndex: return index == 1 ? LockKind::UI : LockKind::Processing;
    case Lock::UI: return LockKind::UI;
    case Lock::Processing: return LockKind::Processing;
    case Lock::All: return LockKind::All;
    default: return LockKind::None;
    }
}

unsigned GetStaticInfo(void* record) {
    auto* params = static_cast<CoreStaticInfoParams*>(record);
    if (!params)
        return HostStatusNoRecord;
    params->options[sizeof(params->options) - 1] = 0;
    if (!params->result)
        return HostStatusNoRecord;
    FillStaticInfo(PluginFactory::Instance().GetDefinition(), params->hostFormat,
                   VyxPluginCore::DetectHostApplication(), *static_cast<PluginStaticInfo*>(params->result));
    return HostStatusOk;
}

unsigned CreateInstance(void* record) {
    auto* params = static_cast<CreateInstanceRecord*>(record);
    if (!params || !params->staticInfo.result)
        return HostStatusNoRecord;
    const std::lock_guard lock(Platform::MainLock::Get());
    *static_cast<PluginCore**>(params->staticInfo.result) = new Plugin(*params);
    return HostStatusOk;
}

// Postponed if the host calls from inside a question of the instance.
void DeleteInstance(Plugin& plugin) {
    if (plugin.GetEditor().EndQuestions())
        delete &plugin;
    else
        Platform::RunLoop::Get().Post([&plugin] { DeleteInstance(plugin); });
}

} // namespace

unsigned PluginCoreCallback(unsigned magic, unsigned opcode, unsigned index, PluginCore* instance,
                            void* record) {
    if (magic != PluginCoreMagic)
        return HostStatusWrongMagic;
    if (opcode > lastOperation)
        return HostStatusUnknownOpcode;
    const auto wanted = HostOperation{opcode};
    if (wanted == HostOperation::GetStaticInfo)
        return GetStaticInfo(record);
    if (wanted == HostOperation::CreateInstance)
        return CreateInstance(record);
    if (!instance)
        return HostStatusNoInstance;
    auto& plugin = static_cast<Plugin&>(*instance);
    if (wanted == HostOperation::DeleteInstance) {
        const std::lock_guard lock(Platform::MainLock::Get());
        DeleteInstance(plugin);
        return HostStatusOk;
    }
    const auto& operation = operations[opcode - firstOperation];
    if (operation.record == First && !record)
        return HostStatusNoRecord;
    if (!IsAccepted(operation.index, index))
        return HostStatusWrongIndex;
    const HostLocks locks(plugin.GetThreadController(), ChooseLocks(operation.lock, index));
    if (operation.record == UnderLock && !record)
        return HostStatusNoRecord;
    return operation.run(plugin, index, record);
}

void PluginRunLoopStep() { Platform::RunLoop::Get().Step(); }
