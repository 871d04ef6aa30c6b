/*
 * Turns meter results into msgpack bytes and back. Tables of fields describe the records to the
 * generic codec, and sample buffers get a codec of their own that packs the channels into one
 * block of bytes. EncodeResult and DecodeResult are the way in from other files; decoding also
 * checks the finished result before handing it out. The specialisations have to stand before the
 * instantiations at the end, since C++ wants them declared before the first use that would
 * instantiate the general template.
 */
#include "IPC/Meters/MeterResultCodec.h"

#include "DSP/Meter/DataStreamResult.h"
#include "DSP/Meter/LevelResult.h"
#include "DSP/Meter/PowerSpectrumResult.h"
#include "DSP/Meter/SimpleStereoLevelResult.h"
#include "DSP/Meter/SingleValueResult.h"
#include "IPC/Codec/Record.h"

namespace IPC {

using DSP::Meter::DataStreamResult;
using DSP::Meter::PowerSpectrumResult;
using DSP::Meter::SingleValueResult;
using DSP::Meter::Level::ChannelLevel;
using DSP::Meter::Level::LevelResult;
using MeterResults::SimpleStereoLevelResult;

// Makes the name string from the member itself, so renaming a member also changes the name the
// codec is given, and instances built with different names would no longer agree.
#define FIELD(Record, name)                                                                                  \
    Field<decltype(Record::name), Record> { #name, &Record::name }

template <>
inline constexpr auto fieldsOf<PowerSpectrumResult> =
    std::tuple{FIELD(PowerSpectrumResult, uBins), FIELD(PowerSpectrumResult, uNumSamples),
               FIELD(PowerSpectrumResult, nSampleIdx), FIELD(PowerSpectrumResult, fPower)};

// Written without FIELD because the names given to the codec differ from the members': value goes
// by fValue, sampleFrames by uSampleFrames. Keep the strings when renaming the members.
template <>
inline constexpr auto fieldsOf<SingleValueResult> = std::tuple{
    Field{"fValue", &SingleValueResult::value}, Field{"uSampleFrames", &SingleValueResult::sampleFrames}};

template <>
inline constexpr auto fieldsOf<SimpleStereoLevelResult> = std::tuple{FIELD(SimpleStereoLevelResult, fLevels)};

template <>
inline constexpr auto fieldsOf<ChannelLevel> = std::tuple{
    FIELD(ChannelLevel, fPPMLevel),
    FIELD(ChannelLevel, fPPMPeak),
    FIELD(ChannelLevel, fInfPeak),
    FIELD(ChannelLevel, fPPMPeakAcrossChannels),
    FIELD(ChannelLevel, fKSystemPPMLevel),
    FIELD(ChannelLevel, fKSystemPPMPeak),
    FIELD(ChannelLevel, fKSystemInfPeak),
    FIELD(ChannelLevel, fRMSLevel),
    FIELD(ChannelLevel, fRMSPeak),
    FIELD(ChannelLevel, fInfRMSPeak),
    FIELD(ChannelLevel, fKSystemRMSLevel),
    FIELD(ChannelLevel, fKSystemRMSPeak),
    FIELD(ChannelLevel, dBLRALo),
    FIELD(ChannelLevel, dBLRAHi),
    FIELD(ChannelLevel, dBDlgLRALo),
    FIELD(ChannelLevel, dBDlgLRAHi),
    FIELD(ChannelLevel, fLoudM),
    FIELD(ChannelLevel, fLoudS),
    FIELD(ChannelLevel, fLoudI),
    FIELD(ChannelLevel, fLoudD),
    FIELD(ChannelLevel, fLoudMPeak),
    FIELD(ChannelLevel, fInfLM),
    FIELD(ChannelLevel, fInfLS),
    FIELD(ChannelLevel, fInfLI),
    FIELD(ChannelLevel, fInfLD),
    FIELD(ChannelLevel, fLeqM),
    FIELD(ChannelLevel, fLeqS),
    FIELD(ChannelLevel, fLeqI),
    FIELD(ChannelLevel, fLUFSMulReferenceOffset),
    FIELD(ChannelLevel, bClip),
    FIELD(ChannelLevel, bLoudnessClip),
    FIELD(ChannelLevel, uNumClips),
    FIELD(ChannelLevel, fMaxPeak),
    FIELD(ChannelLevel, fMaxTruePeak),
    FIELD(ChannelLevel, fInfRMS),
    FIELD(ChannelLevel, fMaxRMS),
    FIELD(ChannelLevel, fMinRMS),
    FIELD(ChannelLevel, fDCOffset),
};

// The channels go by fLevelData, so this entry is spelled out while the other two take their names
// from the members.
template <>
inline constexpr auto fieldsOf<LevelResult> =
    std::tuple{FIELD(LevelResult, uSampleFrames), FIELD(LevelResult, uNumChannels),
               Field{"fLevelData", &LevelResult::channels}};

// The timestamp's template arguments are spelled out because a pointer to an inherited member has
// the base class's type, and deduction would then take the base for the record. Its name differs
// from the member's too.
template <>
inline constexpr auto fieldsOf<DataStreamResult> = std::tuple{
    FIELD(DataStreamResult, m_mapIndexToID), FIELD(DataStreamResult, m_mapIndexToData),
    Field<std::optional<std::int64_t>, DataStreamResult>{"uSampleTimestamp", &DataStreamResult::time},
    FIELD(DataStreamResult, m_runningSettleCount)};

#undef FIELD

namespace {

// 32-bit floats in the machine's byte order, one channel after the other.
struct Samples {
    // Wrapped in a type of its own so that ValueCodec can be stricter here than for plain Bytes.
    Bytes bytes;
};

// The form in which a multichannel buffer travels. The number of frames isn't stored; the reader
// works it out from the size of rawData.
struct PackedBuffer {
    std::int32_t numChannels = 0;
    Samples rawData;
};

} // namespace

template <>
struct ValueCodec<Samples> {
    static void Write(Packer& packer, const Samples& samples) { packer.pack(samples.bytes); }

    // Text isn't accepted.
    static void Read(const msgpack::object& object, Samples& samples) {
        // Throwing makes the whole read fail, and DecodeResult then gives a default result.
        if (object.type != msgpack::type::BIN)
            throw msgpack::type_error();
        ValueCodec<Bytes>::Read(object, samples.bytes);
    }
};

template <>
inline constexpr auto fieldsOf<PackedBuffer> =
    std::tuple{Field{"numChannels", &PackedBuffer::numChannels}, Field{"rawData", &PackedBuffer::rawData}};

template <>
struct ValueCodec<DSP::MultichannelBuffer<float>> {
    using Buffer = DSP::MultichannelBuffer<float>;

    // The most channels that Read accepts from a message.
    static constexpr std::int32_t maxChannels = 64;

    static void Write(Packer& packer, const Buffer& buffer) {
        PackedBuffer packed{static_cast<std::int32_t>(buffer.GetChannelCount()), {}};
        Bytes& bytes = packed.rawData.bytes;
        // Appends whole channels, not interleaved frames. Two channels of 3 frames give 24 bytes,
        // the second channel starting at byte 12; Read relies on this order.
        for (std::uint32_t channel = 0; channel < buffer.GetChannelCount(); ++channel) {
            const auto samples = std::as_bytes(std::span(buffer.GetChannel(channel), buffer.GetFrames()));
            std::ranges::transform(samples, std::back_inserter(bytes),
                                   [](std::byte sample) { return std::to_integer<std::uint8_t>(sample); });
        }
        ValueCodec<PackedBuffer>::Write(packer, packed);
    }

    static void Read(const msgpack::object& object, Buffer& buffer) {
        PackedBuffer packed;
        ValueCodec<PackedBuffer>::Read(object, packed);
        // Checked before Resize, so that the number in a message can't ask for more channels than
        // the limit. Exactly 64 still pass.
        if (packed.numChannels > maxChannels)
            throw msgpack::type_error();
        // Cleared first, so that a count of zero or less leaves an empty buffer instead of
        // whatever the caller had in it. The return below also keeps the division by channelCount
        // from dividing by zero.
        buffer = {};
        if (packed.numChannels <= 0)
            return;
        const auto channelCount = static_cast<std::uint32_t>(packed.numChannels);
        // Both divisions round down, so every channel gets the same number of whole frames and
        // leftover bytes are ignored. With 30 bytes and 2 channels, 30 / 4 is 7 samples and 7 / 2
        // is 3 frames: 24 bytes are used, 6 are not.
        const std::size_t frames = packed.rawData.bytes.size() / sizeof(float) / channelCount;
        buffer.Resize(channelCount, static_cast<std::uint32_t>(frames));
        const std::uint8_t* source = packed.rawData.bytes.data();
        // The source moves on by one channel's bytes each time, which never passes the end because
        // frames was rounded down.
        for (std::uint32_t channel = 0; channel < channelCount; ++channel, source += frames * sizeof(float))
            std::copy_n(source, frames * sizeof(float),
                        reinterpret_cast<std::uint8_t*>(buffer.GetChannel(channel)));
    }
};

} // namespace IPC

namespace RemoteKVC {

namespace {

// For results without a check of their own. An overload that isn't a template wins over this one
// for its exact type, so a further check only needs another overload before DecodeResult.
template <typename Result>
bool IsSound(const Result&) {
    return true;
}

// The number of bins comes from the message and is held against the type's own limit before
// anybody can use it as a count. A count equal to maxBins passes.
bool IsSound(const DSP::Meter::PowerSpectrumResult& result) { return result.uBins <= result.maxBins; }

} // namespace

template <typename Result>
IPC::Bytes EncodeResult(const Result& result) {
    return IPC::Encode(result);
}

template <typename Result>
Result DecodeResult(IPC::BytesView bytes) {
    // A failed read may leave this partly filled, which is why a fresh default is returned then,
    // not this object.
    Result result;
    const bool isValid = IPC::ReadMsgpack(
        bytes, [&](const msgpack::object& object) { IPC::ValueCodec<Result>::Read(object, result); });
    return isValid && IsSound(result) ? result : Result();
}

// The header only declares the two templates, so other files can link only against the types
// instantiated here. A new result type needs a line below, besides its fields above.
#define METER_RESULT(Result)                                                                                 \
    template IPC::Bytes EncodeResult(const Result&);                                                         \
    template Result DecodeResult(IPC::BytesView)

METER_RESULT(DSP::Meter::PowerSpectrumResult);
METER_RESULT(DSP::Meter::SingleValueResult);
METER_RESULT(DSP::Meter::Level::LevelResult);
METER_RESULT(MeterResults::SimpleStereoLevelResult);
METER_RESULT(DSP::Meter::DataStreamResult);

} // namespace RemoteKVC
