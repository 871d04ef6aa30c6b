// The plug-in's entry point for hosts.
#pragma once

class PluginCore;

// Returns a HostStatus. [any thread]
extern "C" __attribute__((visibility("default"))) unsigned
PluginCoreCallback(unsigned magic, unsigned opcode, unsigned index, PluginCore* instance, void* record);

// Runs what is due on the run loop on the calling thread, from then on only there: for tests that must run
// the same each time.
extern "C" __attribute__((visibility("default"))) void PluginRunLoopStep();

enum HostStatus : unsigned {
    HostStatusOk = 0,
    HostStatusWrongMagic = 1,
    HostStatusWrongIndex = 2,
    HostStatusUnknownOpcode = 3,
    HostStatusNoInstance = 4,
    HostStatusNoRecord = 5, // or no buffer in it
    HostStatusNotServed = 6,
    HostStatusNoEditor = 7,
    HostStatusNoExtension = 8,
};
