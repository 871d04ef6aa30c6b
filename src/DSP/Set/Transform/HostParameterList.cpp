/*
 * Turns a table from the resources into descriptors for the host, looking each row's parameter up
 * in the set. The elements must already be in the set, since a row is resolved only once, when it
 * is read.
 */
#include "DSP/Set/Transform/HostParameterList.h"

#include "DSP/Element/Element.h"
#include "DSP/Set/DSPSetBase.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "VyxBase/Util/TabDelimitedValues.h"

namespace DSP {

namespace {

Util::TabDelimitedValues ReadTable(const String& resourceName) {
    const auto bytes = Util::ResourceRegistry::Instance().GetResourceData(resourceName);
    try {
        return Util::TabDelimitedValues::Parse(
            {reinterpret_cast<const char*>(bytes.data()), bytes.size()}); // NOLINT: text
    } catch (const Util::Exception::TabDelimitedValuesParse&) {
        return {};
    }
}

} // namespace

void ReadHostParameterList(const String& resourceName, const DSPSetBase& set,
                           std::vector<HostParamEntry>& list) {
    const auto table = ReadTable(resourceName);
    // The loop below takes three fields at a time, so a table of another width would be misread
    // and run past its end.
    if (table.columns != 3)
        return;
    for (auto field = table.fields.begin(); field != table.fields.end(); field += 3) {
        const String& elementName = field[1];
        const String& paramID = field[2];
        const auto element = set.GetElement(elementName);
        // A skipped row leaves no gap: the rows after it move up by one in the list.
        if (!element)
            continue;
        const auto& params = element->GetParamTable();
        if (const auto param = params.find(paramID); param != params.end())
            list.push_back({elementName, paramID, MakeParamDescriptor(field[0].GetBytes(), param->second)});
    }
}

} // namespace DSP
