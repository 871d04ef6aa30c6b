/*
 * Drives the assistant's controller directly and checks what follows in two places: the parameters
 * of the sound and the texts of the view. A choice made on the controller must arrive in the
 * values of the same editor, from which the fixture reads it back by path. Learning runs over
 * three parameters, one for the whole assistant and one for each equaliser, and a change to one of
 * them can set another. The view gets its controller before the editor shows it.
 */
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "Kelvane/Audio/ScrollGauge.h"
#include "Product/Views/Assistant/ReverbAssistantView.h"
#include "Product/Views/Assistant/ReverbAssistantViewController.h"
#include "Product/Views/ProductEditor.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace OrvelReverb {
namespace {

using Names = std::vector<std::string>;

class ReverbAssistantTest : public testing::Test {
protected:
    // The path leaves out the leading "dsp." and must name an existing float parameter, as the
    // result is dereferenced at once.
    float GetFloat(const std::string& path) {
        return editor.GetValues().GetFloatParam("dsp." + path)->GetValue();
    }

    unsigned GetEnum(const std::string& path) {
        return editor.GetValues().GetEnumParam("dsp." + path)->GetValue();
    }

    std::shared_ptr<ReverbAssistantView> Show() {
        auto view = Kelvane::MakeView<ReverbAssistantView>();
        view->SetController(controller);
        editor.Show(view);
        return view;
    }

    // The overall state comes last. Entering Learning can itself change a learn state, so both
    // must already hold their values by then.
    void Set(AssistantState state, LearnState pre, LearnState post) {
        controller->preLearnState->Set(unsigned(pre));
        controller->postLearnState->Set(unsigned(post));
        controller->state->Set(unsigned(state));
    }

    // The texts that the user sees.
    static Names GetTexts(Kelvane::View& root) {
        Names texts;
        // A hidden view ends the search for its whole branch, so a label inside a hidden pane does
        // not count even if its own window is visible.
        if (!root.GetBackingWindow().IsVisible())
            return texts;
        if (const auto* const label = dynamic_cast<Kelvane::Primitive::Label*>(&root);
            label && !label->GetText().empty())
            texts.push_back(label->GetText());
        for (const auto& child : root.GetChildren())
            for (auto& text : GetTexts(*child))
                texts.push_back(std::move(text));
        return texts;
    }

    static bool Has(const Names& texts, const std::string& text) {
        // Compares whole texts: "Tone" is not found in a label that says more than that.
        return std::ranges::count(texts, text) != 0;
    }

    // Must stay above the controller, which is built from this editor's values and is destroyed
    // before them.
    ProductEditor editor{{788, 606}, 2};
    std::shared_ptr<ReverbAssistantViewController> controller =
        std::make_shared<ReverbAssistantViewController>(editor.GetValues());
};

TEST_F(ReverbAssistantTest, TurnsChoicesIntoASound) {
    controller->resetChoices();
    EXPECT_FLOAT_EQ(GetFloat("Reverb.ReverbTailOneReverbLevel"), -2.6f);
    EXPECT_EQ(GetEnum("Reverb.ReverbTailOneReverbType"), 0u);
    EXPECT_FLOAT_EQ(GetFloat("Reverb.ReverbEarlyOneEarlyTime"), 45);
    EXPECT_FLOAT_EQ(GetFloat("Reverb.ReverbTailTwoReverbTime"), 3.1f);
    EXPECT_FLOAT_EQ(GetFloat("PreEqualizer.User Band 1 Frequency"), 11000);

    // One choice moves several parameters: going to 0.25 takes the level of the first tail from
    // -2.6 to -36.3 and its type from 0 to 1.
    controller->space->Set(0.25f);
    EXPECT_FLOAT_EQ(GetFloat("Reverb.ReverbEarlyOneEarlyLevel"), -0.45f);
    EXPECT_FLOAT_EQ(GetFloat("Reverb.ReverbTailOneReverbLevel"), -36.3f);
    EXPECT_EQ(GetEnum("Reverb.ReverbTailOneReverbType"), 1u);
    controller->size->Set(unsigned(AutomaticJobSelectionSize::ExtraLarge));
    EXPECT_FLOAT_EQ(GetFloat("Reverb.ReverbTailOneReverbSize"), 40);
    // Turning on a choice writes its index to the tone, here 2, and choice 0 then reads false. The
    // tone reaches both the equaliser and the reverb.
    controller->toneChoices[2]->Set(true);
    EXPECT_EQ(controller->tone->GetValue(), 2u);
    EXPECT_FALSE(controller->toneChoices[0]->GetValue());
    EXPECT_FLOAT_EQ(GetFloat("PreEqualizer.User Band 0 Gain"), -16.9f);
    EXPECT_EQ(GetEnum("Reverb.ReverbTailTwoDampingFactor"), 6u);
}

TEST_F(ReverbAssistantTest, LetsTheEqualisersLearnOneAfterTheOther) {
    using enum LearnState;
    // Closing first makes the next line a real change to Learning, also when an earlier call has
    // left the assistant there.
    const auto start = [&](LearnState pre, LearnState post) {
        Set(AssistantState::Closed, pre, post);
        controller->state->Set(unsigned(AssistantState::Learning));
        return std::pair(LearnState(controller->preLearnState->GetValue()),
                         LearnState(controller->postLearnState->GetValue()));
    };
    EXPECT_EQ(start(NotLearned, NotLearned), std::pair(WaitingForAudio, NotLearned));
    // The second equaliser gets its turn even if the first one fails.
    controller->preLearnState->Set(unsigned(CouldNotLearn));
    EXPECT_EQ(LearnState(controller->postLearnState->GetValue()), WaitingForAudio);
    // With a result already there for the second equaliser, starting leaves both states alone, so
    // the first does not begin to wait either.
    EXPECT_EQ(start(NotLearned, DidLearn), std::pair(NotLearned, DidLearn));
}

TEST_F(ReverbAssistantTest, ShowsEachStep) {
    using enum LearnState;
    const auto view = Show();

    struct Step {
        const char* name;
        AssistantState state;
        LearnState pre, post;
        const char* status;
        bool showsLearners;
    };

    const Step steps[] = {
        {"choices", AssistantState::Params, NotLearned, NotLearned, "Play audio & begin", false},
        {"waiting", AssistantState::Learning, WaitingForAudio, NotLearned, "Waiting for you to play audio...",
         false},
        {"learning", AssistantState::Learning, DidLearn, Learning, "Assistant is working...", true},
        {"suggestion", AssistantState::Learning, DidLearn, CouldNotLearn,
         "Here's a suggestion to help you get started", true}};
    // One view goes through all the steps in order, so texts of an earlier step must also vanish.
    // The name in each message tells which step failed.
    for (const auto& [name, state, pre, post, status, showsLearners] : steps) {
        Set(state, pre, post);
        const auto texts = GetTexts(*view);
        EXPECT_TRUE(Has(texts, status)) << name;
        EXPECT_EQ(Has(texts, "Unmask"), showsLearners) << name;
        EXPECT_EQ(Has(texts, "Tone"), state == AssistantState::Params) << name;
        EXPECT_EQ(Has(texts, "Accept"), post == CouldNotLearn) << name;
        editor.Draw(std::string("assistant-") + name);
    }
}

} // namespace
} // namespace OrvelReverb
