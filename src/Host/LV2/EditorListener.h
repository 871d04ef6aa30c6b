// What a plug-in core tells the host's side of its editor.
#pragma once

#include "PluginCore/HostRecords.h"

// [any thread, also inside calls to the core]
class EditorListener {
public:
    virtual bool CanResize() const = 0;
    // The host's window follows later. False for a size that nobody should store: while the host still makes
    // room for the editor, which keeps its first size until then, and where the host gives it a size that the
    // user hasn't chosen.
    virtual bool OnResizeRequested(const HostRecords::EditorSize& size) = 0;
    virtual void OnParameter(const HostRecords::ParameterNotification& notification) = 0;

protected:
    ~EditorListener() = default;
};
