// A source of meter results of one type.
#pragma once

#include "DSP/Element/ChannelConfig.h"
#include "DSP/Meter/MeterResultDelegateBase.h"
#include "VyxBase/Util/String.h"

namespace DSP::Meter {

// [main thread]
template <typename T>
class MeterResultProvider : public MeterResultDelegateBase {
public:
    Connectable<const std::vector<T*>&>& GetResultsSignal() { return results; }

    // The four properties below have changed: whoever depends on them subscribes again.
    Connectable<>& GetPropertiesChangedSignal() { return propertiesChanged; }

    virtual String GetName() const = 0;
    virtual ChannelConfig GetChannelConfig() const = 0;
    virtual float GetSampleRate() const = 0; // a whole number
    virtual std::uint32_t GetDecimationFactor() const = 0;

protected:
    Signal<const std::vector<T*>&> results;
    Signal<> propertiesChanged;
};

} // namespace DSP::Meter
