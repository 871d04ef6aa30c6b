// Edits layouts with whatever texts come to mind: none may crash the host.
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"
#include "Fennick/DesignInterface.h"
#include "Product/Views/OpenEditor.h"
#include "VyxBase/Property/PropertyHolder.h"
#include "VyxBase/Property/PropertySerializer.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>
#include <random>
#include <sstream>

namespace OrvelReverb {
namespace {

using Fennick::DesignInterface;

// Separated by "|".
constexpr const char* oddTexts = "| |true|Label|ffffff|0|-1|1|7|0.001|1e-30|-1e-30|nan|inf|auto|50%|-50%|"
                                 "100000%|9e8%|4e8|-4e8|9e8|1e30|-1e30|2147483648|-2147483648|50% 0|"
                                 "all(50%)|left(auto) top(4e8)|1 2 3 4";

// The list starts with a separator, so the first text is empty and the second is a single space.
std::vector<std::string> SplitOddTexts() {
    std::vector<std::string> texts;
    std::istringstream stream(oddTexts);
    for (std::string text; std::getline(stream, text, '|');)
        texts.push_back(text);
    return texts;
}

// Goes through the whole tree, parents before children. A node without a holder is skipped, but
// its children are still visited.
void CollectHolders(DesignInterface& target, std::vector<Util::PropertyHolder*>& found) {
    if (auto* const holder = target.GetPropertyHolder())
        found.push_back(holder);
    for (DesignInterface* const child : target.GetChildren())
        CollectHolders(*child, found);
}

// Sets one random property of one random window element to an odd text, then lays out and paints.
// The base class opens the editor before the first edit and closes it at the end. Nothing is
// compared: the test passes if the process survives and nothing throws.
class LayoutEditor : OpenEditor {
public:
    explicit LayoutEditor(unsigned seed) : random(seed) {}

    void TypeSomething() {
        // Collected anew for each edit, so no pointer is kept across a change to the windows. The
        // root window itself is left out.
        std::vector<Util::PropertyHolder*> holders;
        const UI::Frame& frame = *GetEditor().GetCanvas()->GetMainFrame();
        for (const UI::Window* const window : frame.GetRootWindow()->GetChildren())
            CollectHolders(*window->GetDesignInterface(), holders);
        auto& holder = *holders[Pick(holders.size())];

        std::vector<const Util::PropertyValue*> properties;
        for (const auto& property : holder.GetProperties())
            properties.push_back(&property);
        const auto& property = *properties[Pick(properties.size())];
        // Copies, since the edit below changes the holder that the property belongs to.
        const String name = property.name, type = property.typeName;
        const auto& serializer = GetEditor().GetCanvas()->GetPropertySerializer();
        using Enumeration = Util::PropertySerializer::DesignAidEnumInfo;
        const auto* const registration = serializer.FindTypeRegistration(type);
        // An enumeration gets one of its own names, so that its real choices are tried too. Other
        // types, and those without a registration, get the odd texts.
        const auto* const choices =
            registration ? std::get_if<Enumeration>(&registration->designAidInfo) : nullptr;
        const auto& texts = choices ? choices->names : numbersAndSuch;
        const std::string text = texts[Pick(texts.size())];
        if (std::getenv("ODD_TRACE"))
            std::cerr << name.GetBytes() << " = \"" << text << "\"" << std::endl;
        serializer.DeserializeProperty(holder, name, type, String(text)).Release();
        // One frame and a painting carry the new value through to the picture, where a bad size
        // would do its harm.
        Wait(33);
        GetView().GetPicture();
    }

private:
    // The count must not be 0.
    std::size_t Pick(std::size_t count) { return random() % count; }

    const std::vector<std::string> numbersAndSuch = SplitOddTexts();
    std::mt19937 random;
};

int GetNumber(const char* variable, int otherwise) {
    const char* const text = std::getenv(variable);
    return text ? std::atoi(text) : otherwise;
}

// ODD_SEED, ODD_RUNS and ODD_STEPS make it longer, ODD_TRACE prints what is typed.
TEST(OddPropertiesTest, EndNoHost) {
    const int first = GetNumber("ODD_SEED", 1), runs = GetNumber("ODD_RUNS", 3);
    for (int seed = first; seed < first + runs; ++seed) {
        std::cout << "seed " << seed << std::endl;
        // Each seed gets a new editor, within which the edits pile up.
        LayoutEditor editor{unsigned(seed)};
        for (int steps = GetNumber("ODD_STEPS", 200); steps > 0; --steps)
            editor.TypeSomething();
    }
}

} // namespace
} // namespace OrvelReverb
