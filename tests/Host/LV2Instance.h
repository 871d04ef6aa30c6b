// An instance of the bundle's plug-in in a host that knows nothing but LV2.
#pragma once

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>
#include <lilv/lilv.h>
#include <lv2/atom/atom.h>
#include <lv2/urid/urid.h>

#include <map>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <string>
#include <vector>

namespace TestSupport {

// Makes a deleter from a C function. The function is part of the type, so the pointers are no
// bigger than plain ones, and unique_ptr doesn't call it for null.
template <auto release>
struct Release {
    void operator()(auto* object) const { release(object); }
};

using World = std::unique_ptr<LilvWorld, Release<lilv_world_free>>;
using Node = std::unique_ptr<LilvNode, Release<lilv_node_free>>;
using LV2State = std::unique_ptr<LilvState, Release<lilv_state_free>>;

// A host that has only the bundle's plug-in installed.
class LV2Host {
public:
    explicit LV2Host(const std::string& bundleFolder = REVERB_BUNDLE) : world(lilv_world_new()) {
        // Only this bundle is loaded and not the system's plug-ins, so the single plug-in found is
        // the one to test. It belongs to the world and lives as long.
        const Node bundle(lilv_new_file_uri(world.get(), nullptr, bundleFolder.c_str()));
        lilv_world_load_bundle(world.get(), bundle.get());
        const LilvPlugins* plugins = lilv_world_get_all_plugins(world.get());
        EXPECT_EQ(lilv_plugins_size(plugins), 1u);
        plugin = lilv_plugins_get(plugins, lilv_plugins_begin(plugins));
    }

    LilvWorld* GetWorld() const { return world.get(); }

    const LilvPlugin* GetPlugin() const { return plugin; }

    LV2_URID_Map* GetMap() { return &map; }

    LV2_URID_Unmap* GetUnmap() { return &unmap; }

private:
    static LV2_URID Map(void* handle, const char* uri) {
        auto& self = *static_cast<LV2Host*>(handle);
        const std::lock_guard lock(self.mutex);
        // Numbers start at 1 because LV2 keeps 0 for no URID: the first URI gets 1, the second 2,
        // and one that is already there keeps its number.
        const auto entry = self.urids.try_emplace(uri, LV2_URID(self.urids.size() + 1)).first;
        // The pointer stays good because entries of a std::map don't move and none is erased.
        self.uris[entry->second] = entry->first.c_str();
        return entry->second;
    }

    static const char* Unmap(void* handle, LV2_URID urid) {
        auto& self = *static_cast<LV2Host*>(handle);
        const std::lock_guard lock(self.mutex);
        // A number that was never given out yields null.
        return self.uris[urid];
    }

    const World world;
    const LilvPlugin* plugin = nullptr;
    std::mutex mutex;
    std::map<std::string, LV2_URID> urids;
    std::map<LV2_URID, const char*> uris;
    // Both hold this object's address, so a host has to stay where it was made. The mutex already
    // forbids copies and moves.
    LV2_URID_Map map{this, Map};
    LV2_URID_Unmap unmap{this, Unmap};
};

// Is the host's side of one running plug-in. It connects the control ports once, to values of its
// own, but the audio and event ports anew for each run. The LV2Host has to outlive it.
class LV2Instance {
public:
    LV2Instance(LV2Host& owner, double sampleRate)
        : host(owner), plugin(owner.GetPlugin()), controls(lilv_plugin_get_num_ports(plugin)) {
        const LV2_Feature map{LV2_URID__map, host.GetMap()};
        // LV2 ends the list of features with null.
        const LV2_Feature* const features[] = {&map, nullptr};
        instance = lilv_plugin_instantiate(plugin, sampleRate, features);
        // The destructor doesn't run after this, so nothing is deactivated or freed that was never
        // made.
        if (!instance)
            throw std::runtime_error("The plug-in made no instance");
        const auto count = controls.size();
        std::vector<float> minimums(count), maximums(count), defaults(count);
        lilv_plugin_get_port_ranges_float(plugin, minimums.data(), maximums.data(), defaults.data());
        for (std::uint32_t i = 0; i < count; ++i) {
            controls[i] = {minimums[i], maximums[i], defaults[i], false};
            if (!IsA(i, LV2_CORE__ControlPort))
                continue;
            controls[i].isInput = IsA(i, LV2_CORE__InputPort);
            // The plug-in keeps this address, so controls has its final size from the start and
            // must not grow later.
            lilv_instance_connect_port(instance, i, &controls[i].value);
        }
        lilv_instance_activate(instance);
    }

