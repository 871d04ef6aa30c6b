/*
 * Stands in front of a target parameter that can be replaced while receivers stay connected to
 * this object. setParam picks the target, Follow moves the connections to it, and setParam then
 * passes on the range, default or value as needed. Letting go of a live parameter copies its state
 * into a stored one, which becomes the target. If the live one is destroyed first,
 * OnTargetDestroyed has setParam fall back on what is stored.
 */
#include "Controller/PersistentParam.h"

#include "Controller/BoolParamMemory.h"
#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"

#include <type_traits>

namespace Controller {

namespace {

// Replaces a live parameter that is let go. Null stands for one that was destroyed before any was let go.
std::unique_ptr<BoolParamMemory> MakeStoredParam(const BoolParam* live) {
    return std::make_unique<BoolParamMemory>(live ? live->GetValue() : true);
}

std::unique_ptr<EnumParamMemory> MakeStoredParam(const EnumParam* live) {
    if (!live)
        return std::make_unique<EnumParamMemory>(0, std::vector<String>());
    const auto range = live->GetRange();
    std::vector<String> names;
    // The 64-bit counter can pass the largest unsigned number; a 32-bit index would wrap to 0
    // there and the loop wouldn't end.
    for (std::uint64_t index = range.minimum; index <= range.maximum; ++index)
        names.push_back(live->GetValueName(static_cast<unsigned>(index)));
    return std::make_unique<EnumParamMemory>(live->GetValue(), range, std::move(names));
}

std::unique_ptr<FloatParamMemory> MakeStoredParam(const FloatParam* live) {
    if (!live)
        return std::make_unique<FloatParamMemory>("", 0, value_range<float>{0, 1});
    return std::make_unique<FloatParamMemory>(live->GetLabel(), live->GetValue(), live->GetRange());
}

template <typename T>
bool IsEmpty(const value_range<T>& range) {
    // Negated so that a range with a NaN bound counts as empty too. Such a range differs even from
    // itself, and setParam would otherwise pass it on as a change.
    return !(range.minimum <= range.maximum);
}

} // namespace

template <typename Kind, typename Memory>
PersistentParam<Kind, Memory>::PersistentParam(std::unique_ptr<Memory> stored)
    : Kind(nullptr), storedParam(std::move(stored)) {
    Follow(*storedParam);
}

template <typename Kind, typename Memory>
PersistentParam<Kind, Memory>::PersistentParam(Kind* live) : Kind(nullptr) {
    Follow(*live);
}

template <typename Kind, typename Memory>
PersistentParam<Kind, Memory>::~PersistentParam() {
    // The stored parameter's end is no reason to look for another one.
    for (Connection& connection : connections)
        connection.Disconnect();
}

template <typename Kind, typename Memory>
void PersistentParam<Kind, Memory>::setParam(Kind* live) {
    constexpr bool followsRange = !std::is_same_v<T, bool>;
    // A receiver may destroy this or bind another parameter.
    const auto isCurrent = [this, alive = this->GetToken()](const Kind* bound) {
        // The token is tested first, as target can't be read once this object is gone.
        return !alive.expired() && target == bound;
    };

    if (!live) {
        if (target && target != storedParam.get()) {
            auto stored = MakeStoredParam(static_cast<const Kind*>(target));
            // FloatParamMemory takes its initial value, here the live one's current value, as its
            // default too, so the real default has to be set over it.
            stored->SetDefault(target->GetDefault());
            Follow(*stored);
            // The object stays where it is, so target remains valid. An older stored parameter
            // dies here, with no connection left to it.
            storedParam = std::move(stored);
        } else if (!target) {
            // The live parameter is gone and can't be copied, so an earlier stored one serves
            // again with the value it has.
            if (!storedParam)
                storedParam = MakeStoredParam(static_cast<const Kind*>(nullptr));
            Follow(*storedParam);
        }
        const Kind* const stored = storedParam.get();
        // A choice has no default before it has its range; a number announces its default first.
        constexpr bool isNumber = std::is_same_v<T, float>;
        if constexpr (followsRange && !isNumber)
            this->SetRange(stored->GetRange());
        if (isCurrent(stored))
            this->SetDefault(stored->GetDefault());
        if constexpr (isNumber)
            if (isCurrent(stored))
                this->SetRange(stored->GetRange());
        return;
    }

    if (!target) {
        Follow(*live);
        return;
    }
    // Read before Follow replaces the target, so that the new value and range can be compared with
    // the old ones.
    const T oldValue = target->GetValue();
    const auto oldRange = target->GetRange();
    Follow(*live);
    if constexpr (followsRange) {
        const auto range = live->GetRange();
        if (range != oldRange && !(IsEmpty(range) && IsEmpty(oldRange)))
            this->SetRange(range);
    }
    // If a receiver of the range destroyed the live parameter, target has moved on, and the check
    // keeps it from being read.
    if (isCurrent(live) && live->GetValue() != oldValue)
        this->EmitCurrentValue();
    if constexpr (!followsRange) {
        if (isCurrent(live))
            this->SetDefault(live->GetDefault());
    }
}

template <typename Kind, typename Memory>
void PersistentParam<Kind, Memory>::BeginGrab() {
    // The handle keeps its own pointer to the parameter, so a later change of target doesn't
    // affect it.
    grabHandle = MakeSharedGrabbedParamHandle(*target);
}

// Ends the gesture on the parameter where it began, even if the target has changed since.
template <typename Kind, typename Memory>
void PersistentParam<Kind, Memory>::EndGrab() {
    grabHandle.reset();
}

template <typename Kind, typename Memory>
void PersistentParam<Kind, Memory>::Follow(Kind& newTarget) {
    // Without this, the former target would still announce its changes here, and its end would be
    // taken for the end of the new one.
    for (Connection& connection : connections)
        connection.Disconnect();
    target = &newTarget;
    connections[0] = target->GetDestroyedSignal().Connect(&PersistentParam::OnTargetDestroyed, this);
    connections[1] = target->GetValueSignal().Connect(&PersistentParam::EmitCurrentValue, this);
    if constexpr (!std::is_same_v<T, bool>)
        connections[2] = target->GetRangeSignal().Connect(
            *this, [this](const value_range<T>&) { this->SetRange(target->GetRange()); });
}

template <typename Kind, typename Memory>
void PersistentParam<Kind, Memory>::OnTargetDestroyed() {
    target = nullptr; // too late to read it
    // With target null, setParam takes the branch that reads nothing from the old parameter.
    setParam(nullptr);
}

// The members are defined in this source file, so a further kind needs a line here and its own
// MakeStoredParam.
template class PersistentParam<BoolParam, BoolParamMemory>;
template class PersistentParam<EnumParam, EnumParamMemory>;
template class PersistentParam<FloatParam, FloatParamMemory>;

} // namespace Controller
