// gtkhost UI_LIBRARY [PLUGIN_LIBRARY]: shows the first editor of the one, for the first plug-in of the other.
//
// Prints "ready", then one line for each command on its standard input:
//   keys    names of the keys that reached the host's window since the last time, or "none"
//   size    of the editor, as the host sees it
//   close   frees the editor; open makes another one
#include <dlfcn.h>
#include <gdk/gdkkeysyms.h>
#include <gtk/gtk.h>
#include <lv2/core/lv2.h>
#include <lv2/instance-access/instance-access.h>
#include <lv2/ui/ui.h>
#include <lv2/urid/urid.h>
#include <suil/suil.h>
#include <unistd.h>

#include <iostream>
#include <string>
#include <utility>
#include <vector>

namespace {

// Numbers are places in the list plus 1, as LV2 keeps 0 for no URID: the first URI gets 1, the
// second 2, and a repeated one its old number. The list is static, so plug-in and editor share the
// same numbers.
LV2_URID MapURI(LV2_URID_Map_Handle, const char* uri) {
    static std::vector<std::string> known;
    for (std::size_t index = 0; index < known.size(); ++index) {
        if (known[index] == uri)
            return LV2_URID(index + 1);
    }
    known.emplace_back(uri);
    return LV2_URID(known.size());
}

template <typename Function>
Function Find(const std::string& library, const char* name) {
    // Never closed, since the function and the descriptors it returns belong to the library. A
    // failed load and a missing symbol both end the program here.
    void* const handle = dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL);
    void* const function = handle ? dlsym(handle, name) : nullptr;
    if (!function) {
        std::cerr << library << " has no " << name << ": " << dlerror() << "\n";
        std::exit(EXIT_FAILURE);
    }
    return reinterpret_cast<Function>(function);
}

// A window with a text entry above the editor. The constructor loads the libraries, starts the
// timer and opens the editor; Do then works on it between events of the GTK main loop. features
// and map hold addresses of other members, so a Host must stay where it is.
class Host {
public:
    Host(const char* editorPath, const char* pluginPath)
        : editorLibrary(editorPath),
          editor(Find<LV2UI_DescriptorFunction>(editorPath, "lv2ui_descriptor")(0)),
          window(gtk_window_new(GTK_WINDOW_TOPLEVEL)),
          box(gtk_vbox_new(false, 4)) {
        features = {&map};
        if (pluginPath) {
            const auto* const plugin = Find<LV2_Descriptor_Function>(pluginPath, "lv2_descriptor")(0);
            pluginURI = plugin->URI;
            const LV2_Feature* const own[] = {&map, nullptr};
            // The plug-in is created first, because the editor receives its handle through the
            // instance feature, whose data is empty until now.
            instance.data = plugin->instantiate(plugin, 48000, GetFolder(pluginPath).c_str(), own);
            features.push_back(&instance);
        }
        // LV2 feature lists end with a null pointer.
        features.push_back(nullptr);
        gtk_window_set_title(GTK_WINDOW(window), "Host");
        gtk_container_add(GTK_CONTAINER(window), box);
        gtk_box_pack_start(GTK_BOX(box), gtk_entry_new(), false, false, 0);
        g_signal_connect(window, "key-press-event", G_CALLBACK(&Host::OnKey), this);
        g_timeout_add(33, &Host::OnIdle, this);
        Open();
        gtk_widget_show_all(window);
    }

    std::string Do(const std::string& command) {
        if (command == "keys")
            return keys.empty() ? "none" : std::exchange(keys, {});
        if (command == "size") {
            GtkAllocation place{};
            gtk_widget_get_allocation(widget, &place);
            return std::to_string(place.width) + " " + std::to_string(place.height);
        }
        if (command == "close")
            Close();
        else if (command == "open")
            Open();
        else
            return "what?";
        return "done";
    }

private:
    // Keeps the slash: /a/b.so gives /a/. Without a slash, npos + 1 wraps to 0 and the result is
    // empty.
    static std::string GetFolder(const std::string& path) { return path.substr(0, path.rfind('/') + 1); }

