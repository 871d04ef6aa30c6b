// Whether captions above and below a value stay readable while the user types another value.
#include "Canvas/UI/Window.h"
#include "Kelvane/Primitive/EditText.h"
#include "Kelvane/Window.h"
#include "Platform/Window/TextField.h"
#include "PluginCore/Window/Kelvane/MainPluginWindow.h"
#include "Product/Views/OpenEditor.h"

#include <gtest/gtest.h>

#include <cmath>

namespace OrvelReverb {
namespace {

using Kelvane::Primitive::EditText, Kelvane::Primitive::Label;

constexpr int tipOfALetter = 4; // pixels that may be covered: the word stays readable

// The parameter is the scale of the editor. GetParam is static, so it can be passed on to the base
// class in the constructor.
class TextFieldsTest : public testing::TestWithParam<float>, protected OpenEditor {
protected:
    TextFieldsTest() : OpenEditor(GetParam()) {}

    // The pointers are not owned and are good only as long as the editor keeps these views.
    template <typename View>
    std::vector<View*> FindShown() {
        std::vector<View*> found;
        auto& window = dynamic_cast<Kelvane::MainPluginWindow&>(*GetEditor().GetWindow());
        Kelvane::VisitHierarchy(*window.GetToolkitWindow()->GetContentView(), [&](Kelvane::View& view) {
            auto* const wanted = dynamic_cast<View*>(&view);
            if (wanted && IsShown(view))
                found.push_back(wanted);
        });
        return found;
    }

    // A view can be visible by itself and still be hidden with a parent, so all parents up to the
    // root are asked.
    static bool IsShown(Kelvane::View& view) {
        return view.GetBackingWindow().IsVisible() && (!view.GetParent() || IsShown(*view.GetParent()));
    }

    // Pixels of the text in an area that has one colour otherwise.
    int CountInk(const Kelvane::Rect& area) {
        const auto& picture = GetView().GetPicture();
        const auto toPixel = [](float points) { return int(std::lround(points * GetParam())); };
        const auto background = picture.GetPixel(toPixel(area.x), toPixel(area.y));
        int count = 0;
        for (int y = toPixel(area.y); y < toPixel(area.y + area.height); ++y)
            for (int x = toPixel(area.x); x < toPixel(area.x + area.width); ++x)
                count += picture.GetPixel(x, y) != background;
        return count;
    }
};

TEST_P(TextFieldsTest, CoverNoTextAboveOrBelow) {
    const auto values = FindShown<EditText>();
    EXPECT_FALSE(values.empty());
    for (EditText* const value : values) {
        Platform::Rect field;
        // Stands in for the user: it notes where the field would lie and returns no text, so the
        // value stays as it is. It has to be set up before the editing begins.
        desktop.WillAnswer(Platform::MemoryDesktop::TextAnswer([&field](const Platform::TextFieldSpec& spec) {
            field = Platform::TextField(spec, {}).GetRect();
            return std::nullopt;
        }));
        value->BeginEditing();
        Wait(2000); // until it looks as before
        const Kelvane::Rect covered{float(field.x), float(field.y), float(field.width), float(field.height)};
        for (Label* const label : FindShown<Label>()) {
            auto both = Kelvane::Rect::At(label->GetOriginInWindow(), label->GetBounds().GetSize());
            // A label whose middle lies under the field is the value itself or beside it, not a
            // caption above or below. With a field from 100 to 120, a label from 92 to 106 has its
            // middle at 99 and is checked, while one from 100 to 116 is skipped.
            const float middle = both.y + both.height / 2;
            both.Intersect(covered);
            if (!(both.width > 0 && both.height > 0) ||
                (middle > covered.y && middle < covered.y + covered.height))
                continue;
            EXPECT_LE(CountInk(both), tipOfALetter) << value->GetText() << " covers " << label->GetText();
        }
    }
}

// The fractional scales matter because positions are rounded to pixels there, which can shift a
// field towards a caption.
INSTANTIATE_TEST_SUITE_P(Scales, TextFieldsTest, testing::Values(1.f, 1.25f, 1.5f, 1.75f, 2.f));

} // namespace
} // namespace OrvelReverb
