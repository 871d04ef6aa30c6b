// Knows which file of a hierarchy the application's data belongs to; loads, saves, renames and removes it.
#pragma once

#include "Controller/KeyValueCodingMap.h"
#include "Controller/Param.h"
#include "Controller/ParamMemoryStorage.h"
#include "Controller/ReporterFunctions.h"
#include "Presets/DataSerializer.h"
#include "Presets/FailureReason.h"
#include "Presets/LoadedFileActions.h"
#include "Presets/LoadedFileState.h"
#include "VyxBase/Util/File.h"

namespace Scrivane {

// Views reach its state and operations by key. An operation that fails changes nothing, and returns the
// reason.
// [main thread]
template <typename Data, typename Error>
class LoadedFileManager : noncopyable {
public:
    using LeafPath = VyxBase::Hierarchy::LeafPath;
    using DirectoryPath = VyxBase::Hierarchy::DirectoryPath;
    using Driver = FileHierarchyDriver<Error>;

    // The application, which itself reports the state.
    class ApplicationStateDelegate {
    public:
        virtual ~ApplicationStateDelegate() = default;

        virtual Controller::ValueReporter<LoadedFileState>& GetStateReporter() = 0;
        // False for data that can't be used.
        virtual bool ApplyLoadedData(const LeafPath& path, const Data& data) = 0;
        virtual Data GetCurrentData() = 0;
        virtual void DataSaved(const LeafPath& path) = 0; // the file holds the current data
        virtual void DataUnloaded() = 0;                  // no file of the hierarchy holds it any more
        // The file of changed data has a new name; it still holds what was saved last.
        virtual void FileRenamed(const LeafPath& path, const Data& savedData) = 0;
    };

    LoadedFileManager(DataSerializer<Data>&& dataSerializer, std::shared_ptr<Driver> hierarchyDriver,
                      std::shared_ptr<ApplicationStateDelegate> stateDelegate)
        : serializer(std::move(dataSerializer)),
          driver(std::move(hierarchyDriver)),
          delegate(std::move(stateDelegate)) {
        Controller::Follow(tracker, &delegate->GetStateReporter(),
                           [this](const LoadedFileState& state) { Publish(state); });
        driver->GetChangedSignal().Connect(tracker,
                                           [this] { Publish(delegate->GetStateReporter().GetValue()); });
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
    using Outcome = LoadedFileActions::Outcome;

    // A file that is gone can't be the loaded one.
    void Publish(const State& state) {
        const LeafPath* path = state.GetPath();
        fileState.Set(path && !driver->FileExists(*path) ? State::CustomData() : state);
    }

    bool HasData() const { return !fileState.GetValue().template Is<State::Empty>(); }

    Outcome Load(const LeafPath& path) {
        const auto content = driver->ReadFile(path);
        if (!content)
            return GetReason(content.GetError());
        const auto data = serializer.deserialize(content.GetValue());
        if (!data || !delegate->ApplyLoadedData(path, *data))
            return String("The file is damaged");
        return {};
    }

    // Takes a copy, since the caller's path may be destroyed with the list that it comes from.
    Outcome SaveAs(LeafPath path) {
        if (!HasData())
            return {};
        if (const auto saved = driver->SaveFile(path, serializer.serialize(delegate->GetCurrentData()));
            !saved)
            return GetReason(saved.GetError());
        delegate->DataSaved(path);
        return {};
    }

    Outcome SaveToDisk(const FilePath& file) {
        if (!HasData())
            return {};
        if (const auto saved =
                Util::File::WriteWholeFile(file, serializer.serialize(delegate->GetCurrentData()));
            !saved)
            return GetReason(saved.GetError());
        if (const auto path = driver->GetLeafPathForFile(file)) {
            delegate->DataSaved(*path);
            driver->Refresh();
        } else {
            delegate->DataUnloaded();
        }
        return {};
    }

    // Ignores an empty name and the present one.
    Outcome Rename(const std::string& newName) {
        const State state = fileState.GetValue();
        if (!state.GetPath() || newName.empty() || newName == state.GetPath()->name)
            return {};
        const LeafPath renamed{state.GetPath()->directories, newName};
        if (driver->FileExists(renamed))
            return String("There is another one of that name");
        if (const auto moved = driver->MoveFile(*state.GetPath(), renamed); !moved)
            return GetReason(moved.GetError());
        if (state.template Is<State::Loaded>())
            delegate->DataSaved(renamed);
        else if (const auto savedData = ReadFile(renamed))
            delegate->FileRenamed(renamed, *savedData);
        else
            delegate->DataUnloaded();
        return {};
    }

    Outcome Remove() {
        const State state = fileState.GetValue();
        if (!state.GetPath())
            return {};
        if (const auto removed = driver->RemoveFile(*state.GetPath()); !removed)
            return GetReason(removed.GetError());
        delegate->DataUnloaded();
        return {};
    }

    const DataSerializer<Data> serializer;
    const std::shared_ptr<Driver> driver;
    const std::shared_ptr<ApplicationStateDelegate> delegate;
    Controller::Param<State> fileState{Controller::MakeParamMemoryStorage(State())};
    const Tracker tracker;

    LoadedFileActions::LoadFile loadFile = [this](const LeafPath& path) { return Load(path); };
    LoadedFileActions::SaveDataAsFile saveDataAsFile = [this](const LeafPath& path) { return SaveAs(path); };
    LoadedFileActions::SaveDataToDisk saveDataToDisk = [this](const FilePath& file) {
        return SaveToDisk(file);
    };
    LoadedFileActions::RenameFile renameFile = [this](const std::string& newName) { return Rename(newName); };
    LoadedFileActions::RemoveFile removeFile = [this] { return Remove(); };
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
