#include "PluginCore/StaticInfo.h"

#include "PluginCore/HostText.h"

#include <algorithm>
#include <iterator>

const char* GetHostFormatName(std::uint32_t hostFormat) {
    constexpr const char* names[] = {"SA",     "DX",     "VST",    "DPM-RT", "DPM-AS", "TDM",
                                     "AAX-RT", "AAX-AS", "AAX-TI", "AU",     "MAS",    "VST3"};
    return hostFormat < std::size(names) ? names[hostFormat] : "?";
}

void FillStaticInfo(const PluginDefinition& definition, PluginStaticInfo& info) {
    const auto clear = [](auto&... fields) { (std::fill(std::begin(fields), std::end(fields), 0u), ...); };
    clear(info.flags490, info.counts4A0, info.flags4AC, info.flags1DA4, info.flags1DB0, info.numbers1DD0,
          info.numbers1DF8);
    for (auto* text : {&info.text91C, &info.text1E1C})
        CopyHostText(*text, {});
    for (auto* text : {&info.text95C, &info.text159C, &info.text1EF4})
        CopyHostText(*text, {});
    info.hasExtraBlock = 0;
    info.reserved4F8 = 0;
    info.number918 = 0xFFFFFFFF;
    info.number1EF0 = 0;
    for (auto* flag : {&info.flags490[0], &info.flags4AC[0], &info.flags4AC[1], &info.flags4AC[2],
                       &info.flag4FC, &info.mode504, &info.flag508, &info.flag1DAC, &info.flag1E18})
        *flag = 1;

    CopyHostText(info.manufacturerName, definition.manufacturerName.GetView());
    CopyHostText(info.companyName, definition.companyName.GetView());
    CopyHostText(info.bundleIdentifierPrefix, definition.bundleIdentifierPrefix.GetView());
    CopyHostText(info.manufacturerNames, definition.manufacturerNames.GetView());
    for (auto* code : {&info.manufacturerFourCC, &info.componentManufacturer, &info.manufacturerFourCC1EE8})
        *code = definition.manufacturerFourCC;

    CopyHostText(info.productCode, definition.productCode.GetView());
    for (auto* name : {&info.productName, &info.productName1E5C, &info.componentName})
        CopyHostText(*name, definition.productName.GetView());
    CopyHostText(info.productFullName, definition.productFullName.GetView());
    CopyHostText(info.productNames, definition.productNames.GetView());
    for (auto* code :
         {&info.productFourCC, &info.productFourCC1D9C, &info.componentSubtype, &info.productFourCC1EEC})
        *code = definition.productFourCC;
    info.componentType = PluginDefinition::FourCC("aufx");

    CopyHostText(info.versionText, definition.versionText.GetView());
    info.versionNumber = definition.versionNumber;
    info.buildNumber = definition.buildNumber;
    info.buildIdentifier = definition.buildIdentifier;
    info.stateVersion = definition.minimumStateVersion;
    info.numberD94 = definition.numberD94;
    info.number1DA0 = definition.number1DA0;

    CopyHostText(info.helpFilePath, definition.helpFilePath.GetView());
    info.isEditorResizable = definition.isEditorResizable;
    info.canvasOption = definition.canvasOption;
    info.editorWidth = static_cast<std::uint32_t>(definition.defaultEditorSize.width);
    info.editorHeight = static_cast<std::uint32_t>(definition.defaultEditorSize.height);
}
