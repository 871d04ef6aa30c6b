// The resource archive of this test program, which can only have one.
#pragma once

#include "VyxBase/Util/ResourceRegistry.h"
#include "support/TemporaryFolder.h"

#include <fstream>
#include <string>

namespace UI {

// Holds the layout "BuiltIn" with a pane called "standard". Returns the archive's path.
inline std::string LocateBuiltInResources() {
    static const TemporaryFolder bundle;
    const std::string path = bundle / "Resources/resources.resembed";
    if (!Util::ResourceRegistry::Instance().GetArchivePath().IsEmpty())
        return path;
    std::filesystem::create_directories(bundle / "Resources");
    const std::string name = "UI/Layout/BuiltIn.layout",
                      layout =
                          R"(<VyxCanvasLayout-1><NewChild Name="standard" Type="Pane"/></VyxCanvasLayout-1>)";
    const auto number = [](std::size_t value) { return std::string{char(value), 0, 0, 0}; };
    std::ofstream(path, std::ios::binary)
        << name << '\0' << number(name.size() + 10) << number(layout.size()) << '\0' << layout;
    Util::ResourceRegistry::Instance().LocateResourceArchive(FilePath(String(bundle.GetPath())));
    return path;
}

} // namespace UI
