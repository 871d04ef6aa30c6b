#include "Canvas/UI/Command/CommandManager.h"

#include "Canvas/UI/Command/EnableAnalyticsCommand.h"

#include <gtest/gtest.h>

namespace {

using namespace Command;

class CommandManagerTest : public testing::Test {
protected:
    bool Invoke(const char* name) { return manager.Invoke(CommandInvocation(name)); }

    CommandManager manager;
    Tracker owner;
};

TEST_F(CommandManagerTest, FindsHandlersByExactNameAndType) {
    std::optional<bool> enabled;
    CommandManager::ConnectCommand(manager.RegisterCommand(EnableAnalyticsCommand::Name), owner,
                                   [&](const CommandInvocation& invocation) {
                                       const auto* command =
                                           dynamic_cast<const EnableAnalyticsCommand*>(&invocation);
                                       if (command)
                                           enabled = command->enable;
                                       return command != nullptr;
                                   });
    EXPECT_FALSE(Invoke("Enable Analytics"));
    EXPECT_FALSE(enabled);
    EXPECT_TRUE(manager.Invoke(EnableAnalyticsCommand(true)));
    EXPECT_EQ(enabled, true);
    EXPECT_FALSE(Invoke("enable analytics"));
    EXPECT_TRUE(manager.IsCommandRegistered("Enable Analytics"));
    EXPECT_FALSE(manager.IsCommandRegistered("Enable Analytics "));
}

TEST_F(CommandManagerTest, LetsTheLastHandlerDecideAndEndsWithOwners) {
    int calls = 0;
    auto late = std::make_unique<Tracker>();
    CommandManager::ConnectCommand(manager.RegisterCommand("Go"), owner, [&](auto&) { return ++calls; });
    CommandManager::ConnectCommand(manager.RegisterCommand("Go"), *late, [&](auto&) { return !++calls; });
    EXPECT_FALSE(Invoke("Go"));
    EXPECT_EQ(calls, 2);
    late.reset();
    EXPECT_TRUE(Invoke("Go"));
    EXPECT_EQ(calls, 3);
}

TEST_F(CommandManagerTest, SurvivesHandlersThatInvokeAndUnregisterTheirCommand) {
    int calls = 0;
    bool inner = true;
    CommandManager::ConnectCommand(manager.RegisterCommand("Go"), owner, [&](auto&) {
        ++calls;
        inner = Invoke("Go");
        manager.UnregisterCommand("Go");
        return true;
    });
    EXPECT_TRUE(Invoke("Go"));
    EXPECT_FALSE(inner);
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(manager.IsCommandRegistered("Go"));
    manager.RegisterCommand("Go");
    EXPECT_FALSE(Invoke("Go"));
}

} // namespace
