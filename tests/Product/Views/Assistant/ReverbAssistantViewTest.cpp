/*
 * Puts the assistant's controller into the states a user passes through and checks which texts the
 * view then shows. The test writes only to the controller; the view has to follow by itself, since
 * it is created once and shown before the first step. Texts are gathered by walking the tree of
 * views, and every step is also drawn under its own name.
 */
#include "Product/Views/Assistant/ReverbAssistantView.h"

#include "Controller/EnumParam.h"
#include "Kelvane/Audio/ScrollGauge.h"
#include "Product/Context/ReverbAssistant.h"
#include "Product/DSP/Equalizer/LearnState.h"
#include "Product/Views/Assistant/ReverbAssistantViewController.h"
#include "Product/Views/ProductEditor.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace OrvelReverb {
namespace {

using Names = std::vector<std::string>;

class ReverbAssistantViewTest : public testing::Test {
protected:
    // The controller is attached before the editor shows the view, so the view is never on display
    // without one.
    std::shared_ptr<ReverbAssistantView> Show() {
        auto view = Kelvane::MakeView<ReverbAssistantView>();
        view->SetController(controller);
        editor.Show(view);
        return view;
    }

    // Writes the learn states before the overall state, so that whatever reacts to the latter
    // finds them complete.
    void Set(AssistantState state, LearnState pre, LearnState post) {
        controller->preLearnState->Set(unsigned(pre));
        controller->postLearnState->Set(unsigned(post));
        controller->state->Set(unsigned(state));
    }

    // The texts that the user sees.
    static Names GetTexts(Kelvane::View& root) {
        Names texts;
        // Returning here skips the children too: what lies inside a hidden view is not seen,
        // whatever its own visibility.
        if (!root.GetBackingWindow().IsVisible())
            return texts;
        if (const auto* const label = dynamic_cast<Kelvane::Primitive::Label*>(&root);
            label && !label->GetText().empty())
            texts.push_back(label->GetText());
        // Each call returns its own list, which lives until the inner loop ends, so its strings
        // can be moved out.
        for (const auto& child : root.GetChildren())
            for (auto& text : GetTexts(*child))
                texts.push_back(std::move(text));
        return texts;
    }

    static bool Has(const Names& texts, const std::string& text) {
        return std::ranges::count(texts, text) != 0;
    }

    // Declared first because the controller takes its values from it.
    ProductEditor editor{{788, 606}, 2};
    std::shared_ptr<ReverbAssistantViewController> controller =
        std::make_shared<ReverbAssistantViewController>(editor.GetValues());
};

TEST_F(ReverbAssistantViewTest, ShowsEachStep) {
    using enum LearnState;
    const auto view = Show();

    struct Step {
        const char* name;
        AssistantState state;
        LearnState pre, post;
        const char* status;
        bool showsLearners;
    };

    // Each row holds a step's input and the texts expected from it. The last row ends in
    // CouldNotLearn and still expects a suggestion, as a failed second equaliser does not fail the
    // assistant.
    const Step steps[] = {
        {"choices", AssistantState::Params, NotLearned, NotLearned, "Play audio & begin", false},
        {"waiting", AssistantState::Learning, WaitingForAudio, NotLearned, "Waiting for you to play audio...",
         false},
        {"learning", AssistantState::Learning, DidLearn, Learning, "Assistant is working...", true},
        {"suggestion", AssistantState::Learning, DidLearn, CouldNotLearn,
         "Here's a suggestion to help you get started", true}};
    for (const auto& [name, state, pre, post, status, showsLearners] : steps) {
        Set(state, pre, post);
        const auto texts = GetTexts(*view);
        EXPECT_TRUE(Has(texts, status)) << name;
        EXPECT_EQ(Has(texts, "Unmask"), showsLearners) << name;
        EXPECT_EQ(Has(texts, "Tone"), state == AssistantState::Params) << name;
        // Accept may appear only in the last row, the one where the second equaliser has ended.
        EXPECT_EQ(Has(texts, "Accept"), post == CouldNotLearn) << name;
        editor.Draw(std::string("assistant-") + name);
    }
}

} // namespace
} // namespace OrvelReverb
