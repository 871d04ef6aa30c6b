// The types of meter results that instances exchange.
#pragma once

namespace DSP::Meter {
class DataStreamResult;
class PowerSpectrumResult;
class SingleValueResult;

namespace Level {
class LevelResult;
}
} // namespace DSP::Meter

namespace MeterResults {
class SimpleStereoLevelResult;
}
