// Presents one float parameter and carries a time along with it in proportion.
#pragma once

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "Controller/GrabbedParamHandle.h"

#include <optional>
#include <utility>
#include <vector>

namespace Controller {

// During a gesture the carried time keeps the ratio to the driven value that it had at the start: the free
// time, or the nearest note while the sync switch is on. All targets must outlive this object.
//
// Gestures that are too small to reach another note add up, as the notches of a wheel do.
class MacroFloatParam : public FloatParam {
public:
    // The sync switch and the note value are both given or both null.
    MacroFloatParam(String unit, FloatParam* free, FloatParam* driven, BoolParam* syncSwitch = nullptr,
                    EnumParam* note = nullptr);
    ~MacroFloatParam() override;

    String GetLabel() const override;

protected:
    void SetInStorage(float value) override;
    float GetFromStorage() const override;
    void BeginGrab() override;
    void EndGrab() override;

private:
    bool IsSynced() const;

    FloatParam* const freeTime;
    FloatParam* const drivenValue;
    BoolParam* const sync;
    EnumParam* const noteValue;
    std::vector<GrabbedHandleVariant> grabHandles;
    // Carried time divided by driven value. The synced one outlasts its gesture.
    std::optional<double> freeRatio;
    std::optional<double> syncedRatio;
    // The driven value and the note after the last synced gesture. While neither changes, the next one keeps
    // the ratio.
    std::optional<std::pair<float, unsigned>> leftBehind;
    const String label;
};

} // namespace Controller
