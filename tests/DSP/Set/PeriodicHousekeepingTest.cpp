#include "DSP/Set/PeriodicHousekeeping.h"

#include "DSP/Element/DSPCommand.h"
#include "support/GainElement.h"
#include "support/RecordingElementHost.h"

#include <gmock/gmock.h>

namespace DSP {
namespace {

using testing::ElementsAre;

// A visit shows in the commands that it runs.
class PeriodicHousekeepingTest : public testing::Test {
protected:
    class Visitor final : public DSPCommand {
    public:
        Visitor(std::vector<int>& visitLog, int number) : log(visitLog), element(number) {}

        bool Execute() override {
            log.push_back(element);
            return false;
        }

    private:
        std::vector<int>& log;
        const int element;
    };

    void AddElements(int count) {
        for (int i = 0; i < count; ++i)
            elements["E" + String::FromInt(i)] = std::make_shared<TestSupport::GainElement>(&host);
    }

    std::vector<int> Run(std::uint32_t frames) {
        visits.clear();
        int i = 0;
        for (const auto& [name, element] : elements)
            element->PostCommand(new Visitor(visits, i++));
        visits.clear();
        RunPeriodicHousekeeping(state, frames, elements);
        const auto result = visits;
        for (const auto& [name, element] : elements)
            element->Process(0, nullptr);
        return result;
    }

    TestSupport::RecordingElementHost host;
    ElementMap elements;
    HousekeepingState state;
    std::vector<int> visits;
};

TEST_F(PeriodicHousekeepingTest, VisitsOneElementAtATimeInSmallBlocks) {
    host.processingActive = true;
    AddElements(4);
    EXPECT_THAT(Run(512), ElementsAre(0));
    for (int i = 0; i < 39; ++i)
        EXPECT_TRUE(Run(512).empty());
    EXPECT_THAT(Run(512), ElementsAre(1));
}

TEST_F(PeriodicHousekeepingTest, VisitsSeveralInLargeBlocks) {
    host.processingActive = true;
    AddElements(8);
    EXPECT_THAT(Run(20480), ElementsAre(0, 1));
    EXPECT_THAT(Run(20480), ElementsAre(2, 3));
    EXPECT_THAT(Run(81920), ElementsAre(0, 1, 2, 3, 4, 5, 6, 7));
    state.cursor = 20;
    EXPECT_THAT(Run(20480), ElementsAre(7, 0));
    elements.clear();
    Run(512);
    EXPECT_EQ(state.cursor, 0);
}

} // namespace
} // namespace DSP
