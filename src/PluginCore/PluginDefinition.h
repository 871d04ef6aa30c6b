// What a product is called and can do, for the plug-in core and, through it, the host.
#pragma once

#include "Canvas/UI/Language/Translator.h"
#include "PluginCore/HostRecords.h"
#include "VyxBase/Util/String.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

class Plugin;
class ProgramList;

// Read from any thread; never changes.
struct PluginDefinition {
    struct Size {
        std::int32_t width;
        std::int32_t height;
    };

    // A side without a limit may have any length.
    struct SizeLimit {
        std::optional<std::int32_t> width;
        std::optional<std::int32_t> height;

        Size Raise(Size size) const {
            return {std::max(size.width, width.value_or(size.width)),
                    std::max(size.height, height.value_or(size.height))};
        }

        Size Lower(Size size) const {
            return {std::min(size.width, width.value_or(size.width)),
                    std::min(size.height, height.value_or(size.height))};
        }
    };

    // An ARA extension of one instance, and what the host gets to know it by.
    struct ARAExtension {
        std::shared_ptr<void> object;
        std::uint64_t instance;
    };

    // Capabilities that only hosts give a meaning to, by the offset in PluginStaticInfo.
    struct HostValues {
        std::array<std::uint32_t, 4> flags490{1};
        std::array<std::uint32_t, 3> counts4A0{};
        std::array<std::uint32_t, 18> flags4AC{1, 1, 1};
        std::uint32_t flag4FC = 1;
        std::uint32_t mode504 = 1;
        std::uint32_t number918 = 0xFFFFFFFF;
        String text91C{};
        String text95C{};
        std::uint32_t numberD94 = 0;
        String text159C{};
        std::uint32_t number1DA0 = 0;
        std::array<std::uint32_t, 2> flags1DA4{};
        std::uint32_t flag1DAC = 1;
        std::array<std::uint32_t, 8> flags1DB0{};
        std::array<std::uint32_t, 9> numbers1DD0{};
        std::array<std::uint32_t, 6> numbers1DF8{};
        std::uint32_t flag1E18 = 1;
        String text1E1C{};
        std::uint32_t number1EF0 = 0;
        String text1EF4{};
        std::optional<std::array<std::uint8_t, 124>> extraBlock{};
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
    String manufacturerNames{};      // one per line, from the longest to the shortest
    std::uint32_t manufacturerFourCC{};

    String productCode{}; // names the settings domain and the data folder
    String productName{};
    String productFullName{};
    String productNames{};
    std::uint32_t productFourCC{};
    std::uint32_t componentType = FourCC("aufx"); // an effect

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
    std::optional<Size> alternativeEditorSize{}; // for hosts that keep editors small
    std::optional<SizeLimit> minEditorSize{};    // without it, the default size
    std::optional<SizeLimit> maxEditorSize{};

    // Null, or nothing, when the product doesn't offer it.
    std::shared_ptr<ProgramList> programs{};
    std::function<std::optional<ARAExtension>(Plugin& plugin, const ARABindPluginExtensionData& request)>
        bindARAExtension{};

    // For the names of parameters and their values.
    std::shared_ptr<const Language::Translator> translator = std::make_shared<Language::Translator>();

    HostValues hostValues{};

    SizeLimit GetMinEditorSize() const { return minEditorSize.value_or(GetDefaultLimit()); }

    SizeLimit GetMaxEditorSize() const { return maxEditorSize.value_or(GetDefaultLimit()); }

private:
    SizeLimit GetDefaultLimit() const { return {defaultEditorSize.width, defaultEditorSize.height}; }
};