    // Undoes the constructor in reverse; controls, to which the ports still point, goes only
    // afterwards.
    ~LV2Instance() {
        lilv_instance_deactivate(instance);
        lilv_instance_free(instance);
    }

    LV2Instance(const LV2Instance&) = delete;
    LV2Instance& operator=(const LV2Instance&) = delete;

    // Each port has one, audio and event ports too, so that the index in controls is the port's
    // own.
    struct Control {
        float minimum, maximum, value;
        bool isInput; // or an output, or no control at all
    };

    std::vector<Control>& GetControls() { return controls; }

    // Takes only symbols that the plug-in has. What is written through the reference reaches the
    // plug-in with its next run.
    Control& FindControl(const char* symbol) {
        const Node name(lilv_new_string(host.GetWorld(), symbol));
        return controls[lilv_port_get_index(plugin, lilv_plugin_get_port_by_symbol(plugin, name.get()))];
    }

    // Processes both channels in place. Without events the host sends no time.
    void Run(std::uint32_t frames, float* left, float* right, LV2_Atom_Sequence* events = nullptr) {
        float* const channels[] = {left, right};
        std::uint32_t inputs = 0, outputs = 0;
        // The first audio port of each direction gets left, the second right. Input and output
        // thus share their buffers.
        for (std::uint32_t i = 0; i < controls.size(); ++i)
            if (IsA(i, LV2_CORE__AudioPort))
                lilv_instance_connect_port(instance, i,
                                           channels[IsA(i, LV2_CORE__InputPort) ? inputs++ : outputs++]);
            else if (IsA(i, LV2_ATOM__AtomPort))
                lilv_instance_connect_port(instance, i, events);
        // Comes after the ports are connected, since IsA allocates nodes and the guard is there to
        // catch allocations.
        const RealtimeGuard guard(true);
        lilv_instance_run(instance, frames);
        EXPECT_STREQ(guard.Violation(), nullptr);
    }

    // Returns the text that a project holds.
    std::string Save() {
        // lilv asks the plug-in for its own state and GetControl for the values of the ports, so
        // the text holds both.
        const LV2State state(lilv_state_new_from_instance(plugin, instance, host.GetMap(), nullptr, nullptr,
                                                          nullptr, nullptr, GetControl, this, 0, nullptr));
        const std::unique_ptr<char, Release<lilv_free>> text(lilv_state_to_string(
            host.GetWorld(), host.GetMap(), host.GetUnmap(), state.get(), "urn:test:state", nullptr));
        return text ? text.get() : "";
    }

    void Restore(const std::string& text) {
        const LV2State state(lilv_state_new_from_string(host.GetWorld(), host.GetMap(), text.c_str()));
        // Hands the plug-in its state and puts the values of the ports into controls, where the
        // next run finds them.
        lilv_state_restore(state.get(), instance, SetControl, this, 0, nullptr);
    }

private:
    bool IsA(std::uint32_t port, const char* uri) const {
        const Node wanted(lilv_new_uri(host.GetWorld(), uri));
        return lilv_port_is_a(plugin, lilv_plugin_get_port_by_index(plugin, port), wanted.get());
    }

    static const void* GetControl(const char* symbol, void* self, std::uint32_t* size, std::uint32_t* type) {
        auto& instance = *static_cast<LV2Instance*>(self);
        *size = sizeof(float);
        *type = instance.host.GetMap()->map(&instance.host, LV2_ATOM__Float);
        return &instance.FindControl(symbol).value;
    }

    static void SetControl(const char* symbol, void* self, const void* value, std::uint32_t, std::uint32_t) {
        // GetControl saves each value as a float, so it is read as one here.
        static_cast<LV2Instance*>(self)->FindControl(symbol).value = *static_cast<const float*>(value);
    }

    LV2Host& host;
    const LilvPlugin* const plugin;
    std::vector<Control> controls; // by port
    LilvInstance* instance = nullptr;
};

} // namespace TestSupport
