// Tells a host about the plug-in before any instance exists.
#pragma once

#include "PluginCore/HostApplication.h"
#include "PluginCore/PluginDefinition.h"

// Leaves the fields alone that mean nothing here. [any thread]
void FillStaticInfo(const PluginDefinition& definition, std::uint32_t hostFormat,
                    VyxPluginCore::HostApplicationID host, PluginStaticInfo& info);

// What an editor of the product opens with; some hosts get the alternative.
PluginDefinition::Size GetInitialEditorSize(const PluginDefinition& definition, std::uint32_t hostFormat,
                                            VyxPluginCore::HostApplicationID host);

// The short name of a kind of plug-in, such as "VST"; "?" for one that isn't known.
const char* GetHostFormatName(std::uint32_t hostFormat);
