/*
 * Checks how controls are described to screen readers, without a message bus. DescribeControl
 * turns a control into a name, a range or text and functions that act on it, and the tests call
 * these functions and look at the parameter or the text behind the control. The second test reads
 * the drawn graph of the tree as text.
 */
#include "Canvas/UI/Native/Desktop/AccessibleControls.h"

#include "Canvas/UI/FrameFixture.h"
#include "Canvas/UI/Native/Desktop/AccessibilityRoot.h"
#include "Canvas/UI/Widgets/Entry/SimpleEdit.h"
#include "Canvas/UI/Widgets/Sliders/SimpleSliderGroup.h"
#include "Canvas/UI/Widgets/Sliders/Slider.h"
#include "Controller/FloatParamMemory.h"

#include <cmath>

namespace UI::Native {

namespace {

using AccessibleControlsTest = FrameFixture;

TEST_F(AccessibleControlsTest, SetNumbersAndOpenTextFields) {
    Controller::FloatParamMemory param("", 2, {0, 10});
    SimpleSliderGroup group(frame.get(), nullptr, "Group", "Decay", Orientation::Horizontal, &param);
    const auto described = DescribeControl(group);
    ASSERT_TRUE(described && described->range);
    EXPECT_EQ(described->name, "Decay");
    EXPECT_EQ(described->range->value, 2);
    // The order matters: 99 is held to the upper end, 10, and NAN then has to leave that 10 alone.
    for (const auto& [value, expected] : {std::pair(4.5, 4.5f), {99, 10}, {NAN, 10}}) {
        described->range->set(value);
        EXPECT_EQ(param.GetValue(), expected);
    }
    DescribeControl(*group.GetSlider())->range->set(0);
    EXPECT_EQ(param.GetValue(), 0);

    SimpleEdit edit(frame.get(), nullptr, "Name Edit", "old");
    // Stands in for the user, who types "new" and confirms.
    platform.editText = [](String& text) {
        text = "new";
        return true;
    };
    DescribeControl(edit)->press();
    EXPECT_EQ(DescribeControl(edit)->name, "Name");
    EXPECT_EQ(DescribeControl(edit)->valueText, "new");
}

TEST_F(AccessibleControlsTest, AreDrawnAsATree) {
    Window group(frame.get(), nullptr, "Group"), single(frame.get(), &group, "Single");
    SimpleEdit first(frame.get(), &group, "First Edit", ""), second(frame.get(), &single, "Second Edit", "");
    const std::string graph = DrawAccessibilityTree(*frame);
    for (const auto& [name, colour] :
         {std::pair("Group", "red"), {"Single", "black"}, {"First", "red"}, {"Second", "red"}}) {
        const auto label = graph.find(std::string("label=\"") + name + "\\n");
        ASSERT_NE(label, std::string::npos) << graph;
        // Both searches start at the label, so they meet only if the first colour after it is the
        // expected one and not that of a later node.
        EXPECT_EQ(graph.find(std::string("color=") + colour, label), graph.find("color=", label)) << graph;
    }
}

} // namespace

} // namespace UI::Native
