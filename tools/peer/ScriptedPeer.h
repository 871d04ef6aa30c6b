// An instance without a plug-in: publishes what a script tells it to, and prints what it hears.
#pragma once

#include "Controller/KeyValueCodingMap.h"
#include "DSP/Meter/PowerSpectrumResult.h"
#include "IPC/Interface/IPCInterface.h"
#include "IPC/Interface/IPCSubscription.h"
#include "VyxBase/Util/DestructorObserver.h"

#include <iosfwd>

// Use it under the main lock.
class ScriptedPeer {
public:
    // Without a name, it doesn't count as a partner of the others.
    ScriptedPeer(std::ostream& output, const std::string& name);
    ~ScriptedPeer();

    // Runs one line and prints its result. False when it isn't a command.
    bool Run(const std::string& line);

    static const char* GetHelp();

private:
    class SpectrumSource;
    using Command = void (ScriptedPeer::*)(std::istream& arguments);

    static const std::map<std::string, Command>& GetCommands();

    void Publish(std::istream& arguments);
    void Change(std::istream& arguments);
    void Emit(std::istream& arguments);
    void PrintUUID(std::istream& arguments);
    void PrintPartners(std::istream& arguments);
    void PrintReport(std::istream& arguments);
    void Get(std::istream& arguments);
    void Set(std::istream& arguments);
    void Subscribe(std::istream& arguments);
    void Unsubscribe(std::istream& arguments);
    void Listen(std::istream& arguments);
    void Send(std::istream& arguments);
    void Ask(std::istream& arguments);

    void Add(const std::string& path, std::unique_ptr<Controller::KVCObject> object);
    void Follow(const std::string& path, const RemoteKVC::IPCSubscription& subscription);

    std::ostream& out;
    const std::shared_ptr<IPC::MessageClientInterface> client;
    const std::shared_ptr<Controller::KeyValueCodingMap> root;
    std::vector<std::unique_ptr<Controller::KVCObject>> objects;
    DestructorObserver listener;
    std::unique_ptr<RemoteKVC::IPCInterface> ipc;
    std::map<std::string, std::shared_ptr<RemoteKVC::IPCSubscription>> subscriptions;
    std::vector<std::shared_ptr<void>> followers;
    Tracker tracker;
    std::size_t reportedPartners = 0;
};
