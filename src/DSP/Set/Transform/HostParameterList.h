// The parameters that a host automates, in the order of their host indices.
#pragma once

#include "DSP/Element/Params/ParamDescriptor.h"

#include <vector>

namespace DSP {

class DSPSetBase;

struct HostParamEntry {
    String elementName;
    String paramID;
    ParamDescriptorVariant descriptor;
};

// Appends the rows of a resource: the name for hosts, the element's name and the parameter's ID, with tabs
// between. Rows without such a parameter are skipped, a table of another form altogether.
void ReadHostParameterList(const String& resourceName, const DSPSetBase& set,
                           std::vector<HostParamEntry>& list);

} // namespace DSP
