/*
 * Pins the MessagePack form in which meter results, stream descriptions and batches travel, in
 * both directions. Results are maps from field name to value, so a reader can do without fields
 * that are missing; batches are arrays of byte strings. One test fixes the bytes, one sends
 * results there and back, and others feed in input written by hand. For malformed input
 * DecodeResult gives a fresh result, while stream descriptions and batches decode to nothing.
 */
#include "IPC/Meters/MeterResultCodec.h"

#include "DSP/Meter/DataStreamResult.h"
#include "DSP/Meter/LevelResult.h"
#include "DSP/Meter/PowerSpectrumResult.h"
#include "DSP/Meter/SimpleStereoLevelResult.h"
#include "DSP/Meter/SingleValueResult.h"
#include "IPC/Hex.h"
#include "IPC/Meters/MeterStreamInfo.h"

#include <gmock/gmock.h>

namespace {

using namespace DSP::Meter;
using namespace RemoteKVC;
using Level::LevelResult;
using MeterResults::SimpleStereoLevelResult;
using testing::ElementsAre;

TEST(MeterResultCodec, WritesExactBytes) {
    SingleValueResult single;
    single.value = 1;
    single.sampleFrames = 512;
    EXPECT_EQ(ToHex(EncodeResult(single)),
              ToHex(FromHex("82 a6 \"fValue\" ca 3f 80 00 00 ad \"uSampleFrames\" cd 02 00")));

    SimpleStereoLevelResult stereo;
    stereo.fLevels = {0.5f, 0.25f};
    EXPECT_EQ(ToHex(EncodeResult(stereo)),
              ToHex(FromHex("81 a7 \"fLevels\" 92 ca 3f 00 00 00 ca 3e 80 00 00")));

    EXPECT_EQ(
        ToHex(EncodeResult(DataStreamResult())),
        ToHex(FromHex("84 ae \"m_mapIndexToID\" 80 b0 \"m_mapIndexToData\" 80 b0 \"uSampleTimestamp\" c0 "
                      "b4 \"m_runningSettleCount\" 00")));

    PowerSpectrumResult spectrum;
    spectrum.uBins = 4097;
    spectrum.uNumSamples = 100;
    spectrum.nSampleIdx = -1;
    const auto bytes = EncodeResult(spectrum);
    // The 45 bytes up to the array's head are followed by 8193 floats (0x2001) of 5 bytes each: 45
    // + 40965 = 41010. The length is that of fPower, not the 4097 in uBins.
    EXPECT_EQ(bytes.size(), 41010u);
    EXPECT_EQ(
        ToHex(IPC::BytesView(bytes).first(45)),
        ToHex(FromHex("84 a5 \"uBins\" cd 10 01 ab \"uNumSamples\" 64 aa \"nSampleIdx\" ff a6 \"fPower\" "
                      "dc 20 01")));

    LevelResult levels;
    levels.channels.resize(1);
    levels.channels[0].uNumClips = 300;
    // One channel is a map of 0x26 = 38 fields, too many for the one-byte head that ends at 15,
    // hence de. Only the start is compared.
    EXPECT_THAT(ToHex(EncodeResult(levels)),
                testing::StartsWith(ToHex(
                    FromHex("83 ad \"uSampleFrames\" 00 ac \"uNumChannels\" 00 aa \"fLevelData\" 91 de 00 26 "
                            "a9 \"fPPMLevel\" ca 00"))));
}

TEST(MeterResultCodec, BringsResultsBackWhole) {
    PowerSpectrumResult spectrum;
    spectrum.uBins = 3;
    spectrum.nSampleIdx = -5;
    spectrum.fPower = {1, 2, 3};
    const auto spectrumBack = DecodeResult<PowerSpectrumResult>(EncodeResult(spectrum));
    EXPECT_EQ(spectrumBack.uBins, 3u);
    EXPECT_EQ(spectrumBack.nSampleIdx, -5);
    EXPECT_EQ(spectrumBack.fPower, spectrum.fPower);

    LevelResult levels;
    levels.channels.resize(2);
    levels.channels[1].bClip = true;
    levels.channels[1].fDCOffset = 0.5f;
    levels.channels[1].dBLRALo = -12;
    EXPECT_EQ(DecodeResult<LevelResult>(EncodeResult(levels)).channels, levels.channels);

    DataStreamResult stream;
    stream.time = -10;
    stream.m_runningSettleCount = 1ll << 40;
    stream.SetData({{7, "wet"}}, {{7, 2}}, 5);
    // The spare room must not travel: 5 frames have to come back, with the last sample of the
    // second channel still in its place.
    stream.m_mapIndexToData[7].Reserve(8); // more room than frames
    stream.m_mapIndexToData[7].GetChannel(1)[4] = 0.75f;
    const auto streamBack = DecodeResult<DataStreamResult>(EncodeResult(stream));
    EXPECT_EQ(streamBack.time, -10);
    EXPECT_EQ(streamBack.m_runningSettleCount, 1ll << 40);
    EXPECT_EQ(streamBack.m_mapIndexToID, stream.m_mapIndexToID);
    const auto& buffer = streamBack.m_mapIndexToData.at(7);
    ASSERT_EQ(buffer.GetChannelCount(), 2u);
    ASSERT_EQ(buffer.GetFrames(), 5u);
    EXPECT_EQ(buffer.GetChannel(1)[4], 0.75f);
}

TEST(MeterResultCodec, ReadsWhatOthersMayWrite) {
    EXPECT_EQ(DecodeResult<SingleValueResult>(FromHex("81 a6 \"fValue\" 03")).value, 3);
    // cb marks a double, here 0.5; the integer 3 above does for a float as well.
    EXPECT_EQ(DecodeResult<SingleValueResult>(FromHex("81 a6 \"fValue\" cb 3f e0 00 00 00 00 00 00")).value,
              0.5f);
    // An empty map leaves a fresh result with its 24 channels, whereas a given list sets the
    // number: two empty maps make two default channels.
    EXPECT_EQ(DecodeResult<LevelResult>(FromHex("80")).channels.size(), 24u);
    const auto levels = DecodeResult<LevelResult>(FromHex("81 aa \"fLevelData\" 92 80 80"));
    EXPECT_EQ(levels.channels, std::vector<Level::ChannelLevel>(2));

    const auto readBuffer = [](const std::string& entry) {
        return DecodeResult<DataStreamResult>(FromHex("81 b0 \"m_mapIndexToData\" 81 00 " + entry))
            .m_mapIndexToData;
    };
    // 0x12 = 18 bytes for two channels of 4-byte floats make 18 / 8 = 2 frames.
    const auto two =
        readBuffer("82 ab \"numChannels\" 02 a7 \"rawData\" c4 12 00 00 00 00 00 00 00 00 00 00 00 00 "
                   "00 00 00 00 00 00");
    EXPECT_EQ(two.at(0).GetFrames(), 2u); // the odd bytes are left over
    EXPECT_EQ(readBuffer("81 ab \"numChannels\" 00").at(0).GetChannelCount(), 0u);
    // ff is -1, which reads as no channels.
    EXPECT_EQ(readBuffer("81 ab \"numChannels\" ff").at(0).GetChannelCount(), 0u);
}

TEST(MeterResultCodec, GivesAnEmptyResultForMalformedBytes) {
    // Where uNumSamples is read as 5 before the error, the 0 shows that nothing read so far is
    // kept. ff is negative, 0x2002 = 8194 bins are one more than fPower holds, c0 is nil, and the
    // last input ends before its value.
    for (const char* bytes :
         {"", "91 01", "81 ab \"uNumSamples\" ff", "82 ab \"uNumSamples\" 05 a5 \"uBins\" cd 20 02",
          "82 ab \"uNumSamples\" 05 a6 \"fPower\" c0", "82 ab \"uNumSamples\" 05 a5 \"uBins\""})
        EXPECT_EQ(DecodeResult<PowerSpectrumResult>(FromHex(bytes)).uNumSamples, 0u) << bytes;

    EXPECT_THAT(DecodeResult<SimpleStereoLevelResult>(FromHex("81 a7 \"fLevels\" 93 01 02 03")).fLevels,
                ElementsAre(0, 0));
    // A 1 does not pass for a bool, and one bad field drops the whole list, so the 24 default
    // channels are back.
    EXPECT_EQ(
        DecodeResult<LevelResult>(FromHex("81 aa \"fLevelData\" 91 81 a5 \"bClip\" 01")).channels.size(),
        24u);
    // 0x41 = 65 channels are too many already, and rawData must be bytes, not text.
    for (const char* buffer : {"81 ab \"numChannels\" 41", "81 ab \"numChannels\" ce 7f ff ff ff",
                               "82 ab \"numChannels\" 01 a7 \"rawData\" a4 \"text\""})
        EXPECT_THAT(
            DecodeResult<DataStreamResult>(FromHex(std::string("81 b0 \"m_mapIndexToData\" 81 00 ") + buffer))
                .m_mapIndexToData,
            testing::IsEmpty())
            << buffer;
}

TEST(MeterStreamInfo, IsExactToTheByte) {
    const MeterStreamInfo info{"A", 300, 48000, 1};
    const auto bytes =
        FromHex("84 ae \"dataStreamName\" a1 \"A\" ad \"channelConfig\" cd 01 2c ac \"samplingRate\" "
                "ca 47 3b 80 00 b0 \"decimationFactor\" 01");
    EXPECT_EQ(ToHex(info.Encode()), ToHex(bytes));
    EXPECT_EQ(MeterStreamInfo::Decode(bytes), info);
    EXPECT_FALSE(MeterStreamInfo::Decode(FromHex("81 ac \"samplingRate\" c3")));
}

TEST(MeterBatch, IsAnArrayOfBytes) {
    EXPECT_EQ(ToHex(EncodeBatch({{1, 2}, {}})), ToHex(FromHex("92 c4 02 01 02 c4 00")));
    // Text passes for bytes here. A map, a number, an array holding a number, an array cut short
    // and no bytes at all are refused below.
    EXPECT_THAT(DecodeBatch(FromHex("92 a1 \"x\" c4 00")),
                testing::Optional(ElementsAre(IPC::Bytes{'x'}, IPC::Bytes())));
    for (const char* bytes : {"80", "01", "91 01", "92 c4 00", ""})
        EXPECT_FALSE(DecodeBatch(FromHex(bytes))) << bytes;
}

} // namespace
