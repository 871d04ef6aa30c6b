// A choice whose names come by index.
#pragma once

#include "Controller/EnumParam.h"

#include <cstdint>
#include <map>

namespace RemoteKVC::RemoteParams_details {

// The range counts the labels, whatever their indices.
class InternalEnumParam final : public Controller::EnumParam {
public:
    using Labels = std::map<std::uint32_t, String>;

    InternalEnumParam(std::unique_ptr<Controller::ParamStorage<unsigned>> valueStorage, Labels valueLabels)
        : EnumParam(std::move(valueStorage)), labels(std::move(valueLabels)) {
        const auto count = static_cast<unsigned>(labels.size());
        // Three labels give 0 to 2. Without labels, count - 1 would wrap around to the largest
        // unsigned value, so the minimum is put above the maximum: a range that
        // EnumParamInfo::Describe walks zero times.
        SetRange(count > 0 ? value_range<unsigned>{0, count - 1} : value_range<unsigned>{1, 0});
    }

    String GetValueName(unsigned index) const override {
        // An index without a label gets the base class's name.
        const auto label = labels.find(index);
        return label == labels.end() ? EnumParam::GetValueName(index) : label->second;
    }

private:
    const Labels labels;
};

} // namespace RemoteKVC::RemoteParams_details
