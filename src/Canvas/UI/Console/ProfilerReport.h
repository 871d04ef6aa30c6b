// Tables of what the profilers have measured, for a spreadsheet.
#pragma once

#include "VyxBase/Util/Profiler.h"

#include <map>

namespace ConsoleCommand {

// By the group's number plus one; 0 is for those without a group.
using ProfilerGroups = std::multimap<unsigned, Util::ProfilerSection*>;
ProfilerGroups GetProfilerGroups();

// Onto the clipboard. A message says what has come of it.
void CopyProfilerLog(const Util::ProfilerSection& section);
// Beside the section that encloses the group. The group has members.
void CopyGroupLog(unsigned group);

} // namespace ConsoleCommand
