// The console's commands. Each gets the whole line as it was typed.
#pragma once

#include "VyxBase/Util/String.h"

#include <map>
#include <string_view>

namespace ConsoleCommand {

class Manager;

struct Command {
    const char* help;
    void (*run)(Manager& console, const String& line);
};

// By their names.
const std::map<std::string_view, Command>& GetCommands();

void RunSet(Manager& console, const String& line);
void RunGet(Manager& console, const String& line);

// Writes, compares or lists the parameters of all elements.
void RunParams(Manager& console, const String& line);

// Sets or clears the folder that is searched before the embedded resources.
void RunResourceFolder(Manager& console, const String& line);

// Controls the profilers and copies their results.
void RunPerf(Manager& console, const String& line);

void RunHotDraw(Manager& console, const String& line);
void RunPreset(Manager& console, const String& line);
void RunDesignAid(Manager& console, const String& line);
void RunBug(Manager& console, const String& line);
// Design mode needs to be enabled, and not prevented.
void RunEnableDesign(Manager& console, const String& line);
void RunDisableDesign(Manager& console, const String& line);
void RunPreventDesign(Manager& console, const String& line);
void RunAllowDesign(Manager& console, const String& line);

} // namespace ConsoleCommand
