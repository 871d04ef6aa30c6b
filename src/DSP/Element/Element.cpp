/*
 * Walks an element's parameter table and gathers the values that differ from their defaults.
 * VisitParams unpacks each variant entry and calls the visitor's function for its type;
 * CollectChangedParams makes this walk with a collector that fills the caller's three maps.
 */
#include "DSP/Element/Element.h"

#include "DSP/Element/Params/ElementDispatcherParamEnum.h"

namespace DSP {

namespace {

class ChangedParamsCollector final : public Element::ParamVisitor {
public:
    ChangedParamsCollector(std::map<String, float>& floatValues, std::map<String, bool>& boolValues,
                           std::map<String, String>& enumValues)
        : floats(floatValues), bools(boolValues), enumTexts(enumValues) {}

    void VisitFloat(const String& id, const ElementParam<float>& param) override {
        if (IsChanged(param))
            floats[id] = param->Get(ElementThreadID::UI);
    }

    void VisitBool(const String& id, const ElementParam<bool>& param) override {
        if (IsChanged(param))
            bools[id] = param->Get(ElementThreadID::UI);
    }

    // Stores the name instead of the number, so a collected choice doesn't depend on how the
    // values are numbered.
    void VisitEnum(const String& id, const ElementParamEnum& param) override {
        if (IsChanged(param))
            enumTexts[id] = param->GetValueName(param->Get(ElementThreadID::UI));
    }

private:
    // An empty handle counts as unchanged; that test has to come first, since the others
    // dereference the handle. The comparison is exact: with a default of 0.5, a value of 0.5001 is
    // collected.
    template <typename Param>
    static bool IsChanged(const Param& param) {
        return param && param->GetInfo().persistence == ParamPersistence::State &&
               param->Get(ElementThreadID::UI) != param->GetDefault();
    }

    std::map<String, float>& floats;
    std::map<String, bool>& bools;
    std::map<String, String>& enumTexts;
};

struct VisitorCall {
    void operator()(const ElementParam<float>& param) const { visitor.VisitFloat(id, param); }

    void operator()(const ElementParam<bool>& param) const { visitor.VisitBool(id, param); }

    void operator()(const ElementParamEnum& param) const { visitor.VisitEnum(id, param); }

    Element::ParamVisitor& visitor;
    const String& id;
};

} // namespace

// Runs after the derived destructors, so receivers of the signal can no longer use the derived
// part of the element, its parameter table included.
Element::~Element() { destroyed(); }

void Element::VisitParams(ParamVisitor& visitor) const {
    for (const auto& [id, param] : GetParamTable())
        std::visit(VisitorCall{visitor, id}, param);
}

void Element::CollectChangedParams(std::map<String, float>& floats, std::map<String, bool>& bools,
                                   std::map<String, String>& enumTexts) const {
    ChangedParamsCollector collector(floats, bools, enumTexts);
    VisitParams(collector);
}

} // namespace DSP
