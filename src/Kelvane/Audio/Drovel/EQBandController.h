// The parameters of one band of an equaliser, as its node and its curve read them.
#pragma once

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/Types.h"

#include <functional>
#include <variant>

namespace Drovel {

class EQController;

// Any parameter may be missing. They outlive the controller.
struct EQBandControllerOptions {
    struct Float {
        Controller::FloatParam* param = nullptr;
        float value = 0; // these stand for a missing parameter
        value_range<float> range{};

        float GetValue() const { return param ? param->GetValue() : value; }

        value_range<float> GetRange() const { return param ? param->GetRange() : range; }
    };

    struct Enum {
        Controller::EnumParam* param = nullptr;
        unsigned value = 0;

        unsigned GetValue() const { return param ? param->GetValue() : value; }
    };

    struct Bool {
        Controller::BoolParam* param = nullptr;
        bool value = true;

        bool GetValue() const { return param ? param->GetValue() : value; }
    };

    using AnyParam =
        std::variant<std::monostate, Controller::FloatParam*, Controller::EnumParam*, Controller::BoolParam*>;

    Float frequency{nullptr, 440, {20, 20000}}; // Hz
    Float gain{nullptr, 0, {-100, 0}};          // dB
    Float q{nullptr, 0, {0, 20}};
    Enum shape{};
    Bool enabled{};
    Bool shown{}; // as a node, and as a curve of its own
    Bool useAlternateFrequency{nullptr, false};
    Bool alternateUsesOwnGain{};
    AnyParam auxiliaryParam{}; // only reset with the band
    Enum gainMode{};
    Controller::FloatParam* curveParam = nullptr; // another parameter that changes the band's curve

    // The alternate gain for a gain and a gain mode; 1 without a function.
    std::function<float(float, unsigned)> alternateGainFunction{};
    // For a shape; false without the shape's parameter. A band that ignores its gain lies at 0 dB.
    std::function<bool(unsigned)> hidesQ{};
    std::function<bool(unsigned)> ignoresGain{};
};

// [main thread]
class EQBandController : public Trackable, noncopyable {
public:
    EQBandController(EQBandControllerOptions bandOptions, int bandIndex, EQController& owner);

    const EQBandControllerOptions& GetOptions() const { return options; }

    int GetIndex() const { return index; }

    EQController& GetController() const { return controller; }

    float GetFrequency() const { return options.frequency.GetValue(); }

    float GetGain() const { return options.gain.GetValue(); }

    float GetQ() const { return options.q.GetValue(); }

    unsigned GetShape() const { return options.shape.GetValue(); }

    unsigned GetGainMode() const { return options.gainMode.GetValue(); }

    value_range<float> GetGainRange() const { return options.gain.GetRange(); }

    value_range<float> GetQRange() const { return options.q.GetRange(); }

    bool IsShown() const { return options.shown.GetValue(); }

    bool HidesQ() const { return options.shape.param && options.hidesQ(GetShape()); }

    bool IgnoresGain() const { return options.shape.param && options.ignoresGain(GetShape()); }

    // What the composite curve may show in place of the band's own values.
    float GetAlternateFrequency() const { return alternateFrequency; }

    float GetAlternateGain() const { return alternateGain; }

    void SetAlternateFrequency(float frequency);
    void SetAlternateGain(float gain);

    Connectable<float>& GetAlternateFrequencyChangedSignal() { return alternateFrequencyChanged; }

    Connectable<float>& GetAlternateGainChangedSignal() { return alternateGainChanged; }

private:
    const EQBandControllerOptions options; // no function is empty
    const int index;
    EQController& controller;
    Signal<float> alternateFrequencyChanged;
    Signal<float> alternateGainChanged;
    float alternateFrequency;
    float alternateGain;
};

// Keeps the value within the parameter's range. Makes a gesture of its own, unless one is under way.
void SetParamValue(Controller::FloatParam& param, float value);

} // namespace Drovel
