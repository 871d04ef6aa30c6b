/*
 * Registers value scales as a property type and supplies sample texts for editors.
 */
#include "Kelvane/Property/FloatScaleType.h"

namespace Kelvane {

namespace {

const RegisterPropertyTypes<FloatScalePropertyType> registration;

} // namespace

void FloatScalePropertyType::AddDesignAid(PropertyTypeInfo& info) {
    std::vector<std::string> examples;
    // The samples are built as real scales and written by GetText, as ToString does, so they
    // follow any change of the text form.
    for (const auto& scale :
         {FloatScale::LinearScale(), FloatScale::EqualOctaveScale(), FloatScale::PowerScale(2),
          FloatScale::PowerScale(0.5f), FloatScale::ExpScale(10), FloatScale::LogScale(10),
          FloatScale::PiecewiseScale(FloatScale::LinearScale(),
                                     {{{0.25f, 0.25f}, FloatScale::EqualOctaveScale()}})})
        examples.push_back(scale.GetText());
    info.SetEnumNames(std::move(examples));
}

} // namespace Kelvane
