#include "Analytics/WorkThread.h"

#include <gmock/gmock.h>

#include <thread>

namespace Analytics {
namespace {

TEST(WorkThread, RunsAllJobsInOrderAndOutlivesTheirExceptions) {
    std::vector<int> done;
    {
        WorkThread worker;
        for (int i = 0; i < 100; ++i)
            worker.Post([&done, i] {
                done.push_back(i);
                if (i % 10 == 0)
                    throw std::runtime_error("test");
            });
    }
    ASSERT_EQ(done.size(), 100u);
    EXPECT_TRUE(std::is_sorted(done.begin(), done.end()));
}

TEST(WorkThread, ClosesWhileOthersPost) {
    WorkThread worker;
    std::atomic<int> done = 0;
    std::atomic<bool> closed = false;
    std::thread other([&] {
        for (int i = 0; i < 100'000 && !closed; ++i)
            worker.Post([&done] { ++done; });
    });
    while (done == 0)
        std::this_thread::yield();
    worker.Close();
    const int doneBefore = done;
    closed = true;
    other.join();
    EXPECT_EQ(done, doneBefore);
}

} // namespace
} // namespace Analytics