    static gboolean OnKey(GtkWidget*, GdkEventKey* key, Host* host) {
        host->keys += (host->keys.empty() ? "" : " ") + std::string(gdk_keyval_name(key->keyval));
        // False lets the window go on to pass the key to the focused widget.
        return false;
    }

    static gboolean OnIdle(void* data) {
        auto& host = *static_cast<Host*>(data);
        const auto* const idle = host.view
                                     ? static_cast<const LV2UI_Idle_Interface*>(
                                           suil_instance_extension_data(host.view, LV2_UI__idleInterface))
                                     : nullptr;
        // A value other than 0 means that the editor's own window was closed, so it is freed here.
        if (idle && idle->idle(suil_instance_get_handle(host.view)) != 0)
            host.Close();
        // Keeps the timer running, so that an editor opened later is served too.
        return true;
    }

    void Open() {
        // suil wraps the X11 editor in a GTK widget; on failure view is null, which OnIdle and
        // Close check.
        view = suil_instance_new(suil, this, LV2_UI__GtkUI, pluginURI.c_str(), editor->URI, LV2_UI__X11UI,
                                 GetFolder(editorLibrary).c_str(), editorLibrary.c_str(), features.data());
        if (!view)
            return;
        widget = static_cast<GtkWidget*>(suil_instance_get_widget(view));
        gtk_box_pack_start(GTK_BOX(box), widget, true, true, 0);
        gtk_widget_show_all(widget);
        gtk_widget_grab_focus(widget);
    }

    void Close() {
        if (!view)
            return;
        // suil wants the widget out of its parent before the instance is freed.
        gtk_container_remove(GTK_CONTAINER(box), widget);
        suil_instance_free(std::exchange(view, nullptr));
    }

    const std::string editorLibrary;
    const LV2UI_Descriptor* const editor;
    std::string pluginURI = "urn:none";
    LV2_URID_Map mapper{nullptr, MapURI};
    const LV2_Feature map{LV2_URID__map, &mapper};
    LV2_Feature instance{LV2_INSTANCE_ACCESS_URI, nullptr};
    std::vector<const LV2_Feature*> features;
    // Values that the editor writes to ports are dropped.
    SuilHost* const suil = suil_host_new([](auto...) {}, nullptr, nullptr, nullptr);
    SuilInstance* view = nullptr;
    GtkWidget* const window;
    GtkWidget* const box;
    GtkWidget* widget = nullptr;
    std::string keys;
};

gboolean OnCommand(GIOChannel* input, GIOCondition, void* host) {
    char* line = nullptr;
    // End of input, or an error, ends the program at once, without destructors.
    if (g_io_channel_read_line(input, &line, nullptr, nullptr, nullptr) != G_IO_STATUS_NORMAL)
        std::_Exit(EXIT_SUCCESS);
    // The line arrives with its end, which g_strchomp cuts in place, so line is still the pointer
    // to free.
    const std::string command(g_strchomp(line));
    g_free(line);
    std::cout << static_cast<Host*>(host)->Do(command) << std::endl;
    return true;
}

} // namespace

int main(int argc, char* argv[]) {
    // suil asks to be initialised before any toolkit.
    suil_init(&argc, &argv, SUIL_ARG_NONE);
    gtk_init(&argc, &argv);
    if (argc < 2) {
        std::cerr << "gtkhost UI_LIBRARY [PLUGIN_LIBRARY]\n";
        return EXIT_FAILURE;
    }
    Host host(argv[1], argc > 2 ? argv[2] : nullptr);
    GIOChannel* const input = g_io_channel_unix_new(STDIN_FILENO);
    g_io_add_watch(input, static_cast<GIOCondition>(G_IO_IN | G_IO_HUP), OnCommand, &host);
    std::cout << "ready" << std::endl;
    gtk_main();
}
