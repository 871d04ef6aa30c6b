/*
 * Lets a helper program show an alert or file panel, and gathers what it answers. The question
 * goes through the child's socket as one line of JSON. After that a watch calls Read, which cuts
 * the incoming bytes into lines, and OnMessage stores each answer or calls the panel's functions.
 * The process counts as done when the socket ends or fails, not when an answer comes.
 */
#include "Platform/Window/DialogProcess.h"

#include "Platform/Window/FileURI.h"

#include <dlfcn.h>
#include <nlohmann/json.hpp>
#include <sys/socket.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <utility>

namespace Platform {

namespace {

using Json = nlohmann::json;

std::string& GetProgram() {
    static auto& program = *new std::string;
    if (program.empty()) {
        // Asks the linker which file holds this function: in a host that is the library, not the
        // host's program. "/a/b.so" gives "/a/DialogHelper". A path without a slash leaves the
        // bare name, as npos + 1 is 0.
        Dl_info library{};
        dladdr(reinterpret_cast<const void*>(&GetProgram), &library);
        const std::string path = library.dli_fname ? library.dli_fname : "";
        program = path.substr(0, path.rfind('/') + 1) + "DialogHelper";
    }
    return program;
}

// Texts that aren't UTF-8 lose what can't be shown.
std::string Write(const Json& message) {
    // Without indentation the JSON stays on one line, and breaks within texts are escaped, so the
    // final one can mark the message's end.
    return message.dump(-1, ' ', false, Json::error_handler_t::replace) + '\n';
}

std::string Describe(const AlertSpec& alert, std::uint32_t owner) {
    Json message{{"owner", owner},
                 {"text", alert.text},
                 {"style", int(alert.style)},
                 {"buttons", alert.buttons.empty() ? std::vector<std::string>{"OK"} : alert.buttons}};
    // Left out when there is none, as 0 would mean the first button.
    if (alert.cancelButton)
        message["cancel"] = *alert.cancelButton;
    return Write({{"alert", std::move(message)}});
}

std::string Describe(const FilePanelSpec& panel, std::uint32_t owner) {
    // The boxes carry no ids: the helper's answers name them by their index in this list.
    Json checkBoxes = Json::array();
    for (const auto& box : panel.checkBoxes)
        checkBoxes.push_back({{"label", box.label}, {"ticked", box.ticked}, {"enabled", box.enabled}});
    Json formats = Json::array();
    for (const auto& format : panel.formats)
        formats.push_back({{"name", format.name}, {"extension", format.extension}});
    return Write({{"panel",
                   {{"owner", owner},
                    {"kind", int(panel.kind)},
                    {"title", panel.title},
                    {"folder", panel.folder.empty() ? std::string() : GetURIOfPath(panel.folder)},
                    {"name", panel.name},
                    {"extensions", panel.extensions},
                    {"multiple", panel.multiple},
                    {"checkBoxes", std::move(checkBoxes)},
                    {"tellsSelection", bool(panel.selectionChanged)},
                    {"formats", std::move(formats)},
                    {"selectedFormat", panel.selectedFormat},
                    {"optionsLabel", panel.optionsLabel}}}});
}

} // namespace

DialogProcess::DialogProcess(const AlertSpec& alert, std::uint32_t owner) { Start(Describe(alert, owner)); }

// Keeps a copy, as the panel's functions are called long after the constructor has returned.
DialogProcess::DialogProcess(const FilePanelSpec& itsPanel, std::uint32_t owner) : panel(itsPanel) {
    Start(Describe(panel, owner));
}

// An empty path brings the default back, since GetProgram fills in an empty one.
void DialogProcess::SetProgram(std::string path) { GetProgram() = std::move(path); }

void DialogProcess::Start(std::string question) {
    // Hosts set these for libraries of their own.
    process = ChildProcess::Start(GetProgram(),
                                  {"LD_LIBRARY_PATH=", "LD_PRELOAD=", "GTK_", "GTK2_", "GDK_PIXBUF_"});
    if (!process) {
        failure = "Can't start " + GetProgram() + ": " + std::strerror(errno);
        isDone = true;
        return;
    }
    failure = GetProgram() + " doesn't run. It needs GTK 3 and a font."; // until it says otherwise
    while (!question.empty()) {
        // Without MSG_NOSIGNAL, a helper that has already quit would raise SIGPIPE, which by
        // default ends the host.
        const ssize_t sent = send(process->GetSocket(), question.data(), question.size(), MSG_NOSIGNAL);
        if (sent < 0 && errno != EINTR)
            break; // its end shows when we read
        // One call may send only a part. An interrupted one has sent nothing, counts as 0 and is
        // tried again.
        question.erase(0, std::size_t(std::max<ssize_t>(sent, 0)));
    }
    watch = std::make_unique<Watch>(process->GetSocket(), [this] { Read(); });
}

void DialogProcess::Read() {
    char part[4096];
    // Doesn't wait, so that a wake-up without data can't block the run loop.
    const ssize_t count = recv(process->GetSocket(), part, sizeof part, MSG_DONTWAIT);
    if (count < 0 && (errno == EINTR || errno == EAGAIN))
        return;
    // 0 means that the helper has closed its end. A line without its break is dropped.
    if (count <= 0) {
        isDone = true;
        watch.reset();
        return;
    }
    received.append(part, std::size_t(count));
    // One read may bring several messages or a piece of one: "ab\nc" hands on "ab" and keeps "c"
    // for the next read.
    for (auto end = received.find('\n'); end != std::string::npos; end = received.find('\n')) {
        const std::string line = received.substr(0, end);
        received.erase(0, end + 1);
        OnMessage(line);
    }
}

// Unknown messages are ignored.
void DialogProcess::OnMessage(const std::string& line) {
    // With false, malformed text gives a discarded value instead of an exception, and the next
    // check drops it.
    const Json message = Json::parse(line, nullptr, false);
    if (!message.is_object() || message.size() != 1)
        return;
    const std::string kind = message.begin().key();
    const Json& value = message.begin().value();
    const auto path = value.is_string() ? GetPathOfURI(value.get<std::string>()) : std::nullopt;
    // Cleared even if the value turns out to be unusable; that then looks like a cancelled
    // question.
    if (kind == "button" || kind == "path" || kind == "cancelled")
        failure.clear();
    if (kind == "button" && value.is_number_unsigned()) {
        button = value.get<unsigned>();
    } else if (kind == "path" && path) {
        paths.push_back(*path);
    } else if (kind == "selected" && panel.selectionChanged) {
        panel.selectionChanged(path.value_or(""));
    } else if ((kind == "ticked" || kind == "cleared") && value.is_number_unsigned()) {
        // The index comes from another process, so it is checked against the panel's own list.
        const auto index = value.get<std::size_t>();
        if (index < panel.checkBoxes.size() && panel.checkBoxes[index].clicked)
            panel.checkBoxes[index].clicked(kind == "ticked");
    } else if (kind == "format" && value.is_number_unsigned() && panel.formatChanged) {
        panel.formatChanged(value.get<unsigned>());
    } else if (kind == "options" && panel.optionsClicked) {
        panel.optionsClicked();
    }
}

} // namespace Platform
