/*
 * Draws a random value for each parameter, optionally writes that value or the default, then reads
 * the parameter back and reports how it compares with both. The three typed methods only supply
 * the step from a position between 0 and 1 to a value of their type; the shared Visit does the
 * rest. Results gather in an object of the caller's, so one report can span many elements.
 */
#include "DSP/Set/Random/ParamRandomizationVisitor.h"

#include "DSP/Element/Params/ElementDispatcherParamEnum.h"

#include <cmath>

namespace {

using DSP::ElementThreadID;
using DSP::ParamPersistence;

String ToText(float value) { return String::FromDouble(value); }

String ToText(bool value) { return value ? "1" : "0"; }

String ToText(unsigned value) { return String::FromUnsigned(value); }

const char* GetKindText(ParamPersistence kind) {
    return kind == ParamPersistence::State ? "param" : "config";
}

// Replaces a random value that equals the default by an end of the range that doesn't.
template <typename T>
T AvoidDefault(T value, T defaultValue, const value_range<T>& range) {
    if (value != defaultValue)
        return value;
    // With a range of 0 to 1 and a default of 0 this gives 1; with any other default it gives 0. A
    // range of a single value leaves no choice, so that value comes back.
    return defaultValue == range.minimum ? range.maximum : range.minimum;
}

} // namespace

void ParamRandomizationVisitor::VisitFloat(const String& id, const DSP::ElementParam<float>& param) {
    Visit("float", id, *param, [this, &param](float position) {
        const auto& range = param->GetRange();
        const float value = (range.maximum - range.minimum) * position + range.minimum;
        return options.avoidDefault ? AvoidDefault(value, param->GetDefault(), range) : value;
    });
}

void ParamRandomizationVisitor::VisitBool(const String& id, const DSP::ElementParam<bool>& param) {
    Visit("bool", id, *param, [this, &param](float position) {
        // When the default is to be avoided only one value is left, and the position is ignored.
        // Otherwise both values are equally likely: steps 0 to 16383 of the generator give false,
        // 16384 to 32767 true.
        return options.avoidDefault ? !param->GetDefault() : position >= 0.5f;
    });
}

void ParamRandomizationVisitor::VisitEnum(const String& id, const DSP::ElementParamEnum& param) {
    Visit("enum", id, *param, [this, &param](float position) {
        const auto& range = param->GetRange();
        // Rounds to the nearest value: in a range of 0 to 3, position 0.4 gives 1.2 and so 1. The
        // two ends each get about half the share of a value between them.
        const auto value =
            static_cast<unsigned>(std::lround(static_cast<float>(range.maximum - range.minimum) * position +
                                              static_cast<float>(range.minimum)));
        return options.avoidDefault ? AvoidDefault(value, param->GetDefault(), range) : value;
    });
}

template <typename Param, typename MakeRandom>
void ParamRandomizationVisitor::Visit(const String& typeName, const String& id, Param& param,
                                      MakeRandom makeRandom) {
    const auto kind = param.GetInfo().persistence;
    // Leaving here takes no number from the generator, so the skip options change which numbers
    // the remaining parameters get.
    if (kind == ParamPersistence::None || (kind == ParamPersistence::State && options.skipParam) ||
        (kind == ParamPersistence::Settings && options.skipConfig))
        return;
    const auto range = param.GetRange();
    const auto defaultValue = param.GetDefault();
    const auto before = param.Get(ElementThreadID::UI);
    // Drawn even if nothing or the default is written. A later run with the same seed, options and
    // order of visits can thus compare the parameters with the values an earlier run wrote.
    const auto seedValue = makeRandom(random.Next());
    if (options.writeValues)
        param.Set(ElementThreadID::UI, options.writeRandom ? seedValue : defaultValue,
                  {DSP::ParamOrigin::Ordinary, ElementThreadID::UI});
    const auto after = param.Get(ElementThreadID::UI);

    results.report +=
        String::Join("\t", {elementName, typeName, id, GetKindText(kind), ToText(range.minimum),
                            ToText(range.maximum), ToText(defaultValue), ToText(before), ToText(after),
                            ToText(after != before), ToText(after == defaultValue), ToText(seedValue),
                            ToText(after == seedValue)}) +
        "\n";
    // Keeps only the first mismatch of each kind. One is noted even where it is expected, such as
    // a difference from the default after random values were written.
    const auto note = [&](String& mismatch, const char* text, auto expected) {
        if (after != expected && mismatch.IsEmpty())
            mismatch =
                String(text).Arg(elementName).Arg(typeName).Arg(id).Arg(ToText(after)).Arg(ToText(expected));
    };
    note(results.firstDefaultMismatch, "Element %1 %2 param %3 value %4 default %5", defaultValue);
    note(results.firstSeedMismatch, "Element %1 %2 param %3 value %4 seed %5", seedValue);
    auto& counters = results.counters;
    ++counters.visited;
    counters.fixedRange += range.maximum <= range.minimum;
    counters.atDefault += after == defaultValue;
    counters.atSeed += after == seedValue;
}
