/*
 * Checks how many quarters ScaleChoice picks from the dpi, the monitors' sizes and whether an
 * editor is open. The first test takes a new ScaleChoice for each row, so the rows don't depend on
 * each other. The second keeps one, because what it had before decides how far an open editor may
 * grow.
 */
#include "Platform/Window/ScaleChoice.h"

#include <gtest/gtest.h>

#include <vector>

namespace Platform {
namespace {

Monitor MakeMonitor(int width, int height, int panel = 0) {
    return {{0, 0, width, height}, {0, 0, width, height - panel}};
}

TEST(ScaleChoiceTest, TakesTheLargestThatTheMonitorsHaveRoomFor) {
    const Monitor fullHD = MakeMonitor(1920, 1080, 66), laptop = MakeMonitor(1366, 768),
                  upright = MakeMonitor(1080, 1920), large = MakeMonitor(3840, 2160);

    // Without a lack of room it is a quarter for each full 24 dpi, from 4 to 12: 119 gives 4, 120
    // gives 5, and 500 stops at 12. One monitor with enough room is sufficient.
    const struct {
        double dpi;
        std::vector<Monitor> monitors;
        int quarters;
    } cases[] = {
        {0, {large}, 4},
        {96, {large}, 4},
        {119, {large}, 4},
        {120, {large}, 5},
        {144, {large}, 6},
        {192, {large}, 8},
        {288, {large}, 12},
        {500, {large}, 12},
        {120, {fullHD}, 5},
        {144, {fullHD}, 6},
        {192, {fullHD}, 6}, // with one more its lower edge would be hidden
        {192, {laptop}, 4},
        {144, {upright}, 5},
        {144, {upright, fullHD}, 6},
        {192, {fullHD, large}, 8},
        {192, {MakeMonitor(1576, 1300)}, 8},
        {192, {MakeMonitor(1575, 1300)}, 7},
        {192, {MakeMonitor(1576, 1299)}, 7},
    };

    for (const auto& [dpi, monitors, quarters] : cases)
        EXPECT_EQ(ScaleChoice().Update(dpi, monitors, false).GetQuarters(), quarters)
            << dpi << " dpi, " << monitors.front().bounds.width << " pixels";
}

TEST(ScaleChoiceTest, LetsAnOpenEditorGrowOnlyToWhatItHad) {
    const std::vector small{MakeMonitor(1920, 1080)}, large{MakeMonitor(3840, 2160)};
    ScaleChoice choice;
    const auto update = [&](double dpi, const std::vector<Monitor>& monitors, bool isOpen) {
        return choice.Update(dpi, monitors, isOpen).GetQuarters();
    };
    // The order of these calls matters, since each starts from what the last one left in choice.
    EXPECT_EQ(update(192, small, false), 6);
    EXPECT_EQ(update(192, large, true), 6); // it would grow where it stands
    EXPECT_EQ(update(192, large, false), 8);
    EXPECT_EQ(update(192, small, true), 6);
    EXPECT_EQ(update(192, large, true), 8); // as it was
    // Another dpi lets it grow beyond 8 even while it is open.
    EXPECT_EQ(update(288, large, true), 12);
    EXPECT_EQ(update(144, large, true), 6);
}

} // namespace
} // namespace Platform
