// Tables of what the profilers have measured, for a spreadsheet.
#pragma once

#include "VyxBase/Util/Profiler.h"

#include <map>

namespace ConsoleCommand {

// Sections by their group's number plus one; 0 is for those without a group.
using ProfilerGroups = std::multimap<unsigned, Util::ProfilerSection*>;
ProfilerGroups GetProfilerGroups();

// Copies a table to the clipboard. A message shows the outcome.
void CopyProfilerLog(const Util::ProfilerSection& section);
// The table includes the section that encloses the group, if any. The group mustn't be empty.
void CopyGroupLog(unsigned group);

} // namespace ConsoleCommand
