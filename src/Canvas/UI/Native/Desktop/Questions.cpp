// Menus, text fields, alerts and file panels, as the desktop asks them.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/Desktop/FrameView.h"
#include "Canvas/UI/Native/Desktop/KeyNames.h"
#include "Canvas/UI/Native/Desktop/PlatformSupportNative.h"
#include "Canvas/UI/Text/Font.h"
#include "Platform/Base/RunLoop.h"
#include "Platform/Window/Desktop.h"

#include <utility>

namespace UI::Native {

namespace {

// The ids are the items' places, each counted before its submenu.
Platform::Menu ToPlatform(const PopupMenu& menu, unsigned& next) {
    Platform::Menu items;
    for (const auto& item : menu.GetItems()) {
        // Separators take a number too. The counter is shared with the recursion: for items A, B
        // with a submenu of X and Y, then C, the ids are A 0, B 1, X 2, Y 3 and C 4.
        items.push_back({.label = item.label.GetBytes(),
                         .id = next++,
                         .keyText = GetKeyName(item.key, item.modifiers),
                         .separator = item.separator,
                         .enabled = item.enabled,
                         .checked = item.checked});
        // The recursive call fills a list of its own, so back() is still the item just added.
        if (item.submenu)
            items.back().submenu = ToPlatform(*item.submenu, next);
    }
    return items;
}

Platform::AlertSpec::Style ToPlatform(MessageStyle style) {
    switch (style) {
    case MessageStyle::Error: return Platform::AlertSpec::Style::Error;
    case MessageStyle::Warning: return Platform::AlertSpec::Style::Warning;
    default: return Platform::AlertSpec::Style::Information;
    }
}

Platform::View* FindPlatformView(const void* view) {
    // The shared pointer ends with this function, so the raw result counts on the view being kept
    // alive elsewhere. Callers get null for a view that isn't known.
    const auto found = FrameView::Find(view);
    return found ? found->GetView() : nullptr;
}

// Null when nothing was chosen.
std::vector<FilePath> AskForFiles(const void* parent, const Platform::FilePanelSpec& panel) {
    auto* const desktop = Platform::Desktop::Get();
    // Stays empty both without a desktop and when the panel gives no answer; the callers turn that
    // into an empty FilePath.
    std::vector<FilePath> files;
    if (const auto paths = desktop ? desktop->AskFiles(FindPlatformView(parent), panel) : std::nullopt)
        for (const auto& path : *paths)
            files.emplace_back(String(path));
    return files;
}

std::vector<std::string> GetExtensionsOfFilter(const String& filter) {
    std::vector<std::string> extensions;
    std::string extension;
    // The added ';' ends the last extension like the others. "*.wav;*.aif" gives "wav" at the
    // first ';' and "aif" at the added one. Separators in a row add nothing, so "*.*" leaves the
    // list empty.
    for (const char character : filter.GetBytes() + ';') {
        if (std::string_view("*.\n;").find(character) == std::string_view::npos)
            extension += character;
        else if (!extension.empty())
            extensions.push_back(std::exchange(extension, {}));
    }
    return extensions;
}

} // namespace

std::optional<unsigned> PlatformSupportFactoryNative::ShowPopupMenu(void* view, Point screenPoint,
                                                                    const PopupMenu& menu) {
    const auto found = FrameView::Find(view);
    if (!found)
        return {};
    // Numbering starts at 0 for each menu, so a caller that looks up the chosen item must count in
    // the same order as ToPlatform, going into each submenu right after its item.
    unsigned next = 0;
    const auto items = ToPlatform(menu, next);
    return Platform::Desktop::Get()->AskMenu(*found->GetView(), {screenPoint.m_x, screenPoint.m_y}, items);
}

bool PlatformSupportFactoryNative::EditTextInline(Frame& frame, Point centre, String& text,
                                                  checked_value<int> width,
                                                  const std::vector<char>& refusedCharacters, int alignment) {
    const auto view = FrameView::Find(frame.GetNativeView());
    if (!view)
        return false;
    Platform::TextFieldSpec field{.text = text.GetBytes(),
                                  .centre = {centre.m_x, centre.m_y},
                                  .refusedCharacters = {refusedCharacters.begin(), refusedCharacters.end()}};
    // Without a width the field keeps the default of TextFieldSpec.
    if (width)
        field.width = *width;
    // The number comes from the caller, so only 0 to 2 are cast; with others the default alignment
    // stays.
    if (alignment >= 0 && alignment <= 2)
        field.alignment = static_cast<Platform::TextFieldSpec::Alignment>(alignment);
    if (const Font* const font = frame.GetCanvas() ? frame.GetCanvas()->GetFont() : nullptr) {
        field.fontSize = font->GetDescription().size;
        field.typeface = font->GetTypeface();
    }
    // The frame can be destroyed while the question is open. Its token is therefore fetched
    // before, and the frame is touched afterwards only if the token hasn't expired.
    const auto lifetime = frame.GetToken();
    // Hidden for as long as the text field is open, and shown again below whatever the answer was.
    frame.SetFocusRingHidden(true);
    const auto edited = Platform::Desktop::Get()->AskText(*view->GetView(), field);
    if (!lifetime.expired())
        frame.SetFocusRingHidden(false);
    // Independent of the frame's life: text belongs to the caller and must outlast the question.
    // An empty answer still counts as an edit, since only a missing one gives false.
    if (edited)
        text = String(*edited);
    return edited.has_value();
}

std::optional<unsigned> PlatformSupportFactoryNative::ShowAlert(const String& text, MessageStyle style,
                                                                const std::vector<String>& buttons,
                                                                std::optional<unsigned> cancelButton) {
    // Messages that need no answer may also come from a call of the host, which mustn't wait.
    if (buttons.size() == 1 && !Platform::RunLoop::IsRunningItem()) {
        // Text and buttons are copied into the task, as the caller's are gone by the time it runs.
        // From within the run loop the test above no longer holds and the alert is really asked.
        // The 0 returned here is the index of the only button. Alerts with more buttons need a
        // real answer and so wait wherever they are called from.
        Platform::RunLoop::Get().Post([=, this] { ShowAlert(text, style, buttons, cancelButton); });
        return 0;
    }
    auto* const desktop = Platform::Desktop::Get();
    if (!desktop)
        return {};
    Platform::AlertSpec alert{
        .text = text.GetBytes(), .style = ToPlatform(style), .cancelButton = cancelButton};
    for (const String& button : buttons)
        alert.buttons.push_back(button.GetBytes());
    // Asked without a parent view, so it isn't tied to one editor window.
    return desktop->AskAlert(nullptr, alert);
}

FilePath PlatformSupportFactoryNative::ShowSaveFileDialog(const SaveFileDialogOptions& options) {
    Platform::FilePanelSpec panel{.kind = Platform::FilePanelSpec::Kind::Save,
                                  .title = options.title.GetBytes(),
                                  .folder = options.folder.ToPortable().GetBytes(),
                                  .name = options.defaultName.GetBytes()};
    if (options.outputOptions) {
        // Copies the pointer to the caller's variable, which may be null and must stay valid while
        // the panel is open.
        const auto choose = [chosen = options.chosenFormat](unsigned index) {
            if (chosen)
                *chosen = index;
        };
        // Stores the initial format at once, so the caller has a valid choice even if
        // formatChanged isn't called.
        choose(options.formatIndex);
        // The order is part of the interface: formatIndex and the stored choice are places in this
        // list, 0 for WAVE and 1 for AIFF. With formats given, the filter isn't used.
        panel.formats = {{"WAVE", "wav"}, {"AIFF", "aif"}};
        panel.selectedFormat = options.formatIndex;
        panel.formatChanged = choose;
        panel.optionsLabel = "Set Output Options…";
        // Refers to options, so the panel must be done with this callback when AskForFiles
        // returns.
        panel.optionsClicked = [&options] { options.outputOptions(options.parent); };
    } else {
        panel.extensions = GetExtensionsOfFilter(options.filter);
    }
    const auto files = AskForFiles(options.parent, panel);
    return files.empty() ? FilePath() : files.front();
}

FilePath PlatformSupportFactoryNative::ShowOpenFileDialog(const OpenFileDialogOptions& options) {
    Platform::FilePanelSpec panel{.title = options.title.GetBytes(),
                                  .folder = options.folder.ToPortable().GetBytes(),
                                  .name = options.defaultName.GetBytes(),
                                  .multiple = options.allSelected != nullptr};
    // One extension per line, without its dot: ".wav" and "wav" both become "wav".
    for (const String& extension : String::Split('\n', options.extensions))
        panel.extensions.push_back(extension.ReplaceAll(".", "").GetBytes());
    for (const auto& box : options.checkBoxes)
        panel.checkBoxes.push_back({box.label.GetBytes(), box.ticked, box.enabled, box.clicked});
    // An empty path is passed on as an empty String, so the caller also hears of a selection that
    // was cleared.
    if (options.selectionChanged)
        panel.selectionChanged = [&options](const std::string& path) {
            options.selectionChanged(path.empty() ? String() : String(path));
        };
    const auto files = AskForFiles(options.parent, panel);
    // Appends, so what the caller already had in the list stays; without an answer nothing is
    // added.
    if (options.allSelected)
        options.allSelected->insert(options.allSelected->end(), files.begin(), files.end());
    return files.empty() ? FilePath() : files.front();
}

FilePath PlatformSupportFactoryNative::ChooseFolder(const FilePath& initialFolder, const String& title,
                                                    void* parent) {
    const auto folders = AskForFiles(parent, {.kind = Platform::FilePanelSpec::Kind::Folder,
                                              .title = title.GetBytes(),
                                              .folder = initialFolder.ToPortable().GetBytes()});
    // The chosen path is turned into a folder path, while no answer stays an empty one.
    return folders.empty() ? FilePath() : FilePath::AsFolderPath(folders.front());
}

bool PlatformSupportFactoryNative::IsAsking(void* view) const {
    // An unknown view counts as not asking.
    const auto* const found = FindPlatformView(view);
    return found && found->IsWaiting();
}

} // namespace UI::Native
