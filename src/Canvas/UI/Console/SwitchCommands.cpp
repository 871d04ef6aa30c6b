// Commands that turn developers' aids on and off. With arguments that they don't understand, hotdraw and
// preset do nothing.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Console/Commands.h"
#include "Canvas/UI/Console/Delegate.h"
#include "Canvas/UI/Console/Manager.h"
#include "Canvas/UI/DesignTools.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/HotDraw.h"
#include "Canvas/UI/RedrawDiagnostics.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/LaunchApplication.h"

#include <array>

namespace ConsoleCommand {

namespace {

// The words after the command, the first one in lower case.
std::vector<String> GetArguments(const String& line) {
    // The command itself is the first word, and erasing it requires that there is one. "hotdraw
    // TextOnly 1" becomes "textonly" and "1".
    auto words = String::Split(' ', line.Simplified());
    words.erase(words.begin());
    // Later words keep their case, so a command that wants to ignore it must lower them itself, as
    // RunPreset does.
    if (!words.empty())
        words[0] = words[0].ToLower();
    return words;
}

// The value is stored before the designs reread their settings; the other way round they would
// pick up the old one. Frames without a design are skipped.
void SetDesignOption(Manager& console, const char* option, bool value) {
    UI::Canvas& canvas = console.GetCanvas();
    canvas.GetSettings()->SetBool(option, value);
    for (const UI::Frame* frame : canvas.GetFrames())
        if (UI::FrameDesign* design = frame->GetDesign())
            design->ReadSettings();
}

} // namespace

void RunHotDraw(Manager&, const String& line) {
    using UI::HotDraw::Mode;
    // The words that set the mode. One that isn't in the table matches nothing in the loop below,
    // which leaves the mode as it was.
    constexpr std::array<std::pair<const char*, Mode>, 4> modes{
        {{"off", Mode::Off}, {"caps", Mode::CapsLock}, {"cursor", Mode::Cursor}, {"on", Mode::On}}};
    auto& diagnostics = UI::RedrawDiagnostics::Get();
    const auto arguments = GetArguments(line);
    if (arguments.size() == 1) {
        for (const auto& [name, mode] : modes)
            if (arguments[0] == name)
                diagnostics.mode = static_cast<std::uint32_t>(mode);
    } else if (arguments.size() == 2 && arguments[0] == "textonly" &&
               (arguments[1] == "0" || arguments[1] == "1")) {
        // Kept apart from the mode, so "hotdraw textonly 1" doesn't switch drawing on or off, and
        // a change of mode keeps this flag.
        diagnostics.flag = arguments[1] == "1";
    }
}

// The number of words must fit too: "preset status now" sends nothing. The boolean carries on or
// off for "verbose" and is simply true for the other two messages.
void RunPreset(Manager& console, const String& line) {
    auto& delegate = console.GetDelegate();
    const auto arguments = GetArguments(line);
    if (arguments.size() == 1 && arguments[0] == "status")
        delegate.SendPresetMessage(PresetMessage::Status, true);
    else if (arguments.size() == 1 && arguments[0] == "saveall")
        delegate.SendPresetMessage(PresetMessage::SaveAll, true);
    else if (arguments.size() == 2 && arguments[0] == "verbose")
        if (const String value = arguments[1].ToLower(); value == "on" || value == "off")
            delegate.SendPresetMessage(PresetMessage::Verbose, value == "on");
}

// Enabling and preventing are two separate settings. This pair of commands writes the one, and the
// pair below writes the other, so allowing design again doesn't enable it.
void RunEnableDesign(Manager& console, const String&) {
    SetDesignOption(console, "RuntimeDesignEnable", true);
}

void RunDisableDesign(Manager& console, const String&) {
    SetDesignOption(console, "RuntimeDesignEnable", false);
}

void RunPreventDesign(Manager& console, const String&) {
    SetDesignOption(console, "PreventRuntimeDesign", true);
}

void RunAllowDesign(Manager& console, const String&) {
    SetDesignOption(console, "PreventRuntimeDesign", false);
}

// Only raises a flag on the canvas; nothing is opened or redrawn here.
void RunDesignAid(Manager& console, const String&) { console.GetCanvas().liveDesignRequested = true; }

// Opens the form for a bug report, filled in as far as possible.
void RunBug(Manager& console, const String& line) {
    constexpr unsigned summaryStart = 4; // after "bug "
    // Without an address there is no form to open, so the command ends silently.
    if (String(BUG_REPORT_ADDRESS).IsEmpty())
        return;
    const auto& delegate = console.GetDelegate();
    auto fields = delegate.GetBugReportFields();
    // Set after the delegate's fields were fetched, so these three replace entries of the same
    // name.
    fields["os"] = "mac"; // the service knows no other
    fields["environment"] = delegate.GetVersionText();
    fields["summary"] = line.Mid(summaryStart);
    String address = BUG_REPORT_ADDRESS "/postbug";
    // The first pair follows a question mark and each later one an ampersand, as in "?a=1&b=2".
    // Names and values are both encoded, so that such characters inside them can't split a pair.
    const char* separator = "?";
    for (const auto& [name, value] : fields) {
        address += separator + String::UrlEncode(name, "+") + "=" + String::UrlEncode(value, "+");
        separator = "&";
    }
    Util::OpenURL(address);
}

} // namespace ConsoleCommand
