/*
 * Turns a parameter handle into a descriptor with its own copies of the texts. The visit picks the
 * Describe overload for the handle's type; DescribeCommon fills the shared fields, and the
 * overload adds the range and names where the kind has them. A null handle yields a descriptor
 * with just the name set.
 */
#include "DSP/Element/Params/ParamDescriptor.h"

#include "DSP/Element/Params/ElementDispatcherParamEnum.h"

namespace DSP {

namespace {

// Also copies the default value, which each descriptor type declares for itself in its own type.
template <typename Descriptor, typename Handle>
Descriptor DescribeCommon(std::string name, const Handle& param) {
    Descriptor descriptor;
    descriptor.name = std::move(name);
    if (param) {
        const ParamInfo& info = param->GetInfo();
        descriptor.persistence = info.persistence;
        descriptor.label = info.label.GetBytes();
        descriptor.isMinusInfinityAtMinimum = info.isMinusInfinityAtMinimum;
        descriptor.hostNumber = info.hostNumber;
        descriptor.defaultValue = param->GetDefault();
    }
    return descriptor;
}

FloatParamDescriptor Describe(std::string name, const ElementParam<float>& param) {
    auto descriptor = DescribeCommon<FloatParamDescriptor>(std::move(name), param);
    if (param)
        descriptor.range = param->GetRange();
    return descriptor;
}

BoolParamDescriptor Describe(std::string name, const ElementParam<bool>& param) {
    return DescribeCommon<BoolParamDescriptor>(std::move(name), param);
}

EnumParamDescriptor Describe(std::string name, const ElementParamEnum& param) {
    auto descriptor = DescribeCommon<EnumParamDescriptor>(std::move(name), param);
    // Leaves the default range of 1 to 0, which contains no value, and an empty map.
    if (!param)
        return descriptor;
    descriptor.range = param->GetRange();
    // Counted in 64 bits, since the maximum may be the largest value there is.
    for (std::uint64_t value = descriptor.range.minimum; value <= descriptor.range.maximum; ++value) {
        const auto index = static_cast<unsigned>(value);
        // A value without a name gets an entry too: a range of 0 to 2 with two names makes three.
        descriptor.valueNames.emplace(index, param->GetValueName(index).GetBytes());
    }
    return descriptor;
}

} // namespace

ParamDescriptorVariant MakeParamDescriptor(std::string name, const ElementParamVariant& param) {
    return std::visit(
        [&name](const auto& handle) -> ParamDescriptorVariant { return Describe(std::move(name), handle); },
        param);
}

} // namespace DSP
