#include "PluginCore/Editor/LiveReload.h"

#include "Canvas/UI/Canvas.h"
#include "Controller/StringParamConfigFile.h"
#include "VyxBase/Util/File.h"

#include <algorithm>
#include <sstream>

namespace {

std::vector<FilePath> ReadFileList(const FilePath& folder) {
    const auto content = Util::File::ReadWholeFile(FilePath::Combine(folder, "reinstantiate.txt"));
    if (!content)
        return {};
    std::string text(content.GetValue().begin(), content.GetValue().end());
    std::replace(text.begin(), text.end(), '\r', '\n');
    std::istringstream lines(text);
    std::vector<FilePath> files;
    for (std::string line; std::getline(lines, line);)
        if (!line.empty())
            files.push_back(FilePath::Combine(folder, String(line)));
    return files;
}

} // namespace

LiveReload::LiveReload(UI::Canvas& editorCanvas, std::function<void()> onChange)
    : canvas(editorCanvas), reinstantiate(std::move(onChange)) {
    canvas.GetResourceOverridePath().GetValueSignal().Connect(
        *this, [this](const String& folder) { Watch(folder); });
}

void LiveReload::Watch(const String& folder) {
    constexpr std::uint32_t period = 100; // in milliseconds
    checker.reset();
    if (folder.IsEmpty())
        return;
    auto files = ReadFileList(FilePath::AsFolderPath(folder));
    if (files.empty())
        return;
    checker = std::make_unique<UI::FileChangeChecker>(period, std::move(files), canvas.GetCodeToken());
    checker->GetChangedSignal().Connect(*this, [this](const FilePath&) { reinstantiate(); });
}
