// Tells the host by events what the ports don't show.
#pragma once

#include <lv2/atom/atom.h>
#include <lv2/urid/urid.h>

// [audio thread]
class EventOutput {
public:
    explicit EventOutput(const LV2_URID_Map& map);

    // What the host has connected, or null.
    void SetPort(LV2_Atom_Sequence* buffer) { port = buffer; }

    bool HasPort() const { return port; }

    // The block's events: none, or that the host's project holds an old state. Hosts count on either.
    void Write(bool stateHasChanged);

private:
    const LV2_URID sequence, object, stateChanged;
    LV2_Atom_Sequence* port = nullptr;
};
