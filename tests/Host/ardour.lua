-- A musician's session without a window: adds the plug-in to a track, plays, saves, reloads and compares.
-- Usage: LV2_PATH=build/release/lv2 ardour9-lua tests/Host/ardour.lua (or ardour8-lua, ardour7-lua)
local uri = "urn:quellmark:halvern"
local folder = os.tmpname()
os.remove(folder)

local function find_plugin(session)
    local track = session:route_by_name("Audio 1")
    for i = 0, 20 do
        local processor = track:nth_plugin(i)
        if processor:isnil() then return nil end
        local insert = processor:to_insert()
        if insert:plugin(0):unique_id() == uri then return processor, insert end
    end
end

-- Of every control that can be set. Ardour reads and sets them by their number among all controls, not by
-- their port.
local function each_control(insert, visit)
    local plugin, n = insert:plugin(0), 0
    for port = 0, plugin:parameter_count() - 1 do
        if plugin:parameter_is_control(port) then
            if plugin:parameter_is_input(port) then
                local _, range = plugin:get_parameter_descriptor(port, ARDOUR.ParameterDescriptor())
                visit(n, range[2])
            end
            n = n + 1
        end
    end
end

-- By the session's clock, which is slow on a busy machine.
local function play(session, seconds)
    local goal, deadline = session:transport_sample() + seconds * 48000, os.time() + 60
    session:request_roll(ARDOUR.TransportRequestSource.TRS_UI)
    while session:transport_sample() < goal do
        assert(os.time() < deadline, "The session doesn't play")
        ARDOUR.LuaAPI.usleep(10000)
    end
    session:request_stop(false, false, ARDOUR.TransportRequestSource.TRS_UI)
    while session:transport_rolling() do ARDOUR.LuaAPI.usleep(10000) end
end

-- In dB: what still comes out of the track some time after its noise has ended.
local function listen_to_tail(session)
    local track = session:route_by_name("Audio 1")
    for _, source in ipairs({ARDOUR.MonitorChoice.MonitorInput, ARDOUR.MonitorChoice.MonitorDisk}) do
        track:monitoring_control():set_value(source, PBD.GroupControlDisposition.NoGroup)
        play(session, 0.3)
    end
    track:peak_meter():reset_max()
    play(session, 0.2)
    return track:peak_meter():meter_level(0, ARDOUR.MeterType.MeterMaxPeak)
end

-- Saves the session and returns what the plug-in itself has put into it.
local function save(session)
    assert(session:save_state("", false, false, false, false, false) == 0, "The session can't be saved")
    local newest = io.popen("cat \"$(ls -v '" .. folder .. "'/plugins/*/state*/state.ttl | tail -n 1)\"")
    local state = newest:read("a"):match('halvern#state>%s+"+([^"]+)"')
    newest:close()
    return assert(state, "The session holds no state of the plug-in")
end

local backend = AudioEngine:set_backend("None (Dummy)", "", "")
backend:set_device_name("Uniform White Noise")
local session = create_session(folder, "halvern", 48000)
assert(session, "No session")
local has_groups, no_group = pcall(ARDOUR.RouteGroup) -- Ardour 9 takes no nil here, and older ones make no group
session:new_audio_track(2, 2, has_groups and no_group or nil, 1, "Audio 1", ARDOUR.PresentationInfo.max_order, ARDOUR.TrackMode.Normal, true)
local added = ARDOUR.LuaAPI.new_plugin(session, uri, ARDOUR.PluginType.LV2, "")
assert(not added:isnil(), "Ardour doesn't find the plug-in; is LV2_PATH set?")
session:route_by_name("Audio 1"):add_processor_by_index(added, 0, nil, true)

local processor, insert = find_plugin(session)
assert(processor, "The plug-in isn't in the track")
each_control(insert, function(n, range)
    if range.label == "Large Tail Decay" then ARDOUR.LuaAPI.set_processor_param(processor, n, range.upper) end
end)
local tail = listen_to_tail(session)
assert(tail > -80 and tail < 0, "The tail has " .. tail .. " dB")
assert(insert:signal_latency() > 0, "Ardour doesn't make up for the latency")

local expected, count = {}, 0
math.randomseed(1)
each_control(insert, function(n, range)
    ARDOUR.LuaAPI.set_processor_param(processor, n, range.lower + math.random() * (range.upper - range.lower))
end)
play(session, 0.5)
each_control(insert, function(n)
    expected[n] = ARDOUR.LuaAPI.get_processor_param(processor, n)
    count = count + 1
end)
assert(count > 60, "Only " .. count .. " controls")
local state = save(session)
processor, insert, added, session = nil, nil, nil, nil
collectgarbage()
close_session()

session = load_session(folder, "halvern")
assert(session, "The session doesn't load")
processor, insert = find_plugin(session)
assert(processor, "The plug-in has gone")
play(session, 0.5)
for n, value in pairs(expected) do
    local now = ARDOUR.LuaAPI.get_processor_param(processor, n)
    assert(now == value, "Control " .. n .. " was " .. value .. " and is " .. now)
end
assert(save(session) == state, "The plug-in's state has changed")
print("The tail has " .. tail .. " dB, and all " .. count .. " values are back")
processor, insert, session = nil, nil, nil
collectgarbage()
close_session()
os.execute("rm -r '" .. folder .. "'")
quit()
