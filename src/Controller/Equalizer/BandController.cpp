/*
 * Joins five parameters into one record that is read, set and grabbed as a whole. The values stay
 * in the band's parameters, and a change of one of them makes the whole record be announced.
 */
#include "Controller/Equalizer/BandController.h"

namespace Controller::Equalizer {

BandController::BandController(FloatParam* bandFrequency, FloatParam* bandGain, FloatParam* storedQ,
                               EnumParam* bandShape, BoolParam* bandEnable)
    : Param(nullptr),
      frequency(bandFrequency),
      gain(bandGain),
      q(storedQ, bandShape),
      flatSlope(storedQ),
      shape(bandShape),
      enable(bandEnable) {
    const auto follow = [this](auto* param) {
        return param->GetValueSignal().Connect(&BandController::EmitCurrentValue, this);
    };
    // The stored Q is followed directly, not through the QController. The order matches the
    // bindings in SetInStorage.
    connections = {follow(frequency), follow(gain), follow(storedQ), follow(shape), follow(enable)};
}

void BandController::SetInStorage(BandParams value) {
    {
        auto& [a, b, c, d, e] = connections;
        // Without the blocks each setter below could announce a half-written record. A further
        // connection would need a block too.
        const ScopedConnectionBlock blocks[]{ScopedConnectionBlock(a), ScopedConnectionBlock(b),
                                             ScopedConnectionBlock(c), ScopedConnectionBlock(d),
                                             ScopedConnectionBlock(e)};
        frequency->Set(value.frequency);
        gain->Set(value.gain);
        q.Set(value.q);
        shape->Set(value.shape);
        enable->Set(value.enabled);
    }
    // The blocks have ended here, so if a receiver changes a parameter in response, that is
    // announced as well.
    EmitCurrentValue();
}

BandParams BandController::GetFromStorage() const {
    return {frequency->GetValue(), gain->GetValue(), q.GetValue(), shape->GetValue(), enable->GetValue()};
}

void BandController::BeginGrab() {
    // The Q is grabbed through its QController, the same way it is set.
    gesture = {MakeSharedGrabbedParamHandle(*frequency), MakeSharedGrabbedParamHandle(*gain),
               MakeSharedGrabbedParamHandle(q), MakeSharedGrabbedParamHandle(*shape),
               MakeSharedGrabbedParamHandle(*enable)};
}

void BandController::EndGrab() {
    gesture.frequency.reset();
    gesture.gain.reset();
    gesture.q.reset();
    gesture.shape.reset();
    gesture.enable.reset();
}

} // namespace Controller::Equalizer
