/*
 * Checks that elements get their turns spread evenly over a period counted in frames, whatever the
 * block size. The state keeps the progress between calls, and an element notes its letter when its
 * turn executes its pending commands. The expected letters also rely on the map handing out its
 * elements in the order of their names.
 */
#include "DSP/Set/PeriodicHousekeeping.h"

#include "support/GainElement.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

namespace {

// Writes its name down at each turn.
class Visited : public TestSupport::GainElement {
public:
    // The base is constructed first and copies the name, so moving it into the member afterwards
    // does no harm.
    Visited(DSP::ElementHost* host, std::string name, std::string& visits)
        : GainElement(host, String(name)), letter(std::move(name)), log(visits) {}

protected:
    void OnPendingCommandsExecuted() override { log += letter; }

private:
    const std::string letter;
    std::string& log;
};

TEST(PeriodicHousekeeping, VisitsEachElementOnceInAPeriod) {
    // The numbers fit a period of 81920 frames. Four elements are due 20480 frames apart, which is
    // 40 blocks of 512, so "b" comes with block 41. With eight they are 10240 apart, two per block
    // of 20480. A block longer than the period still visits an element once, and an empty map is
    // left alone.
    const struct {
        unsigned elements;
        std::uint32_t frames;
        unsigned blocks;
        const char* visits;
    } cases[] = {
        {4, 512, 1, "a"},        {4, 512, 40, "a"},           {4, 512, 41, "ab"},
        {4, 512, 161, "abcda"},  {4, 81920, 2, "abcdabcd"},   {4, 1000000, 1, "abcd"},
        {8, 20480, 3, "abcdef"}, {8, 20480, 5, "abcdefghab"}, {0, 512, 3, ""},
    };

    for (const auto& [count, frames, blocks, expected] : cases) {
        TestSupport::RecordingElementHost host;
        std::string visits;
        DSP::ElementMap elements;
        for (unsigned i = 0; i < count; ++i) {
            const std::string name(1, char('a' + i));
            elements.emplace(name.c_str(), std::make_shared<Visited>(&host, name, visits));
        }
        DSP::HousekeepingState state;
        for (unsigned i = 0; i < blocks; ++i)
            RunPeriodicHousekeeping(state, frames, elements);
        EXPECT_EQ(visits, expected) << count << " elements, " << blocks << " blocks of " << frames;
    }
}

} // namespace
