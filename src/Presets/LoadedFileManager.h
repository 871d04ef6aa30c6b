// Knows which file of a hierarchy the application's data belongs to, and loads, saves, renames and removes.
#pragma once

#include "Controller/KeyValueCodingMap.h"
#include "Controller/Param.h"
#include "Controller/ParamMemoryStorage.h"
#include "Controller/ReporterFunctions.h"
#include "Presets/DataSerializer.h"
#include "Presets/LoadedFileActions.h"
#include "Presets/LoadedFileState.h"
#include "VyxBase/Util/File.h"

namespace Scrivane {

// Views reach its state and operations by key. An operation that fails changes nothing and tells nobody.
// [main thread]
template <typename Data, typename Error>
class LoadedFileManager : noncopyable {
public:
    using LeafPath = VyxBase::Hierarchy::LeafPath;
    using DirectoryPath = VyxBase::Hierarchy::DirectoryPath;
    using Driver = FileHierarchyDriver<Error>;

    // The application, whose own report of the state counts.
    class ApplicationStateDelegate {
    public:
        virtual ~ApplicationStateDelegate() = default;

        virtual Controller::ValueReporter<LoadedFileState>& GetStateReporter() = 0;
        virtual void ApplyLoadedData(const LeafPath& path, const Data& data) = 0;
        virtual Data GetCurrentData() = 0;
        virtual void DataSaved(const LeafPath& path) = 0; // the file holds the current data
        virtual void DataUnloaded() = 0;                  // no file does any more
        // The file of changed data has a new name; it still holds what was saved last.
        virtual void FileRenamed(const LeafPath& path, const Data& savedData) = 0;
    };

    LoadedFileManager(DataSerializer<Data>&& dataSerializer, std::shared_ptr<Driver> hierarchyDriver,
                      std::shared_ptr<ApplicationStateDelegate> stateDelegate)
        : serializer(std::move(dataSerializer)),
          driver(std::move(hierarchyDriver)),
          delegate(std::move(stateDelegate)) {
        auto& reporter = delegate->GetStateReporter();
        Controller::ValueReporter_detail::hookUpValueReportersTrackable(
            tracker, [this](const LoadedFileState& state) { Publish(state); }, &reporter);
        driver->GetChangedSignal().Connect(tracker,
                                           [this] { Publish(delegate->GetStateReporter().GetValue()); });
        Publish(reporter.GetValue());
    }

    // "fileState", "hierarchyProvider" and the operations.
    Controller::KeyValueCodingMap& GetKeyValueCoding() { return kvcMap; }

    // What a file holds, without loading it; nothing when it is gone or damaged.
    std::optional<Data> ReadFile(const LeafPath& path) const {
        const auto content = driver->ReadFile(path);
        return content ? serializer.deserialize(content.GetValue()) : std::nullopt;
    }

private:
    using State = LoadedFileState;

    // A file that is gone can't be the loaded one.
    void Publish(const State& state) {
        const LeafPath* path = state.GetPath();
        fileState.Set(path && !driver->FileExists(*path) ? State::CustomData() : state);
    }

    bool HasData() const { return !fileState.GetValue().template Is<State::Empty>(); }

    void Load(const LeafPath& path) {
        if (const auto data = ReadFile(path))
            delegate->ApplyLoadedData(path, *data);
    }

    // By value, since the caller's path may go with the list that it comes from.
    void SaveAs(LeafPath path) {
        if (HasData() && driver->SaveFile(path, serializer.serialize(delegate->GetCurrentData())))
            delegate->DataSaved(path);
    }

    void SaveToDisk(const FilePath& file) {
        if (!HasData() || !Util::File::WriteWholeFile(file, serializer.serialize(delegate->GetCurrentData())))
            return;
        const auto path = driver->GetLeafPathForFile(file);
        if (!path)
            return delegate->DataUnloaded();
        delegate->DataSaved(*path);
        driver->Refresh();
    }

    void Rename(const std::string& newName) {
        const State state = fileState.GetValue();
        if (!state.GetPath())
            return;
        const LeafPath renamed{state.GetPath()->directories, newName};
        if (driver->FileExists(renamed) || !driver->MoveFile(*state.GetPath(), renamed))
            return;
        if (state.template Is<State::Loaded>())
            delegate->DataSaved(renamed);
        else if (const auto savedData = ReadFile(renamed))
            delegate->FileRenamed(renamed, *savedData);
        else
            delegate->DataUnloaded();
    }

    void Remove() {
        const State state = fileState.GetValue();
        if (state.GetPath() && driver->RemoveFile(*state.GetPath()))
            delegate->DataUnloaded();
    }

    const DataSerializer<Data> serializer;
    const std::shared_ptr<Driver> driver;
    const std::shared_ptr<ApplicationStateDelegate> delegate;
    Controller::Param<State> fileState{Controller::MakeParamMemoryStorage(State())};
    const Tracker tracker;

    LoadedFileActions::LoadFile loadFile = [this](const LeafPath& path) { Load(path); };
    LoadedFileActions::SaveDataAsFile saveDataAsFile = [this](const LeafPath& path) { SaveAs(path); };
    LoadedFileActions::SaveDataToDisk saveDataToDisk = [this](const FilePath& file) { SaveToDisk(file); };
    LoadedFileActions::RenameFile renameFile = [this](const std::string& newName) { Rename(newName); };
    LoadedFileActions::RemoveFile removeFile = [this] { Remove(); };
    LoadedFileActions::GetFileSaveInfoForPath getFileSaveInfoForPath =
        [this](const DirectoryPath& directory) { return driver->GetFileSaveInfoForPath(directory); };
    LoadedFileActions::IsDirectoryWritable isDirectoryWritable = [this](const DirectoryPath& directory) {
        return driver->IsDirectoryWritable(directory);
    };

    Controller::KeyValueCodingMap kvcMap = MakeKeyValueCoding();

    Controller::KeyValueCodingMap MakeKeyValueCoding() {
        Controller::KeyValueCodingMap map;
        map["fileState"] = Controller::MakeKVCAny(&fileState);
        map["hierarchyProvider"] = static_cast<VyxBase::Hierarchy::Provider*>(driver.get());
        map["loadFile"] = &loadFile;
        map["saveDataAsFile"] = &saveDataAsFile;
        map["saveDataToDisk"] = &saveDataToDisk;
        map["renameFile"] = &renameFile;
        map["removeFile"] = &removeFile;
        map["getFileSaveInfoForPath"] = &getFileSaveInfoForPath;
        map["isDirectoryWritable"] = &isDirectoryWritable;
        return map;
    }
};

} // namespace Scrivane
