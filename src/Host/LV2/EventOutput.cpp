/*
 * Turns the host's buffer into a fresh atom sequence in each call, empty or with one event, using
 * URIs that the constructor has mapped once.
 */
#include "Host/LV2/EventOutput.h"

#include <lv2/atom/util.h>
#include <lv2/state/state.h>

EventOutput::EventOutput(const LV2_URID_Map& map)
    : sequence(map.map(map.handle, LV2_ATOM__Sequence)),
      object(map.map(map.handle, LV2_ATOM__Object)),
      stateChanged(map.map(map.handle, LV2_STATE__StateChanged)) {}

void EventOutput::Write(bool stateHasChanged) {
    // Read before the header is overwritten, since the same field then holds the size of the list.
    const auto capacity = port->atom.size; // where hosts put it
    if (capacity < sizeof(LV2_Atom_Sequence_Body))
        return; // lv2apply connects a single number
    port->atom = {sizeof(LV2_Atom_Sequence_Body), sequence};
    port->body = {};
    if (!stateHasChanged)
        return;

    // An object without properties, at frame 0 of the block: its type says it all.
    struct {
        LV2_Atom_Event header;
        LV2_Atom_Object_Body body;
    } const event{{{0}, {sizeof(LV2_Atom_Object_Body), object}}, {0, stateChanged}};

    lv2_atom_sequence_append_event(port, capacity, &event.header);
}
