// What a product is called and can do, for the plug-in core and, through it, the host.
#pragma once

#include "Canvas/UI/Language/Translator.h"
#include "PluginCore/HostRecords.h"
#include "VyxBase/Util/String.h"

#include <cstdint>
#include <memory>
#include <optional>

// Read from any thread; never changes.
struct PluginDefinition {
    struct Size {
        std::int32_t width;
        std::int32_t height;
    };

    // A four-character code.
    static constexpr std::uint32_t FourCC(const char (&text)[5]) {
        std::uint32_t code = 0;
        for (int i = 0; i < 4; ++i)
            code = code << 8 | static_cast<std::uint8_t>(text[i]);
        return code;
    }

    String manufacturerName{};
    String companyName{};
    String bundleIdentifierPrefix{}; // of the settings domains, too
    String manufacturerNames{};      // one a line, from the longest to the shortest
    std::uint32_t manufacturerFourCC{};

    String productCode{}; // names the settings domain and the data folder
    String productName{};
    String productFullName{};
    String productNames{};
    std::uint32_t productFourCC{};

    String versionText{};
    std::uint32_t versionNumber{};
    std::uint32_t buildNumber{};
    std::uint32_t buildIdentifier{};
    std::uint32_t minimumStateVersion{}; // older chunks go to the transform's legacy reader

    String sharedSettingsSuffix{}; // of a second settings domain, where there is one
    String helpFilePath{};
    String helpFileName{}; // may hold %LANGUAGE, and begin with %FULLPATH%

    bool isAnalyticsAvailable = false;
    bool savesSessionIdentity = false;
    std::uint32_t idleInterval = 100; // milliseconds; 0: no idle work
    std::uint32_t maxBlockSize = 8192;

    bool isEditorResizable = false;
    bool canvasOption = true;
    Size defaultEditorSize{};
    Size minEditorSize{};
    Size maxEditorSize{};

    // For the names of parameters and their values.
    std::shared_ptr<const Language::Translator> translator = std::make_shared<Language::Translator>();

    std::uint32_t numberD94{}; // for the host's side alone
    std::uint32_t number1DA0{};
};
