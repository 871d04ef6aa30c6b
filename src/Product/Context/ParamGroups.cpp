/*
 * Builds three independent groups of parameters whose names, defaults and ranges are fixed here,
 * and passes ownership of each to the caller. Nothing is shared between calls, so a new group
 * starts at its defaults. Other code finds the values by group and parameter name joined by a dot,
 * as in "assistant.space", so a name changed here has to change there too.
 */
#include "Product/Context/ParamGroups.h"

#include "Controller/SerializedParamsHolder.h"
#include "Product/Context/EditorLimits.h"
#include "Product/Context/PluginNameOrigin.h"

namespace OrvelReverb {

std::unique_ptr<Controller::SerializedParamsHolder> MakeGlobalUIParams() {
    auto group = std::make_unique<Controller::SerializedParamsHolder>("Global UI");
    // The pointer to member picks the same side from all three sizes, so default, minimum and
    // maximum can't mix width with height.
    const auto addSide = [&group](const char* name, std::int32_t PluginDefinition::Size::* side) {
        group->AddFloatParam(name, float(defaultEditorSize.*side),
                             {float(smallestEditorSize.*side), float(largestEditorSize.*side)});
    };
    addSide("PluginWidth", &PluginDefinition::Size::width);
    addSide("PluginHeight", &PluginDefinition::Size::height);
    group->AddBoolParam("Advanced Panel Visible", false);
    group->AddStringParam("PluginName", "Halvern");
    // The names follow the order of PluginNameOrigin, because the default is given as that enum's
    // number.
    group->AddEnumParam("Who set the Plugin Name", static_cast<unsigned>(PluginNameOrigin::DefaultName),
                        {"DefaultName", "DAWTrackName", "UserSetName"});
    group->AddEnumParam("SelectedEQModule", 0, {"PreEqualizer", "PostEqualizer"});
    return group;
}

std::unique_ptr<Controller::SerializedParamsHolder> MakeAssistantParams() {
    auto group = std::make_unique<Controller::SerializedParamsHolder>("assistant");
    group->AddFloatParam("space", 0.5f, {0, 1});
    // Index 2 is "Medium". The order has to match AutomaticJobSelectionSize, whose numbers pick
    // the rows of the assistant's size table.
    group->AddEnumParam("size", 2, {"ExtraSmall", "Small", "Medium", "Large", "ExtraLarge"});
    group->AddEnumParam("tone", 0, {"Neutral", "Dark", "Bright", "Airy"});
    group->AddEnumParam("state", 0, {"Closed", "Params", "Learning"});
    return group;
}

std::unique_ptr<Controller::SerializedParamsHolder> MakeFeatureParams() {
    auto group = std::make_unique<Controller::SerializedParamsHolder>("feature");
    group->AddBoolParam("presets", false);
    return group;
}

} // namespace OrvelReverb
