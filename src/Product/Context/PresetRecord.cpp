/*
 * Translates a preset's path to msgpack bytes and back, by way of a small record with the folders
 * under "path" and the file's name under "leafName". The field table ties those keys to the
 * record's members for both directions, so changing a key makes records saved earlier unreadable
 * by it.
 */
#include "Product/Context/PresetRecord.h"

#include "IPC/Codec/Record.h"

namespace OrvelReverb {

namespace {

struct PresetRecord {
    std::vector<String> path;
    String leafName;
};

void CheckKeys(const msgpack::object& object) {
    const auto& map = IPC::GetMap(object);
    for (const auto& entry : std::span(map.ptr, map.size))
        if (entry.key.type != msgpack::type::STR && entry.key.type != msgpack::type::BIN)
            throw msgpack::type_error();
}

} // namespace

} // namespace OrvelReverb

// Stands outside the product's namespace because a specialisation must be declared in a namespace
// that encloses the template's own, and before the codec first uses it below.
template <>
inline constexpr auto IPC::fieldsOf<OrvelReverb::PresetRecord> =
    std::tuple(IPC::Field{"path", &OrvelReverb::PresetRecord::path},
               IPC::Field{"leafName", &OrvelReverb::PresetRecord::leafName});

namespace OrvelReverb {

using VyxBase::Hierarchy::LeafPath;

IPC::Bytes EncodePresetRecord(const LeafPath& path) {
    return IPC::Encode(PresetRecord{{path.directories.begin(), path.directories.end()}, String(path.name)});
}

std::optional<LeafPath> DecodePresetRecord(IPC::BytesView bytes) {
    PresetRecord record;
    const bool isRead = IPC::ReadMsgpack(bytes, [&](const msgpack::object& object) {
        // Runs before the codec, so that a map with a key of another type is rejected before the
        // record is filled.
        CheckKeys(object);
        IPC::ValueCodec<PresetRecord>::Read(object, record);
    });
    if (!isRead)
        return {};
    LeafPath path{{}, record.leafName.GetBytes()};
    for (const String& folder : record.path)
        path.directories.push_back(folder.GetBytes());
    return path;
}

} // namespace OrvelReverb
