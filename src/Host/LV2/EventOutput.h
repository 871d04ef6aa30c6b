// Tells the host by events what the ports don't show.
#pragma once

#include <lv2/atom/atom.h>
#include <lv2/urid/urid.h>

// [audio thread]
class EventOutput {
public:
    explicit EventOutput(const LV2_URID_Map& map);

    // The buffer that the host has connected, or null.
    void SetPort(LV2_Atom_Sequence* buffer) { port = buffer; }

    bool HasPort() const { return port; }

    // Writes the block's events: none, or that the state in the host's project is out of date. Hosts rely on
    // a valid list either way.
    void Write(bool stateHasChanged);

private:
    const LV2_URID sequence, object, stateChanged;
    LV2_Atom_Sequence* port = nullptr;
};
