/*
 * Checks that the container makes views by key when they are needed, keeps a limited number of
 * them, and shows one at a time over its whole bounds. The factory adds the key of each view it
 * makes to a text, which tells new views from kept ones.
 */
#include "Kelvane/LazilyLoadedViewContainer.h"

#include <gtest/gtest.h>

namespace Kelvane {

namespace {

using LazilyLoadedViewContainerProperties::ViewKey;

class Fixture : public testing::Test {
protected:
    // Shows one key after the other, and returns those whose views had to be made.
    std::string Show(std::initializer_list<const char*> keys) {
        made.clear();
        for (const char* key : keys)
            SetProperty<ViewKey>(*container, key ? std::optional<std::string>(key) : std::nullopt);
        return made;
    }

    void KeepUpTo(int capacity) {
        container->SetViewFactory(
            [this](const std::string& key) {
                made += key;
                return MakeView<View>();
            },
            capacity);
    }

    const std::shared_ptr<LazilyLoadedViewContainer> container =
        MakeView<LazilyLoadedViewContainer>(Rect{0, 0, 40, 30});
    std::string made;
};

using LazilyLoadedViewContainerTest = Fixture;

TEST_F(LazilyLoadedViewContainerTest, KeepsTheLatestViews) {
    Show({"a"});
    // Setting the factory makes the view of the key already chosen, without another Show.
    KeepUpTo(2);
    EXPECT_EQ(made, "a");
    EXPECT_EQ(Show({"b", "a", nullptr, "a"}), "b");
    // With a and b kept, c pushes out a, the first one made, although a was shown last. So a has
    // to be made again.
    EXPECT_EQ(Show({"c", "a"}), "ca"); // use doesn't count
    KeepUpTo(0);
    EXPECT_EQ(Show({nullptr, "a", nullptr, "a"}), "aa");
    EXPECT_THROW(KeepUpTo(-1), std::length_error);
}

TEST_F(LazilyLoadedViewContainerTest, ShowsOneViewThatFillsIt) {
    KeepUpTo(2);
    Show({"a", "b"});
    const auto content = container->GetContent();
    EXPECT_EQ(container->GetChildren(), std::vector{content});
    container->LayoutIfNeeded();
    EXPECT_EQ(content->GetFrame(), container->GetBounds());

    // A view that others have taken over stays with them.
    const auto other = MakeView<View>();
    // AddChild moves the content to another parent. Neither a new layout nor the next key may pull
    // it back or remove it there.
    other->AddChild(content);
    container->SetNeedsLayout();
    container->LayoutIfNeeded();
    Show({"a"});
    EXPECT_EQ(content->GetParent(), other.get());
    EXPECT_EQ(container->GetChildren().size(), 1u);
}

} // namespace

} // namespace Kelvane
