/*
 * Exercises helpers that call a function with the current values of one or more reporters, once at
 * the start and again whenever one of them changes. ApplyFunctionToReporters gives back a handle
 * or a new reporter with the result, while Follow ties the connection to an owner's life. The last
 * test covers constant reporters, fallback controllers and an index search.
 */
#include "Controller/ReporterFunctions.h"

#include "Controller/ConstantValueReporter.h"
#include "Controller/DefaultController.h"
#include "Controller/FindIndexInSequence.h"
#include "Controller/LoggedParam.h"

#include <gtest/gtest.h>

namespace Controller {

namespace {

using ValueReporter_detail::ConstantValueReporter;

TEST(ReporterFunctions, AppliesAFunctionUntilAReporterDies) {
    auto a = std::make_unique<FloatParamMemory>("", 1, value_range<float>{0, 10});
    BoolParamMemory negate(false);
    const auto result = ApplyFunctionToReporters(
        [](float x, bool negative) { return static_cast<int>(negative ? -x : x); }, a.get(), &negate);
    Tracker tracker;
    std::string log;
    LogValues(tracker, *result, log);
    EXPECT_EQ(result->GetValue(), 1);
    // The function cuts 1.5 down to 1, and an equal result isn't announced.
    a->Set(1.5f); // the same result
    a->Set(3);
    negate.Set(true);
    EXPECT_EQ(log, "3 -3 ");
    a.reset();
    // One of the two inputs is gone, so the function isn't applied again and the last result, -3,
    // stays.
    negate.Set(false);
    EXPECT_EQ(result->GetValue(), -3);
}

TEST(ReporterFunctions, ABindingEndsWithItsHandle) {
    FloatParamMemory param("", 1, {0, 10});
    std::string log;
    auto binding = ApplyFunctionToReporters([&](float x) { log += std::to_string(int(x)); }, &param);
    param.Set(2);
    binding.reset();
    param.Set(3);
    // The 1 comes from the call made while binding, the 2 from the change, and the 3 arrives after
    // the handle is gone.
    EXPECT_EQ(log, "12");
    // The function may end its own binding.
    binding = ApplyFunctionToReporters(
        [&](float x) {
            // The value is 3 when the binding is made. The condition has to be false in that first
            // call, because the handle isn't assigned until it returns.
            if (x == 5)
                binding.reset();
        },
        &param);
    param.Set(5);
    EXPECT_EQ(binding, nullptr);
}

TEST(ReporterFunctions, FollowsWhileOwnerAndReportersLive) {
    struct Shared : std::enable_shared_from_this<Shared> {};

    FloatParamMemory number("", 1, {0, 10});
    auto flag = std::make_unique<BoolParamMemory>(false);
    auto tracker = std::make_unique<Tracker>();
    auto shared = std::make_shared<Shared>();
    std::string log;
    const auto write = [&log](float x, bool isOn) { log += std::to_string(int(x)) + (isOn ? "+ " : "- "); };
    // Both followers write once at the start, "1- " and "shared 1 ". The flag then adds "1+ ", and
    // setting 2 adds just "2+ " because the shared owner is gone. Losing one of two reporters ends
    // the first as well, so 3 leaves no trace.
    Follow(*tracker, std::tuple(&number, flag.get()), write);
    Follow(*shared, &number, [&log](float x) { log += "shared " + std::to_string(int(x)) + " "; });
    flag->Set(true);
    shared.reset();
    number.Set(2);
    flag.reset();
    number.Set(3);
    EXPECT_EQ(log, "1- shared 1 1+ 2+ ");

    log.clear();
    Follow(*tracker, &number, [&log](float) { log += "x"; });
    tracker.reset();
    number.Set(4);
    // A null reporter is allowed: nothing is followed and the function isn't even called at the
    // start.
    Follow(Tracker(), static_cast<FloatParam*>(nullptr), [&log](float) { log += "nothing"; });
    EXPECT_EQ(log, "x");
}

TEST(ReporterFunctions, ConstantsAndFallbacks) {
    const ConstantValueReporter<bool> constant(true);
    EXPECT_TRUE(constant.GetValue());
    DefaultController<float> number;
    // The float fallback clamps 7 to 1, while the unsigned one ends at 0.
    number.Set(7);
    EXPECT_EQ(number.GetValue(), 1);
    DefaultController<unsigned> choice;
    choice.Set(7);
    EXPECT_EQ(choice.GetValue(), 0u);
    EXPECT_FALSE(DefaultController<bool>().GetValue());
    // A sequence of 33 has the indices 0 to 32, so 33 is the first without a result.
    EXPECT_EQ(FindIndexInSequence<33>(32), 32u);
    EXPECT_EQ(FindIndexInSequence<33>(33), std::nullopt);
    EXPECT_EQ(FindIndexInSequence<33>(3, 4), std::nullopt);
}

} // namespace

} // namespace Controller
