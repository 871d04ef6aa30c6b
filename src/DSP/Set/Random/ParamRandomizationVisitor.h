// Scrambles or resets an element's parameters and reports what came of it.
#pragma once

#include "DSP/Element/Element.h"
#include "DSP/Set/Random/RandGeneratorDelegate.h"

// A developer's tool: one row of the report for each parameter, in the form of a table. [main thread, after a
// sync of the element]
class ParamRandomizationVisitor final : public DSP::Element::ParamVisitor {
public:
    struct Options {
        bool avoidDefault = false; // a random value never equals the default
        bool writeValues = false;
        bool skipParam = false;   // those that are saved with the state
        bool skipConfig = false;  // those in the settings file
        bool writeRandom = false; // else the default is written
    };

    struct Counters {
        std::uint32_t visited = 0;
        std::uint32_t fixedRange = 0;
        std::uint32_t atDefault = 0;
        std::uint32_t atSeed = 0;
    };

    struct Results {
        String report;
        String firstDefaultMismatch;
        String firstSeedMismatch;
        Counters counters;
    };

    ParamRandomizationVisitor(RandGeneratorDelegate& generator, const Options& runOptions,
                              Results& runResults)
        : random(generator), options(runOptions), results(runResults) {}

    // Call before visiting each element.
    void SetElementName(String name) { elementName = std::move(name); }

    void VisitFloat(const String& id, const DSP::ElementParam<float>& param) override;
    void VisitBool(const String& id, const DSP::ElementParam<bool>& param) override;
    void VisitEnum(const String& id, const DSP::ElementParamEnum& param) override;

private:
    template <typename Param, typename MakeRandom>
    void Visit(const String& typeName, const String& id, Param& param, MakeRandom makeRandom);

    RandGeneratorDelegate& random;
    const Options options;
    Results& results;
    String elementName;
};
