/*
 * Fills the structure that describes a product to a host, mostly by copying the definition field
 * by field. A few values depend on who is asking: the editor's size follows from format and host,
 * and one mode is fixed for a certain host. Nothing is kept between calls, so the result depends
 * only on the arguments and on what info already held in fields that aren't written.
 */
#include "PluginCore/StaticInfo.h"

#include "PluginCore/HostText.h"

#include <algorithm>
#include <array>
#include <iterator>

const char* GetHostFormatName(std::uint32_t hostFormat) {
    // The position is the format's number, so the order must stay: 2 gives "VST", 11 gives "VST3",
    // and 12 is past the end and gives "?".
    constexpr const char* names[] = {"SA",     "DX",     "VST",    "DPM-RT", "DPM-AS", "TDM",
                                     "AAX-RT", "AAX-AS", "AAX-TI", "AU",     "MAS",    "VST3"};
    return hostFormat < std::size(names) ? names[hostFormat] : "?";
}

PluginDefinition::Size GetInitialEditorSize(const PluginDefinition& definition, std::uint32_t hostFormat,
                                            VyxPluginCore::HostApplicationID host) {
    // By the table above, these are "DPM-AS" and "AAX-AS". They count in any host.
    constexpr std::uint32_t formats[] = {4, 7};
    // These count in any format. A host that isn't recognised is among them.
    constexpr std::uint32_t hosts[] = {3, 4, 14, 15, 19, 29, 37, 38, VyxPluginCore::UnknownHostApplication};
    constexpr std::uint32_t vst = 2;
    // These count only together with the format vst: host 5 with format 2 gets the alternative
    // size, but host 5 with format 11 gets the default.
    constexpr std::uint32_t vstHosts[] = {5, 6, 35};
    const auto contains = [](const auto& list, std::uint32_t value) {
        return std::find(std::begin(list), std::end(list), value) != std::end(list);
    };
    const bool isAlternative =
        definition.isEditorResizable && (contains(formats, hostFormat) || contains(hosts, host) ||
                                         (hostFormat == vst && contains(vstHosts, host)));
    // A resizable product that defines no alternative size still opens with its default one.
    return isAlternative ? definition.alternativeEditorSize.value_or(definition.defaultEditorSize)
                         : definition.defaultEditorSize;
}

void FillStaticInfo(const PluginDefinition& definition, std::uint32_t hostFormat,
                    VyxPluginCore::HostApplicationID host, PluginStaticInfo& info) {
    constexpr VyxPluginCore::HostApplicationID hostInMode1 = 20;
    // Both lengths are deduced as the same Size, so an array that doesn't fit its field exactly
    // fails to compile.
    const auto copy = []<typename T, std::size_t Size>(const std::array<T, Size>& from, T(&to)[Size]) {
        std::copy(from.begin(), from.end(), std::begin(to));
    };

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
    info.componentType = definition.componentType;

    CopyHostText(info.versionText, definition.versionText.GetView());
    info.versionNumber = definition.versionNumber;
    info.buildNumber = definition.buildNumber;
    info.buildIdentifier = definition.buildIdentifier;
    // The same number that PluginState returns from GetStateVersion; chunks of a lower version are
    // read as legacy ones.
    info.stateVersion = definition.minimumStateVersion;

    CopyHostText(info.helpFilePath, definition.helpFilePath.GetView());
    info.isEditorResizable = definition.isEditorResizable;
    info.canvasOption = definition.canvasOption;
    const auto size = GetInitialEditorSize(definition, hostFormat, host);
    info.editorWidth = static_cast<std::uint32_t>(size.width);
    info.editorHeight = static_cast<std::uint32_t>(size.height);

    const auto& values = definition.hostValues;
    // Without a block, info.extraBlock keeps its former content, and only this flag tells that it
    // doesn't count.
    info.hasExtraBlock = values.extraBlock.has_value();
    if (values.extraBlock)
        copy(*values.extraBlock, info.extraBlock);
    copy(values.flags490, info.flags490);
    copy(values.counts4A0, info.counts4A0);
    copy(values.flags4AC, info.flags4AC);
    info.reserved4F8 = 0;
    info.flag4FC = values.flag4FC;
    // For this host the mode is 1, whatever the definition says.
    info.mode504 = host == hostInMode1 ? 1 : values.mode504;
    // Derived, not defined: a first count of 0 sets the flag, any other clears it. It has to
    // follow counts4A0 if that is ever filled differently.
    info.flag508 = values.counts4A0[0] == 0;
    info.number918 = values.number918;
    CopyHostText(info.text91C, values.text91C.GetView());
    CopyHostText(info.text95C, values.text95C.GetView());
    info.numberD94 = values.numberD94;
    CopyHostText(info.text159C, values.text159C.GetView());
    info.number1DA0 = values.number1DA0;
    copy(values.flags1DA4, info.flags1DA4);
    info.flag1DAC = values.flag1DAC;
    copy(values.flags1DB0, info.flags1DB0);
    copy(values.numbers1DD0, info.numbers1DD0);
    copy(values.numbers1DF8, info.numbers1DF8);
    info.flag1E18 = values.flag1E18;
    CopyHostText(info.text1E1C, values.text1E1C.GetView());
    info.number1EF0 = values.number1EF0;
    CopyHostText(info.text1EF4, values.text1EF4.GetView());
}
